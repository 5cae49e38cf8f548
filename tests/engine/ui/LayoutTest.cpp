#include "engine/ui/Layout.h"

#include "engine/render/Screen.h"
#include "engine/ui/Label.h"
#include "tests/engine/ui/InterfaceTest.h"

namespace {

using Layout = InterfaceTest;

TEST_F(Layout, ACornerStaysInTheSafeAreaOfEveryScreen) {
    SceneObject& safe = object.AddChild("safe");
    safe.Add<SafeArea>();
    RectTransform& corner = AddRect(safe, {100, 50}, {-30, -30});
    corner.anchors.FromText("top-right");
    corner.pivot = {1, 1};

    const struct {
        Vector2Int pixels;
        Rect hidden;
        const char* place;
    } screens[] = {{{1200, 900}, {}, "1070,820 100x50"},
                   {{4200, 1800}, {{200, 0}, {200, 0}}, "3740,1640 200x100"},
                   {{450, 1000}, {{0, 20}, {0, 40}}, "385,920 50x25"}};
    for (const auto& [pixels, hidden, place] : screens) {
        Screen::Current().Resize(pixels, hidden);
        Step();
        EXPECT_EQ(OnScreen(corner), place);
    }
}

TEST_F(Layout, MovingTheObjectMovesTheAnchoredPositionAndACopyLiesWhereTheOriginalDoes) {
    RectTransform& rectangle = AddRect(object, {100, 100}, {60, 60});
    rectangle.anchors.FromText("bottom-left");
    Step();
    rectangle.Object().localPosition.x += 40;
    Step(2);
    EXPECT_EQ(rectangle.anchoredPosition, Vector2(100, 60));
    EXPECT_EQ(OnScreen(*RectTransform::Of(Instantiate(rectangle.Object(), object))), "50,10 100x100");
}

TEST_F(Layout, ARowSharesOutSpareRoomAndTakesBackWhatIsShort) {
    RectTransform& row = AddRect(object, {0, 40});
    auto& stack = row.Object().Add<StackLayout>();
    stack.spacing = 10;
    stack.childWidth = ChildSize::Preferred;
    RectTransform &stiff = AddRect(row.Object(), {0, 20}), &soft = AddRect(row.Object(), {0, 40});
    stiff.Object().Add<LayoutElement>().minSize = {100, 0};
    auto& wish = soft.Object().Add<LayoutElement>();
    wish.preferredSize = {200, -1};
    AddRect(row.Object(), {50, 50}).Object().SetActive(false);
    AddRect(row.Object(), {50, 50}).Object().Add<LayoutElement>().ignoreLayout = true;

    const struct {
        float width, flexible;
        const char *stiff, *soft;
    } cases[] = {{510, 0, "645,440 100x20", "755,430 200x40"},
                 {510, 1, "545,440 100x20", "655,430 400x40"},
                 {210, 1, "695,440 100x20", "805,430 100x40"}};
    for (const auto& expected : cases) {
        row.sizeDelta.x = expected.width;
        wish.flexibleSize.x = expected.flexible;
        row.RebuildLayout();
        EXPECT_EQ(OnScreen(stiff), expected.stiff);
        EXPECT_EQ(OnScreen(soft), expected.soft);
    }
}

TEST_F(Layout, AGridWrapsAndItsFitterTellsOfTheNewSizeOnce) {
    RectTransform& grid = AddRect(object, {320, 0});
    grid.Object().Add<GridLayout>().spacing = {10, 10};
    grid.Object().Add<ContentSizeFitter>().height = true;
    for (int i = 0; i < 3; ++i) AddRect(grid.Object(), {});
    Step();
    Hear(grid.SizeChangedEvent, "resized");
    RectTransform& fourth = AddRect(grid.Object(), {});
    Step(3);
    EXPECT_EQ(OnScreen(grid), "640,345 320x210");
    EXPECT_EQ(OnScreen(fourth), "640,345 100x100");
    EXPECT_EQ(Heard(), Lines{"resized"});
}

TEST_F(Layout, ABubbleGrowsSidewaysAndThenUpwardsWithinOneRebuild) {
    auto& bubble = Make<RectTransform>("Bubble");
    Label& label = *bubble.Object().FirstInTree<Label>();
    label.SetText("Three eggs!");
    bubble.RebuildLayout();
    const Vector2 oneLine = bubble.Size();
    EXPECT_EQ(label.Layout().LineCount(), 1);

    label.SetText("Three eggs lie in the grass, and nobody has merged them yet. Shall we?");
    bubble.RebuildLayout();
    EXPECT_GT(bubble.Size().x, oneLine.x);
    EXPECT_GT(bubble.Size().y, oneLine.y + 50);
    EXPECT_LE(label.Layout().Bounds().Size().y, label.Rectangle().Size().y + 1);
}

TEST_F(Layout, AGridCentresItsLastRowAndRestsUntilSomethingChanges) {
    auto& grid = AddRect(object, {300, 200}).Object().Add<GridLayout>();
    for (int i = 0; i < 3; ++i) AddRect(grid.Object(), {});
    RectTransform& last = AddRect(grid.Object(), {});
    Step(3);
    const int layouts = Canvases::Current().LayoutCount();
    Step(3);
    EXPECT_EQ(Canvases::Current().LayoutCount(), layouts);
    grid.centerLastRow = true;
    Step();
    EXPECT_EQ(OnScreen(last), "750,350 100x100");
}

}  // namespace
