/*
 * Compares pictures in which StillParts has replaced what stands still with the same pictures
 * drawn whole. The fixture's sketches read its fields at every recording, so a test changes a
 * field and the next Record shows it. ExpectSameAfter records, replaces and draws, then compares
 * pixels; shownQuads tells whether anything was really saved.
 */
#include "engine/render/StillPart.h"

#include "engine/core/Random.h"
#include "engine/render/gl/Gpu.h"
#include "tests/engine/render/RenderTest.h"

namespace {

// Waves that always move, land over them, a bird that flies among the trees, and a frame around all.
struct StillPartTest : RenderTest {
    StillPartTest() {
        Screen::Current().Resize({403, 301});
        const auto add = [this](std::function<void(Painter&)> draw) {
            frame.Root().AddChild("sight").Add<Sketch>(draw);
        };
        add([this](Painter& painter) { painter.Draw("ui-sky", {{wave - 1, -1}, {21 + wave, 11}}); });
        add([this](Painter& painter) {
            painter.BeginStill();
            // The dice start from the same seed at every recording, so the land falls on the same
            // places and can count as still.
            Random dice(1);
            for (int i = 0; i < landQuads; ++i) {
                // The dice are thrown before the check for missing, so leaving out one quad does
                // not move those after it.
                painter.transform.origin = {dice.Range(4.f, 16.f), dice.Range(2.f, 8.f), 0};
                if (i == missing) continue;
                painter.DrawAtPivot(i % 2 ? "ground-grass-dry" : "scene-tree", Vector2(1 / artPerUnit),
                                    {.color = i == 7 ? healed : Color()});
                // The bird is drawn inside the still stretch: after the last quad by default, or
                // in the middle when birdFollows is 30.
                if (i == birdFollows) painter.Draw("Lantern_4", {bird, bird + 2.f});
            }
        });
        add([](Painter& painter) { painter.DrawSliced("ui-panel", {{1, 0.2f}, {4, 3}}, {}, 0.01f); });
    }

    std::vector<glm::u8vec4> Draw() {
        Gpu& gpu = Gpu::Current();
        const RenderTarget target(list.pixels);
        gpu.DrawTo(target, list);
        // Counts each origin once, however many entries share it.
        shownQuads = std::set(gpu.occlusion->origins.begin(), gpu.occlusion->origins.end()).size();
        // Four bytes a pixel keep each row a multiple of four, so glReadPixels adds no padding at
        // odd widths such as 403.
        std::vector<glm::u8vec4> pixels(target.size.x * target.size.y);
        glReadPixels(0, 0, target.size.x, target.size.y, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        return pixels;
    }

    // Lets pictures pass, of which not all are drawn, and looks at the last one.
    void ExpectSameAfter(int pictures) {
        for (int picture = 1; picture <= pictures; ++picture) {
            wave += 0.01f;
            Record();
            stillParts.Replace(list);
            // Only every third picture is drawn, so Replace must also cope with lists that never
            // reach the screen.
            if (picture % 3 == 0) Draw();
        }
        const std::vector<glm::u8vec4> kept = Draw();
        const std::size_t quads = shownQuads;
        // Records the same moment again, since wave has not moved, but without Replace, as the
        // picture to compare with.
        Record();
        const std::vector<glm::u8vec4> whole = Draw();
        // The second Draw counted the whole picture; the tests want the count of the kept one.
        shownQuads = quads;
        int differing = 0;
        ASSERT_EQ(kept.size(), whole.size());
        // Alpha is left out, and small rounding differences pass: one channel may be off by 6 of
        // 255 but not by 7.
        for (std::size_t i = 0; i < kept.size(); ++i)
            differing += glm::distance(Vector3(kept[i]), Vector3(whole[i])) > 6;
        EXPECT_EQ(differing, 0);
    }

    static constexpr int landQuads = 60;
    float wave = 0;
    Vector2 bird{17, 8};
    // No quad has the index -1, so nothing is left out.
    int birdFollows = landQuads - 1, missing = -1;
    Color healed;
    std::size_t shownQuads = 0;
    StillParts stillParts;
};

TEST_F(StillPartTest, WhatStandsStillBecomesOneQuad) {
    ExpectSameAfter(30);
    // One quad for the waves, one for land, bird and frame together.
    EXPECT_EQ(shownQuads, 2);
}

TEST_F(StillPartTest, AnyChangeShowsAtOnce) {
    const std::function<void()> changes[] = {
        [&] { healed = {0, 1, 0, 1}; },
        [&] { missing = 20; },
        [&] { missing = -1; },
        [&] { birdFollows = 10; },
        [&] { bird = {9, 4}; },
        [&] { camera.Object().localPosition.x += 0.1f; },
        [&] { Screen::Current().Resize({400, 300}); },
    };
    for (const auto& change : changes) {
        // 45 pictures let everything settle into two quads again, so each change meets a kept part
        // and must show in the very next picture. The changes add up from one round to the next.
        ExpectSameAfter(45);
        ASSERT_EQ(shownQuads, 2);
        change();
        ExpectSameAfter(1);
    }
}

TEST_F(StillPartTest, SomethingMayMoveBetweenWhatStands) {
    birdFollows = 30;
    for (int step = 0; step < 60; ++step) {
        bird = {3 + 0.2f * step, 4 + 2 * std::sin(0.3f * step)};
        // Every tenth step the bird rests for 25 pictures, long enough for parts to form, and the
        // next step moves it again.
        ExpectSameAfter(step % 10 == 0 ? 25 : 1);
    }
    EXPECT_LT(shownQuads, 30) << "little is kept beside what moves";
}

}  // namespace
