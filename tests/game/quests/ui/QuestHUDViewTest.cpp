#include "game/quests/ui/QuestHUDView.h"

#include <fmt/format.h>

#include <list>

#include "app/AppManager.h"
#include "app/assets/Factories.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "framework/localization/Locale.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/designs/GameLevelConfig.h"
#include "game/designs/GameWorldConfig.h"
#include "game/designs/LevelFactory.h"
#include "game/keepers/rest/RestController.h"
#include "game/land/HealPowerController.h"
#include "game/land/MistController.h"
#include "game/land/storage/EntityContainerController.h"
#include "game/player/CurrencyManager.h"
#include "game/quests/GameQuestController.h"
#include "game/quests/GameQuestManager.h"
#include "game/stage/GameStageController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "game/views/marks/GameLabels.h"
#include "hints/Tooltip.h"
#include "hints/TooltipManager.h"
#include "levels/GameLevelControllers.h"
#include "tests/driver/RunningWorld.h"
#include "tests/fixtures/InterfaceFlaws.h"
#include "tests/support/HudTest.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

struct QuestHUDViewTest : HudTest {
    static SceneObject& Part(const std::string& path) { return HudTest::Part("questsView/" + path); }
    static bool Shows(const std::string& path) { return Part(path).IsActiveInTree(); }
    static std::string TextOf(const std::string& path) { return HudTest::TextOf("questsView/" + path); }

    static std::vector<QuestCompositeView*> Cards() {
        std::vector<QuestCompositeView*> cards = Part("list").GetInTree<QuestCompositeView>();
        std::erase_if(cards, [](QuestCompositeView* card) { return !card->IsActiveInTree(); });
        return cards;
    }
    // Each quest with the button or tick that its card shows.
    static Lines Listed() {
        Lines lines;
        for (QuestCompositeView* card : Cards()) {
            lines.push_back(card->Data()->UID().ToString());
            for (const std::string name : {"skippable", "claim", "received"})
                if (const SceneObject* part = card->Object().FindChild(name); part && part->IsActive())
                    lines.back() += ' ' + name;
        }
        return lines;
    }

    void UseTable(const std::string& rows) {
        App::AppManager::questManager->SetFromCsv("chain,action,filter,count,reward,skip_cost\n" + rows, "quests");
        Play("garden; wait 0.5");
    }
    static Lines Marked() {
        Lines types;
        for (const GameEntity* thing : World().contentLayer->GetEntities())
            if (World().arrowsController->HasArrows(*thing)) types.push_back(thing->Type().ToString());
        return types;
    }
    void TapButton() { Play("click round/button; wait 0.3"); }
    // A tap would take a waiting reward first.
    void OpenList() {
        QuestHUDView::Current()->TooltipControlPoint().tooltipSwitcher->ShowTooltip();
        Play("wait 0.3");
    }

    const std::string twoChains = "a,get,$Shells,2,Coin_1,\n,get,Shell_1,1,Coin_1,\nb,get,Shell_2,1,Coin_1,5";
};

TEST_F(QuestHUDViewTest, ProgressGrowsOutOfTheButtonAndThenTheRewardIsOffered) {
    UseTable(twoChains);
    Play("spawn Shell_0 -2 0; wait 1");
    EXPECT_EQ(TextOf("progress/card/description"), "Merge to get: Shells");
    EXPECT_EQ(TextOf("progress/card/progress"), "1/2");
    EXPECT_FLOAT_EQ(Part("progress/card/progress").Get<Slider>()->Value(), 0.5f);

    Play("spawn Shell_0 -2 0; wait 2");
    EXPECT_EQ(TextOf("progress/card/progress"), "2/2");
    EXPECT_TRUE(Shows("progress/card") && Shows("round/highlight"));
    EXPECT_FALSE(Shows("claim/plate"));
    Play("wait 0.6");
    EXPECT_FALSE(Shows("progress/card"));
    EXPECT_TRUE(Shows("claim/plate"));
    EXPECT_EQ(TextOf("round/button/badge"), "1");
    Play("spawn Shell_2 -2 0; wait 0.5");
    EXPECT_EQ(TextOf("round/button/badge"), "2");
    EXPECT_TRUE(Shows("claim/plate")) << "nothing covers it that a finger reaches for";
}

