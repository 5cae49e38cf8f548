#include "events/LiveEvent.h"

#include "app/TimeSyncManager.h"

using namespace Orvalib::Transitions;
using namespace App::EventStateId;

namespace App {

LiveEvent::LiveEvent(EventConfig config, EventSaveState& state, const IServerTimeProvider& time, bool onlyAnnouncement)
    : config(std::move(config)), state(state), time(time), onlyAnnouncement(onlyAnnouncement) {
    calendar = state.calendar == EventCalendar() ? Tables() : state.calendar;
    for (int id = Inactive; id <= Pause; ++id) machine.AddState(id, id == Inactive);
    machine.OnEntryFrom(Inactive, {Announcement, Active}, [this] { FixStartTime(); });
    machine.OnEntryFrom(Announcement, {Active}, [this] {
        if (!calendar.HasDate()) this->state.startTime = this->time.Time();
    });
    stateChanges = machine.StateEnterEvent.Subscribe([this](int) { SaveChangeEvent.Raise(); });
}

void LiveEvent::Play() {
    if (IsTimeKnown()) {
        MakeUpForMissedTime();
        FollowTables();
    }
    state.startTime = StartIn(calendar);
    FitPosition();
    AddTransitions();
    machine.Start(state.stateMachineState);
}

// An event without a date stands still while the game lacks it.
void LiveEvent::MakeUpForMissedTime() {
    if (!state.haltedSince.IsSet()) return;
    const std::int64_t missed = std::max<std::int64_t>(0, time.Time() - std::exchange(state.haltedSince, {}));
    for (ServerMoment* moment : {&state.startTime, &state.ownStart, &state.promisedEnd})
        if (moment->IsSet()) *moment += missed;
    SaveChangeEvent.Raise();
}

// The calendar of the tables, in the time that counts for the player.
EventCalendar LiveEvent::Tables() const {
    EventCalendar tables = config.common.calendar;
    for (ServerMoment* date : {&tables.startTime, &tables.startTimeLimit})
        if (date->value > 0) *date = time.When(*date);
    return tables;
}

// A slip in the tables that is put right soon goes unnoticed: another calendar counts when it has stood for long
// enough. An event that is over begins anew on a later date.
void LiveEvent::FollowTables() {
    using Orvalib::TimeTools::DAY;
    const EventCalendar tables = Tables();
    const ServerMoment now = time.Time();
    if (state.calendar == EventCalendar()) state.calendar = tables;
    // One that has begun at once, by the tables of the latest start, may be over by now.
    if (PositionBeforePause() == Active && StartIn(state.calendar) > now && EndIn(tables) <= now)
        state.calendar = state.newestCalendar;
    if (state.calendar.HasDate() && EndIn(state.calendar) <= std::min(now, tables.startTime))
        state = {.calendar = tables};

    if (const ServerMoment start = StartIn(state.calendar); start.IsSet() && start <= now)
        state.promisedEnd = std::max({state.promisedEnd, start + 7 * DAY, EndIn(state.calendar)});
    if (tables != state.newestCalendar) {
        // A date lies further back after each leap. For who always comes after one, the second start that finds the
        // event over counts like the two days.
        const bool isOverAgain = state.newestCalendar.HasDate() && tables.startTime < state.newestCalendar.startTime &&
                                 EndIn(state.newestCalendar) <= state.newestSince && EndIn(tables) <= now;
        state.newestCalendar = tables;
        state.newestSince = isOverAgain ? now - timeForSlips : now;
    }
    if (now - state.newestSince >= timeForSlips) {
        if (tables.HasDate() && !state.calendar.HasDate()) state.ownStart = state.startTime;
        state.calendar = tables;
    }
    calendar = CountsAtOnce(tables) ? tables : state.calendar;

    // Nobody is promised days, or sold a ticket for them, that the tables no longer give.
    const ServerMoment end = std::max(EndIn(tables), state.newestSince + timeForSlips);
    calendar.duration = std::min(calendar.duration, end - StartIn(calendar));
}

// What gives the player more of the event need not wait, unless they have already had all that they were promised. Only
// the first date of an event that had none does: it may be a slip.
bool LiveEvent::CountsAtOnce(const EventCalendar& tables) const {
    const EventCalendar& known = state.calendar;
    return IsOnIn(tables) && (known.HasDate() || !tables.HasDate()) &&
           (!state.promisedEnd.IsSet() || time.Time() < state.promisedEnd) &&
           (!IsOnIn(known) || EndIn(tables) > EndIn(known));
}

bool LiveEvent::IsOnIn(const EventCalendar& dates) const {
    return StartIn(dates).IsSet() && StartIn(dates) <= time.Time() && time.Time() < EndIn(dates);
}

int LiveEvent::PositionBeforePause() const {
    const Orvalib::StateMachineState& position = state.stateMachineState;
    return (position.currentState == Pause ? position.previousState : position.currentState).value_or(Inactive);
}

// Takes the player back to where the event stands by its calendar. One that they have played goes on, and one that
// ended without ever having begun for them begins anew. Without a date, one that has begun never waits again.
void LiveEvent::FitPosition() {
    Orvalib::StateMachineState& position = state.stateMachineState;
    int current = PositionBeforePause();
    const bool missed = current == Finished && position.previousState == Announcement;
    const EventTimePhase phase = PhaseNow();
    const bool isAhead = IsTimeKnown() && phase != EventTimePhase::TimeOver && current > static_cast<int>(phase) &&
                         (current != Active || calendar.HasDate());
    const bool wasPutOff = current == Inactive && !calendar.HasDate() && state.ownStart.IsSet();
    if (phase == EventTimePhase::Event && (wasPutOff || (isAhead && !missed && current != StartTimeIsOver))) {
        position = {.currentState = Active};
        current = Active;
    } else if (isAhead || (missed && !calendar.HasDate() && !onlyAnnouncement)) {
        position = {};
        current = Inactive;
    }
    if (calendar.HasDate()) return;
    if (current == Inactive) state.startTime = state.ownStart = {};
    else if (IsTimeKnown())  // it may have begun while the server's clock was ahead
        state.startTime =
            std::min(state.startTime, time.Time() + (current == Announcement ? calendar.announcementDuration : 0));
}

void LiveEvent::AddTransitions() {
    using Phase = EventTimePhase;
    const Transition begin = onlyAnnouncement ? Never() : To(Active);
    const Property ready = Compare(&state.wasConditionsSuccessful, true);
    Transition missed = To(Finished);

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
    if (IsTimeKnown()) MakeUpForMissedTime();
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
    if (sinceStart < -calendar.announcementDuration) return EventTimePhase::None;
    if (sinceStart < 0) return EventTimePhase::Announcement;
    return sinceStart < calendar.duration ? EventTimePhase::Event : EventTimePhase::TimeOver;
}

// An event without a date of its own counts from the moment at which the player is ready for it.
void LiveEvent::FixStartTime() {
    if (!state.startTime.IsSet())
        state.startTime = time.Time() + std::max<std::int64_t>(calendar.announcementDuration, 0);
}

std::optional<ServerMoment> LiveEvent::TryGetStartTime() const {
    return state.startTime.value > 0 ? std::optional(state.startTime) : std::nullopt;
}

std::optional<ServerMoment> LiveEvent::TryGetEndTime() const {
    return TryGetStartTime() ? std::optional(state.startTime + calendar.duration) : std::nullopt;
}

std::optional<ServerMoment> LiveEvent::TryGetAnnouncementStartTime() const {
    const ServerMoment moment = calendar.startTime - calendar.announcementDuration;
    return calendar.announcementDuration != 0 && moment.value > 0 ? std::optional(moment) : std::nullopt;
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
