#include "engine/animation/Tween.h"
#include "engine/core/ComponentClass.h"
#include "engine/render/Camera.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "game/camera/CameraController.h"
#include "game/camera/FarLanding.h"
#include "game/core/GameContentLayer.h"
#include "game/core/IsometricWorld.h"
#include "game/core/components/LandComponents.h"
#include "game/core/components/StorageComponents.h"
#include "game/data/TechEntities.h"
#include "game/land/MistController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/DragController.h"
#include "game/touch/InputTools.h"
#include "ui/elements/LocalFactory.h"
#include "ui/features/UiEntityView.h"
#include "ui/hud/BaseHudView.h"

using namespace Game;

namespace UI {
namespace {

// A plain bubble is clear, and so known by what it holds.
EntityType PictureOf(const GameEntity& thing) {
    Storehouse* bubble = thing.Type() == OrbType::Standard ? thing.Get<Storehouse>() : nullptr;
    const EntityType content = bubble && bubble->First() ? bubble->First()->GetPreviewType() : EntityType();
    return content ? content : thing.Type();
}

// A button at the edge of the screen, whose arrow points to something beyond it.
class MistPointer : public UiElementFeature {
public:
    Ref<RectTransform> arrow;
    Ref<SceneObject> lock;  // for a mist; anything else has its own picture
    Ref<UiEntityView> picture;
    FIELDS(MistPointer, arrow, lock, picture)

    void PointTo(GameEntity& pointed, Vector2 viewportPoint, Vector2 screenPoint) {
        target = &pointed;
        const bool isMist = pointed.Get<MistGenerator>();
        lock->SetActive(isMist);
        picture->SetEntity(isMist ? EntityType() : PictureOf(pointed));
        Rectangle().anchors.min = Rectangle().anchors.max = glm::clamp(viewportPoint, 0.f, 1.f);
        const Vector2 vector = screenPoint - Rectangle().ScreenPoint();
        arrow->Object().localRotation = glm::degrees(std::atan2(vector.y, vector.x));
    }

private:
    void Subscribe() override {
        whileEnabled += Object().Get<Button>()->ClickEvent.Subscribe([this] { OnClick(); });
    }

    // The tweens belong to the camera, for the pointer goes as soon as its target comes into sight.
    void OnClick() const {
        constexpr float zoom = 5, seconds = 0.6f;
        CameraController* camera = GameStageController::CurrentCamera();
        if (!target || camera->IsLocked()) return;
        const Vector3 from = camera->Position(), to{Vector2(target->WorldPosition()), from.z};
        const auto move = [camera, from, to, fromZoom = camera->Zoom()](float share) {
            camera->SetZoom(Lerp(fromZoom, float(zoom), share));
            camera->SetPosition(Lerp(from, to, share));
        };
        Tween::Value(*camera, 0.f, 1.f, seconds, move).SetEase(Ease::Linear);
    }

    Ref<GameEntity> target;
};

// Keeps a pointer for each ordinary mist that can be lifted and is off the screen or under a button, and for a while
// also for what has just landed there. For the first minute of a visit another leads to one after the other of the
// bubbles that were left out of sight before.
class MistNotificationController : public BaseHudView {
public:
    Ref<SceneObject> container;  // its edges are where the pointers stand
    FIELDS(MistNotificationController, container)

    HudViewId Id() const override { return HudViewId::MistCursors; }

private:
    void Init() override {
        factory.emplace(*container);
        // Also behind a dialog, which hides the pointers and lets the game's time rest.
        const auto remember = [this](GameEntity& thing) {
            landed = &thing;
            landedAt = clocks.game;
        };
        untilDestroyed += FarLanding::LandedFarEvent.Subscribe([=](Cell, GameEntity& thing) { remember(thing); });
        untilDestroyed += GameManager::current->dragController->LeftOutOfSightEvent.Subscribe(remember);
        for (const Orb* bubble : GameManager::current->contentLayer->GetItems<Orb>())
            if (!CameraController::Sees(bubble->entity->GetCell())) leftBefore.push_back(bubble->entity);
        enteredAt = clocks.game;
    }
    void Subscribe() override {
        whileEnabled += GameManager::FrameStartEvent.Subscribe([this] { UpdatePointers(); });
    }

    void UpdatePointers() {
        used = 0;
        // The first pointer lies beneath the others.
        while (!leftBefore.empty() && !LeadTo(leftBefore.back(), enteredAt)) leftBefore.pop_back();
        GameManager::current->mistController->ForEach([this](const MistGenerator& mist) {
            if (mist.IsReadyToAutoOpen()) PointTo(*mist.entity, mist.entity->WorldPosition() + mist.iconOffset);
        });
        if (!LeadTo(landed, landedAt)) landed = nullptr;
        for (; pointers.size() > used; pointers.pop_back()) factory->Remove(*pointers.back());
    }

    // False if the player sees it or has had time to look.
    bool LeadTo(const Ref<GameEntity>& thing, GameMoment since) {
        constexpr double secondsToLook = 60;  // the player may be busy
        return thing && clocks.game - since <= secondsToLook &&
               PointTo(*thing, IsometricWorld::current->GridToGlobal(thing->Destination()));
    }

    // False if the player sees it.
    bool PointTo(GameEntity& target, Vector2 place) {
        const Camera& camera = GameStageController::CurrentCamera()->GetCamera();
        const Vector2 at = camera.WorldToViewport(place), screenPoint = camera.WorldToScreen(place);
        const bool isOnScreen = at.x > 0 && at.x < 1 && at.y > -0.1f && at.y < 1;
        if (isOnScreen && !IsUnderButton(screenPoint)) return false;
        if (used == pointers.size()) pointers.push_back(&factory->Create());
        pointers[used++]->PointTo(target, at, screenPoint);
        return true;
    }

    // Within the container, the pointers themselves would count.
    bool IsUnderButton(Vector2 screenPoint) const {
        RectTransform& area = RectTransform::Require(*container);
        return !area.LocalRect().Contains(area.LocalPoint(screenPoint)) && InputTools::MayHitInterface(screenPoint);
    }

    std::optional<LocalFactory<MistPointer>> factory;
    std::vector<Ref<MistPointer>> pointers;
    std::size_t used = 0;  // of them, in this frame
    Ref<GameEntity> landed;
    std::vector<Ref<GameEntity>> leftBefore;
    GameMoment landedAt, enteredAt;
};

COMPONENT(MistPointer)
COMPONENT(MistNotificationController)

}  // namespace
}  // namespace UI
