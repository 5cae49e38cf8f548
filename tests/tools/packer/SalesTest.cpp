#include "engine/data/Text.h"
#include "tests/support/ContentTest.h"

using testing::AllOf;
using testing::HasSubstr;

using PackedSalesTest = ContentTest;

// All slips go into the shipped table at once. The templates lack every dialog.
TEST_F(PackedSalesTest, ASaleNeedsItsRowItsFormItsProductsAndItsDialog) {
    Files files = ShippedTables();
    files["templates/Other.yaml"] = "size: 1";
    std::string& table = files["tables/sales.yaml"];

    struct Slip {
        std::string from, to, at, refusal;
    };
    const Slip slips[] = {
        {"  starter_pack_4: ", "  starter_pack_9: ", "  StarterPack:", "Can't find the product starter_pack_4"},
        {"{price: 6, discount: 40}", "{price: 7, discount: 40}", "  PremiumTerritory_1:", "does not cost 40% less"},
        {"discount: 72}", "discount: 71}", "  PremiumTerritory_2:", "with discount 72% not found"},
        {"    BundleStone: Stone_4*16\n", "", "  BundleStone:", "has no contents for the price 8"},
        {"Keeper_7_0*2", "Ghost*2", "Ghost*2", "there is no entity type 'Ghost'"},
        {"bundle_coins_3:   {", "bundle_coins_3: {entities: Coin_1, ", "  BundleCoins:", "may hold no entities"},
        {"  CreatureUpgrade:     {", "  CreatureUpgrade: {version: 2, ", "  CreatureUpgrade:", "has no version 2"},
        {"  UniqueKeeper:", "  RareKeeper:", "  RareKeeper:", "there is no sale 'RareKeeper'"},
        {"event_chest_0: {price: free", "event_chest_0: {loc: nowhere, price: free", "nowhere",
         "there is no text 'nowhere'"},
        {"", "", "  PremiumTerritory_1:", "there is no mist 'PremiumA_01'"},
    };
    std::string& mists = files["tables/mists.yaml"];
    mists = ReplaceAll(mists, "PremiumA_01", "PremiumA_02");
    for (const Slip& slip : slips) table = ReplaceAll(table, slip.from, slip.to);
    table = ReplaceAll(table, "upgrade_common, currency: RealMoney", "upgrade_common, currency: Gem");  // no slip
    const Lines refusals = Pack(files, {"texts", "settings", "catalogue", "market", "sales", "templates"});
    for (const Slip& slip : slips) {
        const auto line = 1 + std::ranges::count(table.substr(0, table.find(slip.at)), '\n');
        EXPECT_THAT(refusals, testing::Contains(AllOf(HasSubstr(fmt::format("tables/sales.yaml:{}:", line)),
                                                      HasSubstr(slip.refusal))));
    }
    for (const char* refusal : {"the sale UniqueKeeper needs a row", "no product with the territories 'PremiumA_02'"})
        EXPECT_THAT(refusals, testing::Contains(HasSubstr(refusal)));
    EXPECT_THAT(refusals,
                testing::Contains(AllOf(HasSubstr("sales.yaml:"), HasSubstr("template 'BundleOrbSaleDialog'"))));
    EXPECT_THAT(refusals, testing::Not(testing::Contains(HasSubstr("no tab sells")))) << "an offer may cost gems";
}
