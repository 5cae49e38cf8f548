#pragma once

#include <deque>
#include <unordered_map>
#include <vector>

#include "engine/render/Occlusion.h"
#include "engine/render/gl/GlObjects.h"
#include "engine/render/keepers/KeeperModel.h"

// The pictures of all keepers on screen. Each is drawn into a square of its own, twice as large as it will be seen, and
// from there placed like any other sprite.
class KeeperSheets {
public:
    KeeperSheets();

    // A square keeps its picture, so half of the keepers can be left as the last frame showed them. Those that
    // `occlusion` hides, as behind a dialog, cost nothing.
    void Draw(std::span<const KeeperJob> jobs, const Occlusion* occlusion, bool mayBeOneFrameOld);
    GLuint Texture(int sheet) const { return sheets[sheet].texture; }

private:
    struct Pass {
        Pass(const char* vertex, const char* fragment);
        GLuint program;
        GLint places, frame;
    };
    struct Square {
        const void *owner, *model;
        int sheet;
        Vector2Int corner;
        int pixels;
        bool operator==(const Square&) const = default;
    };

    void DrawSquare(const KeeperJob& job);

    const Pass geometryPass, outlinePass;
    const GLuint depth;  // one for all sheets, as each square is cleared before it is drawn
    std::deque<RenderTarget> sheets;
    std::unordered_map<const KeeperModel*, GLuint> meshes;
    std::vector<std::pair<Square, Rect>> drawn;  // by the last list, with their ink
    unsigned round = 0;
};
