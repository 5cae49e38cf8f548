#include "engine/core/ComponentClass.h"
#include "engine/data/Json.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/components/StorageComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/core/view/ViewComponent.h"
#include "game/touch/PickController.h"
#include "game/views/entity/EntityMaterialProxy.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/marks/GameLabels.h"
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

TEST_F(StorageViews, TheNextThingPopsUpEvenIfItIsLikeTheLast) {
    Play("spawn Hive_2 0 0; wait 0.6");
    EntityStorage& storage = *Newest("Hive_2").Get<Storehouse>()->First();
    const auto* goods = Newest("Hive_2").view->View()->GetExtender<EntityStorageView>();
    storage.Restore(PackOf(EntityTypeList{"Shell_4"}));
    Play("wait 1");
    ASSERT_EQ(goods->container->localScale.x, 1);
    storage.Restore(PackOf(EntityTypeList{"Shell_4"}));
    EXPECT_EQ(goods->container->localScale.x, 0);
    Play("wait 1");
    EXPECT_EQ(goods->container->localScale.x, 1);
    EXPECT_EQ(goods->ShownType(), EntityType("Shell_4"));
}

TEST_F(StorageViews, AHandAsksForATapOnlyWhileSomethingCanComeOut) {
    Play("spawn Hive_2 0 0; wait 0.6; arrows tap Hive_2; wait 1");
    GameEntity& hive = Newest("Hive_2");
    const Ref<GameEntity>& shown = GameManager::current->Get<PickController>()->hand.thing;
    EXPECT_FALSE(shown);
    hive.Get<Storehouse>()->First()->Restore(PackOf(EntityTypeList{"Honey_0"}));
    Play("wait 1");
    EXPECT_EQ(shown.Get(), &hive);
    Click(hive);
    Play("wait 0.1");
    EXPECT_FALSE(shown);
}

TEST_F(StorageViews, GoodsAreFittedIntoTheirBoxAndShareTheLookOfTheirHolder) {
    Play("spawn Hive_2 0 0; wait 0.6");
    GameEntity& hive = Newest("Hive_2");
    EntityStorageView& goods = *hive.view->View()->GetExtender<EntityStorageView>();
    const auto show = [&](EntityType type) -> GameEntityView& {
        hive.Get<Storehouse>()->First()->Restore(PackOf(EntityTypeList{type}));
        Play("wait 1");
        return *goods.container->FirstInTree<GameEntityView>();
    };

    goods.additionalShift = {0.25f, 0.5f};
    goods.directionMultiplier = -1;
    const GameEntityView& fitted = show("Flowerbed_6");
    const Vector2 size = fitted.bounds.Size() * fitted.Scale();
    EXPECT_NEAR(std::max(size.x, size.y), goods.size.x, 1e-4);
    EXPECT_LT(glm::distance(fitted.Object().LocalToParent().Point(fitted.bounds.Center()), goods.additionalShift),
              1e-4);
    EXPECT_EQ(goods.container->localScale, Vector3(-1, 1, 1));

    goods.naturalTransform = true;
    GameEntityView& natural = show("Shell_4");
    EXPECT_EQ(natural.Object().LocalToParent().Point(Vector2(1)), Vector2(1));
    EXPECT_EQ(natural.ShaderProxy().GrayScale(), 0);
    hive.view->SetLocked(true);
    EXPECT_GT(natural.ShaderProxy().GrayScale(), 0);
    hive.view->PlayUnlock();
    EXPECT_EQ(natural.ShaderProxy().GrayScale(), 0);
}

TEST_F(StorageViews, WhatAKeeperCarriesStaysUprightAndAtItsSize) {
    Play("spawn Keeper_1_2 0 0; wait 2");
    GameEntity& keeper = Newest("Keeper_1_2");
    EntityStorageView& goods = *keeper.view->View()->GetExtender<EntityStorageView>();
    keeper.Get<Storehouse>()->First()->Add(PackOf(EntityTypeList{"Shell_4"}));
    Play("wait 0.6");
    for (const Vector3 scale : {Vector3(2, 0.5f, 1), Vector3(-2, 2, 1)}) {
        goods.container->Parent()->localScale = scale;
        goods.container->Parent()->localRotation = 30;
        Frame::Current().AnimatedEvent.Raise();
        // A squash along tilted axes cannot be undone by one turn and one scale, so only its area is checked.
        const Affine seen = goods.container->LocalToWorld();
        EXPECT_NEAR(seen.right.x * seen.up.y - seen.right.y * seen.up.x, 1, 1e-3);
        if (scale.x < 0) EXPECT_LT(glm::distance(seen.Direction({1, 2}), Vector2(1, 2)), 1e-3);
    }
}

