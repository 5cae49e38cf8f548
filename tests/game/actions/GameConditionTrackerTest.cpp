#include "game/actions/GameConditionTracker.h"

#include <fmt/format.h>

#include "tests/support/MergeTest.h"

using namespace Game;
using testing::ElementsAre;

namespace {

struct GameConditionTrackerTest : MergeTest {
    GameConditionTracker& Track(GameCondition condition, int savedProgress = 0) {
        heard.clear();
        tracker = std::make_unique<GameConditionTracker>(std::move(condition));
        subscriptions += tracker->UpdateEvent.Subscribe(
            [this](GameConditionTracker& updated) { heard.push_back(std::to_string(updated.ActualProgress())); });
        subscriptions += tracker->CompleteEvent.Subscribe(
            [this](auto&, bool whileStarting) { heard.push_back(whileStarting ? "complete at start" : "complete"); });
        tracker->Start(savedProgress);
        return *tracker;
    }

    std::unique_ptr<GameConditionTracker> tracker;
};

TEST_F(GameConditionTrackerTest, AFreshOneCountsTheBoardAndAResumedOneGoesOnFromItsCount) {
    board.Start("a . a . a . .");
    Track({"collect", "a", 2});
    EXPECT_THAT(heard, ElementsAre("1", "2", "complete at start"));

    Track({"get", "a", 5}, 2);
    board.Put("a", {6, 0});
    EXPECT_THAT(heard, ElementsAre("3"));

    Track({"collect", "b", 5}, 5);
    EXPECT_THAT(heard, ElementsAre("complete at start"));
}

TEST_F(GameConditionTrackerTest, AResumedCountOfWhatTheWorldHasIsTakenAnew) {
    board.Start("a . a . a");
    EXPECT_TRUE(Track({"got_healed", "", 5}, 2).IsComplete());
    EXPECT_TRUE(Track({"collect", "a", 3}, 2).IsComplete());
    EXPECT_EQ(Track({"collect", "a", 5}, 3).Progress(), 3);
}

TEST_F(GameConditionTrackerTest, CompletesOnceAndThenIgnoresEverything) {
    board.Start("a . .");
    Track({"got_healed", "", 2});
    EXPECT_THAT(heard, ElementsAre("3", "complete at start"));
    EXPECT_EQ(tracker->Progress(), 2);

    Track({"collect", "a", 2});
    board.Put("a", {2, 0}).Remove();
    EXPECT_THAT(heard, ElementsAre("1", "2", "complete"));

    Track({"collect", "a", 4}).ForceComplete();
    EXPECT_THAT(heard, ElementsAre("1", "4", "complete"));
}

TEST_F(GameConditionTrackerTest, WithoutATargetItCompletesAfterEveryAmount) {
    board.Start(". . .");
    Track({"get", "a", 0});
    board.Put("a", {0, 0});
    board.Put("b", {1, 0});
    board.Put("a", {2, 0});
    EXPECT_THAT(heard, ElementsAre("1", "complete", "2", "complete"));
}

TEST_F(GameConditionTrackerTest, ItsOwnListenerMayRetireItInTheMiddleOfAMerge) {
    board.Start("a a a a a");
    Track({"merge_spawn", "A", 0});
    subscriptions += tracker->CompleteEvent.Subscribe([this](auto&, bool) {
        tracker->Dispose();
        Retire(std::move(tracker));
    });
    Drag({0, 0}, {1, 0});
    EXPECT_THAT(heard, ElementsAre("1", "complete"));
}

TEST_F(GameConditionTrackerTest, CollectCountsOnlyWhatIsUnlockedAndFollowsAMergeOnDryGround) {
    board.Start("a a a:5 . a:5");
    Track({"collect", "$As", 99});
    EXPECT_EQ(tracker->Progress(), 2);
    EXPECT_FALSE(tracker->TryGetLastPosition());
    Drag({0, 0}, {1, 0});
    EXPECT_EQ(tracker->Progress(), 1);
    board.Terrain().ForceHeal(Cell(4, 0, 0));
    EXPECT_EQ(tracker->Progress(), 2);
}

TEST_F(GameConditionTrackerTest, MergesCountByTheirGroups) {
    struct Case {
        int things, merges, threes, fives;
    };
    for (const Case each : {Case{3, 1, 1, 0}, {4, 1, 1, 0}, {5, 1, 0, 1}, {6, 1, 0, 1}, {8, 2, 1, 1}, {11, 2, 0, 2}}) {
        SCOPED_TRACE(each.things);
        board.Start(fmt::to_string(fmt::join(Lines(each.things, "a"), " ")));
        GameConditionTracker merges({"merge", "a", 9}), threes({"merge3only", "a", 9}), fives({"merge5", "a", 9}),
            others({"merge", "b", 9});
        for (GameConditionTracker* counting : {&merges, &threes, &fives, &others}) counting->Start();
        Drag({0, 0}, {1, 0});
        EXPECT_EQ((std::vector{merges.Progress(), threes.Progress(), fives.Progress(), others.Progress()}),
                  (std::vector{each.merges, each.threes, each.fives, 0}));
        EXPECT_EQ(merges.TryGetLastPosition(), Cell(1, 0, 0));
    }
}

TEST_F(GameConditionTrackerTest, CompareCountReportsTheDifferenceInOneAmount) {
    board.Start("a . a . a b .");
    Track({"compareCount", "a|b", 3});
    board.Put("b", {1, 0});
    EXPECT_THAT(heard, ElementsAre("2", "1"));
}

TEST_F(GameConditionTrackerTest, WhatCannotBeReadIsLoggedAndSurvived) {
    board.Start(".:1 .:1 .:1 .");
    Track({"juggle", "", 1});
    EXPECT_THAT(log.TakeWarnings(), ElementsAre("Unknown game action: juggle"));
    EXPECT_FALSE(tracker->IsComplete());

    Track({"get", "$As:x", 1});
    board.Put("a", {3, 0});
    EXPECT_EQ(log.TakeErrors().size(), 1u);
    EXPECT_FALSE(tracker->IsComplete());

    GameConditionTracker listed({"heal", "0:0,2:0", 9});
    listed.Start();
    Track({"heal", "0:0,x", 9});
    EXPECT_THAT(log.TakeErrors(), ElementsAre("HealActionHandler filter parse error. input: 0:0,x"));
    board.Terrain().ForceHeal(Cells{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}});
    EXPECT_EQ(listed.Progress(), 2);
    EXPECT_EQ(tracker->Progress(), 3);
}

}  // namespace