TEST_F(QuestHUDViewTest, ATapOnAFullCardTakesTheRewardOfItsQuestAndOthersReachTheBoard) {
    UseTable("a,get,Shell_0,3,Coin_1,\nb,get,Shell_1,1,Coin_1,");
    Play("spawn Shell_0 -2 0; wait 5; spawn Shell_0 -2 0; wait 0.5");
    RectTransform& card = *RectTransform::Of(Part("progress/card"));
    ASSERT_EQ(card.Object().Get<CanvasGroup>()->alpha, 1) << "it gives way to news";
    EXPECT_FALSE(Canvases::Current().ObjectAt(card.ScreenPoint(card.LocalRect().Center())));
    Play("quest-done b; wait 0.3; quest-done a; wait 0.3; click progress/card");
    EXPECT_THAT(Play("quests a"), ElementsAre(StartsWith("a/0 Completed")));
    EXPECT_TRUE(GameQuestController::Current()->IsChainComplete("b"));
    EXPECT_TRUE(!Shows("progress/card") && Shows("claim/plate")) << "for the other reward";
}

TEST_F(QuestHUDViewTest, TheRewardIsOfferedWhereTheFullCardWas) {
    UseTable("a,get,Shell_0,1,Coin_1,\nb,get,Shell_1,1,Coin_1,\nc,get,Shell_2,1,Coin_1,");
    const auto placeOf = [](const std::string& path) {
        RectTransform& part = *RectTransform::Of(Part(path));
        return Rect{part.ScreenPoint(part.LocalRect().min), part.ScreenPoint(part.LocalRect().max)};
    };
    for (const auto& [quest, screen] : {std::pair("a", "1280 720"), {"b", "1200 900"}, {"c", "900 1600"}}) {
        Play(fmt::format("screen {}; quest-done {}; wait 1", screen, quest));
        ASSERT_TRUE(Shows("progress/card"));
        const Rect card = placeOf("progress/card");
        Play("wait 3");
        ASSERT_TRUE(Shows("claim/plate"));
        const Rect plate = placeOf("claim/plate"), pressed = Rect::Around(plate.Center(), plate.Size() * 0.8f);
        EXPECT_TRUE(card.Contains(pressed.min) && card.Contains(pressed.max)) << screen;
        Play(fmt::format("quest-claim {}; wait 1", quest));
    }
}

TEST_F(QuestHUDViewTest, TheCardBesideTheOpenListCountsOn) {
    UseTable(twoChains);
    Play("screen 900 1600; spawn Shell_0 -2 0; wait 0.5");
    OpenList();
    Play("spawn Shell_0 -2 0; wait 0.5");
    EXPECT_TRUE(Shows("progress/card"));
    EXPECT_EQ(TextOf("progress/card/progress"), "2/2");
}

TEST_F(QuestHUDViewTest, BesideTheButtonStaysTheQuestThatMovedLastOrAtFirstTheOneNearestToItsEnd) {
    UseTable("a,get,Shell_1,4,Coin_1,\nb,get,Shell_0,3,Coin_1,");
    EXPECT_EQ(TextOf("progress/rest"), "0/4");
    Play("spawn Shell_0 -2 0; wait 3");
    EXPECT_EQ(TextOf("progress/rest"), "1/3");
    Play("spawn Shell_1 -2 0; wait 3");
    EXPECT_EQ(TextOf("progress/rest"), "1/4");
    Play("garden; wait 0.5");
    EXPECT_EQ(TextOf("progress/rest"), "1/3");

    TapButton();
    EXPECT_FALSE(Shows("progress/rest"));
    TapButton();
    EXPECT_TRUE(Shows("progress/rest"));
    Play("spawn Shell_0 -2 0 2; wait 3");
    EXPECT_TRUE(Shows("claim/plate") && !Shows("progress/rest"));

    Play("level 1; quest-done star_1; wait 3");
    EXPECT_THAT(TextOf("progress/rest"), StartsWith("Goal 0/")) << "the goal of a level stays";
}

