#include "engine/render/StillPart.h"

#include "engine/core/Random.h"
#include "engine/render/gl/Gpu.h"
#include "tests/engine/render/RenderTest.h"

namespace {

// Waves that always move, land over them, and a bird above.
struct StillPartTest : RenderTest {
    StillPartTest() {
        Screen::Current().Resize({403, 301});
        const auto add = [this](std::function<void(Painter&)> draw) {
            frame.Root().AddChild("sight").Add<Sketch>(draw);
        };
        add([this](Painter& painter) { painter.Draw("ui-sky", {{wave - 1, -1}, {21 + wave, 11}}); });
        add([this](Painter& painter) {
            painter.BeginStill();
            Random dice(1);
            for (int i = 0; i < landQuads; ++i) {
                painter.transform.origin = {dice.Range(4.f, 16.f), dice.Range(2.f, 8.f), 0};
                painter.DrawAtPivot(i % 2 ? "ground-grass-dry" : "scene-tree", Vector2(1 / artPerUnit),
                                    {.color = i == 7 ? healed : Color()});
            }
            painter.EndStill();
        });
        add([this](Painter& painter) { painter.Draw("Lantern_4", {{wave + 5, 3}, {wave + 7, 5}}); });
    }

    std::vector<glm::u8vec4> Draw() {
        Gpu& gpu = Gpu::Current();
        const RenderTarget target(list.pixels);
        gpu.DrawTo(target, list);
        std::vector<glm::u8vec4> pixels(target.size.x * target.size.y);
        glReadPixels(0, 0, target.size.x, target.size.y, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        return pixels;
    }

    int QuadsAfter(int pictures) {
        for (; pictures > 0; --pictures) {
            wave += 0.01f;
            Record();
            stillPart.Replace(list);
        }
        return list.QuadCount();
    }

    static constexpr int landQuads = 60;
    float wave = 0;
    Color healed;
    StillPart stillPart;
};

TEST_F(StillPartTest, LandBecomesOneQuadThatLooksTheSame) {
    EXPECT_EQ(QuadsAfter(30), 3);
    const std::vector<glm::u8vec4> kept = Draw();
    Record();
    const std::vector<glm::u8vec4> whole = Draw();
    int differing = 0;
    for (std::size_t i = 0; i < kept.size(); ++i) differing += glm::distance(Vector3(kept[i]), Vector3(whole[i])) > 6;
    EXPECT_EQ(differing, 0);
}

TEST_F(StillPartTest, AnyChangeShowsAtOnce) {
    const std::function<void()> changes[] = {
        [&] { healed = {0, 1, 0, 1}; },
        [&] { camera.Object().localPosition.x += 0.1f; },
        [&] { Screen::Current().Resize({400, 300}); },
    };
    for (const auto& change : changes) {
        ASSERT_EQ(QuadsAfter(30), 3);
        change();
        EXPECT_EQ(QuadsAfter(1), landQuads + 2);
    }
}

}  // namespace
