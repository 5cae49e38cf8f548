#include "game/land/KeyObjectRestoreAnimationController.h"

#include "game/camera/FarLanding.h"
#include "game/core/EntityCreator.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/GameTools.h"
#include "game/land/goods/EntitySpawnController.h"
#include "game/land/storage/StorehouseController.h"

namespace Game {

WORLD_CONTROLLER(KeyObjectRestoreAnimationController)

void KeyObjectRestoreAnimationController::SpawnKeyObjectRestoreReward(GameEntity& key, const EntityTypeList& rewards) {
    const EntityCreator fromKey{.position = key.GetCell(), .useOrbForLefts = true};
    if (fieldController->EmptyCellsLeft(true) < std::ssize(rewards)) {
        fromKey.SpawnOrb(PackOf(rewards));
        return TriggerRestoreMessage(key);
    }
    RewardsComingEvent.Raise(rewards);
    const Entities placed = fromKey.Spawn(GameTools::SortRandomly(rewards)).result;
    for (GameEntity* reward : placed) {
        manager->Get<EntitySpawnController>()->MakeBusy(*reward);
        if (reward->view) reward->view->SetVisible(false);
    }
    rewarding = StartRoutine(SpawnRewardsRoutine(&key, {placed.begin(), placed.end()}));
}

Routine KeyObjectRestoreAnimationController::SpawnRewardsRoutine(Ref<GameEntity> key,
                                                                 std::vector<Ref<GameEntity>> rewards) {
    const KeyObjectRewardAnimation& config = AnimationsConfig::Current().keyObjectRewardAnimation;
    const Vector3 start = key->isometric->GroundedPosition() + key->layerInteraction->PivotOffset();
    const Cell from = key->GetCell();
    co_await Seconds(config.delayBeforeAnimationStart);
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        if (i > 0) co_await Seconds(config.delayBeforeSpawn);
        GameEntity* reward = rewards[i].Get();
        if (!reward || reward->destroyed) continue;
        manager->Get<EntitySpawnController>()->MakeFree(*reward);
        // It may have been pushed off a full board meanwhile, into an orb.
        if (!reward->view || manager->storehouseController->IsEntityBusy(*reward)) continue;
        reward->view->SetVisible(true);
        const Vector3 place =
            reward->IsOnGround() ? Vector3(reward->layerInteraction->SnapTarget()) : reward->Position();
        const float curveTime = static_cast<float>(i) / static_cast<float>(rewards.size());
        reward->view->PlayKeyObjectReward(start, place, curveTime).OnStopped([self = Ref(this), landed = rewards[i]] {
            if (self && self->IsActive() && landed && !landed->destroyed) self->RewardLandedEvent.Raise(*landed);
        });
        RewardFliesEvent.Raise(*reward);
        FarLanding::Notice(from, {reward});
    }
    if (key) TriggerRestoreMessage(*key);
}

// Only the newest restoration is announced.
void KeyObjectRestoreAnimationController::TriggerRestoreMessage(GameEntity& key) {
    StopRoutine(announcement);
    announcement = StartRoutine(AnnounceLater(&key));
}

Routine KeyObjectRestoreAnimationController::AnnounceLater(Ref<GameEntity> key) {
    co_await Seconds(AnimationsConfig::Current().territoryRestore.messageDelay);
    if (key) RestoredEvent.Raise(*key);
}

}  // namespace Game
