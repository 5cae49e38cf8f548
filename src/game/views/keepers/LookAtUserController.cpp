#include "game/views/keepers/LookAtUserController.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/render/keepers/KeeperRenderer.h"
#include "game/core/GameYield.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/entity/GameEntityView.h"

namespace Game {
namespace {

const LookAtUserConfig& Tuning() { return AnimationsConfig::Current().lookAtCameraConfig; }
float Draw(Orvalib::FloatRange range) { return Random::Cosmetic().Range(range.min, range.max); }

}  // namespace

COMPONENT(DragonLook)
WORLD_CONTROLLER(LookAtUserController)

void DragonLook::OnCreated() { model = Object().FirstInTree<KeeperRenderer>(); }

void DragonLook::OnLateUpdate() {
    const bool looks = lookInCamera || testLook;
    if (!looks && progress == 0) return;
    const auto step = static_cast<float>(looks ? clocks.engineDelta : -clocks.engineDelta);
    progress = std::clamp(progress + step, 0.f, Tuning().headTurnTime);
    model->glance = {InverseLerp(0, Tuning().headTurnTime, progress), static_cast<float>(Tuning().maxAngle), offset};
}

bool LookAtUserController::HasComponent(const EntityDescription& description) const {
    return description.category == EntityCategory::Creature && !description.view.empty();
}

void LookAtUserController::OnItemAdded(LookAtUser& item) {
    item.dragonLook = item.entity->view->View()->GetExtender<DragonLook>();
    item.routine = StartRoutine(Look(&item));
}

void LookAtUserController::ForceLook(const GameEntity& keeper, float overriddenTime) {
    LookAtUser* item = GetItem(keeper);
    if (!item) return;
    item->forceLook = true;
    item->overriddenTime = overriddenTime;
    StopRoutine(item->routine);
    SetLook(*item, false);
    item->routine = StartRoutine(Look(item));
}

bool LookAtUserController::CanLook(const LookAtUser& item) const {
    const ViewComponent& view = *item.entity->view;
    if (view.Animator().IsPlaying(AnimatorRunningBool::Moving)) return view.lookDirection.y < 0;
    return item.forceLook || manager->Get<FreeBehaviourController>()->IsBored(*item.entity);
}

void LookAtUserController::SetLook(const LookAtUser& item, bool value) {
    if (item.dragonLook) item.dragonLook->lookInCamera = value;
    item.entity->view->Animator().SetBool(AnimatorBool::LookAtUser, value);
}

Routine LookAtUserController::Look(LookAtUser* item) {
    while (true) {
        if (item->forceLook) co_await GameYield::Next();
        else co_await GameSeconds(Draw(Tuning().inerval));
        if (!CanLook(*item)) continue;

        item->forceLook = false;
        SetLook(*item, true);
        const float asked = std::exchange(item->overriddenTime, 0);
        co_await GameSeconds(asked > 0 ? asked : Draw(Tuning().lookDuration) + Tuning().headTurnTime);
        SetLook(*item, false);
    }
}

}  // namespace Game
