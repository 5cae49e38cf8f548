#pragma once

#include <vector>

#include "engine/render/DrawList.h"
#include "engine/render/gl/GlObjects.h"

// The one texture that all pictures are drawn from. All of them in all their sizes would take a third of a gigabyte, so
// it holds only what has been seen, in the size in which it was seen. It grows when it is full, and starts afresh when
// it is full at its usual size.
class Atlas {
public:
    // Gradually: a frame uploads at most `bytesPerFrame`, and shows a picture in another size until the right one has
    // arrived. The smallest size of a new picture is always uploaded, so nothing is ever missing.
    enum class Upload { AtOnce, Gradually };
    static constexpr int bytesPerFrame = 1'900'000;

    // Brings in what the quads show, and turns their coordinates from those of a picture into those of the texture.
    // `origins` says which quad of the list each was cut from; without any they are the list's own.
    void Place(const DrawList& list, std::span<DrawList::Quad> quads, std::span<const int> origins, Upload upload);

    GLuint Texture() const { return texture; }
    int UploadedBytes() const { return uploaded; }  // by the last Place

    // It grows beyond the usual size only where the pictures of one frame need more.
    Vector2Int size{4096, 2048}, usualSize{4096, 3072};

private:
    struct Slot {
        const Picture* picture = nullptr;  // that it holds; a download may have put another behind the name
        Vector2Int corner{}, size{};
        int rows = 0;        // that are uploaded
        std::string pixels;  // until all are

        bool Shows(const Picture* wanted) const { return picture == wanted && rows == size.y; }
    };
    using Sizes = std::array<Slot, Picture::levels>;
    struct Need {
        int quad, name, level;
        const Picture* picture;
    };
    struct Shelf {
        int bottom, height, used;
    };

    void FindNeeds(const DrawList& list, int count, std::span<const int> origins);
    bool TakeRoom(Upload upload);
    void Bring(Upload upload);
    void Bring(Slot& slot, int level, int mostBytes);
    const Slot* BestSlot(const Need& need) const;
    std::optional<Vector2Int> FindRoom(Vector2Int pixels);
    void Grow();

    GLuint texture = 0;
    std::vector<Sizes> slots;  // by the index of the name
    std::vector<Shelf> shelves;
    std::vector<Need> needs;
    int uploaded = 0;
};
