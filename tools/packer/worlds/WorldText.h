#pragma once

#include "engine/core/Math.h"
#include "game/designs/GameWorldConfig.h"
#include "tools/packer/Packer.h"

namespace Pack {

// The kinds of name that worlds provide.
inline constexpr std::string_view worldKind = "world", goalKind = "thing under [goals] of a world";

// A line of a text under worlds/ without its comment.
struct TextLine {
    std::string text;
    std::vector<std::string> words;
    Place place;

    // Throws DataError when the word is missing or of another kind.
    float Number(std::size_t word) const;
    Vector2 Point(std::size_t word) const;  // "3:-1.5"
    Vector2Int Cell(std::size_t word) const;
};

// Hands over each line that is not empty. What `read` throws as a DataError is refused with that line.
void ReadLines(Packer& packer, const std::string& file, const std::function<void(const TextLine& line)>& read);

// A world as its designer writes it; worlds/garden.txt explains the signs.
struct WorldText {
    struct Sign {
        char letter = 0;
        Place place;
    };
    using Grid = OrderedMap<Vector2Int, Sign>;
    struct Item {
        std::string name;
        Vector2 at;
        Place place;
    };

    WorldText(Packer& packer, const std::string& file);

    Vector3 cameraStart{0, 0, 8};  // x, y, zoom
    float farthestZoom = 0;
    Rect bounds = Game::GameWorldConfig().bounds;
    Grid land, mist, ground;
    std::vector<Item> things, goals, scenery;
    // False when a section or a row of ground was refused. What lies on it cannot be judged then.
    bool hasSoundGround = true;

private:
    void ReadCamera(const TextLine& line);
    void ReadGrid(Grid& grid, const TextLine& line);

    int left = 0;  // the x of the first column in the grid that is being read
};

}  // namespace Pack
