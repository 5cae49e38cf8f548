/*
 * Draws canvases into a small screen and checks single pixels of a Screenshot for masks, groups,
 * tiles and soft edges. A black image on the root gives a known background. Positions count from
 * the centre and ten canvas units make one pixel, so a rectangle 400 wide in the middle covers x
 * from 60 to 100. Step has to run before Screenshot::Take, so that changes are in the picture.
 */
#include "engine/render/Screen.h"
#include "engine/render/Screenshot.h"
#include "engine/ui/Image.h"
#include "tests/engine/ui/InterfaceTest.h"

namespace {

using CanvasTest = InterfaceTest;

TEST_F(CanvasTest, MasksCutAndGroupsFadeButANestedCanvasEscapesTheMask) {
    Screen::Current().Resize({160, 90});
    object.Add<Image>().color = {0, 0, 0, 1};
    SceneObject& window = AddRect(object, {400, 400}).Object();
    window.Add<Mask>();
    window.Add<CanvasGroup>().alpha = 0.5f;
    AddRect(window, {1600, 200}).Object().Add<Image>();
    SceneObject& popUp = AddRect(window, {200, 200}, {600, 0}).Object();
    popUp.Add<Canvas>().sortingOrder = 1;
    popUp.Add<Image>();
    Step();

    const Screenshot picture = Screenshot::Take();
    // 80 lies inside the mask and 110 outside it, where the wide image is cut. 140 lies on the
    // pop-up, whose own canvas frees it from the mask but not from the group's alpha of 0.5.
    for (const auto [x, brightness] : {std::pair{80, 0.5}, {110, 0}, {140, 0.5}})
        EXPECT_NEAR(picture.At({x, 45}).r, brightness, 0.02) << x;
}

TEST_F(CanvasTest, ATiledPictureRepeatsAndItsOffsetWrapsRound) {
    Screen::Current().Resize({160, 90});
    object.Add<Image>().color = {0, 0, 0, 1};
    Image& strip = AddRect(object, {1000, 400}).Object().Add<Image>();
    strip.sprite = "ui-glow";
    strip.tileSize = {400, 0};
    // The strip covers 30 to 130 with tiles of 40 pixels, so their middles are 50, 90 and 130, the
    // last tested one pixel inside the edge. An offset of -1000 is two and a half tiles, which
    // leaves a shift of half a tile.
    const std::pair<float, std::vector<int>> cases[] = {{0, {50, 90, 129}}, {-1000, {30, 70, 110}}};
    for (const auto& [offset, middles] : cases) {
        strip.tileOffset.x = offset;
        Step();
        const Screenshot picture = Screenshot::Take();
        for (const int x : middles) {
            EXPECT_GT(picture.At({x, 45}).r, 0.5) << x;
            // 19 pixels from the middle is almost the tile's edge, where the glow has faded.
            EXPECT_LT(picture.At({x - 19, 45}).r, 0.1) << x;
        }
        EXPECT_EQ(picture.At({132, 45}).r, 0) << "the last tile is cut at the edge";
    }
}

TEST_F(CanvasTest, AGroupGreysAndTheEdgesOfMasksAndTurnedRectanglesAreSoft) {
    Screen::Current().Resize({160, 90});
    object.Add<Image>().color = {0, 0, 0, 1};
    SceneObject& greyed = AddRect(object, {100, 100}, {-700, 0}).Object();
    greyed.Add<CanvasGroup>().grey = 1;
    greyed.Add<Image>().color = {1, 0, 0, 1};
    SceneObject& window = AddRect(object, {400, 400}, {-300, 0}).Object();
    window.Add<Mask>().shape = "ui-dial";
    AddRect(window, {800, 800}).Object().Add<Image>();
    SceneObject& turned = AddRect(object, {400, 400}, {400, 0}).Object();
    turned.localRotation = 10;
    turned.Add<Image>();
    Step();

    const Screenshot picture = Screenshot::Take();
    // Pure red turns into a grey of about 0.3, its share of the brightness.
    EXPECT_NEAR(picture.At({10, 45}).g, 0.3, 0.02);
    // The masked window lies between 30 and 70, the turned one around 120. Hard edges would leave
    // hardly a pixel between 0.2 and 0.8.
    for (const int left : {20, 90}) {
        int between = 0;
        for (int x = left; x < left + 60; ++x)
            for (int y = 0; y < 90; ++y) between += std::abs(picture.At({x, y}).r - 0.5f) < 0.3f;
        EXPECT_GT(between, 30) << left;
    }
}

}  // namespace
