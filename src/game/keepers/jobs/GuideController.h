#pragma once

#include "game/core/BaseGameController.h"
#include "game/keepers/behaviour/DragonTalkTrigger.h"

namespace Game {

ENUM(GuidanceType, FlyThenAct, NoFlyOnlyAct)

struct GuidanceScenario {
    Vector3 position{};
    DragonTalkTrigger dragonTalkTrigger{};
    int dragonsAmount = 1;
    std::vector<Symbol> animationTriggers;  // each keeper plays one of them
    GuidanceType guidanceType = GuidanceType::FlyThenAct;
    float endPause = 0;  // seconds of game time between the last keeper's gesture and the callback

    FIELDS(GuidanceScenario, position, dragonTalkTrigger, dragonsAmount, animationTriggers, guidanceType, endPause)
};

// Draws the player's eye to a place: the nearest free keepers fly there, say a line and make a gesture.
class GuideController : public BaseGameController {
public:
    // The callback is called once: at once when nobody can be sent, else when each keeper has acted or was interrupted.
    void GuideKeeperToObject(const GuidanceScenario& scenario, std::function<void()> callback = {});

    void Prepare() override;
    void Activate() override;
    void Deactivate() override;
    void Dispose() override;

    Event<GameEntity&, const GuidanceScenario&> ActEvent;  // the moment of the line and the gesture

private:
    struct Order {
        GuidanceScenario scenario;
        std::function<void()> callback;
        int awaited = 0;  // keepers
    };
    struct Guided {
        std::shared_ptr<Order> order;
        RoutineRef routine;
    };

    Entities ChooseKeepers(const GuidanceScenario& scenario) const;
    Routine Guide(Ref<GameEntity> keeper, std::shared_ptr<Order> order);
    void Release(GameEntity& keeper, bool hasActed);
    Routine CallAfterPause(std::shared_ptr<Order> order);

    EntitiesLockObserver dependencies, interruptingDependencies;
    OrderedMap<GameEntity*, Guided> guided;
};

}  // namespace Game
