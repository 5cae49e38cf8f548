#pragma once

#include "game/core/BaseGameController.h"

namespace Game {

// Hands out the rewards of a restored landmark. They take their cells in the frame of the revival, so that no save
// lacks them, and wait there hidden until each flies out of the landmark. Without room for all, they come in one orb.
class KeyObjectRestoreAnimationController : public BaseGameController {
public:
    void SpawnKeyObjectRestoreReward(GameEntity& key, const EntityTypeList& rewards);

    // Until the last restoration has been announced.
    bool IsCelebrating() const { return rewarding || announcement; }

    // Raised before the rewards are created, so that new discoveries among them are announced only when they show.
    Event<const EntityTypeList&> RewardsComingEvent;
    Event<GameEntity&> RewardFliesEvent, RewardLandedEvent;
    Event<GameEntity&> RestoredEvent;  // with the landmark, a moment after the last reward: time for fireworks

private:
    Routine SpawnRewardsRoutine(Ref<GameEntity> key, std::vector<Ref<GameEntity>> rewards);
    void TriggerRestoreMessage(GameEntity& key);
    Routine AnnounceLater(Ref<GameEntity> key);

    RoutineRef rewarding, announcement;
};

}  // namespace Game
