// Drives every game action once through the real game. A feature that connects an action adds its case here.
#include <fmt/format.h>

#include <ranges>

#include "game/actions/GameConditionTracker.h"
#include "game/actions/GameEventHandler.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "tests/support/GameTest.h"

using namespace Game;
using namespace Game::GameEvent;

namespace {

struct Case {
    std::string action, filter;
    std::string prepare, act;  // scripts before and after the tracker starts
    int atStart, atEnd;
};

const std::string three = "sweep; spawn Shell_0 -3 0; spawn Shell_0 -2 0; spawn Shell_0 -2 -1; wait 1";
const std::string five = three + "; spawn Shell_0 -1 0; spawn Shell_0 -3 -1; wait 1";
const std::string mergeThem = "dragcell -3 0 -2 0; wait 2";
const std::string tapIt = "wait 1; tapcell -2 0; wait 1";
const std::string chest = "sweep; spawn Chest_0 -2 0";
const std::string worker = "sweep; spawn Grass_1 -2 0; spawn Keeper_1_1 -5 3; wait 2";
const std::string orderHarvest = "tapcell -2 0; tapcell -2 0; wait 10";
const std::string nearHome = "sweep; spawn CreatureHome_0 -2 0; spawn Keeper_1_1 -4 0; wait 2";
const std::string asleep = nearHome + "; tire; wait 8";
const std::string gazeboClean = "unmist MistGazebo_01; unmist MistGazebo_02";

const Case cases[] = {
    {collect, "$Shells", five, mergeThem, 5, 2},
    {create, "Shell_1", five, mergeThem, 0, 2},
    {get, "Shell_0", three, "spawn Shell_0 -1 0", 0, 1},
    {compareCount, "Shell_0|Shell_1", five, mergeThem, 5, -2},
    {merge, "$Shells", three, mergeThem, 0, 1},
    {merge_spawn, "Shell_1", five, mergeThem, 0, 2},
    {merge3only, "Shell_0", three, mergeThem, 0, 1},
    {merge5, "", five, mergeThem, 0, 1},
    {tap, "$HealItems", "sweep; spawn HealItem_0 -2 0", tapIt, 0, 1},
    {tap, "Coin_0", "sweep; spawn Coin_0 -2 0", tapIt, 0, 1},
    {tap, "Chest_0", chest, tapIt, 0, 1},
    {tap, "Chest_0", chest + "; spawn Shell_4 -3 0 27", tapIt + "; sweep Shell_4; " + tapIt, 0, 1},  // first no room
    {tap, "Cloud_0", "sweep; spawn Cloud_0 -2 0", "wait 1; tapthing Cloud_0; wait 1", 0, 1},
    {tap, "Cloud_0", "sweep; spawn Mushroom_0 -2 0; spawn Cloud_0 -3 0", "wait 1; tapthing Cloud_0; wait 2", 0, 1},
    {tap, "Cloud_0", "sweep; spawn Mushroom_0 -2 0; wait 1", "rain Cloud_0 -2 0; wait 2", 0, 1},
    {storage_extract, "Chest_0", chest, tapIt, 0, 1},
    {storage_exhausted, "Chest_0", chest, tapIt, 0, 1},
    {rare_object_tap, "", "sweep; spawn Shell_4 -2 0; spawn Shell_3 -4 0", tapIt + "; tapcell -4 0; wait 1", 0, 1},
    {no_empty_cells, "", "sweep", "spawn Shell_4 -2 0 29; spawn Keeper_1_1 -2 0", 0, 1},
    {entity_discovered, "Lantern_3", "", "spawn Lantern_2 -2 0; spawn Lantern_3 -2 0 2", 0, 1},
    {entity_discovered, "Lantern_3", "spawn Lantern_3 -2 0", "spawn Lantern_3 -2 0", 1, 1},
    {heal, "0:-2", "", "heal 0 -2; heal 0 -3; wait 2", 0, 1},
    {got_healed, "-2:0,0:-2", "", "heal 0 -2; wait 2", 1, 2},

    {harvest, "$Grass", worker, orderHarvest, 0, 1},
    {harvest, "$Rocks", worker, orderHarvest, 0, 0},
    {direct_harvest, "$Grass", worker, orderHarvest, 0, 1},
    {harvest_try_start, "$Grass", worker, "tapcell -2 0; tapcell -2 0; wait 0.5", 0, 1},
    {harvestTry, "$Grass", worker, "tapcell -2 0; tapcell -2 0; wait 1; remove -2 0; wait 1", 0, 1},
    {all_keepers_tired, "", nearHome, "tire; wait 8", 0, 1},
    {all_keepers_fell_asleep, "", nearHome, "tire; wait 8", 0, 1},
    {all_keepers_sleeping, "", asleep, "wake; wait 2", 1, 0},
    {any_keeper_checked_out, "", asleep, "wake; wait 2", 0, 1},
    {dragon_book_button, "Keeper_1_1", "sweep; spawn Keeper_1_1 -2 0 3; wait 1",
     "click dragonBook/button; wait 0.5; click Keeper_1_1.0/mergeButton; wait 0.5", 0, 1},
    {tap, "AlarmClock_0", asleep + "; spawn AlarmClock_0 -4 0", "wait 1; tapthing AlarmClock_0; wait 1", 0, 1},

    {got_life_force, "", "spawn Keeper_1_1 -2 0", "spawn Keeper_1_2 -2 0", 1, 6},
    {mist_ready_to_clear, "MistGazebo_01", "spawn Keeper_1_1 -2 0", "spawn Keeper_1_1 -2 0", 0, 1},
    {mist_removed, "MistGazebo_01", "", "lift MistGazebo_02; lift MistGazebo_01", 0, 1},
    {mist_removed, "MistGazebo_01", gazeboClean, "", 1, 1},
    {mist_cleared, "", "unmist MistGazebo_01", "lift MistGazebo_02; wait 10", 0, 1},
    {territory_key_unlocked, "Gazebo", "", gazeboClean, 0, 1},
    {territory_key_fixed, "Gazebo", gazeboClean, "revive Gazebo", 0, 1},
    {territory_key_revived, "Gazebo", gazeboClean, "revive Gazebo", 0, 1},
    {territory_key_revived, "Gazebo", gazeboClean + "; revive Gazebo", "", 1, 1},
    {territory_revived, "Gazebo", gazeboClean, "revive Gazebo; wait 5", 0, 1},

    {progress, "", "level 1; win; leave", "level 2; win; leave", 1, 2},
    {currency_got, "Gem", "wallet Gem 40", "wallet Gem 25", 40, 25},
    {currency_filled, "Energy", "wallet Energy 30", "wallet Energy 5; wallet Energy 30", 1, 2},
    {time_chest_got, "", "chest 0", "chest 1", 0, 1},
    {time_chest_state, "Unlocking", "chest 0", "chest-start 0", 0, 1},
    {session_number, "", "", "", 1, 1},
    {session_index, "", "", "away 3600; wait 1", 1, 3},
    {mail_received, "", "dialog MailDialog; key Escape", "", 1, 1},

    {quest_complete, "garden_2/0", "", "quest-done garden_3; quest-done garden_2", 0, 1},
    {quest_complete, "garden_2/0", "quest-pass garden_2", "", 0, 0},
    {quest_claim_reward, "garden_2/1", "", "quest-pass garden_2 3", 0, 1},
    {quest_claim_reward, "garden_2/0", "quest-pass garden_2", "", 1, 1},
    {quest_complete_any, "", "quest-pass garden_2", "quest-pass garden_2; quest-pass garden_3", 0, 2},

    {product_bought, "keeper_3_gem", "wallet Gem 500", "buy keeper_3_gem; buy keeper_4_gem", 0, 1},
    {buy_entities, "#Keepers", "wallet Gem 500", "buy keeper_3_gem; buy keeper_4_gem; buy cloud_1_level", 0, 2},

    {dialog_open, "AlertDialog", "", "dialog AlertDialog; wait 1; key Escape; wait 1", 0, 1},
    {dialog_close, "AlertDialog", "dialog AlertDialog; wait 1", "key Escape; wait 1", 0, 1},
    {message_shown, "HealedEverything", "message EverybodyTired", "message HealedEverything; wait 10", 0, 1},
    {ui_quest_button_click, "HUDButtonQuests", "wait 1", "click round/button; wait 0.5; click close", 0, 1},
    {hud_tooltips_empty, "Quests", "wait 1", "", 1, 1},

    {is_event_active, "festival", "", "wait 0.1", 0, 0},  // FestivalTest lets it begin
    {daily_reward_claimed, "", "gift-claim", "gift-claim", 1, 2},
    {has_static_flags, "a,b,c", "static-flag a", "static-flag b; static-flag b; static-flag d", 1, 2},
    {trigger, "ring", "", "trigger ring; trigger knock; trigger ring", 0, 2},
    {tutorial_complete, "no such script", "", "wait 1", 1, 1},  // without the tutorial; GameScenarioTest completes one
};

using GameEventTest = GameTest;

// Each case has a new garden. The cases of a batch share one start of the game, and so one profile.
constexpr std::size_t batchSize = 6;
struct GameEventCases : GameTest, testing::WithParamInterface<std::size_t> {};

INSTANTIATE_TEST_SUITE_P(From, GameEventCases, testing::Range(std::size_t{0}, std::size(cases), batchSize),
                         [](const auto& first) {
                             return fmt::format("{}_{}", first.param, cases[first.param].action);
                         });

TEST_P(GameEventCases, EachActionCountsWhatItNames) {
    for (const Case& each : cases | std::views::drop(GetParam()) | std::views::take(batchSize)) {
        SCOPED_TRACE(fmt::format("{} {} after '{}'", each.action, each.filter, each.act));
        Play("design garden; look -2 -1 4.5");
        GameManager::current->Get<FreeBehaviourController>()->locked = true;
        Play(each.prepare);
        GameConditionTracker tracker({each.action, each.filter, 1000});
        tracker.Start();
        EXPECT_EQ(tracker.Progress(), each.atStart);
        Play(each.act);
        EXPECT_EQ(tracker.Progress(), each.atEnd);
    }
}

TEST_F(GameEventTest, CollectAgreesWithAFreshCountWhateverHappensOnTheBoard) {
    Play("start; look -2 -1 4.5");
    GameConditionTracker following({collect, "", 100'000});
    following.Start();
    for (const std::string& act :
         {three + "; spawn Shell_0 -1 0; wait 1; " + mergeThem, std::string("heal 0 -2; heal -1 -3; wait 2"),
          std::string("lift MistGazebo_01; wait 10"), std::string("grant Shell_1*60; wait 2"),
          std::string("sweep $Shells; tapthing Orb; wait 2"), std::string("spawn Keeper_1_1 -2 0; wait 30")}) {
        Play(act);
        GameConditionTracker fresh({collect, "", 100'000});
        fresh.Start();
        EXPECT_EQ(following.Progress(), fresh.Progress()) << act;
    }
}

TEST(GameEventTable, EveryActionHasASourceAndACase) {
    for (const std::string_view action : GetActions()) {
        EXPECT_TRUE(GameActionSources::IsConnected(action)) << action;
        EXPECT_GT(std::ranges::count(cases, action, &Case::action), 0) << action;
    }
}

}  // namespace
