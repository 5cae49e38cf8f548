#pragma once

#include "events/LiveEvent.h"
#include "framework/persistence/ModuleWithState.h"

namespace App {

struct EventsSaveState {
    OrderedMap<std::string, EventSaveState> events;
    OrderedMap<std::string, UnixMoment> missingSince;  // when a start first lacked them

    FIELDS(EventsSaveState, events, UnlessDefault(missingSince))
};

// Holds the live events. They all begin to run together: when a world has been entered, the lesson on the keeper book
// is over, and the server has told its time or has proved to be out of reach.
class EventsManager : public Orvalib::ModuleWithState<EventsSaveState> {
public:
    static constexpr std::string_view CURRENCY_PREFIX = "Currency_";

    EventsManager() : ModuleWithState("EventsState") {}

    // The events in the order of the table; none while the feature is off.
    const std::vector<std::unique_ptr<LiveEvent>>& GetEventInfos() const { return events; }
    LiveEvent* TryGetInfo(std::string_view id) const;
    LiveEvent& GetInfo(std::string_view id) const;  // throws std::invalid_argument
    std::optional<std::string> GetCurrencyEventId(std::string_view currencyType) const;
    // Saved events that the tables have lacked for so long that it is no slip.
    std::vector<std::string> GetRemovedEvents() const;
    // Whether the event is over. This is known from the save even before the events run.
    bool IsEventPassed(std::string_view eventId) const;

    void Prepare() override;
    Routine Init() override;
    void OnUpdate() override;
    void OnDestroyed() override;

private:
    void NoteMissingEvents();
    bool WasGone(const EventCommonConfig& event) const;
    void CreateEvents();
    void CheckTutorial();

    std::vector<std::unique_ptr<LiveEvent>> events;
    bool wasWorldEntered = false, isTutorialOver = false, played = false;
};

}  // namespace App