TEST_F(QuestHUDViewTest, ATapTakesOneRewardAndPresentsTheNextQuestAndOnlyThenOpensTheList) {
    UseTable(twoChains);
    Play("spawn Shell_2 -2 0 2; wait 3");
    TapButton();
    EXPECT_FALSE(Shows("list"));
    EXPECT_THAT(Play("wait 2; dialogs"), ElementsAre("")) << "the reward is seen first";
    EXPECT_THAT(Play("wait 0.6; dialogs"), ElementsAre(HasSubstr("NewQuestDialog")));
    EXPECT_THAT(Play("tap 800 450; wait 0.1; dialogs"), ElementsAre(HasSubstr("NewQuestDialog")))
        << "nobody has read it";
    EXPECT_THAT(Play("wait 1; dialogs"), ElementsAre("")) << "but the quick tap counts";

    Play("click claim/plate; wait 0.3");
    EXPECT_FALSE(Shows("claim/plate") || Shows("round/highlight") || Shows("round/button/badge"));
    TapButton();
    EXPECT_THAT(Listed(), ElementsAre("a/1"));
    EXPECT_EQ(TextOf("list/head/counter"), "2");
    EXPECT_THAT(Play("key Escape; wait 0.3; dialogs"), ElementsAre(""));
    EXPECT_FALSE(Shows("list"));
}

TEST_F(QuestHUDViewTest, WhatWasFulfilledBehindAnotherDialogIsNotPresentedAsNew) {
    UseTable(twoChains);
    Play("spawn Shell_2 -2 0 2; wait 3");
    TapButton();
    Play("click settings/button; wait 4; quest-done a; key Escape");
    EXPECT_THAT(Play("wait 1; dialogs"), ElementsAre(""));
}

TEST_F(QuestHUDViewTest, WhatThePlayerHasReadInTheListIsNotPresentedAsNew) {
    const struct {
        std::string script, opens;
    } cases[] = {
        {"click claim/plate", "NewQuestDialog"},
        {"click claim/plate; wait 0.5; click round/button", ""},
        {"click claim/plate; wait 0.5; click round/button; wait 0.5; key Escape", ""},
    };
    UseTable("a,get,Shell_0,1,Coin_1,\n,get,Shell_0,1,Coin_1,\n,get,Shell_0,1,Coin_1,\n,get,Shell_0,1,Coin_1,");
    for (const auto& [script, opens] : cases) {
        Play("garden; wait 0.5; quest-done a; wait 3; " + script);
        EXPECT_THAT(Play("wait 4; dialogs"), ElementsAre(opens)) << script;
    }
}

TEST_F(QuestHUDViewTest, ACardIsSkippedOrClaimedAndShowsItsTickBeforeItGoes) {
    UseTable(twoChains);
    Play("wallet Gem 5");
    TapButton();
    EXPECT_THAT(Listed(), ElementsAre("a/0", "b/0 skippable"));
    Play("click skippable; wait 0.3");
    EXPECT_EQ(App::AppManager::currency->GetAmount("Gem"), 5) << "it only asks";
    Play("click sure/buttonConfirmation; wait 0.2");
    EXPECT_THAT(Listed(), ElementsAre("a/0", "b/0 received"));

    Play("spawn Shell_0 -2 0 2; wait 0.6");
    EXPECT_THAT(Listed(), ElementsAre("a/0 claim"));
    Play("click card/claim; wait 0.6");
    EXPECT_THAT(Listed(), ElementsAre("a/1"));
}

TEST_F(QuestHUDViewTest, OfTwoOpenQuestsThatAskForTheSameThePlayerSeesTheFirst) {
    UseTable("a,get,Shell_0,2,Coin_1,\nb,get,Shell_0,4,Coin_1,\nc,get,Shell_1,1,Coin_1,");
    Play("spawn Shell_0 -2 0; wait 3");
    EXPECT_EQ(TextOf("progress/rest"), "1/2");
    TapButton();
    EXPECT_THAT(Listed(), ElementsAre("a/0", "c/0"));
    TapButton();
    Play("spawn Shell_0 -2 0; wait 0.6");
    EXPECT_THAT(Play("quests b"), ElementsAre(HasSubstr("2/4"))) << "what was done for the first counts here too";
    EXPECT_EQ(TextOf("progress/card/progress"), "2/2") << "but the player sees that the first is done";
    OpenList();
    EXPECT_THAT(Listed(), ElementsAre("a/0 claim", "b/0", "c/0"));
}

