#include "economy/chests/TimeChestManager.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/rewards/RewardsManager.h"
#include "framework/utils/TimeTools.h"
#include "game/designs/GameLevelConfig.h"
#include "game/designs/LevelFactory.h"
#include "game/player/ProfileManager.h"
#include "tests/support/DeedTest.h"

using namespace App;
using namespace testing;
using enum TimeChestState;

namespace {

TimeChestManager& Chests() { return *AppManager::timeChests; }
void Add(int level, bool checkTutorial = false) {
    Chests().AddDeposit(Chests().CreateDeposit(0, level, checkTutorial));
}
TimeChestState StateOf(int slot) { return Chests().TryGetDeposit(slot)->State(); }

constexpr char openStorage[] = "wait 0.5; click aboveMap/timeChests; wait 0.4";

struct TimeChests : GameTest {
    TimeChests() {
        options.config = R"({"tutorial": false})";
        Play("start");
    }
};

TEST_F(TimeChests, TimeCostsGemsQuestsRaiseTheTierAndAFullStorageSellsTheChest) {
    constexpr std::int64_t minute = Orvalib::TimeTools::MINUTE;
    for (const auto& [time, gems] : {std::pair{minute - 1, 0}, {minute, 1}, {21 * minute, 2}, {480 * minute, 47}})
        EXPECT_EQ(Chests().GetTimePrice(time).IntValue(), gems) << time;
    EXPECT_THROW(Chests().CreateDeposit(0, -1, false), std::invalid_argument);

    Add(1, true);
    Add(1, true);
    EXPECT_EQ(Chests().TryGetDeposit(0)->TimeLeft(), 10 * minute) << "the first of its level is quick";
    EXPECT_EQ(Chests().TryGetDeposit(1)->TimeLeft(), 60 * minute);
    EXPECT_FALSE(Chests().GetChestLevelAchieved(0));

    for (const auto& [quests, tier, text] : {std::tuple{59, 0, "Finish quests and the next chests get better."},
                                             {60, 1, "Finish quests and the next chests get better."},
                                             {500, 2, "Your chests can't get any better now."}}) {
        AppManager::profile->SetQuestsDone(quests);
        Play("frames 1");
        EXPECT_EQ(Chests().CurrentTier(), tier);
        EXPECT_THAT(Play(fmt::format("{}; labels questBar/text; key Escape; wait 0.5", openStorage)),
                    ElementsAre(text));
    }

    const auto offer = [] { return AppManager::rewards->GameLevel.Get(*AppManager::instance->GetLevel(6)); };
    const SharedReward free = offer().guaranteed;
    EXPECT_EQ(free->entity.ToString(), "TimeChest_2_0");
    EXPECT_TRUE(free->ForFree());
    Add(0);
    EXPECT_FALSE(free->IsAvailable());
    EXPECT_TRUE(offer().isTimeChestUnavailable);
    EXPECT_EQ(offer().guaranteed->GetPrice().IntValue(), 11);
}

TEST_F(TimeChests, OneClockRunsAlsoWhileTheGameIsClosedAndAChestOpensOnce) {
    Play(fmt::format("chest 0; chest 0; {}; click slot0/filled/stateLocked/unlockButton; frames 2", openStorage));
    EXPECT_THROW(Play("click unlockButton"), std::exception) << "the other chest waits";
    const UnixMoment due = Chests().TryGetDeposit(0)->unlockTimestamp;
    Kill();
    Start();
    clocks.unixTime = due;
    Play(fmt::format("start; {}", openStorage));
    EXPECT_EQ(StateOf(0), Unlocked);
    EXPECT_EQ(StateOf(1), Locked);

    const SharedDeposit ready = Chests().TryGetDeposit(0);
    Play("click openButton");
    Chests().OpenDeposit(*ready);
    EXPECT_THAT(Play("frames 2; count TimeChestOrb; dialogs"), Contains("1"));
    EXPECT_EQ(Chests().DepositsCount(), 1);
}

TEST_F(TimeChests, AClockThatIsSetBackLengthensNoWait) {
    Play("away 864000");
    Add(0);
    Chests().UnlockDeposit(Chests().TryGetDeposit(0), false);
    Play("away -864000; frames 2");
    EXPECT_EQ(StateOf(0), Unlocking);
    EXPECT_LE(Chests().TryGetDeposit(0)->TimeLeft(), Chests().TryGetDeposit(0)->TimeToUnlock());
}

TEST_F(TimeChests, TheAlertAnswersOnceHoweverItCloses) {
    for (int slot = 0; slot < 3; ++slot) Add(0);
    Chests().TryGetDeposit(0)->unlocked = true;
    std::vector<bool> answers;
    const auto ask = [&] {
        Chests().TryStartLevel(*AppManager::instance->GetLevel(6), [&](bool answer) { answers.push_back(answer); });
        Play("wait 0.4");
    };
    ask();
    Play("click content/storage; wait 0.4; click openButton; frames 2");
    EXPECT_THAT(answers, ElementsAre(false));

    Add(0);
    ask();
    Play("click doNotShowToggle; click content/confirm");
    ask();
    EXPECT_THAT(answers, ElementsAre(false, true, true));
}

TEST_F(TimeChests, AFullStorageIsToldOnlyWhenAChestWouldBeLost) {
    for (int slot = 0; slot < 3; ++slot) Add(0);
    const Game::GameLevelConfig& race = *ResourcesProvider::LevelFactory->TryGetLevel("time_level_1");
    bool mayStart = false;
    const auto start = [&] { Chests().TryStartLevel(race, [&](bool answer) { mayStart = answer; }); };
    start();
    EXPECT_TRUE(mayStart) << "a race has a prize of its own";

    AppManager::profile->UpdateLevelIsInProgress(race.id, true);
    for (int wins = 0; wins < 3; ++wins) AppManager::profile->IncreaseWinsCount(race);
    mayStart = false;
    start();
    EXPECT_FALSE(mayStart);
    EXPECT_THAT(Play("wait 0.4; dialogs; key Escape; wait 0.4"), ElementsAre("TimeChestAlertDialog"));
}

const Deed deeds[] = {
    {.name = "Open",
     .prepare = [](GameTest& game) { Add(0), Chests().TryGetDeposit(0)->unlocked = true, game.Play(openStorage); },
     .act = "click openButton",
     .watched = {"TimeChestOrb"},
     .look = [] { return std::to_string(Chests().DepositsCount()); }},
    {.name = "Skip",
     .prepare =
         [](GameTest& game) {
             Add(0, true), game.Play(openStorage);
             game.Play("click unlockButton; frames 2; click skipButton; wait 0.4");
         },
     .act = "click buttonConfirmation",
     .watched = {"Gem"},
     .look = [] { return std::to_string(StateOf(0) == Unlocked); }},
};
INSTANTIATE_TEST_SUITE_P(TimeChests, DeedTest, ValuesIn(deeds), Deed::Name);

}  // namespace
