#pragma once

#include <vector>

#include "engine/render/DrawList.h"
#include "engine/render/gl/GlObjects.h"

// The one texture that all pictures are drawn from. All of them in all their sizes would take a third of a gigabyte, so
// it holds only what has been seen, in the size in which it was seen. When it is full it starts afresh.
class Atlas {
public:
    // Brings in what the quads show, and turns their coordinates from those of a picture into those of the texture.
    // `origins` says which quad of the list each was cut from; without any they are the list's own.
    void Place(const DrawList& list, std::span<DrawList::Quad> quads, std::span<const int> origins);

    GLuint Texture() const { return texture; }

    // It grows by itself where the pictures of one frame need more.
    Vector2Int size{4096, 2048};

private:
    struct Slot {
        const Picture* picture = nullptr;  // that it holds; a download may have put another behind the name
        Vector2 corner{}, size{};          // in shares of the texture
    };
    struct Shelf {
        int bottom, height, used;
    };

    bool FindSlots(const DrawList& list, int count, std::span<const int> origins);
    std::optional<Slot> Upload(const DrawList::Shape& shape, int level);
    std::optional<Vector2Int> FindRoom(Vector2Int pixels);
    void StartAfresh(bool larger);

    GLuint texture = 0;
    std::vector<std::array<Slot, Picture::levels>> slots;  // by the index of the name
    std::vector<Shelf> shelves;
    std::vector<Slot> slotsOfQuads;
};
