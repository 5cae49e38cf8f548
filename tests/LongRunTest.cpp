/*
 * Tests the player that acts by itself, and the judgement on its long runs. The first test runs
 * the long-run program as a process of its own and reads the diary it leaves behind. The second
 * writes diaries by hand to find where PrintVerdict changes its answer. The others mostly run a
 * Player in this process: they set the wishes in its Memory, let it play until a condition holds,
 * and ask the game what came of it.
 */
#include <fmt/format.h>

#include "app/AppManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/pass/BattlePassManager.h"
#include "tests/player/Player.h"
#include "tests/player/Slip.h"
#include "tests/player/longrun/Diary.h"
#include "tests/player/skills/EventSkills.h"
#include "tests/player/skills/PaySkills.h"
#include "tests/player/skills/ServiceSkills.h"
#include "tests/services/PostTest.h"

using namespace App;

namespace {

// The short form of tools/run long-run.
TEST(LongRun, NothingIsLostOrDoubledOnADayOfAccidents) {
    const TempFolder kept;
    const std::string command = fmt::format("{} --accidents --days 1 --minutes 1 --keep 1 --into {}",
                                            Quoted(BuildFolder() / "long-run"), Quoted(kept.path));
    ASSERT_EQ(std::system(command.c_str()), 0);

    Diary diary = Diary::Read(kept.path / "day-1");
    // A run that compared nothing after a kill would prove nothing, however well it ended.
    EXPECT_GT(diary.accidents["worlds compared after a kill"], 0);
    EXPECT_GT(diary.power, 0);
}

// Two months with a new level each day. Until day 30 the story and the land go on each day, but for a pause of one of
// them.
Diary DiaryWithPause(std::string_view pausing, int firstDay, int days) {
    Diary diary{.visits = 60 * Diary::visitsPerDay, .mists = {1, 1}, .story = {1, 1}, .lastMistDay = 30};
    diary.events["festival"] = diary.events["island"] = {"ended", {1, 1}};
    for (int day = 1; day <= 60; ++day) {
        diary.firstDays[fmt::format("level_{}", day)] = day;
        // A pause leaves its days out and moves no later ones: with garden_1 pausing for 2 days
        // from day 4, garden_1/4 and garden_1/5 are missing and garden_1/6 still falls on day 6.
        for (const std::string_view chain : {"garden_1", "land"})
            if (day <= 30 && (chain != pausing || day < firstDay || day >= firstDay + days))
                diary.firstDays[fmt::format("{}/{}", chain, day)] = day;
    }
    return diary;
}

TEST(LongRun, ADayWithoutAStepCountsAsOneWhateverLevelsAreWon) {
    // mostDays is the longest pause that still passes. Each case is tried with it and with one day
    // more, so a bound that shifts by a day either way is noticed. Longer visits allow less: from
    // day 12 on, garden_1 may pause for 4 days with visits of 5 minutes, but for 2 with 13.
    struct Case {
        const char* chain;
        int firstDay, mostDays;
        double visitMinutes;
    };
    constexpr Case cases[] = {{"garden_1", 4, 1, 13}, {"garden_1", 4, 2, 5}, {"garden_1", 12, 2, 13},
                              {"garden_1", 12, 4, 5}, {"land", 4, 2, 13},    {"land", 4, 3, 5},
                              {"land", 12, 7, 13}};
    for (const auto& [chain, firstDay, mostDays, visitMinutes] : cases) {
        SCOPED_TRACE(fmt::format("{} pauses from day {} on, visits of {} minutes", chain, firstDay, visitMinutes));
        EXPECT_TRUE(DiaryWithPause(chain, firstDay, mostDays).PrintVerdict(visitMinutes));
        EXPECT_FALSE(DiaryWithPause(chain, firstDay, mostDays + 1).PrintVerdict(visitMinutes));
    }
}

TEST_F(PostTest, TheTestPlayerTakesAPresentALetterWithAGiftAndTheDailyGift) {
    ASSERT_TRUE(Post("present all", R"({"presentId": "sorry", "message": {"en": "Sorry"},
                                        "content": {"currencies": {"Gem": 50}}})"));
    ASSERT_TRUE(Post("letter all", R"({"id": "thanks", "title": {"en": "Thanks"}, "contentText": {"en": "For you"},
        "presents": [{"type": "currency", "description": {"currencyType": "Gem", "count": 20}}],
        "buttons": [{"type": "take", "title": {"en": "Take it"}}]})"));
    Play("start; gift-day 0; key Escape");
    Player player(*driver);
    player.Memory<ServiceWish>().fetches = true;
    const auto hasAll = [&] {
        // The present brings 50 gems and the letter 20, so 10 of the 80 have to come from
        // elsewhere, such as the daily gift. The wallet is asked only once DaysPassed is 1, since
        // && stops before that.
        return AppManager::dailyRewardsManager->DaysPassed() == 1 && Play("wallet Gem") == Lines{"80"};
    };
    player.PlayUntil("it has all three", hasAll, 30);
}

// A long run may miss their occasions, such as an empty purse.
TEST_F(BackendTest, TheTestPlayerGetsWhatTheBundlesShow) {
    Play("start");
    Player player(*driver);
    PayWish& wish = player.Memory<PayWish>();
    wish.pays = true;
    for (const std::string id : {"BundleCoins", "BundleStone", "BundleKeepers"}) {
        Play(fmt::format("sale {} show", id));
        player.PlayUntil(id + " is bought", [&] { return wish.bought.Contains(id); }, 20);
    }
}

TEST_F(GameTest, WhatHappensWhileTheTestPlayerMeansNothingIsAnError) {
    Play("start; sweep; spawn Shell_0 -2 0; wait 1");
    {
        // The same shell is dragged there and back, once while the slip exists and once after its
        // block. Just one error may be logged, the one that names a palm, so the slip's end also
        // ends its effect.
        const Slip slip("a palm");
        Play("dragcell -2 0 -1 0; wait 1");
    }
    Play("dragcell -1 0 -2 0; wait 1");
    EXPECT_THAT(log.TakeErrors(), testing::ElementsAre(testing::HasSubstr("a palm for an order: move")));
}

// Begin has to come first: it starts the game, sets the event and makes the player, which
// PlayToTheEnd uses.
struct EventsByTouchTest : BackendTest {
    void Begin(const std::string& id) {
        Play(fmt::format("start; event-qualify {}; away 172800; wait 0.2", id));
        event = id;
        player.emplace(*driver);
        player->Memory<EventWish>() = {.takesPart = true, .secondsOnIsland = 5};
    }
    void PlayToTheEnd() {
        for (int week = 0; week < 4; ++week) Play("away 604800; wait 0.2");
        player->PlayUntil(
            "the event has ended", [&] { return AppManager::events->GetInfo(event).IsIn(EventStateId::Finished); }, 60);
    }

