#pragma once

#include <glm/gtc/type_precision.hpp>
#include <memory>
#include <vector>

#include "engine/render/Painter.h"
#include "engine/render/Picture.h"
#include "engine/render/keepers/KeeperModel.h"

class Gpu;
struct TextureContent;

// One picture of the game, written down: quads in the order of drawing, in as few runs as their textures allow. Writing
// it needs no graphics card, and the next picture reuses its memory.
struct DrawList {
    struct Vertex {
        Vertex() {}  // not cleared: each is written right away

        Vector2 position;   // in the world
        glm::u16vec2 uv;    // in the picture's slot, or in the run's texture
        glm::u8vec4 tint;   // multiplied by alpha
        glm::u8vec4 extra;  // of pictures: offset and grey; of glyphs: where the edge is, and how sharp
    };

    using Quad = std::array<Vertex, 4>;

    // The picture of a quad that is neither a glyph nor a keeper.
    struct Shape {
        const Picture* picture = nullptr;
        Symbol name;                // none for a texture
        std::optional<Rect> place;  // if it is upright: where in the world the picture's shares 0 and 1 lie
        float sliceScale = 0;       // of a slice: world units for one of art in the borders, however it is stretched
    };

    enum class Shader { Sprite, Gradient, Keeper, Text, Mask, Unmask, Shining, Wave, Count };

    // What a run is drawn with. It shows the atlas unless a texture or a sheet of keepers is named.
    struct Source {
        Shader shader = Shader::Sprite;
        int sheet = -1;
        TextureContent* texture = nullptr;
        bool operator==(const Source&) const = default;
    };
    struct Setting {
        Rect view, clip;  // in the world
        int masks = 0;    // inside how many it is drawn
        Effect effect;
        Rect effectRect;
    };
    struct Run {
        Source source;
        Setting setting;
        int firstQuad = 0;
    };
    struct Clip {
        Rect before;
        int firstMaskQuad = 0, maskQuads = 0;
        Source maskSource;
    };

    void Begin(Vector2Int pixels, Color ground);
    void LookAt(const Rect& view);
    Setting& ChangeSetting() {
        settingChanged = true;
        return setting;
    }

    // Room for four vertices.
    Vertex* AddQuad(const Source& source) {
        if (settingChanged || runs.back().source != source) BeginRun(source);
        vertices.resize(vertices.size() + 4);
        shapes.emplace_back();
        return &vertices.back() - 3;
    }
    // The same before a quad that is there already, in a run of its own that fills the view.
    Vertex* InsertQuad(int quad, const Source& source, const Rect& view);
    void HideQuad(int quad);
    int QuadCount() const { return static_cast<int>(vertices.size() / 4); }

    // Reserves a square of a sheet for the keeper, as near to the wanted size in pixels as there is room for.
    const KeeperJob& AddKeeper(const KeeperPicture& keeper, float pixels, float line);

    Vector2Int pixels{};
    Color ground;
    float time = 0;  // engine seconds, for effects
    std::vector<Vertex> vertices;
    std::vector<Shape> shapes;  // one for each quad
    std::vector<Run> runs;
    std::vector<KeeperJob> keepers;
    std::vector<std::shared_ptr<TextureContent>> textures;
    std::vector<int> stillParts;  // for each camera, the first quad that StillPart may keep
    std::vector<Rect> patches;    // if there are any, only these pixels are cleared, and the rest stays

    // The current state while the list is being recorded.
    Setting setting;
    std::vector<Clip> clips;
    std::optional<Shader> shaderOfMask;
    float grey = 0;

private:
    void BeginRun(const Source& source);

    bool settingChanged = true;
    int shelfHeight = 0;
};

// What a Texture shows: a list or pixels until it is first drawn, from then on a texture on the graphics card.
struct TextureContent : std::enable_shared_from_this<TextureContent> {
    ~TextureContent();

    Picture picture;
    Vector2Int size{};
    std::unique_ptr<DrawList> list;
    bool blurred = false;
    std::string pixels;  // rows from the bottom, multiplied by alpha

    // Of a part of the screen's picture, which lies where it was taken from: the cells of Occlusion with ink, and those
    // that are full of it.
    bool isPartOfScreen = false;
    std::vector<unsigned __int128> inked, covered;

    Ref<Referable> gpu;
    unsigned id = 0;
};
