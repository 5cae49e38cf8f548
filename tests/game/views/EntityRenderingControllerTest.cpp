/*
 * Checks what entities look like on the board: their drawing order, their shadows, the material
 * they take from dry ground, and whether mist hides them. The tests build a small board from a
 * drawing, change an entity, the terrain or the mist, and step frames where the result is worked
 * out by the frame update. They then read the renderers of the views themselves. The last two
 * tests work without a drawn board. They load RealModules first and ask its view factory for the
 * shipped views.
 */
#include "game/views/EntityRenderingController.h"

#include "app/GameTime.h"
#include "app/assets/ResourcesProvider.h"
#include "game/core/IsometricWorld.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/TechEntities.h"
#include "game/land/MistController.h"
#include "game/views/SortingControllers.h"
#include "game/views/entity/EntityMaterialProxy.h"
#include "game/views/entity/GameEntityViewFactory.h"
#include "tests/fixtures/Allocations.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/ViewTest.h"

using namespace Game;

namespace {

using EntityRenderingTest = ViewTest;

// Reads the order from the sorting group on the body's object. The entity must have a view with
// such a group, as nothing here tests for null.
int DrawnOrder(const GameEntity& entity) {
    return entity.view->View()->body->Object().Get<SortingGroup>()->sortingOrder;
}
// The cast is unchecked, so this suits entities whose body is a sprite renderer and must not be
// used for those drawn by another kind.
Look LookOf(const GameEntity& entity) { return static_cast<SpriteRenderer&>(*entity.view->View()->body).look; }
const EntityMaterialConfig& Looks() { return AnimationsConfig::Current().lockedEntityFilter; }

TEST(Sorting2D, RowsAreAFifthHighWhateverTheAltitude) {
    // Altitude is taken off y: 1.5 - 0.5 = 1 gives the same -50 as a plain 1, which is five rows
    // at ten each. A y of 0.5 covers two and a half rows and counts as two, hence -20.
    EXPECT_EQ(Sorting2DController::GetOrder({7, 1, 0}), -50);
    EXPECT_EQ(Sorting2DController::GetOrder({7, 1.5f, 0.5f}), -50);
    EXPECT_EQ(Sorting2DController::GetOrder({0, 0.5f, 0}), -20);
}

TEST_F(EntityRenderingTest, WhatMovesIsSortedInTheSameFrameAlsoUnderATimeLock) {
    board.Start("a tree .");
    GameEntity &stone = board.First("a"), &tree = board.First("tree");
    Step();
    EXPECT_GT(DrawnOrder(stone), DrawnOrder(tree));

    // The lock is held as long as this variable lives, so the step below runs with game time
    // stopped.
    const Contribution pause = App::GameTime::HoldTimeLock(this);
    // A duration of zero puts the stone on the tree's cell at once. Both then have the same order
    // by position, and the offset of 4 is the whole difference expected below.
    stone.view->MoveTo({1, 0, 0}, 0);
    board.Manager().Get<EntityRenderingController>()->SetSortingOffset(stone, 4);
    Step();
    EXPECT_EQ(DrawnOrder(stone), DrawnOrder(tree) + 4);
}

TEST_F(EntityRenderingTest, NoCloudHidesAnOrb) {
    catalogue[TechEntities::StandardOrb].view = "Orb";
    board.Start(". . .");
    // The orb shares the cell of the bird at the back. By position alone the bird in front would
    // cover it, so the last expectation holds only if orbs are sorted apart from birds.
    const GameEntity& orb = board.Put(TechEntities::StandardOrb, {2, 0});
    const GameEntity &behind = board.Put("bird", {2, 0}), &before = board.Put("bird", {0, 0});
    Step();
    EXPECT_GT(DrawnOrder(before), DrawnOrder(behind));
    EXPECT_GT(DrawnOrder(orb), DrawnOrder(before));
}

TEST_F(EntityRenderingTest, KeepersAreSortedByTheirExactHeight) {
    board.Start(". . .");
    Entities keepers;
    // The heights all lie within one cell and are created in neither rising nor falling order, so
    // the order of creation cannot pass for the right result.
    for (const float x : {0.2f, 0.9f, 0.f, 0.5f}) {
        keepers.push_back(&board.Put("keeper", {0, 0}));
        keepers.back()->SetPosition({x, 0, 0});
    }
    Step();
    // A lower order is drawn earlier. After this sort the list runs from the back to the front,
    // which means from the largest x to the smallest.
    std::ranges::sort(keepers, {}, [](const GameEntity* keeper) { return DrawnOrder(*keeper); });
    std::vector<float> fromBehind;
    for (const GameEntity* keeper : keepers) fromBehind.push_back(keeper->Position().x);
    EXPECT_EQ(fromBehind, (std::vector{0.9f, 0.5f, 0.2f, 0.f}));
}

TEST_F(EntityRenderingTest, TheShadowStaysOnTheGround) {
    board.Start("a .");
    GameEntity& entity = board.First("a");
    const SceneObject& shadow = entity.view->Shadow()->Object();
    const float ground = shadow.Position().y;
    // Gives the distance of the shadow from the ground point under the entity, worked out afresh
    // at each call. It should be the same wherever the entity is and however high.
    const auto fromEntity = [&] {
        return shadow.Position() - IsometricWorld::current->GridToGlobal(entity.isometric->GroundedPosition());
    };
    const Vector3 before = fromEntity();
    entity.isometric->SetAltitude(2);
    Step();
    EXPECT_NEAR(shadow.Position().y, ground, 1e-4);

    entity.view->PlayBoughtAnimation();
    Wait(0.25);
    // Looser than the check above, because this one samples the shadow in the middle of an
    // animation.
    EXPECT_NEAR(shadow.Position().y, ground, 0.01f);
    EXPECT_EQ(entity.view->Shadow()->sortingLayer.Name(), "Floor");

    // The first move keeps the altitude of 2 and changes the cell, the second also comes down to
    // 0.5. Each is sampled halfway, 0.2 of 0.4 seconds, and the second wait lets it end before the
    // next starts.
    for (const Vector3 to : {Vector3(1, 0, 2), Vector3(0, 0, 0.5f)}) {
        entity.view->MoveTo(to, 0.4f);
        Wait(0.2);
        EXPECT_NEAR(glm::distance(fromEntity(), before), 0, 1e-4) << "on the way to altitude " << to.z;
        Wait(0.3);
    }

    GameEntity& bird = board.Put("bird", {1, 0});
    // The board has cells at x 0 and 1. At 1.4 the bird is nearest to cell 1 and casts a shadow,
    // at 1.6 it is nearest to 2, where there is no ground. The return to 0 proves that the shadow
    // comes back.
    for (const auto& [x, falls] : {std::pair(1.4f, true), {1.6f, false}, {0.f, true}}) {
        bird.SetPosition({x, 0, 1});
        EXPECT_EQ(bird.view->Shadow()->IsEnabled(), falls) << x;
    }
}

TEST_F(EntityRenderingTest, ThingsLookLikeTheirGroundUntilItHeals) {
    // Four states of ground under the same kind of thing. The second cell is dry, the third gives
    // the look of its own for very dry land, and the fourth has a mark that must leave the look
    // plain.
    board.Start("a a:3 a! a#");
    const Look plain = Looks().unlockedMaterial;
    EXPECT_EQ(LookOf(board.At({0, 0})), plain);
    EXPECT_EQ(LookOf(board.At({1, 0})), Looks().lockedMaterial);
    EXPECT_EQ(LookOf(board.At({2, 0})), Looks().superDryMaterial);
    EXPECT_EQ(LookOf(board.At({3, 0})), plain);

    board.Terrain().ForceHeal(Cells{{1, 0, 0}, {2, 0, 0}});
    Step();
    EXPECT_EQ(LookOf(board.At({1, 0})), plain);
    EXPECT_EQ(LookOf(board.At({2, 0})), plain);
}

TEST_F(EntityRenderingTest, WhatIsOnItsWayWakesWithItsOwnGroundWhateverItFliesOver) {
    board.Start("a:3 .:9 . .");
    GameEntity& entity = board.First("a");
    entity.view->MoveTo({1, 0, 0}, 0.2f);
    Wait(0.3);
    // Only the cell where the thing started is healed. The dry cell it has flown to stays as it
    // was, so a thing that took its state from the ground below it would remain locked.
    board.Terrain().ForceHeal(Cell(0, 0, 0));
    Step();
    EXPECT_FALSE(entity.view->IsLocked());
    EXPECT_FALSE(board.Field().IsEntityLocked(entity));
}

TEST_F(EntityRenderingTest, ALookThatIsSetAfterUnlockingStays) {
    board.Start("a");
    EntityMaterialProxy& proxy = board.First("a").view->View()->ShaderProxy();
    // Two unlocks in a row are followed by a lock in the same frame. The two steps afterwards give
    // an unlock effect that still ran the chance to overwrite the look, which it must not do.
    proxy.PlayUnlock();
    proxy.PlayUnlock();
    proxy.IsLocked(true);
    Step(2);
    EXPECT_EQ(LookOf(board.First("a")), Looks().lockedMaterial);
}

TEST_F(EntityRenderingTest, MistHidesAllButWhatIsShownAboveIt) {
    board.Start("a tree");
    GameEntity &stone = board.First("a"), &tree = board.First("tree");
    // Set before the mist comes, so that the tree is exempt by the time its cell is covered.
    tree.view->SetAboveMist(true);
    MistController& mist = *board.Manager().mistController;
    mist.MakeBusy(stone);
    mist.MakeBusy(tree);
    EXPECT_FALSE(stone.view->View()->IsActiveInTree());
    EXPECT_TRUE(tree.view->View()->IsActiveInTree());
    mist.UnlockAll();
    EXPECT_TRUE(stone.view->View()->IsActiveInTree());
}

TEST_F(EntityRenderingTest, AnIdleFrameAllocatesNothing) {
    board.Start("a tree a:3 .~");
    board.Put("keeper", {0, 0});
    ShowStage();
    // Gives the opening animations and whatever is set up on first use time to finish, so that the
    // ten frames measured below are idle ones.
    Wait(3);
    EXPECT_EQ(Allocations::During([&] { Step(10); }).count, 0u);
}

using ShippedViewsTest = FrameTest;

TEST_F(ShippedViewsTest, EveryEntityTypeHasAViewThatShowsSomething) {
    RealModules modules;
    GameEntityViewFactory& views = *App::ResourcesProvider::EntityViewFactory;
    for (const auto [type, description] : EntityFactory::Current().Descriptions()) {
        // An assertion that ends the test, because the next line asks the factory for this very
        // view.
        ASSERT_TRUE(views.HasView(description.view)) << type.ToString();
        GameEntityView& view = views.CreateView(description, object);
        // Mist is the one type excused from having something to draw. For the others, empty bounds
        // mean that the view would be invisible in the game.
        if (type != EntityType("Mist")) EXPECT_TRUE(BoundsOfTree(view.body->Object())) << type.ToString();
        view.RemoveToPool();
    }
}

TEST_F(ShippedViewsTest, TheHammerOverDryPlanksIsAsGreyAsThey) {
    RealModules modules;
    GameEntityView& view = App::ResourcesProvider::EntityViewFactory->CreateView(EntityType("Wood_3"), object);
    // The lock is set before the hammer is switched on. The grey look therefore has to be there
    // when the hammer appears, without anyone setting it again.
    view.ShaderProxy().IsLocked(true);
    SceneObject& hammer = *view.body->Object().FindChild("hammer");
    hammer.SetActive(true);
    EXPECT_EQ(hammer.FindChild("sign")->Get<SpriteMeshRenderer>()->look, Looks().lockedMaterial);
}

}  // namespace