    std::string event;
    std::optional<Player> player;
};

TEST_F(EventsByTouchTest, ThePlayerWhoPaysTakesBothGiftsOfEachStepOfTheFestival) {
    Begin("festival");
    Play("event-points festival 300");
    player->Memory<PayWish>().pays = true;
    const auto isTaken = [] {
        // Steps count from 0, so 2 is the third; true asks for the gift that needs the ticket.
        return AppManager::battlePass->GetRewardState("festival", 2, true) == RewardState::Claimed;
    };
    player->PlayUntil("the third step's gift for the ticket is taken", isTaken, 90);
    EXPECT_TRUE(player->Memory<PayWish>().bought.Contains("festival_ticket"));
    PlayToTheEnd();
}

TEST_F(EventsByTouchTest, ThePlayerBuysPrizesAndSailsToTheIslandAndBack) {
    Begin("october");
    Play("wallet Currency_october 12");
    // The inner lambda copies stage, since it is called after isIn has returned and its parameter
    // is gone.
    const auto isIn = [&](const char* stage) { return [this, stage] { return Play("stage").at(0).ends_with(stage); }; };
    player->PlayUntil("it is on the island", isIn("event_location_october"), 60);
    EXPECT_EQ(AppManager::locationEventShopRewardsManager->GetProductsBoughtAmount("october"), 2);
    player->PlayUntil("it is at home", isIn("Garden"), 60);
    PlayToTheEnd();
}

}  // namespace
