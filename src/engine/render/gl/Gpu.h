#pragma once

#include <optional>

#include "engine/render/Occlusion.h"
#include "engine/render/gl/Atlas.h"
#include "engine/render/gl/KeeperSheets.h"
#include "engine/render/gl/Shaders.h"

// Turns lists into pixels. It draws with the window's context; without a window it makes one that nobody sees. All that
// it needs on the graphics card is made at its first use.
class Gpu : public Referable {
public:
    static Gpu& Current();
    // Throws when there is no way to draw on this machine.
    Gpu();
    ~Gpu() override;

    // A keeper moves well enough if it is drawn anew in every second of the window's frames, but not if most are
    // skipped.
    void DrawToWindow(const DrawList& list, bool drawsEveryFrame = true);
    void DrawTo(const RenderTarget& target, const DrawList& list, Atlas::Upload upload = Atlas::Upload::AtOnce);

    std::optional<Occlusion> occlusion{std::in_place};  // always there, but for tests and benchmarks that compare
    Atlas atlas;
    std::vector<DrawList::Quad> quads;  // of the last list, as they were drawn

private:
    void OpenUnseenContext();
    void Prepare(const DrawList& list, bool mayBeOneFrameOld);
    void Realise(TextureContent& texture);
    void RealisePatches(TextureContent& texture);
    void Blur(const RenderTarget& target);
    void UploadQuads(const DrawList& list, Atlas::Upload upload);
    void Play(const DrawList& list);
    void BindBehindMask(const DrawList::Run& run, Vector2Int pixels);
    GLuint TextureOf(const DrawList::Source& source);

    void *display = nullptr, *context = nullptr;  // only without a window
    GLuint glyphs = 0, blur = 0;
    GLuint vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    int indexedQuads = 0;
    std::array<std::optional<RunProgram>, static_cast<int>(DrawList::Shader::Count)> programs;
    // For each depth of masks, a copy of what was drawn before the mask.
    struct Behind {
        GLuint texture = 0;
        Vector2Int size{};
    };
    std::vector<Behind> behindMasks;
    std::optional<KeeperSheets> keepers;
};
