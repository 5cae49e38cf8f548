/*
 * Runs the game through typed commands and checks where and when generators bring things, and when
 * they hold back. Await steps frame by frame until a thing of the wanted type is created, and
 * Screen gives the bounds against which its place is measured. Later tests kill and restart the
 * game to see what a load makes of clouds that were saved.
 */
#include "game/land/goods/EntityGeneratorController.h"

#include "app/AppManager.h"
#include "game/camera/CameraController.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameContentLayer.h"
#include "game/land/goods/EntityGeneratorsManager.h"
#include "game/stage/GameStageController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/GameTest.h"

using namespace Game;

namespace {

struct Generators : GameTest {
    Rect Screen() const { return GameStageController::CurrentCamera()->GetWorldSpaceBounds(); }

    // The first one that is created within so many seconds, as it is after that frame.
    GameEntity* Await(EntityType type, int seconds) {
        // Goes one frame at a time, 60 to the second, so that the caller sees the thing within a
        // frame of where it appeared. Null means that none came in time.
        GameEntity* made = nullptr;
        const Subscription watching = World().contentLayer->EntityCreatedEvent.Subscribe([&](GameEntity& entity) {
            if (entity.Type() == type) made = &entity;
        });
        for (int frame = 0; frame < seconds * 60 && !made; ++frame) Play("frames 1");
        return made;
    }
};

TEST_F(Generators, ThingsAppearLeftOfTheScreenFarAndNearInTurn) {
    Play("start; level time_level_1");
    // Distances to the left of the screen's edge, negative inside it. With the edge at -8, a puff
    // at -12 gives 4 and fits only the first range; the two do not overlap, so the order matters.
    for (const auto& [nearest, farthest] : {std::pair{3.4f, 5.f}, {-0.1f, 1.5f}}) {
        const GameEntity* puff = Await("FlyingHealPlant_0", 10);
        ASSERT_TRUE(puff);
        const float distance = Screen().min.x - puff->WorldPosition().x;
        EXPECT_TRUE(nearest <= distance && distance <= farthest) << distance;
    }
}

TEST_F(Generators, ALockedGeneratorGivesNothingAndACloudComesIntoSight) {
    Play("start; level level_16");
    EntityGeneratorController& generators = *World().Get<EntityGeneratorController>();
    generators.Lock(this, "PastureClouds");
    // The same eleven seconds are waited with the lock and without it, so the lock alone makes the
    // difference.
    EXPECT_FALSE(Await("Cloud_0", 11));
    generators.Unlock(this);
    const Ref<GameEntity> cloud = Await("Cloud_0", 11);
    ASSERT_TRUE(cloud);
    Play("wait 15");
    EXPECT_TRUE(Screen().Contains(Vector2(cloud->WorldPosition())));
}

TEST_F(Generators, CloudsHangOverTheLandAlsoWhileThePlayerLooksFromAfar) {
    Play("start; level level_16");
    // Kept from before the zoom, since Screen follows the camera and would grow with it.
    const Rect opening = Screen();
    Play("wheel 800 450 -30; wait 100");
    ASSERT_GT(Screen().Size().y, 1.5f * opening.Size().y);
    for (const GameEntity* cloud : World().contentLayer->GetEntities(EntityType("Cloud_0")))
        EXPECT_TRUE(opening.Contains(Vector2(cloud->WorldPosition()))) << cloud->WorldPosition().y;
}

TEST_F(Generators, NoMoreCloudsComeWhileAHandfulHangsThere) {
    // Asks World afresh at each call, as the game is killed and started again in the middle of the
    // test.
    const auto clouds = [] { return World().contentLayer->GetEntities(EntityType("Cloud_0")); };
    const auto isInSight = [&] { return Screen().Contains(Vector2(clouds().back()->WorldPosition())); };
    Play("start; profile LevelsProgress 24; level level_16");
    ASSERT_TRUE(Await("Cloud_0", 11));
    EXPECT_FALSE(isInSight());
    Kill();
    Play("start; wait 20");
    EXPECT_TRUE(isInSight()) << "it was saved on its way";

    Play("wait 100");
    EXPECT_EQ(clouds().size(), 5u);
    clouds().back()->Remove();
    Play("wait 11");
    EXPECT_EQ(clouds().size(), 5u);

    // Five is where the generator stops adding. These 80 come on top without it, and the next load
    // cuts them down to ten.
    EntityCreator().Spawn(EntityTypeList(80, "Cloud_0"));
    StageUtils::SaveWorldAlways();
    Play("frames 2");
    Kill();
    Play("start");
    EXPECT_EQ(clouds().size(), 10u) << "a world that was saved when they came without end";
}

TEST_F(Generators, TheGardenKeepsAllThatIsLikeWhatTheWindBrings) {
    Play("start");
    // Makes Cloud_0 something that a generator brings to the garden too. In a level a load would
    // leave ten of them; here all 30 must stay.
    App::AppManager::entityGenerators->AddTable("id,dropFormula,timeGap,stages\nRain,Cloud_0,60-60,Garden", "test");
    Play("spawn Cloud_0 0 0 30; garden");
    EXPECT_GE(World().contentLayer->GetEntities(EntityType("Cloud_0")).size(), 30u);
}

}  // namespace
