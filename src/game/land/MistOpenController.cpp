#include "game/land/MistOpenController.h"

#include "engine/data/StableSort.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/GameTools.h"
#include "game/keepers/WingsController.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/keepers/jobs/WorkersLayoutController.h"
#include "game/keepers/rest/RestController.h"
#include "game/touch/UserInteractionController.h"

namespace Game {
namespace {

constexpr int mostKeepers = 5;
constexpr float placeNoise = 0.25f;  // cells
constexpr float workTime = 1;        // seconds, from the arrival of the last

}  // namespace

WORLD_CONTROLLER(MistOpenController)

void MistOpenController::Prepare() {
    untilDisposed += layer->EntityRemovedEvent.Subscribe([this](GameEntity& entity) { Release(entity); });
}

// Prefers idle keepers, then those at work of their own, then those that the player has sent, and last sleepers.
Entities MistOpenController::GetDragons(int max) const {
    Entities keepers = layer->GetEntities([this](const GameEntity& entity) {
        return entity.description.category == EntityCategory::Creature && !IsEntityBusy(entity) &&
               manager->Allows(EntityUse::ClearMist, entity);
    });
    StableSortBy(keepers, [this](const GameEntity* keeper) {
        if (manager->restController->IsEntityBusy(*keeper)) return 3;
        if (manager->Get<UserInteractionController>()->IsEntityBusy(*keeper)) return 2;
        return manager->Get<FreeBehaviourController>()->IsEntityBusy(*keeper) ? 1 : 0;
    });
    if (std::ssize(keepers) > max) keepers.resize(max);
    return keepers;
}

Routine MistOpenController::MistUnlockCoroutine(Ref<GameEntity> mistEntity) {
    const Entities chosen = GetDragons(mostKeepers);
    if (chosen.empty()) co_return;
    const std::vector<Ref<GameEntity>> keepers(chosen.begin(), chosen.end());
    for (GameEntity* keeper : chosen) {
        MakeBusy(*keeper);
        const WorkPlace place = manager->Get<WorkersLayoutController>()->ReservePlace(*keeper, *mistEntity, 0);
        const Vector3 point = GameTools::RandomGroundedPositionAround(place.AbsolutePosition(), placeNoise);
        const RoutineRef routine = StartRoutine(FlyAndWork(keeper, point, mistEntity->Position()));
        helpers[keeper].routine = routine;
    }

    const auto isOnTheWay = [this](const Ref<GameEntity>& keeper) {
        const Helper* helper = helpers.Find(keeper.Get());
        return helper && !helper->working;
    };
    co_await Until([&] { return std::ranges::none_of(keepers, isOnTheWay); });
    co_await GameSeconds(workTime);
    for (const Ref<GameEntity>& keeper : keepers)
        if (keeper) Release(*keeper);
}

Routine MistOpenController::FlyAndWork(Ref<GameEntity> keeper, Vector3 point, Vector3 heart) {
    const float speed =
        manager->Get<WingsController>()->GetBaseSpeed(*keeper) * UserInteractionController::speedMultiplier;
    co_await EntityYield::Move(keeper, point, speed, true);
    helpers[keeper.Get()].working = true;
    if (keeper->view) keeper->view->LookAt(heart);
}

std::vector<const GameEntity*> MistOpenController::KeepersAtWork() const {
    std::vector<const GameEntity*> atWork;
    for (const auto [keeper, helper] : helpers)
        if (helper.working) atWork.push_back(keeper);
    return atWork;
}

void MistOpenController::Release(GameEntity& keeper) {
    const Helper* helper = helpers.Find(&keeper);
    if (!helper) return;
    StopRoutine(helper->routine);
    helpers.Remove(&keeper);
    manager->Get<WorkersLayoutController>()->ReleasePlace(keeper);
    MakeFree(keeper);
}

}  // namespace Game
