#pragma once

#include "engine/core/Ref.h"
#include "events/EventConfigManager.h"
#include "framework/states/StateMachine.h"
#include "framework/utils/TimeTools.h"

namespace App {

class IServerTimeProvider;

namespace EventStateId {
enum : int {
    Inactive,  // it waits for its date, or for the player to be ready
    Announcement,
    Active,
    Finishing,  // its time is over, and the player has not been shown the end yet
    Finished,
    StartTimeIsOver,  // it was too late to begin
    Pause,            // without the server's time, or put off while it ran; it then returns to where it was
};
}  // namespace EventStateId

ENUM(EventTimePhase, None, Announcement, Event, TimeOver)
ENUM(EventDialogType, Announcement, Start, Main, EndWarning, End, Pause, Exchange, Premium, LocationInfo)

struct EventDialogsSaveState {
    OrderedSet<EventDialogType> scheduledDialogs;  // for whoever reads the save: the game asks only what was shown
    OrderedSet<EventDialogType> shownDialogs;

    FIELDS(EventDialogsSaveState, scheduledDialogs, shownDialogs)
};

struct EventSaveState {
    ServerMoment startTime;  // where the announcement ends, or when it has begun for the player
    bool wasConditionsSuccessful = false;
    Orvalib::StateMachineState stateMachineState;
    EventDialogsSaveState dialogsState;

    FIELDS(EventSaveState, startTime, wasConditionsSuccessful, stateMachineState, dialogsState)
};

// One live event on its way from the announcement to the end. It follows the server's time alone, and the tables of
// this run. What the event is about, a festival or an island, other modules attach to its machine.
class LiveEvent : public Referable {
public:
    // With `onlyAnnouncement` it is announced, but never becomes active.
    LiveEvent(EventConfig config, EventSaveState& state, const IServerTimeProvider& time, bool onlyAnnouncement);
    LiveEvent(const LiveEvent&) = delete;

    void Play();
    void Update();

    const std::string& GetId() const { return config.common.eventId; }
    std::optional<int> GetCurrentState() const { return machine.CurrentState(); }  // none before Play
    std::optional<int> GetPreviousState() const { return machine.PreviousState(); }
    bool IsIn(int stateId) const { return GetCurrentState() == stateId; }
    bool IsPausedIn(int stateId) const { return IsIn(EventStateId::Pause) && GetPreviousState() == stateId; }
    bool IsRunning() const { return IsIn(EventStateId::Active) || IsPausedIn(EventStateId::Active); }
    // Known from the save even before Play.
    bool HasFinished() const { return state.stateMachineState.currentState == EventStateId::Finished; }
    bool IsWidgetNeeded() const;

    // ---- Time ----

    bool IsTimeKnown() const;  // the server has told it once in this run
    EventTimePhase GetTimePhase() const { return eventTimePhase; }
    std::optional<ServerMoment> TryGetStartTime() const;
    std::optional<ServerMoment> TryGetEndTime() const;
    bool IsOver() const;  // also when it has never begun
    std::int64_t TimeUntil(ServerMoment moment) const;
    // Milliseconds to the start while the event is announced, to the end while it is active, else 0.
    std::int64_t Countdown() const;

    // ---- The player ----

    bool StartConditionsSuccessful() const { return state.wasConditionsSuccessful; }
    void SetStartConditionsSuccessful();
    bool WasDialogShown(EventDialogType type) const { return state.dialogsState.shownDialogs.Contains(type); }
    void SetDialogShown(EventDialogType type);
    void SetDialogScheduled(EventDialogType type);
    // For a dialog that the player asks for.
    void ShowDialog(EventDialogType type) { DialogRequestEvent.Raise(type, {}); }
    // For one that opens by itself: after the delay in seconds, as soon as it disturbs nobody, if it is still due.
    void OfferDialog(EventDialogType type, float delay = 0) { DialogRequestEvent.Raise(type, delay); }

    const EventConfig config;
    Orvalib::StateMachine machine;
    bool canFinish = false;  // the player has been shown the end; it is not saved

    Event<> TimePhaseChangeEvent;
    Event<> SaveChangeEvent;
    Event<EventDialogType, std::optional<float>> DialogRequestEvent;  // with the delay of one that is offered

private:
    void AddTransitions();
    void LookAgain();
    bool IsPutOff() const { return IsRunning() && eventTimePhase < EventTimePhase::Event; }
    EventTimePhase PhaseNow() const;

    const EventCommonConfig& calendar = config.common;
    EventSaveState& state;
    const IServerTimeProvider& time;
    const bool onlyAnnouncement;
    EventTimePhase eventTimePhase = EventTimePhase::None;
    bool paused = false;
    Subscription stateChanges;
};

}  // namespace App
