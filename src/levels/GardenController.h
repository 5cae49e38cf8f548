#pragma once

#include "game/stage/GameStageController.h"

namespace Game {

class GameEntity;

// The player's home, to which the game returns from everywhere. It is never reset: its save is merged into the design
// of the day. What the player has won elsewhere waits here in orbs.
class GardenController : public GameStageController {
public:
    // The garden that is being prepared or played.
    static inline Ref<GardenController> Current;
    // Raised before the enter event of all stages. Its listeners are dropped when the garden is left.
    static Event<>& WorldEnterEvent();
    static inline Event<GameEntity&> RewardOrbEvent;  // an orb with waiting rewards has appeared

    GameLevelType LevelType() const override { return GameLevelType::Garden; }
    // Earlier versions saved the garden under the name of its world.
    std::string BackwardCompatibilityPersistenceKey() const override;

private:
    Plan Prepare() override;
    void StartUp() override;
    void OnExitWorld() override;
    bool FollowsDesign() const override { return true; }
    bool IsGarbageCollectionOn() const override { return true; }

    void SpawnRewards();
};

}  // namespace Game
