/*
 * Checks that cutting hidden parts out of a draw list loses nothing visible. The first test cuts a
 * recorded list directly and counts the quads left. The second takes one screenshot with the
 * occlusion of the Gpu present and one with it absent, and compares them pixel by pixel.
 */
#include "engine/core/Random.h"
#include "engine/render/Screenshot.h"
#include "engine/render/gl/Gpu.h"
#include "tests/engine/render/RenderTest.h"

namespace {

using OcclusionTest = RenderTest;

TEST_F(OcclusionTest, DropsOnlyWhatIsBehindSomethingOpaque) {
    AddBox(object, {{5, 3}, {7, 5}});
    SpriteRenderer& front = AddBox(object, {{2, 1}, {12, 9}});
    Occlusion occlusion;
    // The first box lies wholly behind the second. It goes only when the front one is opaque; at
    // 0.9 alpha or with an additive look it shines through, so both stay.
    const std::pair<Look, std::size_t> cases[] = {{{}, 1}, {{.color{1, 1, 1, 0.9f}}, 2}, {{.additive = true}, 2}};
    for (const auto& [look, quadsLeft] : cases) {
        front.look = look;
        occlusion.Cut(Record());
        EXPECT_EQ(occlusion.quads.size(), quadsLeft);
    }
}

TEST_F(OcclusionTest, TheCutPictureIsTheSameAsTheWholeOne) {
    // This gives 30.1 pixels to a unit, so edges also fall between pixels.
    Screen::Current().Resize({403, 301});
    object.Add<Sketch>([](Painter& painter) {
        const Sprite sprites[] = {"mist-1", "side", "ground-grass-dry", "scene-tree", "fx-ring", "Lantern_4"};
        // Made anew with a fixed seed on each draw, so that both screenshots show the same scene.
        Random dice(1);
        painter.Draw("ui-sky", {{0, 0}, {20, 10}});
        for (int i = 0; i < 150; ++i) {
            painter.transform = Affine::Of({dice.Range(3.f, 17.f), dice.Range(0.f, 10.f), 0}, i % 11 ? 0 : 30,
                                           Vector3(i % 2 ? 1 : -1, i % 5 ? 1 : -1, 1) * dice.Range(0.8f, 3.f));
            if (i % 7 == 0) painter.PushClip({{-0.5f, -1}, {1, 0.3f}});
            else if (i % 7 == 1) painter.PushMask("ui-dial", {{-1, -1}, {1, 1}});
            if (i % 13 == 0) painter.DrawSliced("ui-panel", {{-1, -1}, {2, 1}}, {}, 0.01f);
            else painter.DrawAtPivot(sprites[i % std::size(sprites)], Vector2(1 / artPerUnit), {});
            // Clips and masks are both taken off by PopClip, so this must cover exactly the
            // remainders 0 and 1 that pushed one.
            if (i % 7 <= 1) painter.PopClip();
        }
    });
    Gpu::Current().occlusion.emplace();
    const Screenshot cut = Screenshot::Take();
    const std::vector<int> origins = Gpu::Current().occlusion->origins;
    // An origin that repeats belongs to a quad left in several pieces. Without enough of them the
    // comparison below would prove little.
    ASSERT_GT(origins.size(), std::set(origins.begin(), origins.end()).size() + 50) << "too little was cut";
    Gpu::Current().occlusion.reset();
    const Screenshot whole = Screenshot::Take();

    int differing = 0;
    for (std::size_t i = 0; i < cut.pixels.size(); ++i)
        differing += glm::distance(Vector3(cut.pixels[i]), Vector3(whole.pixels[i])) > 16;
    EXPECT_EQ(differing, 0);
}

}  // namespace
