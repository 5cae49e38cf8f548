#include "game/views/entity/Figure.h"

#include "game/touch/Collider2D.h"
#include "game/views/entity/GameEntityView.h"

namespace Game {

// A model has no picture to measure; its touch box is close to its visible size.
Rect FigureOf(const GameEntityView& view) {
    const bool isModel = view.body && !dynamic_cast<const SpriteRenderer*>(view.body.Get());
    const Collider2D* collider = isModel ? view.body->Object().Get<Collider2D>() : nullptr;
    if (!collider || !collider->box) return view.bounds;
    return Transformed(*collider->box, view.body->Object().LocalToParent());
}

}  // namespace Game
