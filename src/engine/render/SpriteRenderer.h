#pragma once

#include "engine/render/Look.h"
#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

// A picture in the world, with its pivot at the object's origin.
class SpriteRenderer : public Renderer {
public:
    Sprite sprite;
    Color color;
    Look look;  // under the colour
    bool flipX = false, flipY = false;

    // In world units; zero is the picture's own size. A sliced picture keeps its borders, any other stretches.
    Vector2 size{};
    bool sliced = false;

    Vector2 Size() const;
    bool Covers(Vector2 worldPoint) const;  // with a part that is not transparent

    void Draw(Painter& painter) override;
    std::optional<Rect> LocalBounds() const override;

    FIELDS(SpriteRenderer, Inherited<Sorted>(*this), sprite, color, look, flipX, flipY, size, sliced)

protected:
    void DrawWith(Painter& painter, const Look& shading) const;
};

// A sprite of an entity's view. Beside its own colour and tint it has a material, through which the view shades all its
// sprites at once. Whoever wrote last wins: a new colour or tint goes into the material, and what is written into the
// material stays until then.
class SpriteMeshRenderer : public SpriteRenderer {
public:
    Color tint{0, 0, 0, 0};  // added

    // Sets the `look`. A different material than before also resets colour and tint.
    void SetSharedMaterial(const Look& shared);
    Look& Material();

    void Draw(Painter& painter) override;

    FIELDS(SpriteMeshRenderer, Inherited<SpriteRenderer>(*this), tint)

private:
    Look material;
    Color colorTaken, tintTaken{0, 0, 0, 0};
};
