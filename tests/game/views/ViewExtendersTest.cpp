#include "game/views/extenders/ViewExtenders.h"

#include "engine/render/text/TextRenderer.h"
#include "game/core/components/LandComponents.h"
#include "game/land/EntityPayLockController.h"
#include "game/land/HealPowerController.h"
#include "tests/support/GameTest.h"
#include "tests/support/ViewTest.h"

using namespace Game;

namespace {

struct ViewExtenders : ViewTest {
    SceneObject& ViewOf(EntityType type) const { return board.First(type).view->View()->Object(); }
    // Whether its particles fly at any time within so many seconds.
    bool Sparkles(EntityType type, int seconds) {
        for (int frames = 0; frames < seconds * 60; ++frames, Step())
            if (ViewOf(type).FirstInTree<ParticleSystem>()->IsAlive()) return true;
        return false;
    }
};

TEST_F(ViewExtenders, AChestTwinklesOnlyOnceItsCellIsHealed) {
    catalogue["c"].view = "Chest_0";
    board.Start("c:3");
    EXPECT_FALSE(Sparkles("c", 10));
    board.Terrain().ForceHeal(Cell());
    EXPECT_TRUE(Sparkles("c", 10));
}

TEST_F(ViewExtenders, ACloudRainsOnlyWhenItIsToldAndForAWhile) {
    board.Start(".");
    GameEntity& cloud = board.Put("bird", {0, 0});
    cloud.view->SetAboveMist(true);
    cloud.view->SetAboveMist(false);
    EXPECT_FALSE(Sparkles("bird", 1));

    const RoutineRef rain = cloud.StartRoutine(ViewOf("bird").Get<CloudView>()->PlayRainAnimation());
    EXPECT_TRUE(Sparkles("bird", 1));
    Wait(2.2);
    EXPECT_FALSE(rain);
    EXPECT_FALSE(Sparkles("bird", 1));
}

TEST_F(ViewExtenders, ASparkIsAsLargeAsItsHeal) {
    catalogue["HealPower"].view = "HealPower";
    for (const auto& [heal, scale] : {std::pair(1, 1.f), {63, 1.5f}}) {
        board.Start(". . . . . .:99");
        board.Manager().healPowerController->SpawnHealPowers(heal, {});
        Wait(0.1);
        EXPECT_EQ(ViewOf("HealPower").localScale, Vector3(scale)) << heal;
    }
}

TEST_F(GameTest, APileSaysWhatItIsWorth) {
    Play("start");
    GameEntity& pile = *GameManager::current->contentLayer->Create("CoinPile", Cell());
    for (const auto& [amount, text] : {std::pair(10, "x10"), {12, "x12"}}) {
        pile.Get<Currency>()->amount = amount;
        Play("frames 2");
        EXPECT_EQ(pile.Object().FirstInTree<TextRenderer>(SceneObject::Inactive::Include)->text, text);
    }
}

TEST_F(ViewExtenders, TheLockGoesWhenItsPriceIsPaid) {
    catalogue["c"].view = "PiggyBank_0";
    catalogue["c"].unlockPrice = App::Price("Gem", 5);
    board.Start("c");
    const SceneObject& lock = *ViewOf("c").FindChild("body/lock");
    EXPECT_TRUE(lock.IsActive());

    PayLock& payLock = *board.First("c").Get<PayLock>();
    payLock.open = true;
    board.Manager().Get<EntityPayLockController>()->LockStateChangeEvent.Raise(payLock);
    EXPECT_FALSE(lock.IsActive());
}

}  // namespace
