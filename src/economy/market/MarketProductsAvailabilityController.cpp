#include "app/AppManager.h"
#include "economy/market/MarketProductsAvailabilityManager.h"
#include "framework/persistence/PersistenceManager.h"
#include "game/actions/GameConditionTracker.h"
#include "game/core/BaseGameController.h"
#include "game/data/StageUtils.h"

using namespace Game;
using namespace Orvalib;

namespace App {

// Counts what the player does in the garden for the products that have a condition, and makes them available.
class MarketProductsAvailabilityController : public BaseGameController {
public:
    void Activate() override {
        BaseGameController::Activate();
        if (!StageUtils::IsGarden()) return;
        PersistenceManager::TryLoad(state, Slot());
        for (const auto [productId, condition] : AppManager::marketProductsAvailability->GetConditions())
            Guard([&] { StartTracker(productId, {condition.action, condition.filter, condition.count}); });
    }

    void Deactivate() override {
        trackers.clear();
        BaseGameController::Deactivate();
    }

private:
    struct TrackerState {
        int progress = 0;
        FIELDS(TrackerState, progress)
    };
    struct State {
        OrderedMap<std::string, TrackerState> trackersState;
        FIELDS(State, trackersState)
    };

    static PKey Slot() { return PKey::Create("marketProductsAvailabilityTrackers", PKey::Type::Game); }

    void StartTracker(const std::string& productId, GameCondition condition) {
        int& progress = state.trackersState[productId].progress;
        GameConditionTracker& tracker = trackers.emplace_back(std::move(condition));
        whileActive += tracker.UpdateEvent.Subscribe([this, &progress](const GameConditionTracker& counted) {
            if (std::exchange(progress, counted.Progress()) != counted.Progress())
                PersistenceManager::Save(state, Slot(), true);
        });
        whileActive += tracker.CompleteEvent.Subscribe(
            [productId](auto&, bool) { AppManager::marketProductsAvailability->SetProductAvailable(productId, true); });
        tracker.Start(progress);
    }

    State state;
    std::list<GameConditionTracker> trackers;
};

WORLD_CONTROLLER(MarketProductsAvailabilityController)

}  // namespace App
