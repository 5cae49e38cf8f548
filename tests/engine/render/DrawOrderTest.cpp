/*
 * Checks which renderers a frame draws and in what order. Some tests hang sketches in the tree
 * that append a letter to one shared string when drawn, so recording a frame yields the order as
 * text. Others read quads, runs and vertices from the recorded list or count the allocations of
 * idle frames. The last one pins down the ids and names of sorting layers and needs no scene.
 */
#include "engine/render/ParticleSystem.h"
#include "engine/render/TileMap.h"
#include "engine/render/keepers/KeeperRenderer.h"
#include "engine/render/text/TextRenderer.h"
#include "tests/engine/render/RenderTest.h"
#include "tests/fixtures/Allocations.h"
#include "tests/fixtures/Meadow.h"

namespace {

struct DrawOrderTest : RenderTest {
    // Gives back the object it was handed, so that it can wrap an Add call, for renderers and
    // groups alike.
    template <class T>
    static T& Sort(T& sorted, std::string_view layer, int order) {
        sorted.sortingLayer = SortingLayer::Named(layer);
        sorted.sortingOrder = order;
        return sorted;
    }
    // The letter is also the name of the child, which lets a test find it again with FindChild.
    Sketch& Add(SceneObject& parent, char name, std::string_view layer, int order) {
        return Sort(parent.AddChild({name}).Add<Sketch>([this, name](Painter&) { drawn += name; }), layer, order);
    }
    // Empties the string as it returns it, so a second frame in the same test starts from nothing.
    std::string Drawn() {
        Record();
        return std::exchange(drawn, {});
    }

