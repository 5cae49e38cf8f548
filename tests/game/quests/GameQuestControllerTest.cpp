#include "game/quests/GameQuestController.h"

#include <fmt/format.h>

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/FeaturesManager.h"
#include "game/designs/GameWorldConfig.h"
#include "game/designs/LevelFactory.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestManager.h"
#include "tests/support/DeedTest.h"

using namespace Game;
using App::AppManager;
using testing::ElementsAre;
using testing::HasSubstr;
using enum GameQuestState;

namespace {

struct GameQuestControllerTest : GameTest {
    static GameQuestController& Quests() { return *GameQuestController::Current(); }

    // Enters the garden anew with this quest table.
    void UseTable(const std::string& rows) {
        Play("start");
        AppManager::questManager->SetFromCsv("chain,action,filter,count,reward,skip_cost\n" + rows, "quests");
        Play("garden");
    }

    int Count(std::string_view filter) { return std::stoi(Play(fmt::format("count {}", filter)).at(0)); }

    void Listen() {
        const auto note = [this](const char* what) {
            return [this, what](GameQuest& quest) { heard.push_back(what + quest.UID().ToString()); };
        };
        listening += Quests().QuestStartEvent.Subscribe(note("start "));
        listening += Quests().QuestCompleteEvent.Subscribe(note("complete "));
        listening += Quests().QuestRewardReceivedEvent.Subscribe(note("received "));
        listening += Quests().PresentQuestEvent.Subscribe(note("present "));
        listening += Quests().QuestChainCompleteEvent.Subscribe([this](auto& id) { heard.push_back("end " + id); });
    }

