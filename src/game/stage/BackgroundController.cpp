#include "game/stage/BackgroundController.h"

#include "engine/core/ComponentClass.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Template.h"

namespace Game {

COMPONENT(BackgroundController)
COMPONENT(BackgroundSync)

void BackgroundController::SetBackground(GameLevelType levelType) {
    if (const TemplateName* backdrop = palette.Find(levelType)) SetBackground(*backdrop);
}

void BackgroundController::SetBackground(TemplateName backdrop) {
    if (std::exchange(shown, backdrop) == backdrop) return;
    if (currentBackground) currentBackground->Destroy();
    currentBackground = &Template::Get(backdrop).Instantiate(Object());
}

void BackgroundSync::OnLateUpdate() {
    const Camera* camera = Object().GetInParents<Camera>();
    const SpriteRenderer* renderer = Object().Get<SpriteRenderer>();
    if (!camera || !renderer || !renderer->sprite) return;
    const Vector2 needed = camera->View().Size() / renderer->Size();
    Object().localScale = Vector3(std::max(needed.x, needed.y));
}

}  // namespace Game
