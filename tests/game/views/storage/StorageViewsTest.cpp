#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/land/storage/EntitySource.h"
#include "game/merge/EntityMessageController.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/entity/ViewComponent.h"
#include "game/views/storage/EntityStorageView.h"
#include "tests/support/GameTest.h"

using namespace Game;

namespace {

struct StorageViews : GameTest {
    StorageViews() { Play("start; sweep; look 0 0"); }

    static GameContentLayer& Layer() { return *GameManager::current->contentLayer; }
    static GameEntity& Newest(EntityType type) { return *Layer().GetEntities(type).back(); }
    static void Click(GameEntity& entity) { GameManager::current->messages->SendMessage(EntityMessage::click, entity); }
};

TEST_F(StorageViews, ThingsHopOutOneAfterAnotherAndStandUprightWhateverInterruptsThem) {
    Play("pack DailyRewardChest_Epic 0 0 Shell_4*4; wait 0.6");
    const Ref<GameEntity> chest = &Newest("DailyRewardChest_Epic");
    Click(*chest);
    const Entities shells = Layer().GetEntities(EntityType("Shell_4"));
    const auto node = [&](int index) -> SceneObject& { return shells[index]->view->View()->Object(); };

    Play("wait 0.25");
    EXPECT_GT(node(0).localScale.x, 0);
    EXPECT_EQ(node(2).localScale.x, 0);
    EXPECT_TRUE(chest->view->View()->Object().FindChild("body/open")->IsActive());

    shells[3]->view->MoveTo(shells[3]->Position(), 0.1f);
    Play("wait 1.5");
    EXPECT_FALSE(chest);
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(std::pair(node(i).localPosition, node(i).localScale), std::pair(Vector3(0), Vector3(1))) << i;
}

TEST_F(StorageViews, AnOrbShowsItsKindsInTurnAndHidesWhatWaitsInIt) {
    Play("spawn Shell_4 0 0");
    GameEntity& shell = Newest("Shell_4");
    GameEntity& orb = *Layer().packIntoOrb("Orb", {LazyEntity::Create(shell), {"Coin_1"}, {"Coin_1"}}, {});
    EXPECT_FALSE(shell.view->Visible());

    const EntityStorageView& goods = *orb.view->View()->GetExtender<EntityStorageView>();
    for (const EntityType type : {"Shell_4", "Coin_1", "Shell_4"}) {
        EXPECT_EQ(goods.ShownType(), type);
        Play("wait 1.1");
    }
    Click(orb);
    EXPECT_TRUE(shell.view->Visible());
}

}  // namespace