    const std::string twoChains = "a,get,Shell_0,2,Shell_3*2,12\n,get,Shell_1,1,Shell_3,\nb,get,Shell_0,1,Shell_4,";
    Lines heard;
    Subscriptions listening;
};

TEST_F(GameQuestControllerTest, InTheGardenARewardWaitsForItsClaimAndThenTheNextQuestBegins) {
    UseTable(twoChains);
    Listen();
    Play("quest-claim a; spawn Shell_0 -2 0 2");
    EXPECT_EQ(Quests().GetQuestState({"a", 0}), Completed);
    EXPECT_EQ(Quests().GetQuestState({"a", 1}), Inactive);
    EXPECT_EQ(Quests().GetQuestState({"a", 2}), Unknown);
    EXPECT_EQ(Count("Shell_3"), 0);

    Quests().ClaimCompletedReward(QuestRewardClaimReason::ClaimPressed);
    Quests().ClaimReward({"a", 0}, QuestRewardClaimReason::ClaimPressed);
    EXPECT_EQ(Count("Shell_3"), 2);
    EXPECT_EQ(Count("Shell_4"), 0);
    EXPECT_EQ(Quests().GetQuestState({"a", 0}), ReceivedReward);
    EXPECT_EQ(AppManager::profile->QuestsDone(), 1);
    Play("wait 2; tapcell 0 0; wait 0.9; tapcell 0 0; wait 0.9");  // nothing opens under a busy hand
    EXPECT_THAT(heard, ElementsAre("complete b/0", "complete a/0", "received a/0", "start a/1"));
    Play("wait 0.2");
    EXPECT_EQ(heard.back(), "present a/1");
}

TEST_F(GameQuestControllerTest, InAFullGardenTheThingsOfARewardLandBeforeItsStar) {
    UseTable(R"(a,get,Shell_0,1,"Shell_3,Star_0:100%",)");
    Play("spawn Shell_0 -2 0; grant Shell_4*60; wait 2; sweep Shell_0; quest-claim a; wait 0.5");
    EXPECT_EQ(Count("Shell_3"), 1);
    EXPECT_THAT(Play("holds QuestRewardOrb"), ElementsAre(HasSubstr("Star_0")));
}

TEST_F(GameQuestControllerTest, WhatIsFulfilledStaysSoWhenTheTableAsksForMore) {
    const auto stateWith = [&](int count) {
        UseTable(fmt::format("a,get,Shell_0,{0},Shell_3,\n,get,Shell_1,{0},Shell_4,", count));
        return Play("quests a").at(0);
    };
    stateWith(2);
    Play("spawn Shell_0 -2 0");
    EXPECT_THAT(stateWith(3), HasSubstr("Active 1/3"));
    Play("spawn Shell_0 -2 0 2");
    for (const int count : {5, 4}) EXPECT_THAT(stateWith(count), HasSubstr("Completed 3/3"));
    Play("quest-claim a; spawn Shell_1 -2 0 3");
    EXPECT_THAT(stateWith(4), HasSubstr("Active 3/4"));
    EXPECT_THAT(stateWith(2), HasSubstr("Completed"));
    Play("spawn Shell_1 -2 0; quest-claim a");
    EXPECT_EQ(Count("Shell_4"), 1);
}

TEST_F(GameQuestControllerTest, TheMarketsButtonClaimsAllAndPresentsNone) {
    UseTable(twoChains);
    Play("spawn Shell_0 -2 0 2");
    Listen();
    Quests().ClaimCompletedReward(QuestRewardClaimReason::MarketButton);
    Play("wait 1.1");
    EXPECT_THAT(heard, ElementsAre("received a/0", "start a/1", "received b/0", "end b"));
    EXPECT_TRUE(Quests().IsChainComplete("b"));
    EXPECT_FALSE(Quests().GetAllChainsAreComplete() || Quests().HasRewardToClaim());
}

TEST_F(GameQuestControllerTest, ARewardWithoutRoomComesInABubble) {
    UseTable(twoChains);
    Play("grant Shell_0*200; wait 1; quest-claim a");
    EXPECT_THAT(Play("holds QuestRewardOrb"), ElementsAre(HasSubstr("Shell_3 Shell_3")));
}

TEST_F(GameQuestControllerTest, AnalyticsHearsOfEachStepOnceHoweverOftenTheGardenIsEntered) {
    Play("start; events questGot questComplete questReward");
    AppManager::questManager->SetFromCsv("chain,action,filter,reward\na,get,Shell_0,Shell_3", "quests");
    EXPECT_THAT(Play("garden; garden; grant Shell_0; garden; quest-claim a"),
                ElementsAre(HasSubstr("questGot"), HasSubstr("questComplete"), HasSubstr("questReward")));
}

TEST_F(GameQuestControllerTest, ProgressAndAWaitingRewardOutliveTheGame) {
    Play("start; quest-pass garden_2 4; quest-done garden_3; wait 0.5; sweep; spawn Fruit_1 -2 0; frames 3");
    const Lines before = Play("quests");
    EXPECT_THAT(before, testing::IsSupersetOf({HasSubstr("garden_2/4 Active 1/2"), HasSubstr("garden_3/0 Completed")}));
    Kill();
    EXPECT_EQ(Play("start; quests"), before);
    EXPECT_TRUE(Quests().HasRewardToClaim());
}

TEST_F(GameQuestControllerTest, LeavingTheGardenTakesNothingOffWhatWasCollected) {
    UseTable("a,collect,Shell_0,5,Shell_3,");
    Play("spawn Shell_0 -2 0 2");
    EXPECT_THAT(Play("level 1; leave; quests"), ElementsAre(HasSubstr("2/5")));
}

TEST_F(GameQuestControllerTest, WhatChangesAwayFromTheGardenCounts) {
    UseTable("a,progress,,3,Shell_3,\nb,currency_got,Gem,99,Shell_3,");
    Play("wallet Gem 10");
    EXPECT_THAT(Play("level 1; wallet Gem 30; win; leave; quests"), ElementsAre(HasSubstr("1/3"), HasSubstr("30/99")));
    EXPECT_THAT(Play("level 2; win; leave; quests"), ElementsAre(HasSubstr("2/3"), HasSubstr("30/99")));
}

TEST_F(GameQuestControllerTest, AKeeperThatHadItsSleepOutWhileThePlayerWasAwayCounts) {
    UseTable("a,any_keeper_checked_out,,5,Shell_3,");
    Play("sweep; spawn CreatureHome_0 -2 0; spawn Keeper_1_1 -4 0; wait 2; tire; wait 8");
    EXPECT_THAT(Play("level 1; away 14400; leave; quests"), ElementsAre(HasSubstr("1/5")));
}

TEST_F(GameQuestControllerTest, ACellThatIsStillHealingAsThePlayerLeavesCountsAtTheNextVisit) {
    UseTable("a,heal,0:-2,1,Shell_3,");
    EXPECT_THAT(Play("heal 0 -2 99; quests"), ElementsAre(HasSubstr("0/1")));
    EXPECT_THAT(Play("level 1; leave; wait 1; quests"), ElementsAre(HasSubstr("1/1")));
}

TEST_F(GameQuestControllerTest, AfterAChangedTableEachChainGoesOnAtItsIndex) {
    const std::string row = ",get,Shell_0,9,Shell_3,\n";
    UseTable("a" + row + row + row + "b" + row + row + row + "c" + row + row);
    Play("quest-pass a; quest-pass b 2; quest-pass c");

    UseTable("a" + row + ",merge,,4,Shell_3,\nb" + row + "d" + row);
    EXPECT_THAT(Play("quests"), ElementsAre("a/1 Active 0/4: merge", "d/0 Active 0/9: get Shell_0"));
    EXPECT_TRUE(Quests().IsChainComplete("b"));
    EXPECT_EQ(Quests().GetQuestState({"c", 0}), Unknown);
    EXPECT_EQ(Quests().GetQuestsProgress().done, 4);
}

TEST_F(GameQuestControllerTest, InALevelTheStarDropsAtOnceAndTheChainStays) {
    Play("start; level 1");
    const int stars = Count("Star_0,PurpleStar_0");
    Play("quest-done star_1; quest-claim star_1; wait 0.5");
    EXPECT_EQ(Count("Star_0,PurpleStar_0"), stars + 1);
    Kill();
    Play("start");
    EXPECT_EQ(Quests().GetQuestState({"star_1", 0}), Completed);
    EXPECT_EQ(Count("Star_0,PurpleStar_0"), stars + 1);
    EXPECT_FALSE(Quests().HasRewardToClaim());
}

TEST_F(GameQuestControllerTest, TheIslandPassesOnByItselfAlsoFromQuestsThatAreCompleteAsTheyStart) {
    Play("start");
    GameStageConfig& island = *App::ResourcesProvider::LevelFactory->TryGetConfigByEventId("october");
    GameWorldConfig world;
    Copy(world, *island.World());
    world.quests = {{.id = "a"}};
    for (const char* action : {"got_healed", "merge", "got_healed", "merge"})
        world.quests[0].quests.push_back({{action}, "a", world.quests[0].Length()});
    island.SetWorld(std::move(world));

    EXPECT_THAT(Play("island; quests"), ElementsAre(HasSubstr("a/1 Active")));
    EXPECT_THAT(Play("quest-done a; quests"), ElementsAre(HasSubstr("a/3 Active")));
    Play("quest-done a");
    EXPECT_TRUE(Quests().GetAllChainsAreComplete());
    EXPECT_EQ(Count("Star_0,PurpleStar_0"), 4);
}

TEST_F(GameQuestControllerTest, RowsContinueTheChainAboveAndThoseWithoutRewardAreDropped) {
    Play("start");
    AppManager::questManager->SetFromCsv("chain,action,reward\n,tap,r0\na,get,r1\n,tap,r2\nb,get,\n,merge,r3", "t");
    Lines rows;
    for (const GameQuestChain& chain : AppManager::questManager->GetGardenQuests())
        for (const GameQuestData& quest : chain.quests) rows.push_back(quest.UID().ToString() + ' ' + quest.reward);
    EXPECT_THAT(rows, ElementsAre("/0 r0", "a/0 r1", "a/1 r2", "b/0 r3"));

    EXPECT_EQ(GameQuestUID::FromString("main/2"), (GameQuestUID{"main", 2}));
    for (const char* bad : {"main/x", "a/b/1", "main"}) EXPECT_THROW(GameQuestUID::FromString(bad), DataError);
}

TEST_F(GameQuestControllerTest, TheGemFactorRaisesThePriceOfASkip) {
    Play("start");
    GameQuestData data{{"merge"}};
    data.skip_cost = 3;
    for (const auto& [row, cost] :
         {std::pair{"False,5", 3}, {"True,5", 15}, {"True,2.5", 7}, {"True,", 3}, {"True,0", 3}}) {
        AppManager::features->SetFromCsv(fmt::format("name,enabled,param\nGemsX5,{}", row), "features");
        EXPECT_EQ(GameQuest(data).SkipPrice(), App::Price("Gem", cost));
    }
}

TEST_F(GameQuestControllerTest, ASkipCostsItsGemsOnceAndTakesTheReward) {
    UseTable(twoChains);
    Play("wallet Gem 30");
    Quests().Skip({"a", 0});
    Quests().Skip({"a", 0});
    EXPECT_THAT(Play("wallet Gem"), ElementsAre(HasSubstr("18")));
    EXPECT_EQ(Count("Shell_3"), 2);
    EXPECT_EQ(Quests().GetQuestState({"a", 1}), Active);
}

std::string QuestsDone() {
    return fmt::format("{} passed, {} in the profile", GameQuestController::Current()->GetQuestsProgress().done,
                       AppManager::profile->QuestsDone());
}

const Deed deeds[] = {
    {.name = "Claim",
     .prepare = "quest-done garden_2",
     .act = "quest-claim garden_2",
     .watched = {"Flowerbed_0"},
     .look = QuestsDone},
    {.name = "Skip",
     .prepare = "wallet Gem 100",
     .act = [](GameTest&) { GameQuestController::Current()->Skip({"garden_2", 0}); },
     .watched = {"Gem", "Flowerbed_0"},
     .look = QuestsDone},
};
INSTANTIATE_TEST_SUITE_P(Quests, DeedTest, testing::ValuesIn(deeds), Deed::Name);

}  // namespace