    std::string drawn;
};

TEST_F(DrawOrderTest, GoesByLayerThenOrderThenTree) {
    // The letters are added out of order. The layer counts before the order, so a with 9 comes
    // before b with -70000; c and d tie and keep their order in the tree.
    Add(object, 'f', "Air", -30000);
    Add(object, 'c', "Content", 5);
    Add(object, 'd', "Content", 5);
    Add(object, 'e', "Content_UI", -9);
    Add(object, 'b', "Content", -70000);
    Add(object, 'a', "Content_Particles_Back", 9);
    EXPECT_EQ(Drawn(), "abcdef");
    // Moving d to the front of its siblings swaps it with c. The next three lines show three ways
    // to leave the frame: an inactive object, a disabled renderer and a destroyed one.
    object.FindChild("d")->SetSiblingIndex(0);
    object.FindChild("a")->SetActive(false);
    object.FindChild("b")->Get<Renderer>()->SetEnabled(false);
    object.FindChild("f")->Get<Renderer>()->Destroy();
    EXPECT_EQ(Drawn(), "dce");
}

TEST_F(DrawOrderTest, NothingComesBetweenTheMembersOfAGroup) {
    SceneObject& view = object.AddChild("view");
    // The whole group takes the place of Content 2, between a at 1 and e at 3. The layers of its
    // members, Floor and Air, count only among themselves, and the inner group is sorted with them
    // as one item.
    SortingGroup& group = Sort(view.Add<SortingGroup>(), "Content", 2);
    Add(view, 'd', "Air", 0);
    Add(view, 'b', "Floor", 0);
    SceneObject& inner = view.AddChild("inner");
    Sort(inner.Add<SortingGroup>(), "Content", 0);
    Add(inner, 'c', "UI", 0);
    Add(object, 'e', "Content", 3);
    Add(object, 'a', "Content", 1);
    EXPECT_EQ(Drawn(), "abcde");
    // Without the outer group its members compete with everyone: b on Floor, the inner group at
    // Content 0, a at 1, e at 3, then d in Air.
    group.SetEnabled(false);
    EXPECT_EQ(Drawn(), "bcaed");
}

TEST_F(DrawOrderTest, EachCameraDrawsItsLayersAndChildrenFollowTheirParent) {
    Camera& upper = object.Add<Camera>();
    upper.depth = 1;
    upper.cullingMask = ObjectLayer::interfaceMask;
    Sketch& panel = Add(object, 'b', "Ground", 0);
    panel.Object().layer = ObjectLayer::UI;
    // No object layer is set for c itself; it is drawn by the upper camera because it hangs below
    // the panel.
    Add(panel.Object(), 'c', "Ground", 1);
    Add(object, 'a', "Air", 0);
    EXPECT_EQ(Drawn(), "abc");
    // The depth of the camera comes before any sorting layer: a is in Air and b in Ground, yet a
    // was first until now.
    upper.depth = -1;
    EXPECT_EQ(Drawn(), "bca");
    EXPECT_EQ(Camera::Main(), &camera);
}

TEST_F(DrawOrderTest, AnEmbeddedGroupIsDrawnOnlyWhereItsHolderSays) {
    SortingGroup& group = object.AddChild("held").Add<SortingGroup>();
    // An embedded group is left out of the normal order, so the first frame shows only e.
    group.embedded = true;
    Add(group.Object(), 'c', "Air", 0);
    Add(group.Object(), 'b', "Ground", 0);
    Add(object, 'e', "Ground", 1);
    EXPECT_EQ(Drawn(), "e");
    // The members land between a and d, at the point of the DrawEmbedded call, and are still
    // sorted by layer among themselves.
    object.Add<Sketch>([&](Painter& painter) {
        drawn += 'a';
        painter.DrawEmbedded(group);
        drawn += 'd';
    });
    EXPECT_EQ(Drawn(), "abcde");
}

TEST_F(DrawOrderTest, LeavesOutWhatIsOffScreenAndDrawsAllLooksInOneRun) {
    // The view spans 20 by 10 units from the origin. This box reaches 0.1 into it and counts, the
    // next ends 0.1 short of it and does not; with the third box and the tile at 3 that makes
    // three quads.
    AddBox(object, {{-3, 1}, {0.1f, 2}}).look.grey = 1;
    AddBox(object, {{-3, 1}, {-0.1f, 2}});
    AddBox(object, {{4, 4}, {5, 5}}).look.additive = true;
    TileMap& ground = object.Add<TileMap>();
    for (const int x : {3, 300}) ground.SetTile({x, 3}, {"ground-grass-normal"});
    EXPECT_EQ(Record().QuadCount(), 3);
    EXPECT_EQ(list.runs.size(), 1u);
}

TEST_F(DrawOrderTest, TilesStayUprightOnASlantedGridAndNearerOnesComeLater) {
    object.localPosition = {10, 1, 0};
    object.localScale.y = 0.6f;
    SceneObject& grid = object.AddChild("grid");
    grid.localRotation = 45;
    TileMap& map = grid.Add<TileMap>();
    map.SetTile({0, 0}, {"plain"});
    map.SetTile({2, 0}, {"plain"});
    // Takes corners 1 and 3 of a quad as its lowest and highest point. It reads the list when
    // called, so a frame must have been recorded before.
    const auto quad = [&](int i) { return Rect{list.vertices[4 * i + 1].position, list.vertices[4 * i + 3].position}; };
    ASSERT_EQ(Record().QuadCount(), 2);
    // Two cells along a grid turned by 45 degrees go 120 art pixels across and 120 * 0.6 = 72 up.
    // The difference is positive, so the farther tile comes first although it was set last.
    EXPECT_LT(glm::distance(quad(0).Center() - quad(1).Center(), Vector2(120, 72) / artPerUnit), 1e-4f);
    EXPECT_LT(glm::distance(quad(0).Size(), Vector2(8 / artPerUnit)), 1e-4f);
}

TEST_F(DrawOrderTest, AnIdleScreenAllocatesNothing) {
    const Meadow meadow(object, 200, 5);
    object.Add<TextRenderer>().text = "Three <color=red>eggs</color>!";
    object.Add<KeeperRenderer>().species = "moss";
    object.Add<TileMap>().SetTile({0, 0}, {"ground-grass-normal"});
    auto& sparkles = object.Add<ParticleSystem>();
    sparkles.looping = true;
    sparkles.rate = 100;
    sparkles.maxParticles = 20;
    const auto runFrames = [&] {
        for (int i = 0; i < 20; ++i) {
            Step();
            Record();
        }
    };
    // Lets buffers reach their lasting size before counting. At 100 a second the 20 sparkles are
    // reached after 0.2 seconds, so the particle system is at its limit by then.
    Wait(1);
    runFrames();
    EXPECT_EQ(Allocations::During(runFrames).count, 0u);
}

TEST(SortingLayer, IdsNeverChangeForSavedWorldsHoldThem) {
    EXPECT_EQ(SortingLayer::Named("Content").Id(), -1050173598);
    EXPECT_EQ(SortingLayer::WithId(SortingLayer::Named("Air_UI").Id()).Name(), "Air_UI");
    // An id that no layer has leads to Default instead of an error.
    EXPECT_EQ(SortingLayer::WithId(12345).Name(), "Default");
    EXPECT_EQ(SortingLayer::Named("Floor").SubLayer(SortingLayer::Prefix::Particles_Back).Name(),
              "Floor_Particles_Back");
    // Middle has no such sublayer, so the layer itself comes back.
    EXPECT_EQ(SortingLayer::Named("Middle").SubLayer(SortingLayer::Prefix::UI).Name(), "Middle");
}

}  // namespace
