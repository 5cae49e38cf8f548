#pragma once

#include "engine/core/Math.h"
#include "game/data/EntityFilter.h"
#include "game/data/EntityMessage.h"
#include "game/data/EntityRarity.h"
#include "game/data/EntityTimer.h"
#include "game/data/EntityZoneInfo.h"
#include "game/data/MergeRestriction.h"
#include "game/data/Price.h"
#include "game/data/WorkConfigs.h"
#include "game/data/formulas/DropFormula.h"

namespace Game {

class MergeRules;

ENUM(EntityCategory, Item, Creature, Power, Decoration, TerritoryKey)

struct WikiEntityConfig {
    bool showInWiki = false;
    EntityRarity rarity = EntityRarity::Common;
    bool initiallyKnown = false;
    bool onlyIfKnown = false;  // an album without its card has no gap
};

// All that the world knows of a type before any entity of it exists. Each entity system reads from it whether the
// entity gets its component: a flag, a number above 0, or a text, list or formula that is there switches it on. The
// catalogue owns these records for the whole run.
struct EntityDescription {
    // Whether it stands on the board instead of flying above it.
    bool InLayer() const { return !flying; }

    // Asserts that the record agrees with itself, the catalogue and the texts.
    void Validate() const;
    // Whether players ever read its name.
    bool NeedsTexts() const;

    EntityType entityType;
    EntityChainId chainType;
    int level = 0;
    int indexInChain = 0;
    EntityCategory category = EntityCategory::Item;
    std::string view;
    Vector2Int size{};
    bool flying = false;
    bool immovable = false;  // conflicts never push it aside
    bool canHaveName = false;
    WikiEntityConfig wikiEntityConfig;
    OrderedSet<EntityType> preloading;  // what may come out of it, so that those views are ready

    // Selecting and dragging.
    bool selectable = false;
    bool selectableLongTap = false;
    bool draggable = false;
    bool requiredConfirm = false;
    bool removable = false;
    App::Price sellPrice;
    App::Price unlockPrice;

    // Merging.
    std::optional<DropFormula> mergeableInto;
    Orvalib::IntRange mergeableSpawnHealPower;
    std::shared_ptr<const MergeRules> mergeRules;     // always there once the catalogue is ready
    std::vector<MergeRestriction> mergeRestrictions;  // no column of the table sets them
    bool doubleMerge = false;
    float doubleMergeProbability = 0;
    float doubleMergeProbabilityMerge5 = 0;
    float doubleMergeProbabilityMerge3 = 0;
    float doubleMergeProbabilityFree = 0;
    std::int64_t doubleMergeLifetime = 0;  // ms
    App::Price doubleMergeSellPrice;
    App::Price doubleMergeBuyPrice;
    bool doubleMergeContainer = false;

    // Flying and keepers.
    float altitude = 0;
    float baseSpeed = 0;
    int mistRemoveForce = 0;
    bool freeBehaviour = false;
    Orvalib::FloatRange freeBehaviourCooldown;
    std::optional<FreeBehaviourFormula> freeBehaviourFormula;
    bool freeFly = false;
    std::optional<Orvalib::FloatRange> freeFlyTravelDistance;
    bool harvester = false;
    int harvesterHarvestSpeed = 0;
    int harvesterStaminaConsumption = 0;
    std::string harvesterStorage;
    std::string carrierStorage;
    bool engineer = false;
    int engineerConstructSpeed = 0;
    std::optional<EntityFilter> engineerTargetFilter;
    int stamina = 0;
    int staminaInitial = 0;
    int upgradeSaleFirstProbability = 0, upgradeSaleProbability = 0;  // percent; the first: once for each chain
    bool fluffy = false;

    // What keepers work on, and where they sleep.
    bool harvestable = false;
    int harvestableExtractionJob = 0;
    int harvestableMaxHarvesters = 0;
    std::optional<DropFormula> harvestableFormula;
    std::string harvestableStorage;
    std::optional<DropFormula> constructableTo;
    int constructableJob = 0;
    int constructableMaxEngineers = 0;
    int restPlaceBedsCount = 0;
    float restPlaceTime = 0;  // seconds
    bool alarmClock = false;

    // Butterflies.
    bool isButterfly = false;
    std::optional<int> butterflySpawnZoneId;
    int butterflyHarvestCount = 0;
    int butterflyTapCount = 0;
    std::optional<EntityFilter> butterflyTargetBlacklist;
    std::optional<EntityFilter> butterflyExtractionBlacklist;
    bool isButterflySpawner = false;
    int butterflySpawnerStorageId = 0;

    // Value: heal, money and power.
    int healSource = 0;
    int currencySourceAmount = 0;
    std::string currencySourceType;
    OrderedMap<std::string, int> currencyPile;  // how much more the purse holds of each currency
    std::string experienceEventId;
    int experienceAmount = 0;

    // Growth and rain.
    std::optional<DropFormula> growTo;
    std::optional<Orvalib::FloatRange> growTime;  // seconds
    bool growOffline = false;
    bool growPausable = false;
    bool rain = false;
    float rainAmount = 0;
    int rainCharges = 0;
    std::optional<DropFormula> rainDropFormula;
    bool rainApplicable = false;
    bool crypticTrace = false;
    std::optional<Orvalib::FloatRange> crypticTraceDelay;

    // Landmarks and gates.
    std::string territoryKey;
    int territoryKeyReviveJob = 0;
    App::Price territoryKeyRevivePrice;
    std::string keyEntityType;

    // Storages, production and extraction, each by its name.
    bool orb = false;
    OrderedMap<std::string, StorageConfig> storages;
    OrderedMap<std::string, ManufactureProperties> manufactures;
    OrderedMap<std::string, ProductionConfig> productionConfigs;
    OrderedMap<std::string, EntityZoneInfo> zones;
    std::vector<ExtractionProperties> extractors;
    std::vector<EntityMessageTransmitRule> messageTransmitterRules;
    std::optional<std::vector<EntityTimer>> timers;
    bool emptyStorageDestroyer = false;
    std::vector<std::string> emptyStorageDestroyerManufactures;
    std::vector<std::string> emptyStorageDestroyerStorages;
};

}  // namespace Game