TEST_F(StorageViews, ABasketShowsAsManyEggsAsItHolds) {
    Play("spawn EggsBasket_1_0 0 0; wait 0.6");
    GameEntity& basket = Newest("EggsBasket_1_0");
    const auto eggs = [&basket] {
        int shown = 0;
        for (const char* egg : {"first", "second", "third", "fourth", "fifth"})
            shown += basket.view->View()->Object().FindChild(fmt::format("body/{}/item", egg))->localScale.x > 0;
        return shown;
    };
    EXPECT_EQ(eggs(), 5);
    Click(basket);
    EXPECT_EQ(eggs(), 4);
    basket.view->SetVisible(false);
    Click(basket);
    basket.view->SetVisible(true);
    EXPECT_EQ(eggs(), 3);

    const ComponentClass& images = *ComponentClass::Find("StorageViewMultipleImages");
    for (Component* each : basket.view->View()->Object().GetInTree<Component>())
        if (typeid(*each) == images.id)
            ReadJson(*images.type, images.fieldsOf(*each), R"({"trackingEntityTypesNames":["Shell_4"]})", "test");
    basket.Get<Storehouse>()->First()->Add(PackOf(EntityTypeList{"Shell_4", "Shell_4", "Coin_1"}));
    EXPECT_EQ(eggs(), 2) << "only the tracked types count";
}

TEST_F(StorageViews, WhatIsUsedUpShrinksAndARipePlantGlints) {
    const std::tuple<EntityType, const char*, int> cases[] = {
        {"RuinedGreenhouse_0", "body/heap", 6}, {"PiggyBank_0", "body/heap", 1}, {"Pine_4", "body/ripe/item", 3}};
    for (const auto& [type, part, packs] : cases) {
        Play(fmt::format("sweep; spawn Keeper_1_0 1 0; spawn {} 0 0; frames 1; away 4000; wait 0.5", type));
        const SceneObject& shown = *Newest(type).view->View()->Object().FindChild(part);
        EXPECT_EQ(shown.localScale.x, 1) << type.ToString();
        for (int i = 0; i < packs; ++i) Newest(type).Get<Storehouse>()->First()->TryExtract();
        Play("wait 0.5");
        EXPECT_LT(shown.localScale.x, 1) << type.ToString();
    }
}

TEST_F(StorageViews, NothingLooksReadyForKeepersWhereNoneEverComes) {
    const auto hasSigns = [] {
        return std::pair(Newest("Grass_0").view->View()->Object().FindChild("body/ripe/item")->IsActiveInTree(),
                         Newest("Wood_3").view->View()->Object().FindChild("body/hammer/sign")->IsActiveInTree());
    };
    Play("level 7; sweep; spawn Grass_0 0 0; spawn Wood_3 1 0; wait 1");
    EXPECT_EQ(hasSigns(), std::pair(false, false));
    EXPECT_THAT(Play("wait 2; tapcell 0 0; tapcell 0 0; wait 0.5; labels"), testing::Contains("No keepers here"));
    EXPECT_THAT(Play("wait 1; tapcell 0 0; wait 0.5; labels"),
                testing::Contains("No keepers here. Merge what you can."));

    Play("spawn Keeper_1_0 2 0; wait 1");
    EXPECT_EQ(hasSigns(), std::pair(true, true)) << "one may hatch";
}

TEST_F(StorageViews, AStatueOfTheGardenSaysHowMuchMoreThePurseHolds) {
    const std::string text = "Bigger purse: 20 more Coins fit in";
    EXPECT_THAT(Play("spawn Statue_1 0 0; wait 0.3; labels"), testing::Contains(text));
    EXPECT_THAT(Play("level 13; sweep; spawn Statue_1 0 0; wait 0.3; labels"), testing::Not(testing::Contains(text)));
}

}  // namespace