TEST_F(QuestHUDViewTest, OfTwoQuestsThatAskForTheSameTheOneFurthestOnStays) {
    UseTable("a,get,Shell_1,1,Coin_1,\n,get,Shell_0,3,Coin_1,\nb,get,Shell_0,4,Coin_1,");
    Play("spawn Shell_0 -2 0 2; wait 3; quest-pass a; wait 0.5");
    TapButton();
    EXPECT_THAT(Listed(), ElementsAre("b/0"));
    Play("spawn Shell_0 -2 0; wait 0.6");
    EXPECT_THAT(Listed(), ElementsAre("b/0"));
    EXPECT_THAT(Play("quests a"), ElementsAre(HasSubstr("1/3"))) << "it counts, too";
}

TEST_F(QuestHUDViewTest, ATapOnAQuestLeadsToItsThingToItsMistOrToTheShop) {
    UseTable(
        "a,mist_removed,MistRiver_03,1,Coin_1,\nb,get,GardenSeat_1,1,Coin_1,\nc,buy_entities,CreatureHome_0,1,Coin_1,\n"
        "d,get,AlarmProjectile,1,Coin_1,");
    Play("sweep; spawn GardenSeat_0 -2 0; look -2 0 12");
    const auto middle = [] { return Vector2(GameStageController::CurrentCamera()->Position()); };
    for (const int card : {0, 1, 2, 3}) {
        TapButton();
        Cards().at(card)->Object().Get<Button>()->ClickEvent.Raise();
        Play("wait 2");
        if (card == 0) {
            const GameEntity& mist = *World().mistController->TryGetMist("MistRiver_03")->entity;
            EXPECT_LT(glm::distance(middle(), Vector2(mist.WorldPosition())), 1);
        } else if (card == 1) {
            EXPECT_THAT(Play("hand"), Contains(HasSubstr("GardenSeat_0")));
        } else if (card == 2) {
            EXPECT_THAT(Play("dialogs; key Escape; wait 1"), testing::Contains("Market"));
        } else {
            EXPECT_TRUE(Shows("list")) << "there is none yet";
        }
    }
}

TEST_F(QuestHUDViewTest, ATapOnAQuestOpensTheWindowWhereItIsDone) {
    UseTable(
        "a,progress,,3,Coin_1,\nb,daily_reward_claimed,,3,Coin_1,\nc,tap,$TimeChests_0,1,Coin_1,\n"
        "d,storage_exhausted,#Chests,2,Coin_1,\ne,get,CreatureHome_1,1,Coin_1,");
    Play("sweep; spawn CreatureHome_0 0 0 2");
    // Who has no chest wins one, and who has too few cottages buys another.
    const char* const windows[] = {"LevelMapDialog", "Market", "LevelMapDialog", "TimeChestsDialog", "Market"};
    for (size_t card = 0; card < std::size(windows); ++card) {
        if (card == 3) Play("chest 0");
        TapButton();
        Cards().at(card)->Object().Get<Button>()->ClickEvent.Raise();
        EXPECT_THAT(Play("wait 1; dialogs; key Escape; wait 1"), testing::Contains(windows[card]));
    }
}

TEST_F(QuestHUDViewTest, ATapOnAQuestLeadsToASmallThingThatIsAwakeBeforeALargeOneThatSleeps) {
    Play("design garden; unmist");
    UseTable("a,get,Mushroom_4,1,Coin_1,");
    ASSERT_THAT(Play("entities Mushroom_3"), testing::Contains(testing::EndsWith("locked")));
    TapButton();
    Cards().at(0)->Object().Get<Button>()->ClickEvent.Raise();
    EXPECT_THAT(Play("wait 2; hand"), testing::Contains(StartsWith("Mushroom_2")));
}

TEST_F(QuestHUDViewTest, ATapOnAQuestLeadsPastAPlantThatACloudHides) {
    UseTable("a,harvest,,8,Coin_1,");
    Play("sweep; spawn Flowerbed_4 -2 -2; look -2 -2");
    const auto tapCard = [this] {
        TapButton();
        Cards().at(0)->Object().Get<Button>()->ClickEvent.Raise();
        return Play("wait 2; hand");
    };
    EXPECT_THAT(tapCard(), testing::Contains(StartsWith("Flowerbed_4")));
    EXPECT_EQ(Marked(), Lines{"Flowerbed_4"}) << "a hand shows the double tap";
    Play("spawn Flowerbed_3 -5 0; spawn Cloud_2 -5 -3; look -2 -2; wait 2");
    EXPECT_THAT(tapCard(), testing::Contains(StartsWith("Flowerbed_3")));
}

