/*
 * Draws lines, a trail and a mesh into a screenshot of 200 by 100 pixels and checks single pixels,
 * with ten pixels to a world unit. The mesh is compared with a sprite painted beside it. The trail
 * test also steps time to see when the trail ends.
 */
#include "engine/render/LineRenderer.h"

#include "engine/render/Screenshot.h"
#include "tests/engine/render/RenderTest.h"

namespace {

using LineRendererTest = RenderTest;

TEST_F(LineRendererTest, ALineHasItsWidthsColoursAndSharpCorners) {
    auto& widening = object.Add<LineRenderer>();
    widening.points = {{0, 8}, {10, 8}};
    // A quarter of the way along, at pixel 25, the width is 0.5, so the line covers rows 77.5 to
    // 82.5: row 80 is lit with three quarters of red, row 86 is empty.
    widening.startWidth = 0, widening.endWidth = 2;
    widening.color = {1, 0, 0}, widening.endColor = Color{0, 0, 1};
    auto& square = object.Add<LineRenderer>();
    // The width of 2 reaches one unit to each side, so the ring covers 11 to 19 across and leaves
    // a hole from 13 to 17. Pixel 111, 11 is lit only if the corner is sharp, and 120, 50 only if
    // the loop is closed.
    square.points = {{12, 2}, {18, 2}, {18, 8}, {12, 8}};
    square.startWidth = square.endWidth = 2;
    square.loop = true;

    const Screenshot shot = Screenshot::Take();
    EXPECT_NEAR(shot.At({25, 80}).r, 0.75f, 0.03f);
    EXPECT_NEAR(shot.At({90, 86}).b, 0.9f, 0.03f);
    EXPECT_EQ(shot.At({25, 86}).r, 0);
    for (const Vector2Int lit : {Vector2Int(111, 11), {188, 88}, {120, 50}}) EXPECT_EQ(shot.At(lit).g, 1) << lit.x;
    for (const Vector2Int dark : {Vector2Int(108, 11), {132, 50}}) EXPECT_EQ(shot.At(dark).g, 0) << dark.x;
    EXPECT_EQ(square.Bounds(), (Rect{{11, 1}, {19, 9}}));
}

TEST_F(LineRendererTest, ATrailStaysInTheWorldAndFadesWhenItsObjectStops) {
    auto& trail = object.Add<TrailRenderer>();
    trail.time = 1, trail.width = 2;
    // The object moves half a unit each frame and ends at 15, so pixel 160 lies ahead of the
    // trail.
    for (int frames = 0; frames <= 30; ++frames) {
        object.localPosition = {frames / 2.f, 5, 0};
        Step();
    }
    const Screenshot shot = Screenshot::Take();
    EXPECT_GT(shot.At({10, 50}).r, 0.3f);
    EXPECT_GT(shot.At({140, 50}).r, shot.At({10, 50}).r + 0.2f);
    EXPECT_EQ(shot.At({160, 50}).r, 0);

    // Points last one second: after 0.9 the newest remain, after 1.1 none do, though the object is
    // still there.
    Wait(0.9);
    EXPECT_TRUE(trail.IsAlive());
    Wait(0.2);
    EXPECT_FALSE(trail.IsAlive());
    EXPECT_EQ(Record().QuadCount(), 0);
}

TEST_F(LineRendererTest, AMeshShowsItsPictureWhereASpriteWouldThoughItsRimIsEmpty) {
    const Sprite sprout = "Flowerbed_1";
    // The test needs a picture with an empty rim; without one, stretching the ink over the mesh
    // would go unnoticed.
    ASSERT_LT(sprout.Ink().Size().y, 0.8f * sprout.Size().y);
    object.Add<Sketch>([&](Painter& painter) { painter.Draw(sprout, {{0, 0}, {10, 10}}); });
    auto& mesh = object.Add<MeshRenderer>();
    mesh.sprite = sprout;
    // The mesh is the sketch's square moved by 10 units, so each pixel has its twin 100 columns to
    // the right.
    for (const Vector2 share : {Vector2(0, 0), {1, 0}, {1, 1}, {0, 1}})
        mesh.vertices.push_back({Vector2(10, 0) + 10.f * share, share});
    mesh.triangles = {0, 1, 2, 0, 2, 3};

    const Screenshot shot = Screenshot::Take();
    int different = 0, inked = 0;
    for (int y = 0; y < 100; ++y)
        for (int x = 0; x < 100; ++x) {
            inked += shot.At({x, y}).g > 0.2f;
            different += std::abs(shot.At({x, y}).g - shot.At({x + 100, y}).g) > 0.1f;
        }
    // Two empty pictures would agree as well, so some ink is required.
    EXPECT_GT(inked, 500);
    EXPECT_LT(different, 10);
}

}  // namespace
