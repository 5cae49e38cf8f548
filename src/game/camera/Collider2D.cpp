#include "game/camera/Collider2D.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/render/SpriteRenderer.h"

namespace Game {

COMPONENT(Collider2D)

static std::vector<Collider2D*>& Enabled() { return Frame::Current().Room<std::vector<Collider2D*>>(); }

std::vector<Collider2D*> Collider2D::OverlapPoint(Vector2 worldPoint) {
    std::vector<Collider2D*> found;
    for (Collider2D* collider : Enabled())
        if (collider->Overlaps(worldPoint)) found.push_back(collider);
    return found;
}

std::vector<Collider2D*> Collider2D::SurroundPoint(Vector2 worldPoint) {
    std::vector<Collider2D*> found;
    for (Collider2D* collider : Enabled())
        if (collider->Surrounds(worldPoint)) found.push_back(collider);
    return found;
}

bool Collider2D::Surrounds(Vector2 worldPoint) const {
    constexpr float stride = 0.03f;  // world units
    constexpr int strides = 10;
    const SpriteRenderer* picture = Object().Get<SpriteRenderer>();
    if (!picture || !picture->Bounds()->Contains(worldPoint)) return false;
    const auto meetsInk = [&](Vector2 way) {
        for (int i = 1; i <= strides; ++i)
            if (picture->Covers(worldPoint + way * (stride * i))) return true;
        return false;
    };
    return (meetsInk({-1, 0}) && meetsInk({1, 0})) || (meetsInk({0, -1}) && meetsInk({0, 1}));
}

bool Collider2D::Overlaps(Vector2 worldPoint) const {
    const Affine toWorld = Object().LocalToWorld();
    if (toWorld.right == Vector2(0) || toWorld.up == Vector2(0)) return false;
    if (box && box->Contains(toWorld.Inverse().Point(worldPoint))) return true;
    const SpriteRenderer* picture = Object().Get<SpriteRenderer>();
    return picture && picture->Covers(worldPoint);
}

void Collider2D::OnEnabled() {
    place = Enabled().size();
    Enabled().push_back(this);
}

void Collider2D::OnDisabled() {
    Enabled()[place] = Enabled().back();
    Enabled()[place]->place = place;
    Enabled().pop_back();
}

}  // namespace Game
