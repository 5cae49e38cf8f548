#include "engine/animation/Tween.h"
#include "engine/core/ComponentClass.h"
#include "engine/render/Camera.h"
#include "engine/ui/Button.h"
#include "game/camera/CameraController.h"
#include "game/land/MistController.h"
#include "game/stage/GameStageController.h"
#include "ui/elements/LocalFactory.h"
#include "ui/hud/BaseHudView.h"

using namespace Game;

namespace UI {
namespace {

// A button at the edge of the screen, whose arrow points to a mist beyond it.
class MistPointer : public UiElementFeature {
public:
    Ref<RectTransform> arrow;
    FIELDS(MistPointer, arrow)

    void PointTo(GameEntity& target, Vector2 viewportPoint, Vector2 screenPoint) {
        mist = &target;
        Rectangle().anchors.min = Rectangle().anchors.max = glm::clamp(viewportPoint, 0.f, 1.f);
        const Vector2 vector = screenPoint - Rectangle().ScreenPoint();
        arrow->Object().localRotation = glm::degrees(std::atan2(vector.y, vector.x));
    }

private:
    void Subscribe() override {
        whileEnabled += Object().Get<Button>()->ClickEvent.Subscribe([this] { OnClick(); });
    }

    // The tweens belong to the camera, for the pointer goes as soon as its mist comes into sight.
    void OnClick() const {
        constexpr float zoom = 5, seconds = 0.6f;
        CameraController* camera = GameStageController::CurrentCamera();
        if (!mist || camera->IsLocked()) return;
        const Vector3 from = camera->Position(), to{Vector2(mist->WorldPosition()), from.z};
        const auto move = [camera, from, to, fromZoom = camera->Zoom()](float share) {
            camera->SetZoom(Lerp(fromZoom, float(zoom), share));
            camera->SetPosition(Lerp(from, to, share));
        };
        Tween::Value(*camera, 0.f, 1.f, seconds, move).SetEase(Ease::Linear);
    }

    Ref<GameEntity> mist;
};

// Keeps a pointer for each ordinary mist that can be lifted and is off the screen.
class MistNotificationController : public BaseHudView {
public:
    Ref<SceneObject> container;  // its edges are where the pointers stand
    FIELDS(MistNotificationController, container)

    HudViewId Id() const override { return HudViewId::MistCursors; }

private:
    void Init() override { factory.emplace(*container); }
    void Subscribe() override {
        whileEnabled += GameManager::FrameStartEvent.Subscribe([this] { UpdatePointers(); });
    }

    void UpdatePointers() {
        const Camera& camera = GameStageController::CurrentCamera()->GetCamera();
        std::size_t used = 0;
        GameManager::current->mistController->ForEach([&](const MistGenerator& mist) {
            if (!mist.IsReadyToAutoOpen()) return;
            const Vector2 icon = mist.entity->WorldPosition() + mist.iconOffset, at = camera.WorldToViewport(icon);
            if (at.x > 0 && at.x < 1 && at.y > -0.1f && at.y < 1) return;
            if (used == pointers.size()) pointers.push_back(&factory->Create());
            pointers[used++]->PointTo(*mist.entity, at, camera.WorldToScreen(icon));
        });
        for (; pointers.size() > used; pointers.pop_back()) factory->Remove(*pointers.back());
    }

    std::optional<LocalFactory<MistPointer>> factory;
    std::vector<Ref<MistPointer>> pointers;
};

COMPONENT(MistPointer)
COMPONENT(MistNotificationController)

}  // namespace
}  // namespace UI