TEST_F(QuestHUDViewTest, ATapOnAQuestLeadsToABarePlantOnlyIfThereIsNoOtherAndTellsThatItIsBare) {
    Play("design garden; sweep; spawn Grass_0 -2 0");
    UseTable("a,harvest,$Grass,8,Coin_1,");
    GameEntity& bare = *World().gameFieldController->GetEntities(Cell(-2, 0, 0)).front();
    for (const auto& [name, storage] : bare.Get<Storehouse>()->storageMap) storage.Clear();
    const auto tapCard = [this] {
        TapButton();
        Cards().at(0)->Object().Get<Button>()->ClickEvent.Raise();
        return Play("wait 1; hand");
    };
    EXPECT_THAT(tapCard(), testing::Contains("nothing is selected")) << "what sleeps is ripe";
    const Cell next = World().healPowerController->GetCellsToBeHealed({1, 2, 0}, 1).front();
    ASSERT_FALSE(World().gameFieldController->GetEntities(next).empty());
    EXPECT_EQ(World().gameFieldController->GetEntities(next).front()->Type(), "Grass_0") << "dew flies there now";
    for (GameEntity* thing : World().contentLayer->GetEntities())
        if (thing != &bare && thing->ChainType() == bare.ChainType()) thing->Remove();
    EXPECT_THAT(tapCard(), testing::Contains(StartsWith("Grass_0")));
    EXPECT_EQ(World().Object().FirstInTree<GameLabelView>()->textField->Text(), "Not ready yet");
}

TEST_F(QuestHUDViewTest, ATapOnAQuestLeadsPastWhatNoDewCanWakeToWhatMergesIntoIt) {
    Play("design garden; spawn Grass_2 -2 0");
    UseTable("a,harvest,$Grass:3+,8,Coin_1,");
    ASSERT_THAT(Play("entities Grass_3"), testing::Contains("Grass_3 3 -12 locked"));
    TapButton();
    Cards().at(0)->Object().Get<Button>()->ClickEvent.Raise();
    EXPECT_THAT(Play("wait 2; hand"), testing::Contains(StartsWith("Grass_2")));
}

TEST_F(QuestHUDViewTest, ATapOnAQuestShowsHowTheThingsComeTogetherWhoseMergeBringsItOn) {
    Play("sweep; spawn Grass_0 -3 0 4; spawn HealItem_0 -2 2 5; spawn HealItem_2 0 0; look -2 0");
    const struct {
        std::string quest;
        Lines marked;
    } cases[] = {
        {"a,merge5,,3,Coin_1,", Lines(5, "HealItem_0")},
        {"a,merge,$Grass,3,Coin_1,", Lines(4, "Grass_0")},
        {"a,get,HealItem_3,1,Coin_1,", Lines(5, "HealItem_0")},
    };
    for (const auto& [quest, marked] : cases) {
        UseTable(quest);
        TapButton();
        Cards().at(0)->Object().Get<Button>()->ClickEvent.Raise();
        Play("wait 1.5");
        EXPECT_EQ(Marked(), marked) << quest;
        Play("wait 40");
        EXPECT_TRUE(World().arrowsController->IsExclusiveArrowSource<App::Tooltip>()) << "only a hint may follow";
    }
}

