/*
 * Carries one row of the entity table to EntityDescriptionCsvParser::Read, which joins a first row
 * and the rows without an id below it into one EntityDescription. Simple cells are already typed
 * as bool, int, float or enum, while the string members hold the text of their cell. ParseCell can
 * turn such a text into a value and name the column when that fails. Rules between columns cannot
 * be judged on a single row, so EntityDescription::Validate checks them on the joined description.
 */
#pragma once

#include "game/data/EntityDescription.h"

namespace Game {

// A row of the entity table, as it is stored: the order of the columns never changes. A row without an id goes on with
// the entity above, and adds to its storages, manufactures, productions, zones and the like.
struct EntityDescriptionCsvRow {
    // Blank marks a continuation row. If the row that holds the id is lost, the rows that go on
    // with it are dropped too, so they cannot end up on the previous entity.
    std::string id;
    // May be blank: an entity without a chain passes validation, but a chain that is named must be
    // in the catalogue.
    std::string chain;
    int level = 0;
    // Names the asset that EntityType::Validate looks for through ResourcesProvider.
    std::string view;
    std::string size;
    bool flying = false;
    EntityCategory category{};
    bool removable = false;
    std::string sell_price;
    bool wiki = false;
    bool wiki_initially_known = false;
    EntityRarity rarity{};
    bool selectable = false;
    bool selectable_long_tap = false;
    bool draggable = false;
    float altitude = 0;
    float base_speed = 0;
    int mist_remove_force = 0;
    // The description keeps the outcomes of merging, growing and construction as drop formulas, so
    // merge_to, grow_to and constructable_to must hold text that reads as one.
    std::string merge_to;
    std::string mergeable_spawn_heal_power;
    std::string merge_rule_override;
    bool free_behaviour = false;
    std::string free_behaviour_cooldown;
    std::string free_behaviour_tasks;
    bool free_fly = false;
    std::string free_fly_travel_distance;
    bool harvester = false;
    int harvester_harvest_speed = 0;
    // Blank, or the name of one of the entity's own storages; the same goes for carrier_storage.
    // That storage may stand on a continuation row, because the check looks at the joined
    // description.
    std::string harvester_storage;
    std::string carrier_storage;
    int harvester_stamina_consumption = 0;
    bool engineer = false;
    int engineer_construct_speed = 0;
    std::string engineer_target_filter;
    int stamina = 0;
    int stamina_initial = 0;
    int rest_place_beds_count = 0;
    float rest_place_time = 0;
    int heal_source = 0;
    int currency_source_amount = 0;
    std::string currency_source_type;
    std::string grow_to;
    std::string grow_time;
    std::string constructable_to;
    int constructable_job = 0;
    int constructable_max_engineers = 0;
    // When set, exactly one of harvestable_formula and harvestable_storage must be filled; both or
    // neither fail validation.
    bool harvestable = false;
    std::string harvestable_extraction_job;
    int harvestable_extraction_sound = 0;
    std::string harvestable_max_harvesters;
    std::string harvestable_formula;
    std::string harvestable_storage;
    bool fluffy = false;
    bool entities_container = false;
    std::string entities_container_open_sound;
    bool can_have_name = false;
    bool rain = false;
    float rain_amount = 0;
    int rain_charges = 0;
    std::string rain_drop_formula;
    bool orb = false;
    bool double_merge = false;
    float double_merge_probability = 0;
    int double_merge_lifetime = 0;
    std::string double_merge_sell_price;
    std::string double_merge_buy_price;
    std::string unlock_price;
    int harvest_to_revive = 0;
    std::string territory_key;
    std::string transmitter_input;
    std::string transmitter_output;
    std::string transmitter_zone;
    // First column of the storage group. A further storage can go on a row without an id, and
    // other columns refer to it by this name.
    std::string storage;
    std::string storage_size;
    std::string storage_formula;
    // Goes with storage_formula: validation refuses a fill above 0 without a formula, and a
    // formula without such a fill.
    std::string storage_fill;
    std::string manufacture;
    std::string manufacture_formula;
    std::string manufacture_interval;
    // Must name a storage of the same entity; unlike harvester_storage, it has no exception for a
    // blank in the check.
    std::string manufacture_storage;
    // A blank cell counts as the largest int. Like 0, that means no limit, and validation then
    // refuses a storage of unlimited size.
    std::string manufacture_limit;
    bool manufacture_disabled_by_default = false;
    std::string zone;
    int zone_size = 0;
    std::string zone_shape;
    std::string extraction_trigger;
    std::string extraction_storage;
    std::string extraction_zone;
    std::string extraction_sound;
    bool extraction_special_animation = false;
    bool extraction_force_extract = false;
    std::string merge_restrictions;
    std::string timers;
    std::string revive_price;
    bool empty_destroyer = false;
    std::string empty_destroyer_manufacture;
    std::string empty_destroyer_storage;
    int resource_limit_expand_amount = 0;
    std::string resource_limit_expand_type;
    bool alarm_clock = false;
    bool cryptic_trace = false;
    std::string cryptic_trace_delay;
    bool required_confirm = false;
    // The production columns do not all stand together: the column order is fixed, and
    // production_sound, production_progressbar and others follow further down among unrelated
    // ones.
    std::string production_name;
    float production_time = 0;
    std::string production_check_zone;
    std::string production_white_list;
    std::string production_black_list;
    std::string production_formula;
    float production_preparing_time = 0;
    bool production_self_destroy = false;
    bool production_destroy_resources = false;
    bool production_spawn_at_self = false;
    std::string production_storage_name;
    bool rain_applicable = false;
    bool extraction_before_remove = false;
    float production_time_to_return_resource = 0;
    int upgrade_sale_probability = 0;
    bool ignore_in_release = false;
    std::string production_sound;
    bool extraction_pack_in_orb = false;
    bool extraction_use_position_noise = false;
    std::string experience_event_id;
    int experience_amount = 0;
    bool immovable = false;
    std::string key_entity_type;
    bool is_butterfly = false;
    std::string butterfly_spawn_zone;
    int butterfly_harvest_count = 0;
    int butterfly_tap_count = 0;
    std::string butterfly_target_blacklist;
    std::string butterfly_extraction_blacklist;
    bool is_butterfly_spawner = false;
    // Needed when is_butterfly_spawner is set. The description holds it as a hash, which is
    // matched against the hashes of the storage names.
    std::string butterfly_spawner_storage;
    bool production_progressbar = false;
    bool production_tooltip = false;
    int upgrade_sale_first_probability = 0;
    float dm_merge5_probability = 0;
    float dm_merge3_probability = 0;
    float dm_free_probability = 0;
    bool wiki_only_if_known = false;

