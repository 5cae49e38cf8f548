#include "engine/data/Text.h"
#include "tests/support/ContentTest.h"

using testing::AllOf;
using testing::HasSubstr;

using PackedMarketTest = ContentTest;

// All slips go into the shipped table at once, since packing takes a while.
TEST_F(PackedMarketTest, WhatAProductNamesMustExist) {
    Files files = ShippedTables();
    std::string& table = files["tables/market.yaml"];

    const std::array<std::string, 3> slips[] = {
        {"entities: Cloud_0}", "entities: Ghost}", "there is no entity type 'Ghost'"},
        {"entities: Cloud_2}", "entities: Cloud_2*two, loc: price_free}", "'two' is no count"},
        {"entities: Pine_3}", "entities: Pine_3, loc: nowhere}", "there is no text 'nowhere'"},
        {"entities: Grass_4}", "entities: Grass_4, currency: Pearl}", "there is no currency 'Pearl'"},
        {"price: 200, entities: Gem_0}", "price: 200, entities: Gem_0, territories: Fog}", "there is no mist 'Fog'"},
        {"price: 15, entities: HealItem_2", "price: 0, entities: HealItem_2", "needs a price, or the word free"},
        {"gems_6:  ", "gems_7:  ", "there is no text 'product_gems_7'"},
        {"gem_calendar_first:     {price: free", "gem_calendar_first:     {price: 7", "no tab sells instalments"},
        {"festival_ticket:  ", "fair_ticket:  ", "there is no text 'product_fair_ticket'"},
        {"  time_levels: []", "  toys: []\n  time_levels: []", "there is no tab 'toys'"},
        {"[for_coins, for_bricks,", "[for_coins, for_love,", "there is no group of products 'for_love'"},
        {"creaturehome_0_stone:", "creaturehome_0_stone:", "no tab sells for_bricks"},
        {"everyDayReward: gem_calendar_day", "everyDayReward: air", "there is no product 'air'"},
    };
    for (const auto& [from, to, refusal] : slips) table = ReplaceAll(table, from, to);
    std::vector<testing::Matcher<std::string>> refusals;
    for (const auto& [from, to, refusal] : slips) {
        const auto line = 1 + std::ranges::count(table.substr(0, table.find(to)), '\n');
        refusals.push_back(AllOf(HasSubstr(fmt::format("tables/market.yaml:{}:", line)), HasSubstr(refusal)));
    }
    EXPECT_THAT(Pack(files, {"texts", "settings", "catalogue", "market"}),
                testing::UnorderedElementsAreArray(refusals));
}
