#include "app/SettingsManager.h"
#include "economy/market/ui/MarketDialog.h"
#include "game/core/EntityMetaDataController.h"
#include "game/core/GameContentLayer.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/LifeForceController.h"
#include "scenarios/GameScenarioController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/fixtures/Allocations.h"
#include "tests/support/HudTest.h"
#include "ui/effects/IUiViewEffect.h"
#include "wiki/ui/DragonBookDialog.h"

using namespace App;
using namespace Game;
using namespace testing;

namespace {

struct DragonBookTest : HudTest {
    DragonBookTest() { World().Get<FreeBehaviourController>()->locked = true; }

    static DragonBookDialog& Book() { return *::Ref(AppManager::dialogManager->FindDialog<DragonBookDialog>()); }
    static std::vector<DragonBookDragonView*> Cards() { return Book().cardsPanel->dragonCards->Renderers(); }
    static int Count(EntityType type) { return World().contentLayer->EntitiesCount(type); }
    static int Badge() { return AppManager::dragonBookManager->notifier.NotificationsCount(); }
    void OpenBook() { Play("click dragonBook/button; wait 0.5"); }
};

TEST_F(DragonBookTest, MergesKeepersWhoSleep) {
    Play("spawn CreatureHome_0 -2 0 3; spawn Keeper_1_1 -4 0 3; wait 2; tire; wait 8");
    ASSERT_EQ(World().staminaController->AwakenCount(), 0);
    EXPECT_EQ(Badge(), 1);

    OpenBook();
    Play("click Keeper_1_1.0/mergeButton; wait 3");
    EXPECT_EQ(Count("Keeper_1_1"), 0);
    EXPECT_EQ(Count("Keeper_1_2"), 1);
    EXPECT_EQ(Badge(), 0);
}

TEST_F(DragonBookTest, AnOpenPageFollowsAMergeThatEndsBehindIt) {
    Play("spawn Keeper_1_1 -4 0 3; wait 2");
    OpenBook();
    AppManager::dragonBookManager->Merge({Cards().at(0)->Data(), 3});
    Play("wait 3");
    ASSERT_THAT(Cards(), SizeIs(1));
    EXPECT_EQ(Cards()[0]->level->Text(), "Level 2");
    EXPECT_FALSE(Cards()[0]->mergeButton->Object().IsActive());
    EXPECT_EQ(Book().titleForceView->label->Text(), std::to_string(Book().cardsPanel->Chain().Power()));
}

TEST_F(DragonBookTest, TheTotalFollowsAMergeOfAnotherKindThanThePageShows) {
    Play("spawn Keeper_1_1 -4 0; spawn Keeper_2_1 2 0 3; wait 2");
    const GameContentLayer& layer = *World().contentLayer;
    AppManager::dragonBookManager->Merge({layer.GetEntities(EntityType("Keeper_2_1")).at(0), 3});
    AppManager::dragonBookManager->DoShow(layer.GetEntities(EntityType("Keeper_1_1")).at(0));
    const std::string before = Book().totalDragonPower->Text();
    Play("wait 3");
    EXPECT_EQ(Book().totalDragonPower->Text(), std::to_string(World().Get<LifeForceController>()->TotalForce()));
    EXPECT_NE(Book().totalDragonPower->Text(), before);
}

TEST_F(DragonBookTest, ASecondMergeTakesOnlyThoseWhomTheFirstLeaves) {
    Play("spawn Keeper_1_1 -4 0 10; wait 2");
    const auto& keepers = World().contentLayer->GetEntities(EntityType("Keeper_1_1"));
    AppManager::dragonBookManager->Merge({keepers.at(0), 5});
    Play("wait 0.6");
    AppManager::dragonBookManager->Merge({keepers.at(0), 5});
    Play("wait 3");
    EXPECT_EQ(Count("Keeper_1_1"), 0);
    EXPECT_EQ(Count("Keeper_1_2"), 4);
}

TEST_F(DragonBookTest, ScrollsWithoutAllocating) {
    Play("spawn Keeper_1_1 -2 0 7; spawn Keeper_1_2 -2 0 2; spawn Keeper_1_3 -2 0 9; spawn Keeper_2_1 -2 0; wait 2");
    for (int number = 0; GameEntity * keeper : World().contentLayer->GetEntities(EntityType("Keeper_1_3"))) {
        keeper->Get<HasStamina>()->Set(++number);
        keeper->metaData->name = fmt::format("Златокрылка {}", number);
    }
    OpenBook();
    RectTransform& content = *Book().cardsPanel->dragonCards->scrollRect->content;
    const auto thereAndBack = [&] {
        for (int frame = 0; frame <= 40; ++frame) {
            content.anchoredPosition.x = -130.f * static_cast<float>(20 - std::abs(frame - 20));
            Frame::Current().Step(0);
        }
    };
    thereAndBack();
    EXPECT_EQ(Allocations::During(thereAndBack).count, 0u);

    Book().SelectTab(1);
    Play("wait 0.4");
    ASSERT_THAT(Book().Object().GetInTree<DragonBookDragonView>(), SizeIs(1)) << "no card of the other page is left";
    EXPECT_EQ(Cards()[0]->Object().localScale, Vector3(1));
}

TEST_F(DragonBookTest, MergesKeepersOfWhomTwoHoverOverOneCell) {
    Play("spawn Keeper_2_1 -4 0 3; wait 2");
    const Entities keepers = World().contentLayer->GetEntities(EntityType("Keeper_2_1"));
    for (GameEntity* keeper : keepers) keeper->SetCell({-4, 0, 0});
    keepers[2]->SetCell({-1, 3, 0});

    OpenBook();
    Play("click Keeper_2_1.0/mergeButton; wait 3");
    EXPECT_EQ(Count("Keeper_2_2"), 1);
}

TEST_F(DragonBookTest, AsksBeforeItMergesThreeForAPlayerWhoPrefersFive) {
    Play("spawn Keeper_2_1 -4 0 3; wait 2");
    AppManager::settingsManager->UpdateBoolButtonState(SettingType::PreferMergeFive, true);
    AppManager::settingsManager->SettingsDialogClosedEvent.Raise();
    EXPECT_EQ(Badge(), 0);
    EXPECT_EQ(AppManager::dragonBookManager->GetBestMergeCount("Keeper_2_1"), 0);

    AppManager::dragonBookManager->DoShow(World().contentLayer->GetEntities(EntityType("Keeper_2_1"))[0]);
    Play("wait 0.5; click Keeper_2_1.0/mergeButton; wait 0.1");
    EXPECT_EQ(Cards()[0]->mergeButton->Text(), "Sure?");
    Play("wait 5");
    EXPECT_EQ(Cards()[0]->mergeButton->Text(), "Merge 3");
    Play("click Keeper_2_1.0/mergeButton; wait 0.1; click Keeper_2_1.0/mergeButton; wait 3");
    EXPECT_EQ(Count("Keeper_2_2"), 1);
}

TEST_F(DragonBookTest, OpensOnTheKindThatCanMergeAndListsThoseNotMetLast) {
    Play("spawn Keeper_5_1 -4 0 5; spawn Keeper_3_2 -4 0; wait 0.5");
    World().gameScenarioController->SetFlag(this, WorldFlag::MergeButtonArrows);
    OpenBook();
    EXPECT_EQ(Book().cardsPanel->Chain().EggType(), EntityType("Keeper_5_0"));
    EXPECT_EQ(Cards()[0]->mergeButton->Text(), "Merge 5");
    EXPECT_TRUE(std::ranges::is_sorted(Book().GetData().items, {}, &DragonChainInfo::Unknown));

    EXPECT_TRUE(UI::EffectOf(Cards()[0]->mergeButton->Object()).ArrowPointer());
    EXPECT_FALSE(Book().closeButton->Object().IsActive());
}

TEST_F(DragonBookTest, ANameIsShownAsTypedAndSaved) {
    const std::string name = "<b>Ёğüñ</b>çéß";
    Play("spawn Keeper_1_2 -4 0; wait 0.5");
    World().Get<EntityMetaDataController>()->ApplyName(*World().contentLayer->GetEntities(EntityType("Keeper_1_2"))[0],
                                                       "");
    OpenBook();
    Play("click editButton; wait 0.5; click nameInputField; type " + name + "toolong; click confirmButton; wait 0.5");
    EXPECT_EQ(Cards()[0]->title->Text(), name);
    EXPECT_FALSE(Cards()[0]->title->style.richText);

    Kill();
    Play("start");
    EXPECT_EQ(World().contentLayer->GetEntities(EntityType("Keeper_1_2")).at(0)->metaData->name, name);
}

TEST_F(DragonBookTest, EggsThatWereBoughtMeanwhileGetTheirCards) {
    Play("spawn Keeper_1_0 -2 0; wait 0.5");
    OpenBook();
    Play("click buyEggButton; wait 0.5");
    ASSERT_TRUE(AppManager::dialogManager->IsShown<MarketDialog>());
    Play("spawn Keeper_1_0 -3 0 2; key Escape; wait 1.5");
    EXPECT_EQ(Book().Object().GetInTree<DragonBookEggView>().size(), 3u);

    Play("click Keeper_1_0.0/mergeButton; wait 4");
    EXPECT_EQ(Count("Keeper_1_1"), 1);
}

}  // namespace
