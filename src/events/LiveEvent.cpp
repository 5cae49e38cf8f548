#include "events/LiveEvent.h"

#include "app/TimeSyncManager.h"

using namespace Orvalib::Transitions;
using namespace App::EventStateId;

namespace App {

LiveEvent::LiveEvent(EventConfig config, EventSaveState& state, const IServerTimeProvider& time, bool onlyAnnouncement)
    : config(std::move(config)), state(state), time(time), onlyAnnouncement(onlyAnnouncement) {
    for (int id = Inactive; id <= Pause; ++id) machine.AddState(id, id == Inactive);
    AddTransitions();
    stateChanges = machine.StateEnterEvent.Subscribe([this](int) { SaveChangeEvent.Raise(); });
}

void LiveEvent::Play() {
    if (IsTimeKnown()) LookAgain();
    machine.Start(state.stateMachineState);
}

// What was missed or has ended may have some time left, by other tables or by a clock that has been put right.
void LiveEvent::LookAgain() {
    auto& [current, previous] = state.stateMachineState;
    if (current == StartTimeIsOver || (current == Finished && previous == Announcement)) current = previous;
    else if ((current == Finishing || current == Finished) && PhaseNow() != EventTimePhase::TimeOver) current = Active;
    if (current == Announcement)
        state.startTime = std::min(state.startTime, time.Time() + calendar.announcementDuration);
}

void LiveEvent::AddTransitions() {
    using Phase = EventTimePhase;
    const Transition begin = onlyAnnouncement ? Never() : To(Active);
    const Property ready = Compare(&state.wasConditionsSuccessful, true);
    Transition missed = To(Finished);

    machine.OnEntryFrom(Inactive, {Announcement},
                        [this] { state.startTime = time.Time() + calendar.announcementDuration; });
    for (const int from : {Inactive, Announcement})
        machine.OnEntryFrom(from, {Active}, [this] { state.startTime = time.Time(); });
    machine.TransitionFromAnyState(IfValue(&paused, true, To(Pause)));
    if (calendar.HasDate()) {
        const auto tooLate = [this, limit = calendar.startTimeLimit] { return limit.IsSet() && time.Time() >= limit; };
        machine.TransitionFrom(Inactive, IfTrue(tooLate, To(StartTimeIsOver)));
        machine.TransitionFrom(
            Inactive,
            IfTrue(ready, Switch(&eventTimePhase, {{Phase::Announcement, To(Announcement)}, {Phase::Event, begin}})));
    } else {
        machine.TransitionFrom(Inactive, IfTrue(ready, calendar.announcementDuration > 0 ? To(Announcement) : begin));
        // Nobody misses an event without a date: after the announcement it waits for the player's next visit.
        if (!onlyAnnouncement) missed = begin;
    }
    machine.TransitionFrom(Announcement, Switch(&eventTimePhase, {{Phase::Event, begin}, {Phase::TimeOver, missed}}));
    machine.TransitionFrom(Active, IfValue(&eventTimePhase, Phase::TimeOver, To(Finishing)));
    machine.TransitionFrom(Finishing, IfValue(&canFinish, true, To(Finished)));
    machine.TransitionFrom(Pause, IfValue(&paused, false, machine.GetRevertTransition()));
}

void LiveEvent::Update() {
    if (!GetCurrentState()) return;
    if (const EventTimePhase phase = PhaseNow(); std::exchange(eventTimePhase, phase) != phase)
        TimePhaseChangeEvent.Raise();
    const bool followsTime = *GetCurrentState() <= Active || IsIn(Pause);
    paused = followsTime && (!time.IsActive() || !IsTimeKnown() || IsPutOff());
    machine.Update();
}

// After a start without a connection the phase is unknown, and the widget says that the event waits.
bool LiveEvent::IsWidgetNeeded() const {
    if (!IsTimeKnown()) return IsPausedIn(Announcement) || IsPausedIn(Active);
    if (eventTimePhase == EventTimePhase::None || eventTimePhase == EventTimePhase::TimeOver || IsPutOff())
        return false;
    if (IsIn(Inactive) || IsPausedIn(Inactive)) return config.common.alwaysShowWidget;
    return IsIn(Announcement) || IsIn(Active) || IsIn(Pause);
}

// ---- Time ----

bool LiveEvent::IsTimeKnown() const { return time.IsKnown(); }

EventTimePhase LiveEvent::PhaseNow() const {
    if (!TryGetStartTime() || !IsTimeKnown()) return eventTimePhase;
    const std::int64_t sinceStart = time.Time() - *TryGetStartTime();
    // Without a date, it never waits again: it may have begun while the clock was ahead.
    if (sinceStart < 0 && IsRunning() && !calendar.HasDate()) return EventTimePhase::Event;
    if (sinceStart < -calendar.announcementDuration) return EventTimePhase::None;
    if (sinceStart < 0) return EventTimePhase::Announcement;
    return sinceStart < calendar.duration ? EventTimePhase::Event : EventTimePhase::TimeOver;
}

std::optional<ServerMoment> LiveEvent::TryGetStartTime() const {
    const ServerMoment start = calendar.HasDate() ? calendar.startTime : state.startTime;
    return start.IsSet() ? std::optional(start) : std::nullopt;
}

std::optional<ServerMoment> LiveEvent::TryGetEndTime() const {
    return TryGetStartTime() ? std::optional(*TryGetStartTime() + calendar.duration) : std::nullopt;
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
