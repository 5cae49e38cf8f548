#include "game/views/entity/Figure.h"

#include "game/camera/Collider2D.h"
#include "game/views/entity/GameEntityView.h"

namespace Game {

// What a finger may touch of a model is near to what is seen.
Rect FigureOf(const GameEntityView& view) {
    const bool isModel = view.body && !dynamic_cast<const SpriteRenderer*>(view.body.Get());
    const Collider2D* collider = isModel ? view.body->Object().Get<Collider2D>() : nullptr;
    if (!collider || !collider->box) return view.bounds;
    return Transformed(*collider->box, view.body->Object().LocalToParent());
}

}  // namespace Game
