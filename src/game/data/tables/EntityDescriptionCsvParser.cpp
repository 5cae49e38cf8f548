/*
 * Builds entity descriptions from the rows of the entity table. A row with an id starts an entity,
 * which Describe fills group by group; the rows without an id after it add further storages,
 * zones, productions and the like through AddEntries. Small helpers turn single cells into values,
 * and several of them throw on bad text. Read catches a CellError row by row, reports it with the
 * place of the row and goes on, so one such row does not stop the table.
 */
#include "game/data/tables/EntityDescriptionCsvParser.h"

#include "engine/data/Text.h"
#include "framework/utils/EnumTools.h"
#include "game/data/DataLimits.h"
#include "game/data/EntityMessageTransmitRuleJson.h"
#include "game/data/MergeRules.h"
#include "game/data/Sfx.h"
#include "game/data/TechEntities.h"
#include "game/data/TextHash.h"

namespace Game {
namespace {

using namespace Orvalib;
using App::CurrencyType::Coin;
using App::CurrencyType::Gem;
using Row = EntityDescriptionCsvRow;

// Stands for an unbounded count where the cell for harvesters or for a manufacture limit gives
// none.
constexpr int noLimit = std::numeric_limits<int>::max();

// ---- Cells ----

int IntegerOr(std::string_view cell, int otherwise) { return TryParseInt(cell).value_or(otherwise); }

// A cell that is no integer gives a price of 0 in that currency instead of an error.
App::Price ParsePrice(std::string_view cell, const std::string& currency) { return {currency, IntegerOr(cell, 0)}; }

// 0 stands for no name. TextHash does not signal that itself: its sums start at 5381, and an empty
// text hashes to a nonzero number.
int HashOrZero(std::string_view name) { return name.empty() ? 0 : TextHash(name); }

// An empty cell means 1x1. 2x3 splits into 2 and 3, a lone 2 throws, and parts after the second
// are not looked at.
Vector2Int ParseSize(std::string_view cell) {
    if (cell.empty()) return {1, 1};
    const std::vector<std::string_view> sides = Split(cell, 'x');
    if (sides.size() < 2) throw DataError("a size is written as 2x3");
    Vector2Int size;
    ReadText(size.x, sides[0]);
    ReadText(size.y, sides[1]);
    if (std::max(size.x, size.y) > DataLimits::longestSide) throw DataError("no world has room for it");
    return size;
}

IntRange ParseIntRange(std::string_view cell) { return IntRange::Parse(cell); }
// Tests the upper end of the range, since each pack in a storage is one more roll of its formula.
IntRange ParseFill(std::string_view cell) {
    const IntRange packs = IntRange::Parse(cell);
    if (packs.max > DataLimits::mostAtOnce) throw DataError("nothing holds so much");
    return packs;
}
EntityFilter ParseFilter(std::string_view cell) { return EntityFilter::Create(cell); }

EntityMessage ParseMessage(std::string_view cell) {
    if (const auto message = EnumTools::Named<EntityMessage>(cell)) return *message;
    throw DataError(fmt::format("'{}' is no message", cell));
}

// Stricter than the production sound, where an unknown name becomes sfx_none without an error.
Sfx ParseSound(std::string_view cell) {
    if (const auto sound = EnumTools::Named<Sfx>(cell)) return *sound;
    throw DataError(fmt::format("Can't find the sound {} in Sfx enum", cell));
}

// ---- Columns that count in an entity's first row ----

void FillIdentity(EntityDescription& entity, const Row& row) {
    entity.entityType = row.id;
    entity.chainType = EntityChainId(row.chain);
    entity.level = row.level;
    entity.category = row.category;
    // An entity without a view of its own uses the one named like its id.
    entity.view = row.view.empty() ? row.id : row.view;
    entity.size = ParseCell(row, row.size, ParseSize);
    entity.flying = row.flying;
    entity.immovable = row.immovable;
    entity.canHaveName = row.can_have_name;
    entity.wikiEntityConfig = {row.wiki, row.rarity, row.wiki_initially_known, row.wiki_only_if_known};
    entity.selectable = row.selectable;
    entity.selectableLongTap = row.selectable_long_tap;
    entity.draggable = row.draggable;
    entity.requiredConfirm = row.required_confirm;
    entity.removable = row.removable;
    entity.sellPrice = ParsePrice(row.sell_price, Coin);
    entity.unlockPrice = ParsePrice(row.unlock_price, Gem);
}

void FillMerging(EntityDescription& entity, const Row& row) {
    // An empty cell leaves the optional unset, which keeps "merges into nothing" apart from a
    // formula that happens to yield nothing.
    entity.mergeableInto = ParseCell(row, row.merge_to, DropFormula::TryCreate);
    entity.mergeableSpawnHealPower = ParseCell(row, row.mergeable_spawn_heal_power, ParseIntRange);
    const MergeRules rules = ParseCell(row, row.merge_rule_override, MergeRules::Parse);
    // Only a cell that yields rules creates an object for them.
    if (!rules.IsEmpty()) entity.mergeRules = std::make_shared<MergeRules>(rules);
    entity.doubleMerge = row.double_merge;
    entity.doubleMergeProbability = row.double_merge_probability;
    entity.doubleMergeProbabilityMerge5 = row.dm_merge5_probability;
    entity.doubleMergeProbabilityMerge3 = row.dm_merge3_probability;
    entity.doubleMergeProbabilityFree = row.dm_free_probability;
    // The 64-bit factor keeps a large lifetime from overflowing: 3,000,000 gives 3,000,000,000,
    // more than a 32-bit int can hold.
    entity.doubleMergeLifetime = std::int64_t{1000} * row.double_merge_lifetime;
    entity.doubleMergeSellPrice = ParsePrice(row.double_merge_sell_price, Coin);
    entity.doubleMergeBuyPrice = ParsePrice(row.double_merge_buy_price, Gem);
    // Compares the entityType, so FillIdentity must have run before.
    entity.doubleMergeContainer = entity.entityType == TechEntities::DoubleMergeContainer;
}

void FillKeeper(EntityDescription& entity, const Row& row) {
    entity.altitude = row.altitude;
    entity.baseSpeed = row.base_speed;
    entity.mistRemoveForce = row.mist_remove_force;
    entity.freeBehaviour = row.free_behaviour;
    entity.freeBehaviourCooldown = ParseCell(row, row.free_behaviour_cooldown, FloatRange::Parse);
    // Creating the formula checks the name of every task, so a misspelt one is found while the
    // table is read, not when a keeper looks for work.
    entity.freeBehaviourFormula = ParseCell(row, row.free_behaviour_tasks, FreeBehaviourFormula::TryCreate);
    entity.freeFly = row.free_fly;
    entity.freeFlyTravelDistance = ParseCell(row, row.free_fly_travel_distance, FloatRange::TryParse);
    entity.harvester = row.harvester;
    entity.harvesterHarvestSpeed = row.harvester_harvest_speed;
    entity.harvesterStaminaConsumption = row.harvester_stamina_consumption;
    entity.harvesterStorage = row.harvester_storage;
    entity.carrierStorage = row.carrier_storage;
    entity.stamina = row.stamina;
    entity.staminaInitial = row.stamina_initial;
    entity.upgradeSaleFirstProbability = row.upgrade_sale_first_probability;
    entity.upgradeSaleProbability = row.upgrade_sale_probability;
    entity.fluffy = row.fluffy;
    entity.engineer = row.engineer;
    // From here on only engineers are filled in. The filter of another entity is not parsed and
    // raises no error, so fields meant for all keepers belong above this line.
    if (!row.engineer) return;
    entity.engineerConstructSpeed = row.engineer_construct_speed;
    entity.engineerTargetFilter = ParseCell(row, row.engineer_target_filter, ParseFilter);
}

void FillJobs(EntityDescription& entity, const Row& row) {
    entity.harvestable = row.harvestable;
    // A cell without an integer means 1 here and no upper bound on the next line, while a written
    // 0 is kept as 0.
    entity.harvestableExtractionJob = IntegerOr(row.harvestable_extraction_job, 1);
    entity.harvestableMaxHarvesters = IntegerOr(row.harvestable_max_harvesters, noLimit);
    entity.harvestableFormula = ParseCell(row, row.harvestable_formula, DropFormula::TryCreate);
    entity.harvestableStorage = row.harvestable_storage;
    entity.constructableTo = ParseCell(row, row.constructable_to, DropFormula::TryCreate);
    entity.constructableJob = row.constructable_job;
    entity.constructableMaxEngineers = row.constructable_max_engineers;
    entity.restPlaceBedsCount = row.rest_place_beds_count;
    entity.restPlaceTime = row.rest_place_time;
    entity.alarmClock = row.alarm_clock;
}

void FillButterfly(EntityDescription& entity, const Row& row) {
    entity.isButterflySpawner = row.is_butterfly_spawner;
    if (row.is_butterfly_spawner) entity.butterflySpawnerStorageId = HashOrZero(row.butterfly_spawner_storage);
    entity.isButterfly = row.is_butterfly;
    // What follows is read for butterflies only, so the two blacklists of other entities are not
    // parsed.
    if (!row.is_butterfly) return;
    entity.butterflySpawnZoneId = TextHash(row.butterfly_spawn_zone);
    entity.butterflyHarvestCount = row.butterfly_harvest_count;
    entity.butterflyTapCount = row.butterfly_tap_count;
    entity.butterflyTargetBlacklist = ParseCell(row, row.butterfly_target_blacklist, EntityFilter::TryCreate);
    entity.butterflyExtractionBlacklist = ParseCell(row, row.butterfly_extraction_blacklist, EntityFilter::TryCreate);
}

void FillLand(EntityDescription& entity, const Row& row) {
    entity.healSource = row.heal_source;
    entity.currencySourceAmount = row.currency_source_amount;
    entity.currencySourceType = row.currency_source_type;
    entity.experienceEventId = row.experience_event_id;
    entity.experienceAmount = row.experience_amount;
    entity.growTo = ParseCell(row, row.grow_to, DropFormula::TryCreate);
    entity.growTime = ParseCell(row, row.grow_time, FloatRange::TryParse);
    entity.rain = row.rain;
    entity.rainAmount = row.rain_amount;
    entity.rainCharges = row.rain_charges;
    entity.rainDropFormula = ParseCell(row, row.rain_drop_formula, DropFormula::TryCreate);
    entity.rainApplicable = row.rain_applicable;
    entity.crypticTrace = row.cryptic_trace;
    entity.crypticTraceDelay = ParseCell(row, row.cryptic_trace_delay, FloatRange::TryParse);
    entity.territoryKey = row.territory_key;
    entity.territoryKeyReviveJob = row.harvest_to_revive;
    entity.territoryKeyRevivePrice = ParsePrice(row.revive_price, Gem);
    entity.keyEntityType = row.key_entity_type;
    entity.orb = row.orb;
    entity.emptyStorageDestroyer = row.empty_destroyer;
}

// ---- Columns that count in every row ----

std::optional<EntityMessageTransmitRule> GetTransmitter(const Row& row) {
    // The input decides whether the row has a rule; an output or a zone without it is passed over.
    if (row.transmitter_input.empty()) return {};
    const EntityMessageTransmitRuleJson rule{ParseCell(row, row.transmitter_input, ParseMessage),
                                             ParseCell(row, row.transmitter_output, ParseMessage),
                                             row.transmitter_zone};
    return rule.Parsed();
}

// The name cell decides whether the row has a storage; without it the other storage cells are not
// looked at. The name is not part of the config but becomes its key in AddEntries.
std::optional<StorageConfig> ParseStorage(const Row& row) {
    if (row.storage.empty()) return {};
    return {{.size = IntegerOr(row.storage_size, StorageConfig::Unlimited),
             .formula = ParseCell(row, row.storage_formula, DropFormula::TryCreate),
             .initialFill = ParseCell(row, row.storage_fill, ParseFill)}};
}

// When the limit cell gives no range, the manufacture may make noLimit packs; the interval has no
// such fallback.
std::optional<ManufactureProperties> ParseManufacture(const Row& row) {
    if (row.manufacture.empty()) return {};
    return {{.interval = ParseCell(row, row.manufacture_interval, FloatRange::Parse),
             .formula = ParseCell(row, row.manufacture_formula, DropFormula::TryCreate),
             .limit = ParseCell(row, row.manufacture_limit, IntRange::TryParse).value_or(IntRange(noLimit)),
             .storage = row.manufacture_storage,
             .disabledByDefault = row.manufacture_disabled_by_default}};
}

std::optional<EntityZoneInfo> ParseZone(const Row& row) {
    if (row.zone.empty()) return {};
    // Thrown with the column named here, because the size comes as a number from the row and does
    // not pass through ParseCell.
    if (row.zone_size > DataLimits::longestSide) throw CellError("zone_size", "no world is so large");
    EntityZoneInfo zone{.size = row.zone_size};
    // An empty cell keeps the shape that EntityZoneInfo starts with.
    if (!row.zone_shape.empty()) zone.shape = ParseCell(row, row.zone_shape, EnumTools::ParseEnum<EntityZoneShape>);
    return zone;
}

std::optional<ExtractionProperties> ParseExtractor(const Row& row) {
    if (row.extraction_storage.empty()) return {};
    ExtractionProperties extraction{.storage = row.extraction_storage,
                                    .zone = row.extraction_zone,
                                    .forceExtract = row.extraction_force_extract,
                                    .extractBeforeRemove = row.extraction_before_remove,
                                    .sfx = Sfx::sfx_item_spawn,
                                    .useSpecialAnimation = row.extraction_special_animation,
                                    .usePositionNoise = row.extraction_use_position_noise,
                                    .packInOrb = row.extraction_pack_in_orb};
    if (!row.extraction_trigger.empty()) extraction.message = ParseCell(row, row.extraction_trigger, ParseMessage);
    // An empty cell keeps the sfx_item_spawn set above, whereas a wrong name throws.
    if (!row.extraction_sound.empty()) extraction.sfx = ParseCell(row, row.extraction_sound, ParseSound);
    return extraction;
}

std::optional<ProductionConfig> ParseProductionConfig(const Row& row) {
    if (row.production_name.empty()) return {};
    // The formula is built with Create and not TryCreate, as the config holds it directly: an
    // empty cell gives a formula that yields nothing. Zone and storage are kept as hashes here,
    // unlike in ExtractionProperties, which keeps their names.
    return {{.name = row.production_name,
             .productionTime = row.production_time,
             .resultFormula = ParseCell(row, row.production_formula, DropFormula::Create),
             .zoneHash = TextHash(row.production_check_zone),
             .delayBeforeProduction = row.production_preparing_time,
             .selfDestroyAfterProduce = row.production_self_destroy,
             .destroyResources = row.production_destroy_resources,
             .spawnOnProduciblePos = row.production_spawn_at_self,
             .whiteListFilter = ParseCell(row, row.production_white_list, ParseFilter),
             .blackListFilter = ParseCell(row, row.production_black_list, ParseFilter),
             .storageHash = HashOrZero(row.production_storage_name),
             .productionTimeToReturnResource = row.production_time_to_return_resource,
             .producingSound = EnumTools::Named<SfxN>(row.production_sound).value_or(SfxN::sfx_none),
             .useProgressBar = row.production_progressbar,
             .showTooltip = row.production_tooltip}};
}

// All of the row is read before any of it is added, so that a bad one leaves nothing behind.
void AddEntries(EntityDescription& entity, const Row& row) {
    const auto transmitter = GetTransmitter(row);
    const auto storage = ParseStorage(row);
    const auto manufacture = ParseManufacture(row);
    const auto zone = ParseZone(row);
    const auto extractor = ParseExtractor(row);
    const auto production = ParseProductionConfig(row);

    // Transmitters and extractors pile up row by row, while storages, manufactures, zones and
    // productions are keyed by name, so a later row with the same name replaces the earlier entry.
    if (transmitter) entity.messageTransmitterRules.push_back(*transmitter);
    if (storage) entity.storages[row.storage] = *storage;
    if (manufacture) entity.manufactures[row.manufacture] = *manufacture;
    if (zone) entity.zones[row.zone] = *zone;
    if (extractor) entity.extractors.push_back(*extractor);
    if (production) entity.productionConfigs[row.production_name] = *production;
    // An amount of 0 or less adds no entry. A second row for the same type replaces the amount and
    // does not add to it.
    if (row.resource_limit_expand_amount > 0)
        entity.currencyPile[row.resource_limit_expand_type] = row.resource_limit_expand_amount;
    if (!row.empty_destroyer_manufacture.empty())
        entity.emptyStorageDestroyerManufactures.push_back(row.empty_destroyer_manufacture);
    if (!row.empty_destroyer_storage.empty())
        entity.emptyStorageDestroyerStorages.push_back(row.empty_destroyer_storage);
}

EntityDescription Describe(const Row& first) {
    EntityDescription entity;
    // The order matters: FillMerging reads the entityType that FillIdentity sets. New functions
    // need the same signature to stand in this list. AddEntries is part of it because the first
    // row can carry entries too.
    for (const auto fill : {FillIdentity, FillMerging, FillKeeper, FillJobs, FillButterfly, FillLand, AddEntries})
        fill(entity, first);
    return entity;
}

}  // namespace

std::vector<EntityDescription> EntityDescriptionCsvParser::Read(const std::vector<std::optional<Row>>& rows,
                                                                const RowFailure& failed) {
    std::vector<EntityDescription> entities;
    // A row starts at most one entity, so the list does not have to grow while it is filled.
    entities.reserve(rows.size());
    bool goesOn = false;  // rows without an id belong to the last entity
    for (std::size_t place = 0; place < rows.size(); ++place) {
        const std::optional<Row>& row = rows[place];
        try {
            if (row && row->id.empty()) {
                // After a failed or absent first row goesOn is false, so the rows that continue it
                // are skipped and do not end up on the entity before.
                if (goesOn) AddEntries(entities.back(), *row);
                continue;
            }
            // Cleared before Describe, which may throw; it turns true again only once the new
            // entity is in the list.
            goesOn = false;
            if (!row) continue;
            entities.push_back(Describe(*row));
            goesOn = true;
        } catch (const CellError& error) {
            // A failing row without an id leaves goesOn true: only its own entries are lost, and
            // later rows still reach the entity.
            failed(place, error);
        }
    }
    return entities;
}

}  // namespace Game
