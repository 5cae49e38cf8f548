#pragma once

#include "engine/data/OrderedMap.h"
#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

namespace Game {

// A picture that runs along the coast like a ribbon: the cliff, the beach, a line of foam.
struct CoastBand {
    Sprite sprite;
    // Where the picture's upper and lower edges run: x cells outward from the coastline, y world units below the land.
    Vector2 top{}, bottom{};
    int repeat = 1;     // how many points of the coastline one picture spans; a cell's side has three
    bool wall = false;  // drawn only where it faces the player, and darker towards the right
    float surf = 0;     // how many cells its lower edge swings in and out
    FIELDS(CoastBand, sprite, top, bottom, repeat, wall, surf)
};

struct CoastStyle {
    float margin = 0.2f;           // cells of meadow around the playable ground
    Color meadow;                  // fills the land
    std::vector<CoastBand> bands;  // from the lowest; the last one hides the edge of the fill
    std::vector<Sprite> tufts;     // grow on the meadow
    FIELDS(CoastStyle, margin, meadow, bands, tufts)
};

// Draws the land on which the cells lie: a meadow with a smooth outline, and bands along it. Its object is placed like
// a TileMap. The outline is traced when it is first drawn after a change.
class Coast : public Renderer {
public:
    enum class Land { Playable, Meadow };
    using Map = OrderedMap<Vector2Int, Land>;
    using Line = std::vector<Vector2>;

    CoastStyle style;
    Color light;  // multiplies all its colours

    void SetLand(Vector2Int cell, Land kind);
    void RemoveLand(Vector2Int cell);
    void Clear();

    // Closed lines on the grid, with the land on their left. They keep `margin` away from playable cells and may cut
    // the corners of meadow cells.
    static std::vector<Line> Trace(const Map& land, float margin);

    void Draw(Painter& painter) override;

private:
    // In the world. `outward` is one cell long.
    struct Point {
        Vector2 place, outward;
        bool isStraight;  // the line does not bend here
        Vector2 slope{};  // into which walls lean: `outward`, evened out around corners
    };

    void Build(const Affine& grid);
    static void SlopeWalls(std::vector<Point>& points);
    void FillMeadow();
    void DrawBand(Painter& painter, const CoastBand& band, const std::vector<Point>& line) const;

    Map land;
    bool changed = false;
    std::vector<std::vector<Point>> lines;
    std::vector<Rect> fill;
    std::vector<std::pair<Vector2, Sprite>> tufts;
};

}  // namespace Game
