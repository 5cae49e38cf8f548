#include "sales/SaleTables.h"

#include "app/assets/AssetType.h"
#include "tests/support/FrameTest.h"

using namespace App;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct SaleTablesTest : FrameTest {
    void Add(std::string_view type, std::string_view csv) { tables.AddTable(type, csv, "test"); }
    SaleTables tables;
};

TEST_F(SaleTablesTest, ASaleComesOnItsListedDaysAndThenAtItsInterval) {
    const std::pair<SaleConfig, std::vector<int>> cases[] = {
        {{.daysInterval = 3}, {1, 4, 7}},
        {{.daysInterval = 2, .daysInitialSequence = {2, 3}}, {2, 3, 5, 7}},
        {{.daysInterval = 0, .daysInitialSequence = {5}}, {5}},
    };
    for (const auto& [config, expected] : cases) {
        std::vector<int> days;
        for (int day = -3; day <= 8; ++day)
            if (config.IncludesDay(day)) days.push_back(day);
        EXPECT_EQ(days, expected);
    }
}

TEST_F(SaleTablesTest, ABadRowCostsOnlyItselfAndALaterRowWins) {
    Add(AssetType::SalesConfigCSV,
        "sale_id,duration,version,days_initial_sequence\nA,90,0,\"2, 3\"\nB,1,1,soon\nC,1,4,");
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("The days of the sale B")));
    EXPECT_EQ(tables.configMap.Count(), 2);
    EXPECT_EQ(tables.configMap["A"].duration, 5'400'000);
    EXPECT_EQ(tables.configMap["A"].version, 1);
    EXPECT_THAT(tables.configMap["A"].daysInitialSequence, ElementsAre(2, 3));

    Add(AssetType::BundleHealOrbContentConfig, "id,content,root,costs\na,X,X,3\nb,X,X,\na,X,X,2\\441");
    EXPECT_EQ(log.TakeErrors().size(), 1u);
    EXPECT_EQ(tables.healOrbBundlesMap.Count(), 1);
    EXPECT_THAT(tables.healOrbBundlesMap["a"].costs, ElementsAre(2, 1));

    Add(AssetType::SaleSelectorCSV, "Id,None,BundleCoins\nBundleStone,0.5,much");
    EXPECT_EQ(tables.lastBoughtWeightMap["None"]["BundleStone"], 0.5f);
    EXPECT_EQ(tables.lastBoughtWeightMap["BundleCoins"]["BundleStone"], 0);
}

TEST_F(SaleTablesTest, ABundlesPriceRowIsTheFirstThatReachesTheAverageCheck) {
    Add(AssetType::BundleSalePriceConfigCSV, "check,1\n20,2\\449\\440\n5,1\\449\\440\nmore,3\\449\\440\nignored");
    for (const auto [check, price] : {std::pair{"3", 1}, {"5", 1}, {"5.01", 2}, {"20", 2}, {"21", 3}})
        EXPECT_EQ(tables.bundlePrices.GetData(Decimal::Parse(check), 1).actualPrice, price) << check;
    EXPECT_THROW(tables.bundlePrices.GetData(5, 2), std::invalid_argument);

    for (const auto [row, error] : {std::pair{"5,1\\442\\443", "Invalid table format"},
                                    {"all,1\\442", "Invalid cell format"},
                                    {"all,1\\442\\44x", "Invalid cell values format"}}) {
        Add(AssetType::BundleSalePriceConfigCSV, fmt::format("check,1\n{}", row));
        EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr(error)));
    }
    EXPECT_EQ(tables.bundlePrices.rows.size(), 2u);
}

}  // namespace
