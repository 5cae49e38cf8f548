#include "game/actions/GameEvent.h"

#include <algorithm>

#include "game/actions/GameEventHandler.h"

namespace Game::GameEvent {
namespace {

using Filter = GameAction::Filter;

constexpr GameAction actions[] = {
    // A new design of the world may heal cells, and free what stands on them, without an event.
    {.name = collect, .filter = Filter::Entities, .changesElsewhere = true},
    {create, Filter::Entities},
    {get, Filter::Entities},
    {.name = tap, .filter = Filter::Entities, .hasPosition = true},
    {.name = merge, .filter = Filter::Entities, .hasPosition = true},
    {merge_spawn, Filter::Entities},
    {.name = merge3only, .filter = Filter::Entities, .hasPosition = true},
    {.name = merge5, .filter = Filter::Entities, .hasPosition = true},
    {harvest, Filter::Entities},
    {harvestTry, Filter::Entities},
    {harvest_try_start, Filter::Entities},
    {direct_harvest, Filter::Entities},
    {heal, Filter::Cells},
    {.name = got_healed, .filter = Filter::Cells, .changesElsewhere = true},
    {trigger, Filter::Name},
    {mist_ready_to_clear, Filter::Mist},
    {mist_removed, Filter::Mist},
    {mist_cleared, Filter::Mist},
    {territory_revived, Filter::Territory},
    {territory_key_unlocked, Filter::Territory},
    {territory_key_fixed, Filter::Territory},
    {territory_key_revived, Filter::Territory},
    {.name = progress, .changesElsewhere = true},
    {.name = compareCount, .filter = Filter::TwoEntityFilters, .changesElsewhere = true},
    {.name = currency_got, .filter = Filter::Name, .changesElsewhere = true},
    {currency_filled, Filter::Name},
    {product_bought, Filter::Name},
    {daily_reward_claimed},
    {.name = has_static_flags, .filter = Filter::Name, .changesElsewhere = true},
    {dialog_open, Filter::Name},
    {dialog_close, Filter::Name},
    {.name = got_life_force, .changesElsewhere = true},  // the catalogue may give things another force
    {dragon_book_button, Filter::Name},
    {all_keepers_sleeping},
    {all_keepers_fell_asleep},
    {any_keeper_checked_out},
    {all_keepers_tired},
    {time_chest_got},
    {time_chest_state, Filter::Name},
    {quest_complete, Filter::Quest},
    {quest_complete_any},
    {quest_claim_reward, Filter::Quest},
    {storage_exhausted, Filter::EntitiesUnshown},
    {storage_extract, Filter::EntitiesUnshown},
    {tutorial_complete, Filter::Name},
    {entity_discovered, Filter::EntitiesUnshown},
    {buy_entities, Filter::Entities},
    {mail_received},
    {session_number},
    {session_index},
    {message_shown, Filter::Name},
    {is_event_active, Filter::Name},
    {no_empty_cells},
    {rare_object_tap},
    {ui_quest_button_click, Filter::Name},
    {hud_tooltips_empty, Filter::Name},
};

}  // namespace

const GameAction* Find(std::string_view action) {
    const GameAction* row = std::ranges::find(actions, action, &GameAction::name);
    return row == std::end(actions) ? nullptr : row;
}

std::vector<std::string_view> GetActions() {
    std::vector<std::string_view> names;
    for (const GameAction& action : actions) names.push_back(action.name);
    return names;
}

std::unique_ptr<GameEventHandler> CreateHandler(std::string_view action, std::string_view filter) {
    if (const GameAction* row = Find(action)) return std::make_unique<GameEventHandler>(*row, filter);
    LogWarning("Unknown game action: {}", action);
    return nullptr;
}

}  // namespace Game::GameEvent
