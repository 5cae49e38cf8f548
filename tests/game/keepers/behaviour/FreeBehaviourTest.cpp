/*
 * Lets keepers without orders act by themselves and checks their jobs, sleep, hovering and talk. A
 * test adjusts the catalogue before board.Start, lets game time pass and then looks at
 * controllers, cells or the lines gathered in heard. Some tests stretch the cooldown between idle
 * jobs, so that what happens within seconds can't be put down to such a job.
 */
#include "app/AppManager.h"
#include "app/config/AppConfigManager.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/keepers/behaviour/FreeFlyController.h"
#include "game/keepers/behaviour/SpeechManager.h"
#include "game/touch/UserInteractionController.h"
#include "game/views/keepers/DragonTalkController.h"
#include "game/views/marks/GameLabels.h"
#include "tests/driver/RunningWorld.h"
#include "tests/game/keepers/KeeperTest.h"
#include "tests/support/GameTest.h"

using namespace Game;
using testing::ElementsAre;

namespace {

struct FreeBehaviourTest : KeeperTest {
    FreeBehaviourTest() {
        catalogue["k"].freeBehaviour = true;
        catalogue["k"].freeBehaviourCooldown = {1, 2};
        catalogue["k"].freeBehaviourFormula = FreeBehaviourFormula::Create("harvest,fly");
    }
    FreeBehaviourController& Idlers() const { return *board.Manager().Get<FreeBehaviourController>(); }

    // From here on each line that a keeper says is heard as "line".
    void StartWhereKeepersTalk(std::string_view row) {
        board.views = GameManager::Views::Shown;
        catalogue["K"].view = "Keeper_1_1";
        board.Start(row);
        Wait(0.1);
        subscriptions += board.Manager().Get<GameEntityLabelsController>()->ShowEvent.Subscribe(
            [this](auto&...) { heard.push_back("line"); });
    }
};

}  // namespace

TEST_F(FreeBehaviourTest, AKeeperLeftAloneWorksSleepsAndWorksAgain) {
    board.Start("k bush home . . . . . . . . . .");
    for (int round = 1; round <= 2; ++round) {
        // The loop gives up after 600 seconds. Three harvests, one for each unit of stamina, make
        // 3 and then 6; were the keeper still at rest after Pass(61), the second loop would end at
        // once with 3.
        for (int frames = 0; frames < 6000 && !Homes().IsInRestPlace(Keeper()); ++frames) frame.Step(0.1);
        EXPECT_EQ(board.Count("a"), 3 * round);
        Step();
        Pass(61);
    }
}

TEST_F(FreeBehaviourTest, ATiredKeeperIdlesOnlyUntilThereIsAHome) {
    // With at least 100 seconds to the next idle job, it has to be the healed home that sets the
    // tired keeper moving.
    catalogue["k"].freeBehaviourCooldown = {100, 101};
    board.Start("k . home:5");
    StaminaOf().Set(0);
    Wait(2);
    EXPECT_TRUE(Idlers().IsBored(Keeper()));
    board.Terrain().ForceHeal(Cell(2, 0, 0));
    WaitUntil([&] { return Homes().IsAvailablePlace(*Homes().GetItems().front()); });
    Step(2);
    EXPECT_TRUE(Stamina().IsEntityBusy(Keeper()));
}

TEST_F(FreeBehaviourTest, AKeeperHoversWhereItHidesNothing) {
    catalogue["k"].freeFly = true;
    catalogue["k"].freeFlyTravelDistance = {1, 4};
    board.Start("k . a a a . . .");
    FreeFlyController& flights = *board.Manager().Get<FreeFlyController>();
    for (int flight = 0; flight < 20; ++flight) {
        ASSERT_TRUE(flights.TryStartTask(Keeper(), JobTrigger::freeBehaviour, nullptr));
        WaitUntil([&] { return !flights.HasTask(Keeper()); });
        const Cell cell = Keeper().GetCell();
        // The a's fill x 2 to 4, yet (1, 0) and the row at -1 are barred too, since a keeper there
        // would overlap them. Landing on (5, 0) passes.
        EXPECT_FALSE(cell.x >= 1 && cell.x <= 4 && (cell.y == 0 || cell.y == -1)) << cell.x << ", " << cell.y;
    }
}

