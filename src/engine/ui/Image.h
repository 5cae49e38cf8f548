#pragma once

#include "engine/render/Painter.h"
#include "engine/ui/Graphic.h"

// From the left, from the bottom, or from the top with the clock.
ENUM(FillMethod, None, Horizontal, Vertical, Radial)

// A picture in the interface; without a sprite, a plain rectangle. A picture with borders keeps them as it stretches,
// and rim and shadow lie outside the rectangle. A texture, such as a captured screen, is shown as Sprite(texture).
class Image : public Graphic {
public:
    Sprite sprite;
    Sprite overrideSprite;  // shown instead for a while, as by a pressed button
    bool preserveAspect = false;
    float borderScale = 1;  // they also shrink by themselves where the rectangle is too small for them
    FillMethod fillMethod = FillMethod::None;
    float fillAmount = 1;
    // Along an axis on which this is above 0, the picture repeats at that size instead of stretching.
    Vector2 tileSize{};
    Vector2 tileOffset{};  // moves the tiles, which wrap round
    Look look;             // under the colour
    Effect effect;

    FIELDS(Image, sprite, Inherited<Graphic>(*this), preserveAspect, borderScale, fillMethod, fillAmount, tileSize,
           tileOffset, look)

    void SetSprite(Sprite picture) { sprite = picture; }

    float PreferredSize(int axis) override { return sprite.Size()[axis] - 2 * sprite.Overhang(); }
    void NoteInputs(LayoutInputs& inputs) const override;
    void Draw(Painter& painter, const Rect& rect, bool muted) override;

private:
    void DrawSliced(Painter& painter, const Sprite& shown, const Rect& rect, const Look& shading) const;
    void DrawTiled(Painter& painter, const Sprite& shown, const Rect& rect, const Look& shading) const;
    void DrawWhole(Painter& painter, const Sprite& shown, Rect rect, const Look& shading) const;
};
