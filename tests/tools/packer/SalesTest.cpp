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
        {"Keeper_7_0*2", "Ghost*2", "Ghost*2", "there is no entity type 'Ghost'"},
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
