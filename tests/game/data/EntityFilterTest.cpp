#include "game/data/EntityFilter.h"

#include <fmt/format.h>

#include "engine/data/Json.h"
#include "tests/fixtures/Allocations.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/support/FrameTest.h"

using namespace Game;

namespace {

struct EntityFilterTest : FrameTest {
    EntityFilterTest() {
        GameEntityChain& grass = catalogue.AddChain("Grass", {"g0", "g1", "g2"}, "Plants");
        grass.titleEntityIndex = 1;
        grass.Sort();
        catalogue.AddChain("Moss", {"egg", "keeper"}, "Keepers");
        catalogue.Add("loose");
    }

    std::string Selected(const EntityFilter& filter) const {
        EntityTypeList types{"g0", "g1", "g2", "egg", "keeper", "loose", "unknown"};
        std::erase_if(types, [&](EntityType type) { return !filter.CheckEntityType(type); });
        return fmt::format("{}", fmt::join(types, " "));
    }

    MadeUpCatalogue catalogue;
};

TEST_F(EntityFilterTest, SelectsTypesChainsAndGroups) {
    const std::pair<const char*, const char*> cases[] = {
        {" ", "g0 g1 g2 egg keeper loose"},
        {"loose, g1,unknown", "g1 loose"},
        {"$Grass", "g0 g1 g2"},
        {"$Grass:1:9", "g1"},
        {"$Grass:1+,egg", "g1 g2 egg"},
        {"$Grass:-1", "g0 g1 g2"},
        {"#Keepers,$Nothing,#Nobody", "egg keeper"},
        {"#:1", "g1 keeper"},
        {"#", "g0 g1 g2 egg keeper"},
    };
    for (const auto& [text, selected] : cases) EXPECT_EQ(Selected(EntityFilter::Create(text)), selected) << text;
    EXPECT_EQ(Selected(EntityFilter::Create("egg,$Grass", true)), "keeper loose");
    EXPECT_EQ(Selected(EntityFilter::Create("", true)), Selected(EntityFilter::Any()));
    EXPECT_EQ(Selected(EntityFilter::Keepers()), "keeper");
    EXPECT_EQ(Selected(EntityFilter::Eggs()), "egg");
}

TEST_F(EntityFilterTest, RefusesMalformedTexts) {
    for (const char* text : {"a,,b", ",a", "a,", "$Grass:", "$Grass:x", "#Plants:+"})
        EXPECT_THROW(EntityFilter::Create(text), DataError) << text;
    EXPECT_FALSE(EntityFilter::TryCreate(""));
}

TEST_F(EntityFilterTest, FindsATypeThatStandsForIt) {
    const std::pair<const char*, EntityType> cases[] = {
        {"$Grass,loose", "loose"}, {"$Grass", "g1"}, {"$Grass:2+", "g2"}, {"$Grass:7", "g0"},
        {"#Keepers:1", "keeper"},  {"#", "g1"},      {"#Nobody", {}},     {"", {}},
    };
    for (const auto& [text, preview] : cases) EXPECT_EQ(EntityFilter::Create(text).GetPreview(), preview) << text;
    EXPECT_EQ(EntityFilter::GetPreview("$Grass,loose"), "g1");
    EXPECT_FALSE(EntityFilter::GetPreview("$Nothing"));
    EXPECT_EQ(log.TakeErrors(), Lines{"Chain doesn't exist: Nothing"});

    EXPECT_EQ(EntityFilter::Create("$,$Grass,#Keepers").TryGetRuleId(), "Grass");
    EXPECT_EQ(EntityFilter::Create("#Keepers,$Grass").TryGetRuleId(), "");
}

TEST_F(EntityFilterTest, IsSavedWithItsTypesAndRules) {
    const std::string saved = WriteJson(EntityFilter::Create("loose,$Grass:1+,$Grass:1+", true));
    EXPECT_EQ(saved, R"({"types":[{"typeId":"loose"}],"rules":[{"groupId":null,"chainId":{"value":"Grass"},)"
                     R"("includeHigher":true,"level":1}],"negative":true})");
    EntityFilter read;
    ReadJson(read, saved, "test");
    EXPECT_EQ(Selected(read), "g0 egg keeper");
}

TEST_F(EntityFilterTest, LooksUpAndMatchesWithoutAllocating) {
    const EntityFilter filter = EntityFilter::Create("loose,$Grass:2,#Keepers:1+");
    const EntityType keeper = "keeper";
    EXPECT_EQ(Allocations::During([&] { EXPECT_TRUE(filter.CheckEntityType(keeper)); }).count, 0u);
}

}  // namespace
