#include "engine/animation/Animator.h"
#include "engine/data/Json.h"
#include "engine/input/TouchInput.h"
#include "game/core/board/MistLayer.h"
#include "game/core/view/PVSortLayer.h"
#include "game/stage/EnvironmentView.h"
#include "game/touch/InputTools.h"
#include "game/views/ground/MistDrawer.h"
#include "game/views/ground/TilemapDrawer.h"
#include "game/views/scenery/GameEnvironment.h"
#include "tests/support/ViewTest.h"

using namespace Game;

namespace {

struct StageViewTest : ViewTest {
    template <class T>
    T& Show(std::string_view drawing) {
        board.Start(drawing);
        return *ShowStage().FirstInTree<T>();
    }
};

std::string PictureAt(const TileMap& map, Vector2Int cell) {
    return map.GetTile(cell) ? map.GetTile(cell)->sprite.ToText() : "";
}

TEST_F(StageViewTest, TheGroundFollowsTheTerrain) {
    TilemapDrawer& drawer = Show<TilemapDrawer>(". .:3 .!");
    EXPECT_THAT(log.TakeWarnings(), testing::Contains("Tilemap config for this type of stage no set"));
    EXPECT_THAT(PictureAt(*drawer.origin, {1, 0}), testing::StartsWith("ground-grass-dry"));
    EXPECT_THAT(PictureAt(*drawer.origin, {2, 0}), testing::StartsWith("ground-grass-superdry"));

    board.Terrain().ForceHeal(Cell{1, 0, 0});
    Step(2);
    EXPECT_EQ(drawer.GetTile({1, 0, 0}), drawer.GetTile({0, 0, 0}));
    EXPECT_NE(drawer.origin->GetTile({1, 0})->color, drawer.origin->GetTile({0, 0})->color);
}

TEST_F(StageViewTest, EdgesFaceWhatIsMissingOrOther) {
    TilemapDrawer& drawer = Show<TilemapDrawer>(". . .:3");
    TilemapDrawerConfig config = drawer.Config();
    config.coast = {};
    config.normalTiles["grass"].normal.featureWithDifferent = true;
    config.normalTiles["grass"].normal.colorsPalette[2] = {1, 0, 0, 1};
    drawer.Draw(board.Terrain(), config);
    const TileMap& right = *drawer.featureLayers[FeatureType::edgeRight];
    const auto rightEdges = [&] {
        return Lines{PictureAt(right, {0, 0}), PictureAt(right, {1, 0}), PictureAt(right, {2, 0})};
    };
    EXPECT_EQ(rightEdges(), (Lines{"", "edge-right", "edge-right-dry"}));

    board.Terrain().UpdateCell({.position = {2, 0, 0}});
    board.Terrain().UpdateCell({.position = {0, 0, 0}, .colorId = 2});
    EXPECT_EQ(rightEdges(), (Lines{"edge-right", "", "edge-right"}));
    EXPECT_EQ(drawer.origin->GetTile({0, 0})->color.g, 0);

    board.Terrain().ClearCell({2, 0, 0});
    EXPECT_EQ(rightEdges(), (Lines{"edge-right", "edge-right", ""}));
}

TEST(Coast, RunsStraightPastStepsOfCellsAndKeepsOffThem) {
    Coast::Map land;
    for (int y = 0; y < 12; ++y)
        for (int x = 0; x + y < 12; ++x) land[{x, y}] = Coast::Land::Playable;
    for (const Vector2Int lake : {Vector2Int(2, 2), {3, 2}, {2, 3}, {3, 3}}) land.Remove(lake);
    land[{20, 0}] = Coast::Land::Meadow;

    const std::vector<Coast::Line> lines = Coast::Trace(land, 0.2f);
    ASSERT_EQ(lines.size(), 3u) << "the island, its lake and the islet";
    for (const Coast::Line& line : lines)
        for (const Vector2 point : line) {
            if (point.x < 15) EXPECT_FALSE(land.Contains(glm::round(point))) << point.x << ' ' << point.y;
            if (point.x > 5 && point.y > 5) EXPECT_NEAR(point.x + point.y, 12.2f, 0.1f);
        }
}

TEST_F(StageViewTest, MistMeltsAndLeavesNothingEvenWhenItsCellIsCoveredAgain) {
    MistDrawer& drawer = Show<MistDrawer>("a .~ .~");
    MistLayer& layer = *board.Manager().mistLayer;
    EXPECT_FALSE(drawer.TryGetItem({0, 0, 0}));
    layer.RemoveMist({1, 0, 0});
    layer.RemoveMist({2, 0, 0});
    Step(5);
    EXPECT_TRUE(drawer.TryGetItem({1, 0, 0}));

    layer.AddMist({2, 0, 0}, 0, "again", MistType::Premium);
    Wait(3);
    EXPECT_FALSE(drawer.TryGetItem({1, 0, 0}));
    ASSERT_EQ(drawer.Object().Children().size(), 1u);
    EXPECT_THAT(drawer.TryGetItem({2, 0, 0})->billow->sprite.ToText(), testing::StartsWith("mist-premium"));
}

TEST_F(StageViewTest, SceneryIsWhatItsRecordSaysButForUnknownParts) {
    EnvironmentView& environment = Show<EnvironmentView>(".");
    const int content = EngineLayer(PVSortLayer::Content).Id();
    EnvironmentView::State state{{{"tree", content, 4, {1, 2, 0}}, {"castle"}, {"boat", 0, -3, {5, 6, 0}}}};
    environment.ApplyState(state);
    environment.ApplyState(state);
    EXPECT_TRUE(EnvironmentView::TryFixState(state));
    EXPECT_FALSE(EnvironmentView::TryFixState(state));
    EXPECT_EQ(WriteJson(environment.GetState()), WriteJson(state));
}

TEST_F(StageViewTest, TheShadeLiftsAtOnceInALoadedWorldAndSlowlyInPlay) {
    EnvironmentView& environment = Show<EnvironmentView>(".");
    const auto add = [&] { return environment.Add("Pond_Shading", 0, 0).Object().Get<GameEnvironment>(); };
    const auto shade = [](GameEnvironment* part) {
        return part->Object().FindChild("body")->Get<SpriteRenderer>()->color.a;
    };
    GameEnvironment *loaded = add(), *played = add();
    loaded->SetState(TerritoryState::Revived);
    played->SetState(TerritoryState::Clean);
    Step();
    EXPECT_EQ(shade(loaded), 0);

    played->Revive();
    Wait(0.5);
    EXPECT_GT(shade(played), 0.1f);
    Wait(1);
    EXPECT_EQ(shade(played), 0);
}

TEST_F(StageViewTest, ALockedLandmarkAnswersOneTapAtATime) {
    SceneObject& part = Show<EnvironmentView>(".").Add("Pond", 0, 0).Object();
    int notifications = 0;
    const Subscription counting = part.Get<Animator>()->StateEnteredEvent.Subscribe(
        [&](Symbol state) { notifications += state == "LockedNotification"; });
    for (int round = 1; round <= 2; ++round) {
        for (int tap = 0; tap < 3; ++tap, Step(3))
            TouchInput::Current().ClickEvent.Raise(InputTools::WorldToScreen(part.Position()), false, false);
        Wait(2);
        EXPECT_EQ(notifications, round);
    }
}

}  // namespace
