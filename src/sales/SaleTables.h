#pragma once

#include <map>

#include "game/data/EntityLists.h"
#include "game/player/RewardGenerator.h"

namespace Orvalib {
struct CsvModel;
}

// The tables of the sales, which the packer makes of content/tables/sales.yaml.
namespace App {

namespace SaleId {

inline constexpr std::string_view StarterPack = "StarterPack", PremiumTerritory_1 = "PremiumTerritory_1",
                                  PremiumTerritory_2 = "PremiumTerritory_2", BundleCoins = "BundleCoins",
                                  BundleStone = "BundleStone", BundleKeepers = "BundleKeepers",
                                  BundleHealOrb = "BundleHealOrb", CreatureUpgrade = "CreatureUpgrade",
                                  LocationEventChests = "LocationEventChests", UniqueKeeper = "UniqueKeeper";
// No sale has this id any more. Older saves kept the second starter pack under it.
inline constexpr std::string_view StarterPack2 = "StarterPack2";

inline constexpr std::string_view All[] = {StarterPack,     StarterPack2,        PremiumTerritory_1, PremiumTerritory_2,
                                           BundleCoins,     BundleStone,         BundleKeepers,      BundleHealOrb,
                                           CreatureUpgrade, LocationEventChests, UniqueKeeper};
inline constexpr std::string_view AllBundles[] = {BundleCoins, BundleStone, BundleKeepers, BundleHealOrb};
inline constexpr std::string_view AllPremiumTerritory[] = {PremiumTerritory_1, PremiumTerritory_2};

}  // namespace SaleId

// When a sale may come, for how long, and in which of its forms.
struct SaleConfig {
    // Day 1 is that of the first launch. After the listed days, it comes every `daysInterval` days.
    bool IncludesDay(int day) const;
    int FirstDay() const { return daysInitialSequence.empty() ? 1 : daysInitialSequence.front(); }

    std::int64_t duration = 0;  // milliseconds
    bool isDisposable = false;  // it can be bought only once
    int daysInterval = 0;
    std::vector<int> daysInitialSequence;
    int version = 1;
};

struct SaleConfigCsvParser {
    SaleConfig ToConfig() const;  // throws DataError

    std::string sale_id;
    int duration = 0;  // minutes
    bool disposable = false;
    int days_interval = 0, version = 1;
    std::string days_initial_sequence;

    FIELDS(SaleConfigCsvParser, sale_id, duration, disposable, days_interval, version, days_initial_sequence)
};

// The price of a bundle, by what the player usually pays and by how often the bundle was shown.
struct BundleSalePriceConfig {
    static constexpr int ShowNumberStartCount = 6;  // the show number that follows the last

    struct Value {
        int actualPrice = 0, originalPrice = 0, discount = 0;
    };
    using Row = std::vector<Value>;  // by show number

    static BundleSalePriceConfig Parse(const Orvalib::CsvModel& table);  // throws DataError

    int MaxShowNumber() const { return static_cast<int>(lastRow.size()); }
    // Show numbers count from 1. Throws for one that the row lacks.
    Value GetData(Decimal avgCheck, int showNumber) const;
    std::vector<Value> AllValues() const;

    std::map<Decimal, Row> rows;  // by the highest average check that each serves
    Row lastRow;                  // for all above
};

// What a bundle holds, by its full price.
struct BundleSaleContentConfig {
    static BundleSaleContentConfig Parse(const Orvalib::CsvModel& table);  // throws DataError

    // Throws for a sale without a column. A price without a line gives nothing.
    Game::EntitiesListDescription GetEntities(std::string_view saleId, int price) const;
    void Validate() const;

    OrderedMap<std::string, OrderedMap<int, Game::EntitiesListDescription>> configMap;
};

struct BundleHealorbContentConfig {
    Game::SimpleRewardGenerator rewardGenerator;
    Game::EntityType rootEntityType;  // the bundle is offered when this comes nearest to the heal that is needed
    std::vector<int> costs;           // the full price, then the cheaper steps
};

struct CsvBundleHealOrbContentParser {
    std::string id, content, root, costs;

    FIELDS(CsvBundleHealOrbContentParser, id, content, root, costs)
};

struct BundleHealOrbSettingsConfig {
    std::string mistsBeforeIgnore;                  // weaker mists than this one bring no offer
    int startingDiscount = 2;                       // the price step of the first offer
    std::vector<int> skippingSequence{1, 2, 3, 4};  // chances that pass after each offer that ran out

    FIELDS(BundleHealOrbSettingsConfig, mistsBeforeIgnore, startingDiscount, skippingSequence)
};

struct CreatureUpgradeSaleConfig {
    int numTriggersPerEntity = 0;  // no rule reads it

    FIELDS(CreatureUpgradeSaleConfig, numTriggersPerEntity)
};

// A record of content/tables/settings.yaml.
struct EventChestsSaleConfig {
    std::string fakeProductId;  // stands for the sale itself, and is never bought
    std::string productPrefix;
    int numProducts = 0;
    std::int64_t freeProductTimeout = 0;  // milliseconds

    FIELDS(EventChestsSaleConfig, fakeProductId, productPrefix, numProducts, freeProductTimeout)
};

// The weight of each sale, by the id of the sale that was bought last.
using SaleWeightsDictionary = OrderedMap<std::string, OrderedMap<std::string, float>>;
inline constexpr std::string_view noLastBoughtSaleId = "None";

struct SaleTables {
    static std::vector<std::string_view> AssetTypes();
    // A later row or table replaces the earlier one. What cannot be read is logged and changes nothing.
    void AddTable(std::string_view assetType, std::string_view csv, std::string_view asset);

    OrderedMap<std::string, SaleConfig> configMap;
    BundleSalePriceConfig bundlePrices;
    BundleSaleContentConfig bundleContents;
    OrderedMap<std::string, BundleHealorbContentConfig> healOrbBundlesMap;
    BundleHealOrbSettingsConfig healOrbSettings;
    CreatureUpgradeSaleConfig creatureUpgrade;
    SaleWeightsDictionary lastBoughtWeightMap;
};

}  // namespace App
