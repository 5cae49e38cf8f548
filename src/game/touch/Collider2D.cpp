#include "game/touch/Collider2D.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/render/SpriteRenderer.h"

namespace Game {

COMPONENT(Collider2D)

namespace {

std::vector<Collider2D*>& Enabled() { return Frame::Current().Room<std::vector<Collider2D*>>(); }

// Gives LocalToWorld of many objects. Nearly all of them lie in one layer, whose own it works out only once.
class WorldTransforms {
public:
    Affine Of(const SceneObject& object) {
        constexpr std::size_t leastChildrenOfALayer = 32;
        if (&object == layer) return layerToWorld;
        const Affine toWorld = object.Parent() ? Of(*object.Parent()) * object.LocalToParent() : object.LocalToParent();
        if (object.Children().size() >= leastChildrenOfALayer) {
            layer = &object;
            layerToWorld = toWorld;
        }
        return toWorld;
    }

private:
    const SceneObject* layer = nullptr;
    Affine layerToWorld;
};

}  // namespace

std::vector<Collider2D*> Collider2D::Near(Vector2 worldPoint) {
    std::vector<Collider2D*> found;
    WorldTransforms transforms;
    for (Collider2D* collider : Enabled()) {
        const Affine toWorld = transforms.Of(collider->Object());
        if ((collider->box && collider->box->Contains(toWorld.Inverse().Point(worldPoint))) ||
            (collider->Picture() && Transformed(*collider->picture->LocalBounds(), toWorld).Contains(worldPoint)))
            found.push_back(collider);
    }
    return found;
}

std::vector<Collider2D*> Collider2D::OverlapPoint(Vector2 worldPoint) {
    std::vector<Collider2D*> found = Near(worldPoint);
    std::erase_if(found, [&](const Collider2D* collider) { return !collider->Overlaps(worldPoint); });
    return found;
}

const SpriteRenderer* Collider2D::Picture() const {
    if (!picture) picture = Object().Get<SpriteRenderer>();
    return picture.Get();
}

bool Collider2D::Surrounds(Vector2 worldPoint) const {
    constexpr float stride = 0.03f;  // world units
    const std::optional<Rect> bounds = Picture() ? picture->Bounds() : std::nullopt;
    const auto meetsInk = [&](Vector2 way) {
        for (Vector2 point = worldPoint; bounds->Contains(point); point += way)
            if (picture->Covers(point)) return true;
        return false;
    };
    return bounds &&
           ((meetsInk({-stride, 0}) && meetsInk({stride, 0})) || (meetsInk({0, -stride}) && meetsInk({0, stride})));
}

bool Collider2D::Overlaps(Vector2 worldPoint) const {
    const Affine toWorld = Object().LocalToWorld();
    if (toWorld.right == Vector2(0) || toWorld.up == Vector2(0)) return false;
    if (box && box->Contains(toWorld.Inverse().Point(worldPoint))) return true;
    return Picture() && picture->Covers(worldPoint);
}

void Collider2D::OnEnabled() {
    shownSince = clocks.real;
    place = Enabled().size();
    Enabled().push_back(this);
}

void Collider2D::OnDisabled() {
    Enabled()[place] = Enabled().back();
    Enabled()[place]->place = place;
    Enabled().pop_back();
}

}  // namespace Game
