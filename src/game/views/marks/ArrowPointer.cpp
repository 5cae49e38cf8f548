#include "game/views/marks/ArrowPointer.h"

#include "app/GameTime.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "engine/render/Screen.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/view/ViewComponent.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"

namespace Game {

COMPONENT(SlidingHand)
COMPONENT(ArrowPointer)

void SlidingHand::OnLateUpdate() {
    Object().SetPosition(Object().Parent()->Position() + Vector3(way * share, 0));
    if (turns) Object().localRotation = glm::degrees(std::atan2(way.y, way.x));
}

void ArrowPointer::OnCreated() {
    EffectView::OnCreated();
    moves = Root().PositionUpdateEvent.Subscribe([this] { Align(); });
}

void ArrowPointer::SetTarget(GameEntity& target) {
    Root().SetTarget(&target);
    seenAt = 0;
    SetWanted(!isHand);
    ClipPlayer* clips = view->Get<ClipPlayer>();
    if (const float length = clips ? clips->Length(clips->defaultClip) : 0; length > 0)
        clips->Play({}, static_cast<float>(std::fmod(clocks.engine.value / length, 1)));
}

void ArrowPointer::SetWanted(bool value) {
    if (!wanted) lookAgainAt = 0;
    wanted = value;
    OnUpdate();
}

void ArrowPointer::OnUpdate() {
    constexpr double cloudsRollAside = 0.8;  // seconds
    const GameEntity* target = Root().Target();
    if (target && target->view && !target->view->Visible()) seenAt = clocks.engine.value + cloudsRollAside;
    const bool isBehindDialog = isHand && App::GameTime::Pause();  // no touch would reach its thing
    view->SetActive(wanted && !isBehindDialog && clocks.engine.value >= seenAt);
    if (isHand && view->IsActive()) KeepInReach();
}

// Signs open and other things move while it points.
void ArrowPointer::KeepInReach() {
    constexpr double secondsBetweenLooks = 0.5;
    const GameEntity* target = Root().Target();
    if (!target || !target->view || clocks.engine.value < lookAgainAt) return;
    lookAgainAt = clocks.engine.value + secondsBetweenLooks;
    touch = GameManager::current->Get<PickController>()->FindPlaceToTouch(*target) - target->view->GetBounds().Center();
    Align();
}

void ArrowPointer::Slide(Vector2 way) const {
    for (SlidingHand* part : tip->GetInTree<SlidingHand>()) part->way = way;
}

void ArrowPointer::Align() const {
    const GameEntity* target = Root().Target();
    if (!target || !target->view) return;
    const Rect bounds = target->view->GetBounds();
    view->SetPosition({bounds.Center().x, bounds.max.y + PADDING, 0});
    if (isHand) {
        // Near the right edge of the screen it comes from the left, or most of it would be beyond.
        const Vector2 place = bounds.Center() + touch;
        const float room = Screen::Current().Size().x - InputTools::WorldToScreen(place).x;
        tip->localScale.x = std::copysign(tip->localScale.x, room - 3 * InputTools::FingerError());
        return tip->SetPosition({place, 0});
    }

    // A pin comes from the side where it would hide another of the things that it asks for.
    const Rect picture = target->view->GetPicture();
    const Vector2 top{picture.Center().x, picture.max.y}, head = top + Vector2(0, PADDING);
    const bool hides = std::ranges::any_of(
        GameManager::current->contentLayer->GetEntities(target->Type()), [&](const GameEntity* other) {
            return other != target && other->view && other->view->GetBounds().Contains(head);
        });
    tip->SetPosition({hides ? Vector2(picture.max.x, picture.Center().y) : top, 0});
    tip->localRotation = hides ? -90 : 0;
}

}  // namespace Game
