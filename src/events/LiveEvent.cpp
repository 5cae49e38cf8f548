#include "events/LiveEvent.h"

#include "app/TimeSyncManager.h"

using namespace Orvalib::Transitions;
using namespace App::EventStateId;

namespace App {

LiveEvent::LiveEvent(EventConfig config, EventSaveState& state, const IServerTimeProvider& time, bool onlyAnnouncement)
    : config(std::move(config)), state(state), time(time) {
    if (this->config.common.startTime.value > 0) state.startTime = this->config.common.startTime;
    for (int id = Inactive; id <= Pause; ++id) machine.AddState(id, id == Inactive);
    AddTransitions(onlyAnnouncement);
    machine.OnEntryFrom(Inactive, {Announcement, Active}, [this] { FixStartTime(); });
    stateChanges = machine.StateEnterEvent.Subscribe([this](int) { SaveChangeEvent.Raise(); });
}

void LiveEvent::AddTransitions(bool onlyAnnouncement) {
    using Phase = EventTimePhase;
    const EventCommonConfig& calendar = config.common;
    const Transition begin = onlyAnnouncement ? Never() : To(Active);
    const Property ready = Compare(&state.wasConditionsSuccessful, true);
    Transition missed = To(Finished);

    machine.TransitionFromAnyState(IfValue(&paused, true, To(Pause)));
    if (calendar.startTime.value > 0) {
        const auto tooLate = [this, limit = calendar.startTimeLimit] { return limit.IsSet() && time.Time() >= limit; };
        machine.TransitionFrom(Inactive, IfTrue(tooLate, To(StartTimeIsOver)));
        machine.TransitionFrom(
            Inactive,
            IfTrue(ready, Switch(&eventTimePhase, {{Phase::Announcement, To(Announcement)}, {Phase::Event, begin}})));
    } else {
        machine.TransitionFrom(Inactive, IfTrue(ready, calendar.announcementDuration > 0 ? To(Announcement) : begin));
        // Nobody misses an event without a date: after the announcement it waits for the player's next visit.
        if (!onlyAnnouncement) missed = begin;
        machine.OnEntryFrom(Announcement, {Active}, [this] { state.startTime = time.Time(); });
    }
    machine.TransitionFrom(Announcement, Switch(&eventTimePhase, {{Phase::Event, begin}, {Phase::TimeOver, missed}}));
    machine.TransitionFrom(Active, IfValue(&eventTimePhase, Phase::TimeOver, To(Finishing)));
    machine.TransitionFrom(Finishing, IfValue(&canFinish, true, To(Finished)));
    machine.TransitionFrom(Pause, IfValue(&paused, false, machine.GetRevertTransition()));
}

void LiveEvent::Update() {
    if (!GetCurrentState()) return;
    const bool followsTime = *GetCurrentState() <= Active || IsIn(Pause);
    paused = followsTime && !(time.IsActive() && IsTimeKnown());
    if (const EventTimePhase phase = PhaseNow(); std::exchange(eventTimePhase, phase) != phase)
        TimePhaseChangeEvent.Raise();
    machine.Update();
}

// After a start without a connection the phase is unknown, and the widget says that the event waits.
bool LiveEvent::IsWidgetNeeded() const {
    if (!IsTimeKnown()) return IsPausedIn(Announcement) || IsPausedIn(Active);
    if (eventTimePhase == EventTimePhase::None || eventTimePhase == EventTimePhase::TimeOver) return false;
    if (IsIn(Inactive) || IsPausedIn(Inactive)) return config.common.alwaysShowWidget;
    return IsIn(Announcement) || IsIn(Active) || IsIn(Pause);
}

// ---- Time ----

bool LiveEvent::IsTimeKnown() const { return time.IsKnown(); }

EventTimePhase LiveEvent::PhaseNow() const {
    if (!TryGetStartTime() || !IsTimeKnown()) return eventTimePhase;
    const std::int64_t sinceStart = time.Time() - state.startTime;
    if (sinceStart < -config.common.announcementDuration) return EventTimePhase::None;
    if (sinceStart < 0) return EventTimePhase::Announcement;
    return sinceStart < config.common.duration ? EventTimePhase::Event : EventTimePhase::TimeOver;
}

// An event without a date of its own counts from the moment at which the player is ready for it.
void LiveEvent::FixStartTime() {
    if (!state.startTime.IsSet())
        state.startTime = time.Time() + std::max<std::int64_t>(config.common.announcementDuration, 0);
}

std::optional<ServerMoment> LiveEvent::TryGetStartTime() const {
    return state.startTime.value > 0 ? std::optional(state.startTime) : std::nullopt;
}

std::optional<ServerMoment> LiveEvent::TryGetEndTime() const {
    return TryGetStartTime() ? std::optional(state.startTime + config.common.duration) : std::nullopt;
}

std::optional<ServerMoment> LiveEvent::TryGetAnnouncementStartTime() const {
    const ServerMoment moment = config.common.startTime - config.common.announcementDuration;
    return config.common.announcementDuration != 0 && moment.value > 0 ? std::optional(moment) : std::nullopt;
}

bool LiveEvent::IsOver() const { return !TryGetEndTime() || time.Time() >= *TryGetEndTime(); }

std::int64_t LiveEvent::TimeUntil(ServerMoment moment) const { return moment - time.Time(); }

std::int64_t LiveEvent::Countdown() const {
    const auto end = IsIn(Active) ? TryGetEndTime() : IsIn(Announcement) ? TryGetStartTime() : std::nullopt;
    return end ? std::max<std::int64_t>(TimeUntil(*end), 0) : 0;
}

// ---- The player ----

void LiveEvent::SetStartConditionsSuccessful() {
    if (!std::exchange(state.wasConditionsSuccessful, true)) SaveChangeEvent.Raise();
}

void LiveEvent::SetDialogShown(EventDialogType type) {
    state.dialogsState.shownDialogs.Add(type);
    SaveChangeEvent.Raise();
}

void LiveEvent::SetDialogScheduled(EventDialogType type) {
    state.dialogsState.scheduledDialogs.Add(type);
    SaveChangeEvent.Raise();
}

}  // namespace App
