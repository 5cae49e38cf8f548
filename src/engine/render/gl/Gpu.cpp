#include "engine/render/gl/Gpu.h"

#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>

#include "engine/core/Frame.h"
#include "engine/render/Window.h"
#include "engine/render/text/Font.h"

using Shader = DrawList::Shader;

namespace {

// The lower left and the upper right corner.
std::pair<Vector2Int, Vector2Int> ClipInPixels(const DrawList::Setting& setting, Vector2 pixels) {
    const Vector2 scale = pixels / setting.view.Size();
    return {glm::round((setting.clip.min - setting.view.min) * scale),
            glm::round((setting.clip.max - setting.view.min) * scale)};
}

void SetClip(const DrawList::Setting& setting, Vector2 pixels) {
    const auto [low, high] = ClipInPixels(setting, pixels);
    glScissor(low.x, low.y, high.x - low.x, high.y - low.y);
}

// The stencil counts the masks that a pixel is inside.
void SetMasking(const DrawList::Run& run) {
    const Shader shader = run.source.shader;
    if (run.setting.masks == 0 && shader != Shader::Mask) return glDisable(GL_STENCIL_TEST);
    glEnable(GL_STENCIL_TEST);
    glStencilFunc(GL_EQUAL, run.setting.masks, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, shader == Shader::Mask ? GL_INCR : shader == Shader::Unmask ? GL_DECR : GL_KEEP);
}

}  // namespace

TextureContent::~TextureContent() {
    if (gpu) glDeleteTextures(1, &id);
}

Gpu& Gpu::Current() { return Frame::Current().Room<Gpu>(); }

Gpu::Gpu() {
    if (!Window::IsOpen()) OpenUnseenContext();
    using Vertex = DrawList::Vertex;
    glGenVertexArrays(1, &vertexArray);
    glBindVertexArray(vertexArray);
    glGenBuffers(1, &vertexBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glGenBuffers(1, &indexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    const auto describe = [](GLuint index, GLint count, GLenum type, std::size_t offset) {
        glVertexAttribPointer(index, count, type, type != GL_FLOAT, sizeof(Vertex), reinterpret_cast<void*>(offset));
        glEnableVertexAttribArray(index);
    };
    describe(0, 2, GL_FLOAT, offsetof(Vertex, position));
    describe(1, 2, GL_UNSIGNED_SHORT, offsetof(Vertex, uv));
    describe(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, tint));
    describe(3, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, extra));
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDisable(GL_DITHER);

    // A window soon needs all of the atlas, and while it grew there would be two.
    if (Window::IsOpen()) atlas.size = atlas.usualSize;
}

// The display stays open for the next game in this process: the driver does not clean up after itself.
Gpu::~Gpu() {
    keepers.reset();
    if (!context) return;
    eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroyContext(display, context);
}

void Gpu::OpenUnseenContext() {
    const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
    display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (eglInitialize(display, nullptr, nullptr) && eglBindAPI(EGL_OPENGL_ES_API))
        context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, version);
    if (!context || !eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context))
        throw std::runtime_error(
            fmt::format("No picture can be made: EGL offers no OpenGL ES 3 ({:#x})", eglGetError()));
}

void Gpu::DrawToWindow(const DrawList& list, bool drawsEveryFrame) {
    Prepare(list, drawsEveryFrame);
    UploadQuads(list, Atlas::Upload::Gradually);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    Play(list);
}

void Gpu::DrawTo(const RenderTarget& target, const DrawList& list, Atlas::Upload upload) {
    Prepare(list, false);
    UploadQuads(list, upload);
    target.Bind();
    Play(list);
}

// Textures come first, since they may be lists with keepers of their own.
void Gpu::Prepare(const DrawList& list, bool mayBeOneFrameOld) {
    for (const auto& texture : list.textures)
        if (!texture->id || texture->list) Realise(*texture);
    if (occlusion) occlusion->Cut(list);
    if (list.keepers.empty()) return;
    if (!keepers) keepers.emplace();
    keepers->Draw(list.keepers, occlusion ? &*occlusion : nullptr, mayBeOneFrameOld);
}

void Gpu::Realise(TextureContent& texture) {
    if (texture.isPartOfScreen) {
        RealisePatches(texture);
    } else if (texture.list) {
        RenderTarget target(texture.size);
        DrawTo(target, *texture.list);
        if (texture.blurred) Blur(target);
        texture.id = std::exchange(target.texture, 0);
    } else {
        texture.id = MakeTexture(GL_RGBA8, texture.size);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, texture.size.x, texture.size.y, GL_RGBA, GL_UNSIGNED_BYTE,
                        texture.pixels.data());
    }
    texture.gpu = this;
    texture.list.reset();
    texture.pixels = std::string();
}

// Only what has changed of a part of the screen.
void Gpu::RealisePatches(TextureContent& texture) {
    if (!texture.id) {
        texture.id = MakeTexture(GL_RGBA8, texture.size);
        for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
    }
    RenderTarget target(texture.id, texture.size);
    DrawTo(target, *texture.list);
    target.texture = 0;
    if (!occlusion) return;
    const ScreenGrid grid(texture.size);
    texture.inked.resize(occlusion->inked.size());
    texture.covered.resize(occlusion->inked.size());
    for (const Rect& patch : texture.list->patches) {
        const ScreenGrid::Cells across = grid.Touched(patch.min.x, patch.max.x);
        for (int row = FloorToInt(patch.min.y / grid.cell.y); row < CeilToInt(patch.max.y / grid.cell.y); ++row) {
            texture.inked[row] = (texture.inked[row] & ~across) | (occlusion->inked[row] & across);
            texture.covered[row] = (texture.covered[row] & ~across) | (occlusion->covered[row] & across);
        }
    }
}

