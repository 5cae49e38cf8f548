/*
 * Defines the two enums of sounds that SfxFwd.h declares ahead. The names of Sfx sit in a macro
 * because they are needed twice: as enumerators here and as text in Sfx.cpp, so a name added to
 * the macro reaches both. SfxN starts at -1, which makes sfx_merge_creatures 0; headers that see
 * just the forward declaration write no sound as SfxN{-1}, so sfx_none has to keep that value.
 */
#pragma once

#include "engine/data/Types.h"
#include "game/data/SfxFwd.h"

namespace Game {

// The sounds of which all clips say the same, by the name of the first.
#define SFX_NAMES                                                                                                      \
    none, ui_window_open, ui_window_sale, ui_window_close, ui_button, ui_button_play, ui_bank_gemstone,                \
        ui_compass_use, ui_allTerrain_healed, ui_quest_complete, ui_wiki_discover, ui_lvl_complete, ui_purchase_soft,  \
        ui_collected_reward, sfx_select, sfx_heal_point, sfx_heal_full, sfx_item_drop, sfx_item_spawn,                 \
        sfx_creature_harvest, sfx_alert_power_enough, sfx_terrain_open_start, sfx_terrain_open_tile, sfx_chest_open,   \
        sfx_bubble_burst, sfx_coins_accrual, sfx_egg_nest_use, sfx_wrong, sfx_trash_unmerge, sfx_item_move,            \
        sfx_creature_home_in, sfx_creature_home_out, ui_button_click, ui_window_open_cat, ui_lvl_points,               \
        ui_lvl_points_end, sfx_wiki_revial, sfx_coin_tap, sfx_stone_tap, sfx_gem_tap, sfx_coin_count, sfx_stone_count, \
        sfx_gem_count, sfx_terrain_keyObject, sfx_chest_open_1, sfx_chest_open_2, sfx_chest_open_3, sfx_chest_open_4,  \
        sfx_chest_open_5, sfx_chest_open_6, sfx_cloud_rain, sfx_terrain_decor, sfx_star_drop, ui_purchase_gold,        \
        ui_purchase_stone, ui_purchase_gem, sfx_lvlItems_spawn_1, sfx_lvlItems_spawn_2, ui_card_turn, sfx_tap_1,       \
        sfx_tap_2, sfx_new_item_alert, sfx_creature_building_done, sfx_terrain_keyObject_ready, sfx_new_item_tick
// Values follow the order of the list from none = 0, so a name put in the middle shifts those
// behind it. The underlying type must stay int to match the forward declaration. Both enums have a
// sfx_creature_harvest, which scoping keeps apart.
enum class Sfx { SFX_NAMES };

// The sounds that have several clips, numbered from 1.
ENUM(SfxN, sfx_none = -1, sfx_merge_creatures, sfx_merge_objects, sfx_merge_lifeSpring, sfx_creature_harvest, sfx_dew,
     sfx_merge_coins_max, sfx_merge_stones_max, sfx_merge_coins, sfx_merge_stones, sfx_merge_gems, sfx_recycling,
     sfx_creature_building_idle, sfx_creature_building_start, sfx_creature_voice)

}  // namespace Game
