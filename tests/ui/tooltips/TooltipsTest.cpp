#include "tests/engine/ui/InterfaceTest.h"
#include "ui/tooltips/DynamicTooltip.h"
#include "ui/tooltips/TooltipController.h"
#include "ui/tooltips/TooltipSwitcher.h"

using namespace UI;
using testing::ElementsAre;

namespace {

struct Tooltips : InterfaceTest {
    SceneObject& bubble = AddRect(object, {200, 100}, {0, 200}).Object();
};

TEST_F(Tooltips, ASwitcherClosesAtATapOutsideAndLeavesTapsToAControlPoint) {
    bubble.Add<Image>();
    auto& button = Make<ButtonUiView>("GreenButton");
    auto& switcher = object.AddChild("switcher").Add<TooltipSwitcher>();
    switcher.tooltip = &bubble;
    switcher.RegisterButton(button);
    Step();
    for (const auto& [point, visible] :
         {std::pair{middle, true}, {MiddleOf(bubble), true}, {middle, false}, {middle, true}, {{20, 20}, false}}) {
        Tap(point);
        EXPECT_EQ(bubble.IsActive(), visible);
    }
    Hear(switcher.TooltipClickedEvent, "clicked");
    switcher.customControl = true;
    Tap(middle);
    EXPECT_THAT(Heard(), ElementsAre("clicked"));
    EXPECT_FALSE(bubble.IsActive());
}

TEST_F(Tooltips, ATipHidesThreeSecondsAfterItWasLastShown) {
    auto& tip = bubble.Add<CommonTooltipView>();
    tip.ShowTip(), Wait(2), tip.ShowTip(), Wait(2);
    EXPECT_TRUE(bubble.IsActive());
    Wait(1.1);
    EXPECT_FALSE(bubble.IsActive());
}

TEST_F(Tooltips, ADynamicOneGoesToItsSource) {
    SceneObject& source = AddRect(AddRect(object, {}, {100, 0}).Object(), {}, {50, -70}).Object();
    bubble.Add<DynamicLocationTooltip>().SetData({&source});
    Step();
    EXPECT_EQ(MiddleOf(bubble), MiddleOf(source));
}

TEST_F(Tooltips, ADockedBubbleStaysOnTheScreenUntilTheNextTouch) {
    struct Corner final : ITooltipTarget {
        explicit Corner(RectTransform& dock) : dock(dock) {}
        RectTransform& Dock() const override { return dock; }
        RectTransform& dock;
    } corner(AddRect(object, {}, {760, 400}));
    auto& layer = AddRect(object, {}).Object().Add<TooltipController>();
    layer.bubble.FromText("TooltipView");
    for (int round = 0; round < 2; ++round) {
        layer.ShowTooltip({"Old", ""}, corner);
        layer.ShowTooltip({"Energy", "Full"}, corner);
        Step();
        const auto bubbles = object.GetInTree<TooltipView>();
        ASSERT_EQ(bubbles.size(), 1);
        EXPECT_EQ(MiddleOf(bubbles[0]->Object()), Vector2(1560, 850));
        EXPECT_NEAR(MiddleOf(bubbles[0]->content->Object()).x, 1390, 0.1);
        Tap({20, 20});
        EXPECT_FALSE(object.FirstInTree<TooltipView>());
    }
}

}  // namespace
