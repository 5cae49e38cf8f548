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
    for (const auto [x, brightness] : {std::pair{80, 0.5}, {110, 0}, {140, 0.5}})
        EXPECT_NEAR(picture.At({x, 45}).r, brightness, 0.02) << x;
}

}  // namespace
