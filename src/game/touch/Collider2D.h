#pragma once

#include <optional>

#include "engine/core/Object.h"
#include "engine/data/MathFields.h"

class SpriteRenderer;

namespace Game {

// Where a finger can touch something on the board: the picture on its object, as far as that is not transparent, and
// a box.
class Collider2D : public Component {
public:
    std::optional<Rect> box;  // in its object's space
    FIELDS(Collider2D, box)

    // The enabled colliders that contain the point, in no particular order.
    static std::vector<Collider2D*> OverlapPoint(Vector2 worldPoint);
    // Those whose box or picture has the point within its bounds: a quick test that leaves only a few of a whole
    // garden.
    static std::vector<Collider2D*> Near(Vector2 worldPoint);
    bool Overlaps(Vector2 worldPoint) const;
    // Whether its picture has a gap at the point, such as between a stem and its bloom or two columns.
    bool Surrounds(Vector2 worldPoint) const;
    RealMoment ShownSince() const { return shownSince; }

    void OnEnabled() override;
    void OnDisabled() override;

private:
    const SpriteRenderer* Picture() const;

    std::size_t place = 0;
    RealMoment shownSince;
    mutable Ref<SpriteRenderer> picture;
};

}  // namespace Game