TEST_F(FreeBehaviourTest, KeepersThatWaitMoveAsideToPlacesOfTheirOwn) {
    catalogue["k"].freeFly = true;
    catalogue["k"].freeBehaviourCooldown = {5, 6};
    board.Start("a a a . . .");
    GameEntity& first = board.Put("k", {1, 0});
    Wait(1);
    GameEntity& second = board.Put("k", {1, 0});
    Wait(1);
    // Both keepers start on the a at (1, 0) and have to reach x 3 to 5. Only 2 seconds pass in
    // all, less than the cooldown of 5, so they move aside without waiting for an idle job.
    EXPECT_GT(first.GetCell().x, 2);
    EXPECT_GT(second.GetCell().x, 2);
    EXPECT_NE(first.GetCell(), second.GetCell());
}

TEST_F(FreeBehaviourTest, AWaitingKeeperUncoversWhatIsLaidDownUnderItEvenInACrowd) {
    catalogue["k"].freeFly = true;
    catalogue["k"].freeBehaviourCooldown = {50, 60};
    board.Start(R"(
        a a a a
        a . . a
        a a a a )");
    GameEntity& keeper = board.Put("k", {1, 1});
    Wait(5);
    const Cell place = keeper.GetCell();
    // A keeper doesn't fill its cell, so the cell under it counts as empty. If it rests at (1, 1),
    // the a put there leaves (2, 1) as the only free cell, and the keeper has to find it.
    EXPECT_TRUE(board.Manager().gameFieldController->IsCellEmpty(place));
    board.Put("a", place);
    Wait(5);
    EXPECT_TRUE(board.Manager().gameFieldController->IsCellEmpty(keeper.GetCell()));
}

TEST_F(FreeBehaviourTest, TheChanceOfAHarvestNeedsFourEmptyCells) {
    board.Start("k . . .");
    // All 4 cells are empty here, the keeper's own included. One c leaves 3, and the chance drops
    // to exactly 0.
    EXPECT_GT(Idlers().CalculateHarvestProbability(), 0.6f);
    board.Put("c", {0, 0});
    EXPECT_EQ(Idlers().CalculateHarvestProbability(), 0);
}

using IdleKeepersOfTheGarden = GameTest;

TEST_F(IdleKeepersOfTheGarden, LeaveAShareOfItsLandFreeAndFillSlowlyWhatThePlayerClears) {
    Play("start; unmist; wait 2; sweep; wait 900");
    const GameFieldContentController& field = *World().gameFieldController;
    const float share = App::AppManager::configManager->Get<HarvestFreeBehaviorConfig>().I;
    const int kept = static_cast<int>(share * static_cast<float>(field.UnlockedCellsLeft(false)));
    const auto chance = [] { return World().Get<FreeBehaviourController>()->CalculateHarvestProbability(); };
    // This leaves kept + 4 cells empty: with 60 empty and 20 kept, 36 shells are spawned and 24
    // cells stay free. The next 4 shells use up that margin, and at kept the chance is 0.
    Play(fmt::format("spawn Shell_4 -2 -1 {}", field.EmptyCellsLeft(false) - kept - 4));
    EXPECT_GT(chance(), 0);
    Play("spawn Shell_4 -2 -1 4; frames 1");
    EXPECT_EQ(chance(), 0);
    Play("sweep; frames 1");
    // Room alone doesn't bring the chance back: it is low right after the clearing and climbs with
    // time.
    EXPECT_LT(chance(), 0.1f);
    Play("wait 300");
    EXPECT_GT(chance(), 0.2f);
}

TEST_F(FreeBehaviourTest, BlackListsAddUpAndALockEndsTheJob) {
    board.Start("k bush");
    int lesson = 0, other = 0;
    // The addresses only tell the two owners of a ban apart. Together they bar both jobs of the
    // formula, so the keeper must not move at all; lifting the harvest ban later leaves flying
    // barred.
    Idlers().SetBlackList(&lesson, FreeBehaviourTask::fly);
    Idlers().SetBlackList(&other, FreeBehaviourTask::harvest);
    for (int frames = 0; frames < 600; ++frames, Step()) ASSERT_EQ(Keeper().Position(), Vector3(0, 0, 0.4f));

    Idlers().SetBlackList(&other, FreeBehaviourTask::none);
    WaitUntil([&] { return Harvests().HasTask(Keeper()); });
    EXPECT_FALSE(Idlers().IsBored(Keeper()));
    subscriptions += Harvests().TaskEndEvent.Subscribe([&](HarvestTask& task) { heard.push_back(task.workerLock); });
    Carry(Keeper(), {});
    EXPECT_THAT(heard, ElementsAre("selection"));
    EXPECT_FALSE(Idlers().IsEntityBusy(Keeper()));
}

