/*
 * Checks the stock of a product that fills up again with time, and how rows of a table become
 * products. The stock tests take units while a fake clock moves and read what is left, and the
 * table tests compare parsed fields with the text they came from.
 */
#include "economy/purchases/ProductCsvParser.h"
#include "framework/utils/TimeTools.h"
#include "tests/support/FrameTest.h"

using namespace App;
using Orvalib::TimeTools::DAY, Orvalib::TimeTools::HOUR;

namespace {

// Three a day. The test begins at noon.
struct StockTest : FrameTest {
    // The clock counts in milliseconds, whereas the period in the table and the remaining time are
    // in seconds.
    void Pass(std::int64_t milliseconds) { clocks.unixTime = clocks.unixTime + milliseconds; }
    // Takes one unit if there is one and returns what is left; an empty stock stays at 0.
    int BuyAndCount() {
        product->TakeOneFromStock();
        return product->GetQuantity();
    }

    const std::shared_ptr<MarketProduct> product =
        ProductCsvParser::ReadTable("id,refillable_period,refillable_max_quantity\neggs,86400,3", "test").at(0);
};

TEST_F(StockTest, IsFilledUpAtMidnightAndNotAgainInItsFirstSeconds) {
    BuyAndCount();
    EXPECT_EQ(BuyAndCount(), 1);
    // It is noon, so midnight is twelve hours away, although the period is a whole day.
    EXPECT_EQ(product->refillable.NextRefillTimeRemaining(), 12 * 3600);
    Pass(12 * HOUR - 1);
    EXPECT_EQ(product->GetQuantity(), 1);
    Pass(1);
    // Midnight has filled the stock up to three, and one is taken at once.
    EXPECT_EQ(BuyAndCount(), 2);
    Pass(30'000);
    // Half a minute after midnight the stock must not be filled again, so the count goes on from 2
    // to 1.
    EXPECT_EQ(BuyAndCount(), 1);
    EXPECT_EQ(BuyAndCount(), 0);
    EXPECT_EQ(BuyAndCount(), 0);
}

TEST_F(StockTest, SoldOutWhileTheClockWasAheadItIsFilledUpAtTheNextMidnight) {
    Pass(100 * DAY);
    for (const int left : {2, 1, 0}) EXPECT_EQ(BuyAndCount(), left);
    // The purchases were made 100 days ahead. The refill must not wait for that day, but comes at
    // the first midnight of the corrected clock.
    Pass(-100 * DAY);
    EXPECT_EQ(product->GetQuantity(), 0);
    Pass(12 * HOUR - 1);
    EXPECT_EQ(product->GetQuantity(), 0);
    Pass(1);
    EXPECT_EQ(product->GetQuantity(), 3);
}

using ProductTableTest = FrameTest;

TEST_F(ProductTableTest, ARowBecomesAProduct) {
    const auto products = ProductCsvParser::ReadTable(
        "id,price,currency,gems,coins,entities,territories,refillable_start_time\n"
        "pack,500,Gem,0,100,\"Egg*2, Basket, Egg\",\"T1 , T2\",2021-06-01 10:00:00\n"
        "gems,1,RealMoney,50,,,,soon",
        "test");
    const MarketProduct &pack = *products.at(0), &gems = *products.at(1);
    EXPECT_EQ(pack.configPrice, Price("Gem", 500));
    // Equal entities are gathered: "Egg*2" and the later "Egg" make three eggs before the basket.
    EXPECT_EQ(pack.entities.ToPlainList(), (Game::EntityTypeList{"Egg", "Egg", "Egg", "Basket"}));
    EXPECT_EQ(pack.territories, (Lines{"T1", "T2"}));
    // The time in the table is read as UTC. A text that is no time, like "soon", gives a fixed
    // start instead of an error.
    EXPECT_EQ(pack.refillable.startTime, 1622541600);
    EXPECT_EQ(gems.refillable.startTime, 1767225600);  // New Year of 2026
    EXPECT_EQ(pack.GetContentType() + gems.GetContentType(), "PackGem");
    // An amount that is no number rejects the whole table, including the good row before it.
    EXPECT_THROW(ProductCsvParser::ReadTable("id,entities\ngood,Egg\nbad,Egg*two", "test"), DataError);
}

}  // namespace
