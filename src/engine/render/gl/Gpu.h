#pragma once

#include <optional>

#include "engine/render/Occlusion.h"
#include "engine/render/gl/KeeperSheets.h"
#include "engine/render/gl/Shaders.h"

// Turns lists into pixels. It draws with the window's context; without a window it makes one that nobody sees. All that
// it needs on the graphics card is made at its first use, each picture of the atlas too.
class Gpu : public Referable {
public:
    static Gpu& Current();
    // Throws when there is no way to draw on this machine.
    Gpu();
    ~Gpu() override;

    void DrawToWindow(const DrawList& list);
    void DrawTo(const RenderTarget& target, const DrawList& list);

    // On where the processor draws; a graphics card is faster without it.
    std::optional<Occlusion> occlusion;

private:
    void OpenUnseenContext();
    void Prepare(const DrawList& list, bool forWindow);
    void PrepareAtlas();
    void UploadPicture(Symbol name);
    void Realise(TextureContent& texture);
    void Blur(const RenderTarget& target);
    void UploadQuads(std::span<const std::byte> quads);
    void Play(const DrawList& list);
    GLuint TextureOf(const DrawList::Source& source);

    void *display = nullptr, *context = nullptr;  // only without a window
    GLuint atlas = 0, glyphs = 0, blur = 0;
    const char* atlasAsset = nullptr;
    std::vector<bool> uploaded;  // by the index of the picture
    GLuint vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    int indexedQuads = 0;
    std::array<std::optional<RunProgram>, static_cast<int>(DrawList::Shader::Count)> programs;
    std::optional<KeeperSheets> keepers;
};