    // Must list the members in the order of the stored columns. ParseCell also searches this list
    // for the column of a failed cell, and it compares addresses: a member left out here, or a
    // copy of the cell passed instead of the member, lets the error through without a column name.
    FIELDS(EntityDescriptionCsvRow, id, chain, level, view, size, flying, category, removable, sell_price, wiki,
           wiki_initially_known, rarity, selectable, selectable_long_tap, draggable, altitude, base_speed,
           mist_remove_force, merge_to, mergeable_spawn_heal_power, merge_rule_override, free_behaviour,
           free_behaviour_cooldown, free_behaviour_tasks, free_fly, free_fly_travel_distance, harvester,
           harvester_harvest_speed, harvester_storage, carrier_storage, harvester_stamina_consumption, engineer,
           engineer_construct_speed, engineer_target_filter, stamina, stamina_initial, rest_place_beds_count,
           rest_place_time, heal_source, currency_source_amount, currency_source_type, grow_to, grow_time,
           constructable_to, constructable_job, constructable_max_engineers, harvestable, harvestable_extraction_job,
           harvestable_extraction_sound, harvestable_max_harvesters, harvestable_formula, harvestable_storage, fluffy,
           entities_container, entities_container_open_sound, can_have_name, rain, rain_amount, rain_charges,
           rain_drop_formula, orb, double_merge, double_merge_probability, double_merge_lifetime,
           double_merge_sell_price, double_merge_buy_price, unlock_price, harvest_to_revive, territory_key,
           transmitter_input, transmitter_output, transmitter_zone, storage, storage_size, storage_formula,
           storage_fill, manufacture, manufacture_formula, manufacture_interval, manufacture_storage, manufacture_limit,
           manufacture_disabled_by_default, zone, zone_size, zone_shape, extraction_trigger, extraction_storage,
           extraction_zone, extraction_sound, extraction_special_animation, extraction_force_extract,
           merge_restrictions, timers, revive_price, empty_destroyer, empty_destroyer_manufacture,
           empty_destroyer_storage, resource_limit_expand_amount, resource_limit_expand_type, alarm_clock,
           cryptic_trace, cryptic_trace_delay, required_confirm, production_name, production_time,
           production_check_zone, production_white_list, production_black_list, production_formula,
           production_preparing_time, production_self_destroy, production_destroy_resources, production_spawn_at_self,
           production_storage_name, rain_applicable, extraction_before_remove, production_time_to_return_resource,
           upgrade_sale_probability, ignore_in_release, production_sound, extraction_pack_in_orb,
           extraction_use_position_noise, experience_event_id, experience_amount, immovable, key_entity_type,
           is_butterfly, butterfly_spawn_zone, butterfly_harvest_count, butterfly_tap_count, butterfly_target_blacklist,
           butterfly_extraction_blacklist, is_butterfly_spawner, butterfly_spawner_storage, production_progressbar,
           production_tooltip, upgrade_sale_first_probability, dm_merge5_probability, dm_merge3_probability,
           dm_free_probability, wiki_only_if_known)
};

}  // namespace Game
