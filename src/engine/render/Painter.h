#pragma once

#include <array>
#include <span>

#include "engine/render/Look.h"
#include "engine/render/Sprite.h"

class DrawOrder;
class SortingGroup;
class TextLayout;
struct DrawList;
struct KeeperPicture;

// What an animation may do to a picture of the interface beyond its look.
struct Effect {
    enum class Kind { None, Shining, Wave };

    Kind kind = Kind::None;
    float alpha = 0;                                           // how strong it is
    float edgePosition = 0, edgeWidth = 0;                     // a band of light across the picture
    float frequency = 0, onOff = 0, speed = 0, amplitude = 0;  // the picture flutters like a flag

    bool operator==(const Effect&) const = default;
};

// What renderers draw with, each thing over those before. It only writes a list, and leaves out what is off screen.
// Places are in the space of `transform`.
class Painter {
public:
    Painter(DrawList& list, DrawOrder& order);

    // Both are set anew for each renderer, which may change them as it likes.
    Affine transform;   // into the world
    float opacity = 1;  // multiplies the alpha of all

    // With its pivot at the origin, one unit of art being `scale` large.
    void DrawAtPivot(const Sprite& sprite, Vector2 scale, const Look& look);
    // The whole picture, its overhang too, stretched over the rectangle. An empty sprite gives a plain rectangle.
    void Draw(const Sprite& sprite, const Rect& rect, const Look& look = {});
    // After Draw. Where the rectangle is turned and the picture reaches its edges, lets them fade out over one pixel.
    void SmoothEdges(const Sprite& sprite, const Rect& rect, const Look& look = {});
    // The borders keep their size, times `borderScale`; the middle stretches.
    void DrawSliced(const Sprite& sprite, const Rect& rect, const Look& look = {}, float borderScale = 1);
    // Only a part of what Draw would show, in shares of the rectangle: a bar that fills.
    void DrawPart(const Sprite& sprite, const Rect& rect, const Rect& part, const Look& look = {});
    // Only a sector around the middle: a dial. 90 is up, and a negative sweep goes with the clock.
    void DrawSector(const Sprite& sprite, const Rect& rect, float fromDegrees, float sweep, const Look& look = {});

    struct Corner {
        Vector2 position{};
        Vector2 share{0.5f};  // of the picture, from its lower left
        Color color;
        FIELDS(Corner, position, share, color)
    };
    // Any four corners, in their order around it; a triangle says its last one twice.
    void DrawQuad(const Sprite& sprite, const std::array<Corner, 4>& corners, const Look& look = {});

    // The layout's box has its lower left corner at `origin`. Letters beyond `visibleLetters` are left out.
    void DrawText(const TextLayout& text, Vector2 origin, Color tint = {}, int visibleLetters = -1);
    void DrawKeeper(const KeeperPicture& keeper, const Look& look);
    // All renderers of an embedded group, here and now: under the present clip and opacity.
    void DrawEmbedded(const SortingGroup& group);

    // Until the matching PopClip, only what is inside shows. Clips nest. The rectangle stays upright on the screen.
    void PushClip(const Rect& rect);
    // The same with the shape of a picture, sliced if it has borders.
    void PushMask(const Sprite& sprite, const Rect& rect, float borderScale = 1);
    void PopClip();

    // For the pictures that follow, until it is set to none. It spans the rectangle.
    void SetEffect(const Effect& effect, const Rect& rect = {});

    // Before this call, what the camera shows always moves. What follows may be kept as a picture: see StillPart.
    void BeginStill();

    // Takes this share of the colour out of all that follows, until it is set to 0.
    void SetGrey(float share);

    bool Sees(const Rect& rect) const;
    Rect VisibleRect() const;     // around all that can show
    float PixelsPerUnit() const;  // under the present transform

private:
    void DrawShares(const Sprite& sprite, const Rect& rect, const Rect& shares, const Look& look);
    void DrawInkedQuad(const Sprite& sprite, const std::array<Corner, 4>& corners, const Look& look);

    DrawList& list;
    DrawOrder& order;
};
