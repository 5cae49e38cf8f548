#include "game/land/goods/EntityGeneratorController.h"

#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/worlds/GameStageController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/GameTest.h"

using namespace Game;

namespace {

struct Generators : GameTest {
    Rect Screen() const { return GameStageController::CurrentCamera()->GetWorldSpaceBounds(); }

    // The first one that is created within so many seconds, as it is after that frame.
    GameEntity* Await(EntityType type, int seconds) {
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
    EXPECT_FALSE(Await("Cloud_0", 11));
    generators.Unlock(this);
    const Ref<GameEntity> cloud = Await("Cloud_0", 11);
    ASSERT_TRUE(cloud);
    Play("wait 15");
    EXPECT_TRUE(Screen().Contains(Vector2(cloud->WorldPosition())));
}

}  // namespace
