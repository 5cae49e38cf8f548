#pragma once

#include "game/worlds/GameStageController.h"

namespace Game {

// The player's home, to which the game returns from everywhere. It is never reset: its save is merged into the design
// of the day. What the player has won elsewhere waits here in orbs.
class GardenController : public GameStageController {
public:
    // Before that of all stages.
    static inline Event<> WorldEnterEvent;

    GameLevelType LevelType() const override { return GameLevelType::Garden; }
    // Earlier versions saved the garden under the name of its world.
    std::string BackwardCompatibilityPersistenceKey() const override;

private:
    Plan Prepare() override;
    void StartUp() override;
    bool FollowsDesign() const override { return true; }
    bool IsGarbageCollectionOn() const override { return true; }

    void SpawnRewards();

    Subscription keepingScore;
};

}  // namespace Game
