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

constexpr float secondsOfFlight = 0.6f;  // of the view, to what a pointer shows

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
        constexpr float zoom = 5;
        CameraController* camera = GameStageController::CurrentCamera();
        if (!target || camera->IsLocked()) return;
        const Vector3 from = camera->Position(), to{Vector2(target->WorldPosition()), from.z};
        const auto move = [camera, from, to, fromZoom = camera->Zoom()](float share) {
            camera->SetZoom(Lerp(fromZoom, float(zoom), share));
            camera->SetPosition(Lerp(from, to, share));
        };
        Tween::Value(*camera, 0.f, 1.f, secondsOfFlight, move).SetEase(Ease::Linear);
    }

    Ref<GameEntity> target;
};

// Keeps a pointer for each ordinary mist that can be lifted and is off the screen or under a button. Another leads to
// one after the other of the things that the player may believe lost: what has just landed there, and bubbles that were
// left there before the visit.
class MistNotificationController : public BaseHudView {
public:
    Ref<SceneObject> container;  // its edges are where the pointers stand
    FIELDS(MistNotificationController, container)

    HudViewId Id() const override { return HudViewId::MistCursors; }

private:
    void Init() override {
        factory.emplace(*container);
        // Also behind a dialog, which hides the pointers and lets the game's time rest.
        const auto remember = [this](GameEntity& thing) { missed.push_back({&thing, clocks.game}); };
        untilDestroyed += FarLanding::LandedFarEvent.Subscribe([=](Cell, GameEntity& thing) { remember(thing); });
        untilDestroyed += GameManager::current->dragController->LeftOutOfSightEvent.Subscribe(remember);
        for (const Orb* bubble : GameManager::current->contentLayer->GetItems<Orb>())
            if (!CameraController::Sees(bubble->entity->GetCell())) remember(*bubble->entity);
    }
    void Subscribe() override {
        whileEnabled += GameManager::FrameStartEvent.Subscribe([this] { UpdatePointers(); });
    }

    struct Missed {
        Ref<GameEntity> thing;
        GameMoment since;
        double secondsSeen = 0;  // without a break
    };

    void UpdatePointers() {
        used = 0;
        GameManager::current->mistController->ForEach([this](const MistGenerator& mist) {
            const Vector2 icon = mist.entity->WorldPosition() + mist.iconOffset;
            if (mist.IsReadyToAutoOpen() && !IsSeen(icon, -0.1f)) PointTo(*mist.entity, icon);
        });
        ForgetFound();
        if (!missed.empty() && missed.back().secondsSeen == 0)
            PointTo(*missed.back().thing, PlaceOf(*missed.back().thing));
        for (; pointers.size() > used; pointers.pop_back()) factory->Remove(*pointers.back());
    }

    // What the player has found, and what has been out of sight for long. Each find gives time to look for the next.
    void ForgetFound() {
        constexpr double secondsToLook = 60;  // the player may be busy
        std::erase_if(missed, [](const Missed& each) {
            return !each.thing || clocks.game - each.since > secondsToLook ||
                   each.thing->Destination() == GameContentLayer::buffer;  // pushed off a full board, into a bubble
        });
        for (Missed& each : missed)
            each.secondsSeen = IsSeen(PlaceOf(*each.thing)) ? each.secondsSeen + clocks.gameDelta : 0;
        // A pointer may let the view fly past others.
        if (std::erase_if(missed, [](const Missed& each) { return each.secondsSeen > secondsOfFlight; }))
            for (Missed& each : missed) each.since = clocks.game;
    }
    static Vector2 PlaceOf(const GameEntity& thing) {
        return IsometricWorld::current->GridToGlobal(thing.Destination());
    }

    bool IsSeen(Vector2 place, float lowest = 0) const {
        const Camera& camera = GameStageController::CurrentCamera()->GetCamera();
        const Vector2 at = camera.WorldToViewport(place);
        const bool isOnScreen = at.x > 0 && at.x < 1 && at.y > lowest && at.y < 1;
        return isOnScreen && !IsUnderButton(camera.WorldToScreen(place));
    }

    void PointTo(GameEntity& target, Vector2 place) {
        const Camera& camera = GameStageController::CurrentCamera()->GetCamera();
        if (used == pointers.size()) pointers.push_back(&factory->Create());
        pointers[used++]->PointTo(target, camera.WorldToViewport(place), camera.WorldToScreen(place));
    }

    // Within the container, the pointers themselves would count.
    bool IsUnderButton(Vector2 screenPoint) const {
        RectTransform& area = RectTransform::Require(*container);
        return !area.LocalRect().Contains(area.LocalPoint(screenPoint)) && InputTools::MayHitInterface(screenPoint);
    }

    std::optional<LocalFactory<MistPointer>> factory;
    std::vector<Ref<MistPointer>> pointers;
    std::size_t used = 0;        // of them, in this frame
    std::vector<Missed> missed;  // the latest last
};

COMPONENT(MistPointer)
COMPONENT(MistNotificationController)

}  // namespace
}  // namespace UI