TEST_F(FreeBehaviourTest, FluffDriftsOffToTheRightUnlessItIsHeld) {
    catalogue["bird"].fluffy = true;
    board.Start("bird . .");
    Carry(board.First("bird"), {});
    Wait(10);
    EXPECT_EQ(board.First("bird").Position(), Vector3());
    Drags().StopDragging(false);
    const float height = board.First("bird").WorldPosition().y;
    Wait(1);
    EXPECT_GT(board.First("bird").WorldPosition().x, 0.5f);
    EXPECT_NEAR(board.First("bird").WorldPosition().y, height, 0.01);
    Wait(5);
    EXPECT_EQ(board.Count("bird"), 0);
}

TEST_F(FreeBehaviourTest, AKeeperGreetsOnceItHasHatchedAndSaysOneLineAtATime) {
    StartWhereKeepersTalk(". .");
    GameEntity& keeper = board.Put("K", {0, 0});
    Wait(1.5);
    EXPECT_EQ(heard.size(), 0);
    Wait(0.5);
    EXPECT_EQ(heard.size(), 1);
    // The tap is accepted but adds no line while the greeting is still showing, nor does it queue
    // one: 10 seconds later the count is still 1.
    EXPECT_TRUE(board.Manager().messages->SendMessage(EntityMessage::tap, keeper));
    Wait(10);
    EXPECT_EQ(heard.size(), 1);
    board.Manager().messages->SendMessage(EntityMessage::tap, keeper);
    EXPECT_EQ(heard.size(), 2);
    board.End();
}

TEST_F(FreeBehaviourTest, OnlyTwoKeepersTalkAtATimeUnlessThePlayerAsksForMore) {
    StartWhereKeepersTalk("K K K K");
    const Entities keepers = board.Layer().GetEntities("K");
    // Four arrivals come with no time between them, so two bring no line. The tap isn't held to
    // that limit and adds a third.
    for (GameEntity* keeper : keepers) board.Manager().Get<FreeFlyController>()->FreeFlyerArrivedEvent.Raise(*keeper);
    EXPECT_EQ(heard.size(), 2);
    board.Manager().messages->SendMessage(EntityMessage::tap, *keepers.back());
    EXPECT_EQ(heard.size(), 3);
    board.End();
}

TEST_F(FreeBehaviourTest, NoLineComesTwiceWithinAMinute) {
    StartWhereKeepersTalk("K");
    GameEntity& keeper = board.First("K");
    std::map<std::string, double> saidAt;
    for (int seconds = 0; seconds < 180; seconds += 4) {
        const std::size_t before = heard.size();
        board.Manager().Get<UserInteractionController>()->JobStartedEvent.Raise(keeper);
        Wait(0.1);
        if (heard.size() > before) {
            const std::string line = board.Manager().Object().GetInTree<GameLabelView>().front()->textField->Text();
            // The time is overwritten at each repeat, so the gap is measured from the latest
            // saying of the line.
            if (saidAt.contains(line)) EXPECT_GE(clocks.game.value - saidAt[line], 59) << line;
            saidAt[line] = clocks.game.value;
        }
        Wait(3.9);
    }
    EXPECT_GE(saidAt.size(), 8u);
    board.End();
}

TEST_F(FreeBehaviourTest, ThoseWhoHatchTogetherGreetInTurn) {
    StartWhereKeepersTalk(". . .");
    for (const int x : {0, 1, 2}) board.Put("K", {x, 0});
    Wait(2);
    // Two keepers may talk at a time, so a single line after 2 seconds shows that greetings are
    // spread out rather than merely capped.
    EXPECT_EQ(heard.size(), 1);
    Wait(10);
    EXPECT_GE(heard.size(), 2);
    board.End();
}

TEST_F(FreeBehaviourTest, TapLinesAreDrawnByTheWeightOfTheirGroup) {
    App::SpeechManager& speeches = object.Add<App::SpeechManager>();
    speeches.AddTable("group_name,group_probability,group_localization_keys\nrare,1,x\nusual,3,\" y , z\"", "speeches");
    const auto lines = speeches.GetRandomList();
    std::map<std::string, int> counts;
    for (int i = 0; i < 800; ++i) ++counts[lines.GetRandomValue()];
    // The group weights are 1 and 3, so of 800 draws x gets a quarter, 200, and the other 600 are
    // split between y and z. The keys must also lose the spaces around them, or y and z would
    // count 0.
    EXPECT_NEAR(counts["x"], 200, 50);
    EXPECT_NEAR(counts["y"], 300, 50);
    EXPECT_NEAR(counts["z"], 300, 50);
}
