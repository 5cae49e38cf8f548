/*
 * Draws a sprite with its pivot at the object's origin, and uses the same scale for drawing,
 * bounds and hit tests so that they agree. DrawWith chooses between stretching and slicing.
 * SpriteMeshRenderer adds a material, which Material brings up to date with the colour and tint
 * fields before each drawing.
 */
#include "engine/render/SpriteRenderer.h"

#include "engine/core/ComponentClass.h"
#include "engine/render/Painter.h"

COMPONENT(SpriteRenderer)
COMPONENT(SpriteMeshRenderer)

namespace {

// World units for one unit of art; below zero where it is mirrored.
Vector2 ScaleOf(const SpriteRenderer& renderer) {
    // A width of 2 for a picture 100 units wide gives 0.02. The lower limit keeps a missing
    // sprite, whose size is zero, from dividing by zero.
    const Vector2 scale =
        renderer.size == Vector2() ? Vector2(1 / artPerUnit) : renderer.size / glm::max(renderer.sprite.Size(), 1e-6f);
    return scale * Vector2(renderer.flipX ? -1 : 1, renderer.flipY ? -1 : 1);
}

bool IsNear(const Color& a, const Color& b) {
    const Color way = a - b;
    // Compares squared distances, so colours count as equal when less than 0.00001 apart.
    return way.r * way.r + way.g * way.g + way.b * way.b + way.a * way.a < 1e-10f;
}

}  // namespace

Vector2 SpriteRenderer::Size() const { return size == Vector2() ? sprite.Size() / artPerUnit : size; }

bool SpriteRenderer::Covers(Vector2 worldPoint) const {
    const Affine transform = Object().LocalToWorld();
    // The cheap test against the upright rectangle comes first and spares most points the inverse
    // transform.
    if (!Transformed(*LocalBounds(), transform).Contains(worldPoint)) return false;
    // Undoes the object's transform, then the scale. Dividing by a negative scale also undoes the
    // mirroring.
    return sprite.Covers(transform.Inverse().Point(worldPoint) / ScaleOf(*this));
}

std::optional<Rect> SpriteRenderer::LocalBounds() const {
    const Rect ink = sprite.Ink();
    const Vector2 scale = ScaleOf(*this);
    // The centre keeps the sign of the scale, as mirroring moves it to the other side of the
    // pivot, but a size must stay positive.
    return Rect::Around(ink.Center() * scale, ink.Size() * glm::abs(scale));
}

void SpriteRenderer::Draw(Painter& painter) { DrawWith(painter, look.Under({.color = color})); }

void SpriteRenderer::DrawWith(Painter& painter, const Look& shading) const {
    if (!sliced || !sprite) return painter.DrawAtPivot(sprite, ScaleOf(*this), shading);
    // DrawSliced gets a rectangle that is not mirrored, so the mirroring goes into the painter's
    // transform.
    if (flipX) painter.transform.right *= -1;
    if (flipY) painter.transform.up *= -1;
    // With the pivot at (0.5, 0) and a size of 2 x 1, the rectangle runs from (-1, 0) to (1, 1).
    const Vector2 corner = -sprite.Pivot() * Size();
    painter.DrawSliced(sprite, {corner, corner + Size()}, shading, 1 / artPerUnit);
}

void SpriteMeshRenderer::SetSharedMaterial(const Look& shared) {
    if (shared == look) return;
    look = shared;
    // Noting both values as taken keeps the next Material call from seeing a change that is
    // already in.
    material = {.color = colorTaken = color, .offset = tintTaken = tint};
}

// Clips and tweens write the fields directly, so a change is noticed here rather than in a setter.
Look& SpriteMeshRenderer::Material() {
    // Compares with the value last taken, not with the material, so what a view wrote into the
    // material survives until the field itself changes.
    if (!IsNear(color, colorTaken)) material.color = colorTaken = color;
    if (!IsNear(tint, tintTaken)) material.offset = tintTaken = tint;
    return material;
}

void SpriteMeshRenderer::Draw(Painter& painter) { DrawWith(painter, look.Under(Material())); }
