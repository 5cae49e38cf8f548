#include "game/data/EntityLists.h"

#include "engine/data/Json.h"
#include "game/data/FieldArea.h"
#include "game/data/Price.h"
#include "game/data/TextHash.h"

using namespace Game;

namespace {

TEST(EntityLists, ABagKeepsItsOrderAndNeverOwes) {
    EntitiesListDescription bag;
    bag.AddRange({"b", "a", "b", "c"});
    bag.Remove("a", 7);
    bag.Remove("absent", 1);
    bag.Add("c", -3);
    bag.Remove("c", 1);
    EXPECT_EQ(bag.ToPlainList(), (EntityTypeList{"b", "b"}));
    EXPECT_EQ(bag.FullCount(), 0);
    EXPECT_EQ(WriteJson(bag), R"({"keys":[{"typeId":"b"},{"typeId":"a"},{"typeId":"c"}],"values":[2,0,-2]})");
}

TEST(EntityLists, ATypeIsReadFromItsObjectOrAPlainText) {
    EntityTypeList types;
    ReadJson(types, R"([{"typeId":"a"},"b",{"typeId":null},""])", "test");
    EXPECT_EQ(types, (EntityTypeList{"a", "b", EntityType::Null, ""}));
    EXPECT_NE(types[2], types[3]);
    EXPECT_FALSE(types[2] || types[3]);
}

TEST(EntityLists, AnAreaGrowsFromItsRootColumnByColumn) {
    EXPECT_EQ((FieldArea{{4, 4, 1}, 2, 2}.GetCells()),
              (std::vector<Vector3Int>{{4, 4, 1}, {4, 3, 1}, {3, 4, 1}, {3, 3, 1}}));
    EXPECT_TRUE((FieldArea{{}, -1, -2}.GetCells().empty()));
}

// Saved worlds hold these numbers.
TEST(TextHash, NeverChangesForSavesHoldIt) {
    EXPECT_EQ(TextHash(""), 371857150);
    EXPECT_EQ(TextHash("inside"), 923759262);
    EXPECT_EQ(TextHash("роса🌱"), -748790598);
}

TEST(Price, IsShownAndPaidByItsValue) {
    using namespace App;
    Price price(CurrencyType::RealMoney, Decimal::Parse("4.99"));
    EXPECT_EQ(price.GetLocalizedString(), "$4.99");
    price.currencyString = "EUR";
    EXPECT_EQ(price.GetLocalizedString(), "4.99 EUR");
    EXPECT_EQ(Price("Gem", 10), Price("Gem", Decimal::Parse("10.0")));
    EXPECT_NE(Price("Gem", 10), Price("Coin", 10));

    const ResourcesPack sum =
        Price("Coin", Decimal::Parse("12.9")).ToResourcePack() + Price("Coin", 2).ToResourcePack();
    EXPECT_EQ(WriteJson(sum), R"({"Coin":14})");
}

}  // namespace
