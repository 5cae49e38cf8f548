#pragma once

#include "engine/render/DrawList.h"

// Most of what a camera shows stands still: the land and what sleeps on it, the interface. Whatever has not changed for
// a while, and lies over nothing that moves, is kept in a texture, which is drawn in its place. Where that changes,
// only a patch of the texture is painted anew.
class StillPart {
public:
    // Replaces what is kept of these quads.
    void Replace(DrawList& list, int first, int end);

private:
    struct Known {
        bool IsSame(const Known& other) const;

        DrawList::Quad quad;
        DrawList::Shape shape;
        DrawList::Source source;
        Rect clip;
        bool canBeKept = false;
        int pictures = 0;     // that have shown it just so
        bool isKept = false;  // in the texture
    };

    void Remember(const DrawList& list, int first, int end);
    void CompareWithLast();
    void ChooseKept();
    void Spoil(const Known& quad);
    void Spoil(Rect patch);
    void Paint();
    void PutTexture(DrawList& list, int first) const;
    Rect ToPixels(const Rect& rect) const;
    Rect PixelsOf(const Known& quad) const;

    Vector2Int pixels{};
    Rect view;
    std::vector<Known> known, last;  // the quads of this picture, and of the one before
    std::vector<Rect> spoilt;        // pixels of the texture that are to be painted anew
    std::shared_ptr<TextureContent> texture;
};

// Those of all cameras.
class StillParts {
public:
    void Replace(DrawList& list);

private:
    std::vector<StillPart> parts;
};
