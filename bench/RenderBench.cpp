#include <fmt/core.h>

#include <cstdlib>

#include "bench/Bench.h"
#include "engine/core/Frame.h"
#include "engine/render/DrawOrder.h"
#include "engine/render/Screen.h"
#include "engine/render/gl/Gpu.h"
#include "tests/fixtures/Meadow.h"

namespace {

// The least that shows tinted quads: no looks, no clipping, and vertices that are ready.
class BareLoop {
public:
    // Right after the list was drawn, whose atlas and layout of vertices are still bound.
    explicit BareLoop(const DrawList& list) : quads(Gpu::Current().quads) {
        const Rect view = list.runs.front().setting.view;
        glUseProgram(program);
        glUniform4f(glGetUniformLocation(program, "view"), view.Center().x, view.Center().y, 2 / view.Size().x,
                    2 / view.Size().y);
    }

    void Draw() const {
        glUseProgram(program);
        glClear(GL_COLOR_BUFFER_BIT);
        glBufferData(GL_ARRAY_BUFFER, std::span(quads).size_bytes(), quads.data(), GL_STREAM_DRAW);
        glDrawElements(GL_TRIANGLES, 6 * quads.size(), GL_UNSIGNED_INT, nullptr);
        glFinish();
    }

private:
    const std::vector<DrawList::Quad> quads;
    const GLuint program = CompileProgram(R"(
        layout(location = 0) in vec2 position;
        layout(location = 1) in vec2 uvIn;
        layout(location = 2) in vec4 tintIn;
        uniform vec4 view;
        out vec2 uv;
        flat out vec4 tint;
        void main() {
            gl_Position = vec4((position - view.xy) * view.zw, 0, 1);
            uv = uvIn;
            tint = tintIn;
        })",
                                          R"(
        uniform sampler2D picture;
        in vec2 uv;
        flat in vec4 tint;
        out vec4 pixel;
        void main() { pixel = texture(picture, uv) * tint; })");
};

}  // namespace

BENCHMARK(Sprites) {
    // On a busy machine the threads of a software rasteriser would mostly measure the scheduler. Both loops draw in one
    // context and so do without them alike, which makes our own part of a frame weigh less than it does with threads.
    setenv("LP_NUM_THREADS", "0", false);
    Frame frame;
    Meadow meadow(frame.Root(), 3000, 12);
    Gpu& gpu = Gpu::Current();
    fmt::print("{}; both loops with LP_NUM_THREADS={}\n", reinterpret_cast<const char*>(glGetString(GL_RENDERER)),
               std::getenv("LP_NUM_THREADS"));
    const RenderTarget target(Screen::Current().Size());
    DrawList list;
    const auto record = [&] { DrawOrder::Current().RecordScreen(list, target.size); };
    const auto draw = [&] {
        record();
        gpu.DrawTo(target, list);
        glFinish();
    };
    gpu.occlusion.reset();
    draw();
    const BareLoop bare(list);
    const auto compare = [&](std::string_view name) {
        Compare(name, draw, [&] { bare.Draw(); }, 1.5, [&] { meadow.Shuffle(); });
    };
    compare("3,000 sprites sorted, built and drawn");
    gpu.occlusion.emplace();
    compare("the same, with what is hidden cut away");
    Limit("3,000 sprites sorted and built", record, 575e-6, [&] { meadow.Shuffle(); });
}