void Gpu::Blur(const RenderTarget& target) {
    if (!blur) blur = CompileBlur();
    const RenderTarget between(target.size);
    const auto smear = [&](const RenderTarget& from, const RenderTarget& to, Vector2 way) {
        to.Bind();
        glBindTexture(GL_TEXTURE_2D, from.texture);
        glUniform2f(glGetUniformLocation(blur, "stride"), way.x / to.size.x, way.y / to.size.y);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    };
    glUseProgram(blur);
    glBindVertexArray(0);
    glDisable(GL_BLEND);
    smear(target, between, {1, 0});
    smear(between, target, {0, 1});
}

void Gpu::UploadQuads(const DrawList& list, Atlas::Upload upload) {
    if (occlusion) {
        quads = occlusion->quads;
    } else {
        quads.resize(list.QuadCount());
        for (std::size_t i = 0; i < quads.size(); ++i) std::copy_n(&list.vertices[4 * i], 4, quads[i].begin());
    }
    atlas.Place(list, quads, occlusion ? occlusion->origins : std::span<const int>(), upload);

    const int count = static_cast<int>(quads.size());
    glBindVertexArray(vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, std::span(quads).size_bytes(), quads.data(), GL_STREAM_DRAW);
    if (count <= indexedQuads) return;
    indexedQuads = 2 * count;
    std::vector<GLuint> indices;
    for (int quad = 0; quad < indexedQuads; ++quad)
        for (const int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(4 * quad + corner);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, std::span(indices).size_bytes(), indices.data(), GL_STATIC_DRAW);
}

void Gpu::Play(const DrawList& list) {
    glViewport(0, 0, list.pixels.x, list.pixels.y);
    glClearColor(list.ground.r, list.ground.g, list.ground.b, list.ground.a);
    const bool hasMasks =
        std::ranges::any_of(list.runs, [](const auto& run) { return run.source.shader == Shader::Mask; });
    if (list.patches.empty()) glClear(GL_COLOR_BUFFER_BIT | (hasMasks ? GL_STENCIL_BUFFER_BIT : 0));
    glEnable(GL_SCISSOR_TEST);
    for (const Rect& patch : list.patches) {
        glScissor(patch.min.x, patch.min.y, patch.Size().x, patch.Size().y);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    const auto firstQuadOf = [&](std::size_t run) -> std::size_t {
        const int first = run < list.runs.size() ? list.runs[run].firstQuad : list.QuadCount();
        return occlusion ? std::ranges::lower_bound(occlusion->origins, first) - occlusion->origins.begin() : first;
    };
    glEnable(GL_BLEND);
    for (std::size_t i = 0; i < list.runs.size(); ++i) {
        const std::size_t first = firstQuadOf(i), count = firstQuadOf(i + 1) - first;
        if (count == 0) continue;
        const DrawList::Run& run = list.runs[i];
        std::optional<RunProgram>& program = programs[static_cast<int>(run.source.shader)];
        if (!program) program.emplace(run.source.shader);
        program->Use(run.setting, quads[first], list.time);
        if (run.source.shader == Shader::Mask || run.source.shader == Shader::Unmask) BindBehindMask(run, list.pixels);
        glBindTexture(GL_TEXTURE_2D, TextureOf(run.source));
        SetClip(run.setting, list.pixels);
        SetMasking(run);
        glDrawElements(GL_TRIANGLES, 6 * count, GL_UNSIGNED_INT, reinterpret_cast<void*>(6 * sizeof(GLuint) * first));
    }
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_STENCIL_TEST);
}

// The stencil knows only inside and outside. So a mask keeps what lies behind it, and blends that in again at its end.
void Gpu::BindBehindMask(const DrawList::Run& run, Vector2Int pixels) {
    const bool begins = run.source.shader == Shader::Mask;
    const std::size_t depth = begins ? run.setting.masks : run.setting.masks - 1;
    if (depth >= behindMasks.size()) behindMasks.resize(depth + 1);
    Behind& behind = behindMasks[depth];
    glActiveTexture(GL_TEXTURE1);
    if (behind.size.x < pixels.x || behind.size.y < pixels.y) {
        glDeleteTextures(1, &behind.texture);
        behind.size = glm::max(behind.size, pixels);
        behind.texture = MakeTexture(GL_RGB8, behind.size);
    }
    glBindTexture(GL_TEXTURE_2D, behind.texture);
    const auto [low, high] = ClipInPixels(run.setting, pixels);
    if (begins) glCopyTexSubImage2D(GL_TEXTURE_2D, 0, low.x, low.y, low.x, low.y, high.x - low.x, high.y - low.y);
    glActiveTexture(GL_TEXTURE0);
}

GLuint Gpu::TextureOf(const DrawList::Source& source) {
    if (source.texture) return source.texture->id;
    if (source.sheet >= 0) return keepers->Texture(source.sheet);
    if (source.shader != Shader::Text) return atlas.Texture();
    if (!glyphs) {
        const Font& font = Font::Current();
        glyphs = MakeTexture(GL_R8, font.fieldSize);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, font.fieldSize.x, font.fieldSize.y, GL_RED, GL_UNSIGNED_BYTE,
                        font.field.data());
    }
    return glyphs;
}
