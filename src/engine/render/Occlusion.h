#pragma once

#include <algorithm>
#include <vector>

#include "engine/render/DrawList.h"

// The screen in small cells: a bit for each in a row, and rows from the bottom.
struct ScreenGrid {
    using Cells = unsigned __int128;

    explicit ScreenGrid(Vector2 pixels);
    int RowCount() const { return CeilToInt(pixels.y / cell.y); }
    Cells Touched(float left, float right) const;  // by what lies between
    Cells Filled(float left, float right) const;

    // What a picture does to a row of cells when its shares 0 and 1 lie at the corners of `place`, in pixels.
    struct Ink {
        Cells inked, solid;
    };
    Ink InkOf(const Picture& picture, const Rect& place, int row) const;

    Vector2 pixels, cell;
};

// Cuts from a list what would not show: parts of pictures that are transparent, or behind opaque ones. The garden has
// some ten layers of sea, shore, ground and mist at each pixel, and each of them costs time and battery.
//
// It goes from the front to the back and keeps a coarse grid of what is covered already.
class Occlusion {
public:
    void Cut(const DrawList& list);
    bool Shows(int quad) const { return std::ranges::binary_search(origins, quad); }  // of the list, at least in part

    // The quads that remain visible, in drawing order, and for each the list's quad that it was cut from.
    std::vector<DrawList::Quad> quads;
    std::vector<int> origins;

    // The rows of the grid: cells with ink, and those that nothing behind shows through.
    using Cells = ScreenGrid::Cells;
    std::vector<Cells> inked, covered;

private:
    void CutQuad(const DrawList::Vertex* vertices, const DrawList::Shape& shape, bool covers);
    void FindShown(const Picture& picture, const Rect& place, const Rect& box, bool covers);
    float FindPieces(const Rect& box);

    // The view of the run that is being cut. All other coordinates here are pixels.
    Vector2 viewCorner{}, pixelsPerUnit{};
    Rect clip;

    ScreenGrid grid{{}};
    std::vector<Cells> shown;      // of the quad that is being cut
    int firstRow = 0, endRow = 0;  // which it touches
    std::vector<Rect> pieces;
};
