/*
 * Gives a view a sorting layer and order through a SortingHandler and checks what reaches the
 * sorting groups, canvases and models below it. Syncs on the objects decide which part of layer
 * and order each one takes. Tests place the syncs first and then call Sort, or call Checkout when
 * a sync comes later, and read the outcome back as text such as "Content 10".
 */
#include "engine/render/SortingHandler.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasSorting.h"
#include "tests/support/FrameTest.h"

namespace {

struct SortingHandlerTest : FrameTest {
    static std::string PlaceOf(const Sorted& sorted) {
        return fmt::format("{} {}", sorted.sortingLayer.Name(), sorted.sortingOrder);
    }
    static std::string PlaceOf(const SceneObject& object) { return PlaceOf(*object.Get<SortingGroup>()); }

    SortingHandler Sort(std::string_view layer, int order) {
        SortingHandler handler(view);
        handler.SetSortingLayer(SortingLayer::Named(layer));
        handler.SetSortingOrder(order);
        return handler;
    }
    // Enabled means that the whole view sorts as one unit; a sync on a child alone switches this
    // off.
    bool RootSortsAsOne() const { return object.Get<SortingGroup>()->IsEnabled(); }

    Component& view = object.Add<Component>();
    SceneObject& child = object.AddChild("child");
};

TEST_F(SortingHandlerTest, AViewWithoutSyncsIsOneGroupUntilItGetsSome) {
    SortingHandler handler = Sort("Content", 10);
    EXPECT_EQ(PlaceOf(object), "Content 10");
    EXPECT_TRUE(RootSortsAsOne());

    child.Add<SortingSync>().subLayer = SortingLayer::Prefix::Particles_Front;
    handler.Checkout();
    // Checkout hands the new sync the layer and order set earlier: Content gains the suffix of the
    // sub layer, and 10 stays.
    EXPECT_EQ(PlaceOf(child), "Content_Particles_Front 10");
    EXPECT_FALSE(RootSortsAsOne());
}

TEST_F(SortingHandlerTest, ASyncOnTheRootIsTheOnlyOneTold) {
    object.Add<SortingSync>().orderOffset = 5;
    child.Add<SortingGroup>();
    child.Add<SortingSync>();
    Sort("Air", 10);
    // 10 plus the offset 5 makes 15, while the child's sync is passed over.
    EXPECT_EQ(PlaceOf(object), "Air 15");
    EXPECT_EQ(PlaceOf(child), "Default 0");
    EXPECT_TRUE(RootSortsAsOne());
}

TEST_F(SortingHandlerTest, EachSyncTakesWhatItFollowsEvenWhenSwitchedOff) {
    child.Add<SortingGroup>().sortingLayer = SortingLayer::Named("Floor");
    child.Add<SortingSync>().syncLayer = false;
    SceneObject& bar = object.AddChild("bar");
    bar.SetActive(false);
    bar.Add<ChildCanvasSortingSync>().offset = 2;
    const Canvas& canvas = bar.AddChild("canvas").Add<Canvas>();
    Sort("Content", 10);
    EXPECT_EQ(PlaceOf(child), "Floor 10");
    // The inactive bar is still told: 10 + 2 = 12.
    EXPECT_EQ(PlaceOf(canvas), "Content_UI 12");
}

TEST_F(SortingHandlerTest, TheSameOrderIsPushedOnceButTheFirstAlways) {
    SortingHandler handler(view);
    SortingGroup& group = *object.Get<SortingGroup>();
    for (const int expected : {0, 7}) {
        // The group is set to 7 behind the handler's back. In the first round 0 has never been
        // pushed, so it is written; in the second the handler already pushed 0, so 7 stays.
        group.sortingOrder = 7;
        handler.SetSortingOrder(0);
        EXPECT_EQ(group.sortingOrder, expected);
    }
}

TEST_F(SortingHandlerTest, AModelGetsADepthAndAPlaceAmongTheSprites) {
    child.Add<Sorting3dSync>();
    Sort("Content", 10);
    EXPECT_FLOAT_EQ(child.localPosition.z, -153);
    EXPECT_EQ(PlaceOf(child), "Content 10");
    Sort("UI", 10);
    EXPECT_FLOAT_EQ(child.localPosition.z, -3);
}

}  // namespace
