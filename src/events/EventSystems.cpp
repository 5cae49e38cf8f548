#include "events/EventSystems.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "events/location/LocationEventManager.h"
#include "game/stage/GameStageController.h"

using namespace Game;

namespace App {
namespace {

class EventStartConditionsSystem final : public GameConditionTrackingSystem {
    using GameConditionTrackingSystem::GameConditionTrackingSystem;

    std::vector<GameCondition> GetConditions() const override { return event.config.startConditions; }
    void OnStart() override {
        GameConditionTrackingSystem::OnStart();
        Check();
    }
    void OnTrackerUpdate(GameConditionTracker&) override { Check(); }
    void Check() {
        if (std::ranges::all_of(trackers, &GameConditionTracker::IsComplete)) event.SetStartConditionsSuccessful();
    }
};

// A change that the player has just witnessed is told after a while. One that they come back to is told at once.
class EventDialogAutoShowSystem final : public AbstractStageSystem {
public:
    EventDialogAutoShowSystem(LiveEvent& event, EventDialogType dialogType, bool isShowingOnlyOnce)
        : AbstractStageSystem(event), dialogType(dialogType), isShowingOnlyOnce(isShowingOnlyOnce) {}

private:
    static constexpr float dialogDelay = 10;

    void OnStart() override {
        if (isShowingOnlyOnce && event.WasDialogShown(dialogType)) return;
        if (!IsPlayerIn(GameLevelType::Garden)) {
            useDialogDelay = false;
            const bool isLocationEvent = AppManager::locationEventManager->IsSupported(event.GetId());
            if (!isLocationEvent || !IsPlayerIn(GameLevelType::EventLocation)) return;
        }
        if (event.machine.PreviousStateTickCount() <= 1) useDialogDelay = false;
        event.SetDialogScheduled(dialogType);
        event.OfferDialog(dialogType, useDialogDelay ? dialogDelay : 0);
    }

    const EventDialogType dialogType;
    const bool isShowingOnlyOnce;
    bool useDialogDelay = true;
};

}  // namespace

bool IsPlayerIn(GameLevelType stage) {
    return GameStageController::IsWorldActive() && GameStageController::CurrentLevelType() == stage;
}

void AbstractStageSystem::Start() {
    stages += GameStageController::WorldEnterEvent.Subscribe([this](auto&) { SetStarted(true); });
    stages += GameStageController::WorldExitEvent.Subscribe([this](auto&) { SetStarted(false); });
    SetStarted(GameStageController::IsWorldActive());
}

void AbstractStageSystem::Stop() {
    stages.Clear();
    SetStarted(false);
}

void AbstractStageSystem::SetStarted(bool value) {
    if (std::exchange(isStarted, value) == value) return;
    if (value) OnStart();
    else OnStop();
}

void GameConditionTrackingSystem::OnStart() {
    for (const GameCondition& condition : GetConditions()) trackers.emplace_back(condition).Start();
    for (GameConditionTracker& tracker : trackers)
        updates += tracker.UpdateEvent.Subscribe([this](GameConditionTracker& updated) { OnTrackerUpdate(updated); });
}

void GameConditionTrackingSystem::OnStop() {
    updates.Clear();
    trackers.clear();
}

void RegisterCommonSystems(LiveEvent& event) {
    using namespace EventStateId;
    const auto showIn = [&](int state, EventDialogType dialog, bool onlyOnce) {
        event.machine.RegisterSystem(std::make_unique<EventDialogAutoShowSystem>(event, dialog, onlyOnce), {state});
    };
    event.machine.RegisterSystem(std::make_unique<EventStartConditionsSystem>(event), {Inactive});
    showIn(Announcement, EventDialogType::Announcement, true);
    showIn(Active, EventDialogType::Start, true);
    showIn(Finishing, EventDialogType::End, false);
    event.machine.OnEntryFrom(Inactive, {Announcement, Active},
                              [id = event.GetId()] { PVAnalyticsEvent(AEvent::eventStart, {{"id", id}}).Send(); });
}

}  // namespace App