TEST_F(QuestHUDViewTest, AHandShowsTheTapThatAQuestCountsOrTheMergeThatMakesWhatIsToBeTapped) {
    const struct {
        std::string quest, things;
        Lines marked;
    } cases[] = {
        {"a,tap,$TimeChests_0,1,Coin_1,", "spawn TimeChest_0_1 0 0", {"TimeChest_0_1"}},
        {"a,tap,$TimeChests_0,1,Coin_1,", "pack TimeChestOrb 0 0 TimeChest_0_1", {"TimeChestOrb"}},
        {"a,tap,$HealItems:2+,1,Coin_1,", "spawn HealItem_2 0 0; spawn HealItem_1 -2 0 3", {"HealItem_2"}},
        {"a,tap,$HealItems:2+,1,Coin_1,", "spawn HealItem_0 0 0 3; spawn HealItem_1 -2 0", Lines(3, "HealItem_0")},
        {"a,tap,$HealItems:2+,1,Coin_1,", "spawn HealItem_0 0 0 2; spawn HealItem_1 -2 0", {}},
    };
    const App::Tooltip& hint = App::AppManager::tooltipManager->tooltips.front();
    const auto tapCard = [&] {
        TapButton();
        Cards().at(0)->Object().Get<Button>()->ClickEvent.Raise();
        World().arrowsController->HideArrows(&hint);
        return Marked();
    };
    for (const auto& [quest, things, marked] : cases) {
        UseTable(quest);
        Play("sweep; " + things + "; look 0 0; wait 1");
        if (!marked.empty())
            World().arrowsController->ShowArrows(EntityType(marked.front()), GameArrowType::tap, &hint);
        EXPECT_EQ(tapCard(), marked) << things;
    }

    UseTable("a,tap,#Chests,1,Coin_1,");
    for (const auto& [chest, opens] :
         {std::pair("pack TimeChestOrb 0 0 TimeChest_0_1", false), {"spawn Chest_0 0 0", true}}) {
        Play(fmt::format("sweep; {}; wait 1", chest));
        Play(fmt::format("spawn Shell_4 0 0 {}", World().gameFieldController->EmptyCellCount()));
        EXPECT_EQ(!tapCard().empty(), opens) << chest << " in a full garden";
    }
}

TEST_F(QuestHUDViewTest, ATapOnAQuestShowsTheNextDeedThatLeadsToIt) {
    const struct {
        std::string quest, things;
        Lines marked;
    } cases[] = {
        {"a,get,Shell_2,1,Coin_1,", "spawn Shell_1 -2 0; pack RewardOrb 0 0 Shell_1", {"RewardOrb"}},
        {"a,get,Shell_2,1,Coin_1,", "spawn Shell_1 0 0 2; spawn Pond_3 -4 0", {"Pond_3"}},
        {"a,heal,,3,Coin_1,", "spawn HealItem_0 0 0; spawn HealItem_1 -2 0", {"HealItem_1"}},
        {"a,tap,$HealItems,3,Coin_1,", "spawn HealItem_0 -4 0; pack RewardOrb 0 0 HealItem_1", {"HealItem_0"}},
        {"a,tap,$Clouds,3,Coin_1,", "spawn Cloud_0 -4 0; pack RewardOrb 0 0 Cloud_0", {"Cloud_0"}},
        {"a,direct_harvest,,3,Coin_1,", "spawn Flowerbed_4 0 0", {"Flowerbed_4"}},
        {"a,tap,$Hives,3,Coin_1,", "spawn Hive_0 0 0", {}},  // empty: no tap counts
        {"a,get,Reed_1,3,Coin_1,", "spawn Reed_0 0 0; spawn Cloud_0 -2 0", {"Cloud_0"}},
        {"a,get,#Keepers:2+,1,Coin_1,", "spawn Keeper_1_1 0 0; spawn Keeper_2_1 0 0 3", Lines(3, "Keeper_2_1")},
    };
    for (const auto& [quest, things, marked] : cases) {
        UseTable(quest);
        Play("sweep; " + things + "; look 0 0; wait 1");
        TapButton();
        Cards().at(0)->Object().Get<Button>()->ClickEvent.Raise();
        EXPECT_EQ(Marked(), marked) << quest << ' ' << things;
    }
}

TEST_F(QuestHUDViewTest, AStarThatNobodyCanEarnWaitsWhileTheHandLeadsToTheGoal) {
    GameLevelConfig& level = *App::ResourcesProvider::LevelFactory->TryGetLevel("level_3");
    // The first is known only to a later program, the other needs a keeper.
    for (const char* action : {"juggle", "harvest"}) {
        GameWorldConfig world;
        Copy(world, *level.World());
        world.quests.front().quests.front().action = action;
        level.SetWorld(std::move(world));
        Play("level 3; quest-done star_2; quest-done star_3; sweep; spawn HealPlant_2 0 0; spawn Star_0 -1 2; wait 14");
        EXPECT_EQ(Marked(), Lines{"Star_0"}) << "its light heals what is left";
        TapButton();
        Cards().at(1)->Object().Get<Button>()->ClickEvent.Raise();
        Play("quest-done main; wait 1");
        EXPECT_EQ(GameLevelController::Current()->CalculateLevelStars(), 2);
    }
    EXPECT_THAT(log.TakeErrors(), testing::Each("Loc not found: quest_action_juggle"));
}

