/*
 * Adds packages of CSV tables to a running game and checks which settings and features change.
 * Tables plays the package: it lists its table names by type and hands out their text. Rows
 * override what was shipped, and trouble with a table goes to the log instead of stopping the
 * rest, so the tests compare both the resulting values and the logged lines.
 */
#include "app/config/AppConfigManager.h"

#include "app/AppManager.h"
#include "app/config/FeaturesManager.h"
#include "economy/chests/TimeChestManager.h"
#include "tests/support/GameTest.h"

using namespace App;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Tables by their type and name.
struct Tables : Orvalib::IAssetSource {
    using All = std::map<std::string, std::map<std::string, std::string>, std::less<>>;
    explicit Tables(All all) : all(std::move(all)) {}

    std::vector<std::string> Names(std::string_view type) const override {
        std::vector<std::string> names;
        // A type without tables gives an empty list. The transparent less<> in All lets find take
        // the string_view as it is.
        if (const auto ofType = all.find(type); ofType != all.end())
            for (const auto& [name, text] : ofType->second) names.push_back(name);
        return names;
    }
    // Meant for a type and name that Names has listed; a listed type with an unknown name throws.
    // The result is a view into all, so the tables must outlive its use.
    std::optional<std::string_view> UseAsset(std::string_view type, std::string_view name) override {
        return all.find(type)->second.at(std::string(name));
    }

    All all;
};

using Tuning = GameTest;

TEST_F(Tuning, LaterTablesWinAndABadRowCostsOnlyItself) {
    Play("start");
    AppConfigManager& config = *AppManager::configManager;
    const std::string shipped = config.Get<TimeChestsConfig>().tierProgression;
    EXPECT_NE(shipped, "");

    // "many" is no number, so energyInGems keeps its 1 while the row after it still sets 900. The
    // field nobody is passed over without an error, and the open quote in b is reported with its
    // row. A Variables table names its config before the space.
    Tables update({{"Configs", {{"a", "n,v\nenergyInGems,many\nnobody,1\nenergyReplenishSS,900\n"}, {"b", "n,\"v"}}},
                   {"Variables", {{"TimeChestsConfig spring", "n,v\nmaxChests,4"}, {"Stranger x", "n,v"}}}});
    log.TakeWarnings();
    config.AddPackage(update);
    EXPECT_EQ(config.appConfig.energyReplenishSS, 900);
    EXPECT_EQ(config.appConfig.energyInGems, 1);
    EXPECT_EQ(config.Get<TimeChestsConfig>().maxChests, 4);
    // The spring table sets only maxChests, and fields it does not mention keep their shipped
    // values.
    EXPECT_EQ(config.Get<TimeChestsConfig>().tierProgression, shipped);
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("Convert Error: many"), HasSubstr("b: row 1")));
    EXPECT_THAT(log.TakeWarnings(), ElementsAre("Try to load unknown config: Stranger"));

    // AppConfig is reached through the appConfig member and is not among the configs that Get
    // looks up.
    EXPECT_FALSE(config.TryGet<AppConfig>());
    EXPECT_THROW(config.Get<AppConfig>(), std::out_of_range);
}

TEST_F(Tuning, FeaturesAreSwitchedByTheirTables) {
    Play("start");
    FeaturesManager& features = *AppManager::features;
    EXPECT_TRUE(features.IsFeatureEnabled(Features::Events));
    EXPECT_EQ(features.TryGetFeatureParam<double>(Features::GemsX5), std::nullopt);

    // The table "a twice" is refused as a whole: its row would switch Events off, yet Events stays
    // enabled below.
    Tables update(
        {{"Features",
          {{"a twice", "name,enabled\nEvents,false\n\n"}, {"b", "name,enabled,param\nGemsX5,false,5\nNew,TRUE,"}}}});
    features.AddPackage(update);
    EXPECT_TRUE(features.IsFeatureEnabled(Features::Events));
    EXPECT_FALSE(features.IsFeatureEnabled(Features::GemsX5));
    // A parameter can be read even while its feature is disabled.
    EXPECT_EQ(features.TryGetFeatureParam<int>(Features::GemsX5), 5);
    EXPECT_EQ(features.TryGetFeatureParam<int>("Unknown"), std::nullopt);

    features.SetFromCsv("name,enabled\nGemsX5,true", "c");
    // A later row replaces the whole entry, so without a param column the earlier 5 is gone.
    EXPECT_EQ(features.TryGetFeatureParam<int>(Features::GemsX5), std::nullopt);

    // Names unknown to the Features class are accepted when a table is added and reported only
    // here.
    features.Validate();
    EXPECT_THAT(log.TakeErrors(),
                ElementsAre(HasSubstr("a twice"), "Some feature names are missing in Features class: New"));
}

}  // namespace
