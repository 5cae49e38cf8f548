/*
 * Renders small scenes and compares pixels of the screenshots. The first tests cover looks, clips,
 * masks, layers, seams between tiles and sliced pictures. The next ones shrink the atlas of the
 * Gpu to watch it start afresh, grow and fill over several frames, where the byte counts concern
 * the latest drawing. The last one captures the screen into textures, changes the scene and draws
 * the textures over it.
 */
#include "engine/render/Screenshot.h"

#include <fstream>

#include "engine/render/Texture.h"
#include "engine/render/gl/Gpu.h"
#include "engine/render/keepers/KeeperRenderer.h"
#include "tests/engine/render/RenderTest.h"
#include "tests/fixtures/TempFolder.h"

namespace {

const Color black{0, 0, 0}, white{1, 1, 1}, red{1, 0, 0}, blue{0, 0, 1};

// Each channel may be off by less than 0.02, about 5 of 255 steps; alpha is not compared.
MATCHER_P(IsColor, color, fmt::format("is {} {} {}", color.r, color.g, color.b)) {
    *result_listener << arg.r << ' ' << arg.g << ' ' << arg.b;
    const Color way = arg - color;
    return std::max({std::abs(way.r), std::abs(way.g), std::abs(way.b)}) < 0.02f;
}

using ScreenshotTest = RenderTest;

TEST_F(ScreenshotTest, LooksClipsMasksAndSectorsGiveTheirPixels) {
    // Expected over the blue strip: half red mixes with it, additive red is added to it, and a
    // black colour removes the picture's own light so that only the offset remains.
    const std::pair<Look, Color> looks[] = {{{.color = red.WithAlpha(0.5f)}, {0.5f, 0, 0.5f}},
                                            {{.color = red, .additive = true}, {1, 0, 1}},
                                            {{.color = {0, 0, 0}, .offset = {0, 0.4f, 0}}, {0, 0.4f, 0}}};
    object.Add<Sketch>([&](Painter& painter) {
        painter.Draw({}, {{0, 9}, {20, 10}}, {blue});
        for (int i = 0; i < 3; ++i) painter.Draw({}, {{i, 9}, {i + 1, 10}}, looks[i].first);
        // Starts at the top and runs 135 degrees clockwise. Pixel 175, 75 is nearly 5 units from
        // the centre of a box 8 wide, so the sector is cut from the full square and not from a
        // circle.
        painter.DrawSector({}, {{10, 0}, {18, 8}}, 90, -135, {red});
        painter.PushClip({{0, 0}, {6, 8}});
        // The red box shows only where clip and mask overlap: 65, 40 is outside the clip, and 4,
        // 76 is inside it but outside the dial.
        painter.PushMask("ui-dial", {{0, 0}, {8, 8}});
        painter.Draw({}, {{0, 0}, {9, 9}}, {red});
        // Takes off the mask alone. The blue strip therefore fills the corner at 2, 2 but still
        // ends at the clip, before 65, 2.
        painter.PopClip();
        painter.Draw({}, {{0, 0}, {9, 0.5f}}, {blue});
        painter.PopClip();
        painter.Draw("ui-icon-gem", {{18, 0}, {20, 2}}, {.grey = 1});
    });
    const Screenshot shot = Screenshot::Take();
    for (int i = 0; i < 3; ++i) EXPECT_THAT(shot.At({10 * i + 5, 95}), IsColor(looks[i].second));
    const std::pair<Vector2Int, Color> pixels[] = {{{175, 75}, red},   {{175, 25}, red}, {{150, 5}, black},
                                                   {{135, 75}, black}, {{15, 40}, red},  {{65, 40}, black},
                                                   {{4, 76}, black},   {{2, 2}, blue},   {{65, 2}, black}};
    for (const auto& [pixel, color] : pixels) EXPECT_THAT(shot.At(pixel), IsColor(color)) << pixel.x << ' ' << pixel.y;
    const float grey = shot.At({190, 10}).r;
    EXPECT_GT(grey, 0.3f);
    EXPECT_THAT(shot.At({190, 10}), IsColor(Color{grey, grey, grey}));
}

TEST_F(ScreenshotTest, APictureOfOneCameraShowsOnlyTheLayersAskedFor) {
    object.Add<Sketch>([](Painter& painter) { painter.Draw({}, {{0, 0}, {9, 9}}, {red}); });
    // The second picture asks for every layer but this one, so just the background is left.
    const std::uint32_t ownLayer = 1u << ObjectLayer::Default;
    EXPECT_THAT(Screenshot::TakePicture(*Camera::Main(), ownLayer).At({5, 5}), IsColor(red));
    EXPECT_THAT(Screenshot::TakePicture(*Camera::Main(), ~ownLayer).At({5, 5}), IsColor(black));
}

TEST_F(ScreenshotTest, TilesLeaveNoSeamsAtAnyZoom) {
    object.Add<Sketch>([](Painter& painter) {
        for (int x = -40; x <= 40; ++x)
            for (int y = -40; y <= 40; ++y) {
                // The steps of the slanted grid, 60 across and 36 up. The black tiles lie on
                // white, so the smallest gap would brighten a pixel.
                painter.transform.origin = Vector3(10, 5, 0) + Vector3(60 * (x - y), 36 * (x + y), 0) / artPerUnit;
                painter.DrawAtPivot("ground-grass-normal", Vector2(1 / artPerUnit), {.color = black});
            }
    });
    camera.backgroundColor = white;
    for (const float zoom : {0.3f, 0.6f, 1.2f, 2.4f}) {
        camera.orthographicSize = zoom;
        // Judges the brightest pixel of the whole screenshot.
        EXPECT_LT(std::ranges::max(Screenshot::Take().pixels, {}, &glm::u8vec4::r).r, 24) << zoom;
    }
}

TEST_F(ScreenshotTest, ASqueezedSliceIsAsSharpAsItsNeighbours) {
    const Sprite button = "ui-button-calm";
    const Borders borders = button.SliceBorders();
    float middle = 0;
    object.Add<Sketch>([&](Painter& painter) {
        // Reads middle at each draw, so changing it is enough to get another height.
        painter.DrawSliced(button, {{0, 0}, {20, (borders.bottom + borders.top + middle) / 10}}, {}, 0.1f);
    });
    const auto rimOfMiddle = [&](float height) {
        middle = height;
        const Screenshot shot = Screenshot::Take();
        std::vector<float> greens;
        // The row just above the lower border, which belongs to the stretched middle part.
        for (int x = 0; x < 20; ++x) greens.push_back(shot.At({x, RoundToInt(borders.bottom) + 1}).g);
        return greens;
    };
    Screen::Current().Resize({400, 200});
    // Keeps ten pixels to a unit on the larger screen, so with the scale of 0.1 one border pixel
    // is one screen pixel. The middle is then 3 pixels high in one shot and 40 in the other.
    camera.orthographicSize = 10;
    camera.Object().localPosition = {20, 10, 0};
    EXPECT_THAT(rimOfMiddle(3), testing::Pointwise(testing::FloatNear(0.1f), rimOfMiddle(40)));
}

TEST_F(ScreenshotTest, AFullAtlasStartsAfreshAndGrowsOnlyWhenOneFrameNeedsMore) {
    Atlas& atlas = Gpu::Current().atlas;
    // Leaves room for one icon only. usualSize has to shrink too, as the atlas must stay this
    // small when it starts afresh.
    atlas.size = atlas.usualSize = {256, 256};
    SpriteRenderer &left = AddBox(object, {{0, 0}, {10, 10}}), &right = AddBox(object, {{10, 0}, {20, 10}});
    left.sprite = right.sprite = "ui-icon-coin";
    const Color gold = Screenshot::Take().At({50, 50});
    // Each icon pushes out the one before. The coin comes last, so it must be uploaded again and
    // look as it did at first.
    for (const char* other : {"ui-icon-gem", "ui-icon-heal", "ui-icon-coin"}) {
        left.sprite = right.sprite = other;
        EXPECT_EQ(Screenshot::Take().At({50, 50}) == gold, other == std::string_view("ui-icon-coin")) << other;
    }
    EXPECT_EQ(atlas.size, Vector2Int(256, 256));

    // Now a single frame needs both icons, which starting afresh cannot solve, so the width
    // doubles.
    right.sprite = "ui-icon-gem";
    const Screenshot both = Screenshot::Take();
    EXPECT_THAT(both.At({50, 50}), IsColor(gold));
    EXPECT_THAT(both.At({150, 50}), testing::Not(IsColor(gold)));
    EXPECT_EQ(atlas.size, Vector2Int(512, 256));
}

TEST_F(ScreenshotTest, AGrowingAtlasKeepsItsPictures) {
    Atlas& atlas = Gpu::Current().atlas;
    atlas.size = {256, 256};
    AddBox(object, {{0, 0}, {10, 10}}).sprite = "ui-icon-coin";
    const Color gold = Screenshot::Take().At({50, 50});
    const int bytesOfOne = atlas.UploadedBytes();
    AddBox(object, {{10, 0}, {20, 10}}).sprite = "ui-icon-gem";
    EXPECT_THAT(Screenshot::Take().At({50, 50}), IsColor(gold));
    EXPECT_EQ(atlas.size, Vector2Int(512, 256));
    // The count equals that of the coin alone, so only the gem was sent and the coin survived the
    // growth without a new upload.
    EXPECT_EQ(atlas.UploadedBytes(), bytesOfOne);
}

TEST_F(ScreenshotTest, PicturesThatArriveOverSeveralFramesAreWholeInTheEnd) {
    AddBox(object, {{-100, -100}, {100, 15}}).sprite = "backdrop-level";
    AddBox(object, {{10, -100}, {210, 15}}).sprite = "backdrop-event";
    Gpu& gpu = Gpu::Current();
    const Vector2Int one = Sprite("backdrop-level").Find()->slotSize;
    gpu.atlas.size = gpu.atlas.usualSize = {one.x, one.y * 3 / 2};  // too small for both
    int frames = 0;
    do {
        gpu.DrawTo(RenderTarget(Record().pixels), Record(), Atlas::Upload::Gradually);
        EXPECT_LE(gpu.atlas.UploadedBytes(), Atlas::bytesPerFrame);
    } while (gpu.atlas.UploadedBytes() > 0 && ++frames < 20);
    // Counts the frames that uploaded something. More than one shows that the work was spread;
    // reaching 20 would mean that it never finished.
    EXPECT_THAT(frames, testing::AllOf(testing::Gt(1), testing::Lt(20)));
    const Screenshot gradual = Screenshot::Take();
    EXPECT_EQ(gpu.atlas.UploadedBytes(), 0);
    // An empty atlas makes the next screenshot upload everything in one go, as the picture to
    // compare with.
    gpu.atlas = {};
    const Screenshot atOnce = Screenshot::Take();
    for (int y = 0; y < 100; y += 5) EXPECT_THAT(gradual.At({100, y}), IsColor(atOnce.At({100, y})));
}

TEST_F(ScreenshotTest, ACaptureKeepsTheMomentOfItsCall) {
    SpriteRenderer& box = AddBox(object, {{0, 0}, {10, 5}});
    auto& keeper = object.AddChild("keeper").Add<KeeperRenderer>();
    keeper.Object().localPosition = {15, 1, 0};
    keeper.species = "moss";
    keeper.unit = 4;
    Texture sharp, blurred, loaded;
    sharp.CaptureScreen();
    blurred.CaptureScreen(Texture::Blur::Yes);
    const Screenshot then = Screenshot::Take();
    // Makes sure that the keeper covers this pixel, which is compared again after the keeper is
    // gone.
    ASSERT_THAT(then.At({150, 40}), testing::Not(IsColor(black)));

    const TempFolder folder;
    then.Save(folder.path / "then.png");
    std::ifstream file(folder.path / "then.png");
    const std::string png(std::istreambuf_iterator<char>(file), {});
    // A file cut in half must be refused, and the same texture must still load the whole one
    // afterwards.
    EXPECT_FALSE(loaded.LoadPng(png.substr(0, png.size() / 2)));
    EXPECT_TRUE(loaded.LoadPng(png));
    EXPECT_THROW(then.Save(folder.path / "missing/then.png"), std::runtime_error);

    keeper.Destroy();
    box.Object().localPosition = {10, 5, 0};
    // The box now fills the view, so a captured texture lies pixel for pixel where the screen was.
    box.size = {20, 10};
    for (Texture* texture : {&sharp, &loaded}) {
        box.sprite = Sprite(*texture);
        const Screenshot now = Screenshot::Take();
        // The first three lie on both sides of the old box's upper right corner, where a flip or a
        // shift by one pixel would show.
        for (const Vector2Int pixel : {Vector2Int(99, 49), {100, 49}, {99, 50}, {150, 40}})
            EXPECT_THAT(now.At(pixel), IsColor(then.At(pixel)));
    }
    box.sprite = Sprite(blurred);
    const Screenshot now = Screenshot::Take();
    EXPECT_THAT(now.At({20, 20}), IsColor(white));
    // Row 50 is just above the old box and was black; the blur carries some of its white there.
    EXPECT_NEAR(now.At({20, 50}).r, 0.4f, 0.2f);
}

}  // namespace
