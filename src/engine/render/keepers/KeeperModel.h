#pragma once

#include <array>
#include <cstdint>
#include <glm/gtc/type_precision.hpp>
#include <span>
#include <string>
#include <string_view>

#include "engine/core/Math.h"

// How a bone can move away from rest: lengths, then degrees, then shares. All are 0 at rest, so poses can be mixed.
enum class BoneMove { Side, Lift, Fore, Nod, Turn, Tilt, Stretch, Size };

struct KeeperPose {
    static constexpr int maxBones = 40, moveCount = 8;

    float& At(int bone, BoneMove move) { return moves[bone][static_cast<int>(move)]; }
    float At(int bone, BoneMove move) const { return moves[bone][static_cast<int>(move)]; }
    KeeperPose MixedWith(const KeeperPose& other, float share) const;

    std::array<std::array<float, moveCount>, maxBones> moves{};
};

// A species at one age, as it lies in its package: bones, and one mesh of which every point hangs on one bone.
struct KeeperModel {
    // At rest, as its parent sees it.
    struct Bone {
        int parent = -1;
        Vector3 at{}, turn{}, size{1};
        float shown = 1;                  // 0: only while a clip gives it a size
        Vector3 boxMiddle{}, boxReach{};  // around the points that hang on it
    };
    struct Vertex {
        Vector3 point;
        glm::i8vec4 normal;
        glm::i8vec4 edge;    // the way out of the shape, for the line around it, also where faces meet in a crease
        glm::u8vec4 traits;  // bone, width of the line, shine, nearness of paint
        glm::u8vec4 light, middle, dark, line;
    };
    struct Counts {
        int lined = 0;  // so many indices come first and have a line around them
        int headBone = 0;
    };

    // A keeper far away needs fewer corners than one that fills a window.
    struct Mesh {
        float fineness;
        float mostPixels;  // for one unit of the model; with more its corners would show
    };
    static constexpr Mesh meshes[] = {{0.6f, 50}, {1, 100}, {2, 1e9f}};
    static std::string NameOf(std::string_view species, int age, const Mesh& mesh);

    KeeperModel() = default;
    explicit KeeperModel(std::string_view bytes);  // throws DataError for a damaged one

    // How far the neck turns the head from where the pose holds it to the player's eyes.
    struct Glance {
        float share = 0;         // of the whole way
        float mostDegrees = 60;  // the neck allows no more, whatever the share
        Vector3 offset{};        // by how many degrees the face then nods, turns and tilts
    };

    // Where the bones are in the view: three rows of a matrix each. The first bone stays where it is, as its moves
    // carry the keeper over the board and are for whoever places its picture.
    using Places = std::array<glm::mat3x4, KeeperPose::maxBones>;
    // `angle` is from the player to the keeper's face. A keeper who looks left (below 0) is mirrored, to show the
    // pose's better side.
    Places PlaceBones(const KeeperPose& pose, float angle, Glance glance) const;
    Rect Extent(const Places& places) const;

    Counts counts;
    std::span<const Bone> bones;
    std::span<const Vertex> vertices;
    std::span<const std::uint16_t> indices;
};

// A keeper as it is to be seen in one frame.
struct KeeperPicture {
    // What its square shows, in units of the model, and how much of that is below the feet.
    static constexpr float width = 3, below = 0.62f;

    // The margin drawn around the keeper, as shares of its square: room for the outline, and for a pose one frame old.
    static constexpr float rim = 0.02f, slack = 0.02f;
    Rect Ink(float margin) const { return {glm::max(ink.min - margin, 0.f), glm::min(ink.max + margin, 1.f)}; }

    const void* owner = nullptr;
    const KeeperModel* model = nullptr;
    KeeperModel::Places places;
    bool mirrored = false;
    Rect rect;  // of the square
    Rect ink;   // in shares of it
};

// The same with its square on a sheet, from which it is drawn like a sprite.
struct KeeperJob {
    static constexpr int sheetSize = 2048;

    KeeperPicture picture;
    int sheet = 0;
    Vector2Int corner{};
    int pixels = 0;
    float line = 0;  // its width in pixels
    int quad = 0;    // the place in the list of the quad that shows the square
};