TEST_F(QuestHUDViewTest, ATapOnAQuestLeadsToWhatTheGardenHoldsBeforeTheShop) {
    UseTable("a,collect,$Keepers_6:1+,1,Coin_1,");
    const char* const holders[] = {"spawn EggsBasket_6_0 0 0", "spawn MysteryEggsBasket_0 0 0",
                                   "pack RewardOrb 0 0 Keeper_6_0*3"};
    for (const std::string holder : holders) {
        Play("sweep; " + holder + "; look 0 0");
        TapButton();
        Cards().at(0)->Object().Get<Button>()->ClickEvent.Raise();
        EXPECT_THAT(Play("wait 2; dialogs"), testing::Not(testing::Contains("Market"))) << holder;
        EXPECT_THAT(Play("hand"), testing::Contains(HasSubstr(" 0 0"))) << holder;
    }
    Play("sweep; twin Keeper_6_0 0 0; look 0 0");
    TapButton();
    Cards().at(0)->Object().Get<Button>()->ClickEvent.Raise();
    EXPECT_THAT(Play("wait 2; dialogs"), testing::Contains("Market")) << "what a dome holds costs gems, too";
}

TEST_F(QuestHUDViewTest, ATapOnAQuestLeadsToTheBubbleWhereItsThingWaits) {
    UseTable("a,harvest,$Flowerbeds:6+,6,Coin_1,");
    Play("sweep; spawn Flowerbed_5 -3 0; spawn Flowerbed_6 0 0; look 0 0; wait 1");
    const Entities bed = World().contentLayer->GetEntities(EntityType("Flowerbed_6"));
    World().Get<EntityContainerController>()->CreateContainer("Orb", PackOf(bed), {});
    TapButton();
    Cards().at(0)->Object().Get<Button>()->ClickEvent.Raise();
    EXPECT_THAT(Play("wait 1; hand"), testing::Contains(StartsWith("Orb")));

    UseTable("a,tap,$TimeChests_0,1,Coin_1,");
    Play("sweep; pack TimeChestOrb 0 0 TimeChest_0_1; look 0 0; wait 1");
    TapButton();
    Cards().at(0)->Object().Get<Button>()->ClickEvent.Raise();
    EXPECT_THAT(Play("wait 1; hand"), testing::Contains(StartsWith("TimeChestOrb")));
}

TEST_F(QuestHUDViewTest, ATapOnAQuestShowsNoMergeOfKeepersWhoSleep) {
    UseTable("a,merge,Keeper_1_1,1,Coin_1,");
    Play("sweep; spawn CreatureHome_3 0 0; spawn Keeper_1_1 -2 0 3; tire; look 0 0; wait 8");
    TapButton();
    Cards().at(0)->Object().Get<Button>()->ClickEvent.Raise();
    EXPECT_THAT(Play("wait 1; hand"), ElementsAre("nothing is selected"));
    EXPECT_THAT(Marked(), IsEmpty());
    Play("tapcell -3 0; wait 1");
    EXPECT_EQ(World().restController->NumBusyItems(), 3) << "nor does a look wake one";
}

TEST_F(QuestHUDViewTest, ATapOnAnyShippedQuestLeadsSomewhereAlsoFromABareGarden) {
    Play("sweep; quest-pass garden_1 3; wait 4; key Escape; wait 1");
    OpenList();
    QuestCompositeView& card = *Cards().at(0);
    std::set<std::string> seen;
    for (const GameQuestChain& chain : App::AppManager::questManager->GetGardenQuests())
        for (const GameQuestData& data : chain.quests) {
            if (!seen.insert(data.action + data.filter).second) continue;
            GameQuest quest(data);
            OpenList();
            card.SetData(&quest);
            card.Object().Get<Button>()->ClickEvent.Raise();
            EXPECT_FALSE(Shows("list")) << data.UID().ToString();
            Play("frames 2");
            if (data.action == GameEvent::dialog_open) EXPECT_THAT(Play("dialogs"), ElementsAre(HasSubstr("Wiki")));
            card.SetData(nullptr);
            App::AppManager::dialogManager->HideAll();
            Play("wait 0.5");
        }
}

