#pragma once

#include <memory>
#include <string_view>
#include <vector>

namespace Game {

class GameEventHandler;

// One row of the table of game actions: a thing that conditions can count.
struct GameAction {
    // What the filter of a condition means for this action.
    enum class Filter {
        None,
        Entities,          // an entity filter, whose first term also pictures the goal
        EntitiesUnshown,   // an entity filter that gives no picture
        TwoEntityFilters,  // "$Grass|$Rocks"
        Cells,             // "3:4,5:6"; empty for all
        Mist,
        Territory,
        Quest,  // "garden_1/0"
        Name,   // of a currency, product, dialog, flag and so on
    };

    std::string_view name;
    Filter filter = Filter::None;
    bool hasPosition = false;       // it remembers the cell of what it counted last
    bool changesElsewhere = false;  // it can move on unseen, so a saved count is stale and is taken anew
};

// The names of all game actions, each with what it counts.
namespace GameEvent {

inline constexpr char collect[] = "collect";                      // unlocked ones that are there now; rises and falls
inline constexpr char create[] = "create";                        // created ones
inline constexpr char get[] = "get";                              // the same as create
inline constexpr char tap[] = "tap";                              // taps that use, open or collect one
inline constexpr char merge[] = "merge";                          // merges
inline constexpr char merge_spawn[] = "merge_spawn";              // what merges drop
inline constexpr char merge3only[] = "merge3only";                // groups of three that are left after the fives
inline constexpr char merge5[] = "merge5";                        // groups of five
inline constexpr char harvest[] = "harvest";                      // harvest jobs that succeeded
inline constexpr char harvestTry[] = "harvestTry";                // harvest jobs that ended, well or not
inline constexpr char harvest_try_start[] = "harvest_try_start";  // harvest jobs that began
inline constexpr char direct_harvest[] = "direct_harvest";        // successful harvest jobs that the player ordered
inline constexpr char heal[] = "heal";                            // cells that are healed
inline constexpr char got_healed[] = "got_healed";                // the same, with those that were healed before
inline constexpr char trigger[] = "trigger";                      // firings of a scenario trigger
inline constexpr char mist_ready_to_clear[] =
    "mist_ready_to_clear";                              // checks that find the life force enough for the mist
inline constexpr char mist_removed[] = "mist_removed";  // the mist, or any, begins to open
inline constexpr char mist_cleared[] = "mist_cleared";  // the mist, or any, has left its last cell
inline constexpr char territory_revived[] = "territory_revived";
inline constexpr char territory_key_unlocked[] = "territory_key_unlocked";  // work on its landmark may begin
inline constexpr char territory_key_fixed[] = "territory_key_fixed";        // that work is done
inline constexpr char territory_key_revived[] = "territory_key_revived";
inline constexpr char progress[] = "progress";                // the highest level that was won
inline constexpr char compareCount[] = "compareCount";        // collect of the first filter minus collect of the second
inline constexpr char currency_got[] = "currency_got";        // the amount in the purse
inline constexpr char currency_filled[] = "currency_filled";  // times that the purse is found full
inline constexpr char product_bought[] = "product_bought";
inline constexpr char daily_reward_claimed[] = "daily_reward_claimed";
inline constexpr char has_static_flags[] = "has_static_flags";  // those of the listed scenario flags that are set
inline constexpr char dialog_open[] = "dialog_open";            // by the analytics name of the dialog
inline constexpr char dialog_close[] = "dialog_close";
inline constexpr char got_life_force[] = "got_life_force";  // the total life force
inline constexpr char dragon_book_button[] =
    "dragon_book_button";  // clicks on the merge button of this type in the keeper book
inline constexpr char all_keepers_sleeping[] = "all_keepers_sleeping";  // 1 while that holds, else 0
inline constexpr char all_keepers_fell_asleep[] = "all_keepers_fell_asleep";
inline constexpr char any_keeper_checked_out[] = "any_keeper_checked_out";  // keepers that leave a rest place
inline constexpr char all_keepers_tired[] = "all_keepers_tired";
inline constexpr char time_chest_got[] = "time_chest_got";
inline constexpr char time_chest_state[] = "time_chest_state";  // updates of a time chest in this state
inline constexpr char quest_complete[] = "quest_complete";
inline constexpr char quest_complete_any[] = "quest_complete_any";  // quest rewards that were received
inline constexpr char quest_claim_reward[] = "quest_claim_reward";
inline constexpr char storage_exhausted[] = "storage_exhausted";  // emptied ones that vanish
inline constexpr char storage_extract[] = "storage_extract";      // extractions of any cause
inline constexpr char tutorial_complete[] = "tutorial_complete";  // by the name of the scenario
inline constexpr char entity_discovered[] = "entity_discovered";  // types that the player sees for the first time
inline constexpr char buy_entities[] = "buy_entities";            // how many were bought in the market
inline constexpr char mail_received[] = "mail_received";
inline constexpr char session_number[] = "session_number";  // the profile's
inline constexpr char session_index[] = "session_index";    // that of analytics; each new session adds its whole index
inline constexpr char message_shown[] = "message_shown";    // by the kind of game message
inline constexpr char is_event_active[] = "is_event_active";              // the live event becomes active
inline constexpr char no_empty_cells[] = "no_empty_cells";                // creations that leave no free cell
inline constexpr char rare_object_tap[] = "rare_object_tap";              // selections of something epic or rarer
inline constexpr char ui_quest_button_click[] = "ui_quest_button_click";  // by the analytics name of the button
inline constexpr char hud_tooltips_empty[] =
    "hud_tooltips_empty";  // checks that find this HUD view without tooltip and arrow

const GameAction* Find(std::string_view action);  // none for an unknown name
std::vector<std::string_view> GetActions();

// Warns and returns none for an unknown action: content may have been made for a later program.
std::unique_ptr<GameEventHandler> CreateHandler(std::string_view action, std::string_view filter);

}  // namespace GameEvent
}  // namespace Game