TEST_F(QuestHUDViewTest, TheMarketsButtonTakesAllRewardsAndOpensTheListASecondLater) {
    UseTable("a,get,Shell_0,1,Coin_1,\nb,get,Shell_0,1,Coin_1,");
    Play("spawn Shell_0 -2 0");
    QuestHUDView::Current()->TooltipControlPoint().ShowTooltip();
    EXPECT_FALSE(Shows("list") || GameQuestController::Current()->HasRewardToClaim());
    Play("wait 1.2");
    EXPECT_TRUE(Shows("list/empty"));
}

TEST_F(QuestHUDViewTest, ALevelKeepsItsGoalUnderAnyFilterAndCountsItsStars) {
    Play("level 1; quest-done star_1; wait 0.5");
    EXPECT_EQ(TextOf("round/stars"), "1/4");
    TapButton();
    EXPECT_THAT(Listed(), ElementsAre("main/0", "star_1/0 received", "star_2/0", "star_3/0"));

    QuestHUDView& view = *QuestHUDView::Current();
    view.SetChainFilter("star_2");
    EXPECT_THAT(Listed(), ElementsAre("main/0", "star_2/0"));

    const int first = 0, second = 0;
    for (const int* owner : {&first, &second}) view.TooltipPointerHandler().SetArrow({"star_2", 0}, true, owner);
    view.TooltipPointerHandler().SetArrow({"star_2", 0}, false, &first);
    EXPECT_TRUE(UI::EffectOf(Cards()[1]->Object()).ArrowPointer());
    view.TooltipPointerHandler().SetArrow({"star_2", 0}, false, &second);
    EXPECT_FALSE(UI::EffectOf(Cards()[1]->Object()).ArrowPointer());
}

TEST_F(QuestHUDViewTest, EveryShippedQuestFitsItsCardsInEveryLanguage) {
    Play("quest-done garden_2; quest-claim garden_2; wait 4; tap 800 450; wait 0.5");
    Play("quest-done garden_3; wait 0.4");
    OpenList();
    QuestCompositeView& card = *Cards().at(1);
    QuestCompositeView& popUp = *Part("progress").Get<QuestCompositeView>();
    std::list<GameQuest> quests;
    for (const GameQuestChain& chain : App::AppManager::questManager->GetGardenQuests())
        for (const GameQuestData& data : chain.quests) quests.emplace_back(data);
    for (const GameLevelConfig* level : App::ResourcesProvider::LevelFactory->GetLevels())
        for (const GameQuestData& data : level->World()->mainQuest.quests) quests.emplace_back(data);

    clocks.timeScale = 0;
    for (const std::string& language : Orvalib::LanguageNames()) {
        Play(fmt::format("language {}; frames 1", language));
        for (const GameQuest& quest : quests) {
            for (QuestCompositeView* view : {&card, &popUp}) {
                view->Object().FirstInTree<Label>()->SetText(quest.Describe());
                EXPECT_THAT(FindFlaws(view->Object()), IsEmpty()) << language << ' ' << quest.Describe();
            }
        }
    }
    popUp.Object().FirstInTree<Label>()->SetText(fmt::to_string(fmt::join(Lines(60, "word"), " ")));
    EXPECT_THAT(FindFlaws(popUp.Object()), testing::Not(IsEmpty()));
}

TEST_F(QuestHUDViewTest, ANewPlayerFinishesAndClaimsTheFirstQuestByTouchAlone) {
    Play("design garden; look -2 -2 4.5; wait 1; dragcell -2 -2 -2 0; wait 4");
    EXPECT_THAT(Play("click claim/plate; quests garden_1"), ElementsAre(HasSubstr("garden_1/1 Active")));
}

TEST_F(QuestHUDViewTest, EveryListFitsOnEveryScreen) {
    for (const char* stage : {"garden", "level 1", "island"})
        for (const char* screen : {"1600 900", "1200 900", "900 1600"}) {
            Play(fmt::format("screen {}; {}; wait 0.5", screen, stage));
            TapButton();
            EXPECT_TRUE(Shows("list"));
            EXPECT_THAT(FindFlaws(Part("list")), IsEmpty()) << stage << ' ' << screen;
        }
}

}  // namespace
