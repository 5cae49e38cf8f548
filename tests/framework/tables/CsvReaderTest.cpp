#include "framework/tables/CsvReader.h"

#include "engine/data/Decimal.h"
#include "engine/data/Json.h"
#include "tests/fixtures/SampleWorld.h"
#include "tests/support/FrameTest.h"

using namespace Orvalib;
using testing::ElementsAre;
using testing::StartsWith;

namespace {

using CsvReaderTest = FrameTest;

ENUM(Rarity, Common, Rare = 20)

struct Plant {
    std::string id;
    int level = 9;
    bool flies = true;
    float height = 1;
    Rarity rarity = Rarity::Rare;
    std::vector<int> steps{7};
    Decimal price = 5;

    FIELDS(Plant, id, UnlessDefault(level), UnlessDefault(flies), UnlessDefault(height), UnlessDefault(rarity),
           UnlessDefault(steps), UnlessDefault(price))
};

TEST_F(CsvReaderTest, FindsATableOfTheContentByItsPath) {
    EXPECT_FALSE(CsvReader::ReadFromFile("Configs/AppConfig").empty());
    EXPECT_TRUE(CsvReader::ReadFromFile("Configs/nothing").empty());
    EXPECT_EQ(CsvReader::ReadFromFile<Plant>("Configs/AppConfig").size(),
              CsvReader::ReadFromFile("Configs/AppConfig").size());
}

TEST_F(CsvReaderTest, FillsTheFieldsThatTheColumnsName) {
    const auto plants = CsvReader::Read<Plant>(R"(id,level,nobody,flies,height,rarity,steps,price
"""Rose""", +3 ,x,FALSE,"1,200.5",Common,"1, 2",1.50,surplus
,,
Empty,,,,,,,
Short
)",
                                               "Plants");
    EXPECT_EQ(WriteJson(plants),
              R"([{"id":"Rose","level":3,"flies":false,"height":1200.5,"rarity":0,"steps":[1,2],"price":1.50},)"
              R"({"id":"Empty","level":0,"flies":false,"height":0,"rarity":0,"steps":[],"price":0},{"id":"Short"}])");
}

TEST_F(CsvReaderTest, ABadCellIsLoggedWithItsPlaceAndCostsOnlyItself) {
    const auto plants = CsvReader::Read<Plant>("level,flies,rarity,steps,id\n\nmany,1,rare,\"1,x,,4\",Lily", "Plants");
    EXPECT_EQ(WriteJson(plants), R"([{"id":"Lily","steps":[1,0,0,4]}])");
    EXPECT_THAT(log.TakeErrors(),
                ElementsAre("Convert Error: many => type int (Plants: row 3, level: 'many' is not a whole number)",
                            StartsWith("Convert Error: 1 => type bool"), StartsWith("Convert Error: rare => type enum"),
                            StartsWith("Convert Error: x => type int")));
}

TEST_F(CsvReaderTest, TextThatIsNoTableReadsAsAnEmptyOne) {
    const std::pair<const char*, const char*> cases[] = {
        {"id\na\n\"b", "Plants: row 3: a quote is not closed"},
        {"id\na\rb", "Plants: row 2: a line ends without a line feed"},
    };
    for (const auto& [text, error] : cases) {
        EXPECT_TRUE(CsvReader::Read<Plant>(text, "Plants").empty());
        EXPECT_EQ(log.TakeErrors(), Lines{error});
    }
}

TEST_F(CsvReaderTest, ReadsCellsAsWhatTheyLookLike) {
    const auto rows = CsvReader::Read("a,b,c,d\n1,\"1,000.5\",1x\n", "test");
    ASSERT_EQ(rows.size(), 2u);
    std::vector<CsvReader::Cell> cells;
    for (const auto [name, cell] : rows[0]) cells.push_back(cell);
    EXPECT_EQ(cells, (std::vector<CsvReader::Cell>{1, 1000.5f, "1x", ""}));
}

TEST_F(CsvReaderTest, ReadsByKeyAndAsPlainRows) {
    EXPECT_EQ(WriteJson(CsvReader::ReadAsMap<Plant>("level,id\n1,a\n2, \n3\n", "test", "id")),
              R"({"a":{"id":"a","level":1}})");
    EXPECT_TRUE(CsvReader::ReadAsMap<Plant>("id\na", "test", "name").IsEmpty());
    EXPECT_THROW(CsvReader::ReadAsMap<Plant>("id\na\na", "test", "id"), DataError);

    EXPECT_EQ(WriteJson(CsvReader::ReadAsTable<int>("a,b\nx,2,3\n", "test")), "[[2],[0]]");
    EXPECT_EQ(log.TakeErrors().size(), 1u);
    EXPECT_EQ(WriteJson(CsvReader::ReadAsTable<int>("a,b\nx,2\n", "test", {.excludeFirstColumn = true})), "[[2],[]]");
}

TEST_F(CsvReaderTest, TheKindOfARecordGoesOnUntilAnotherIsNamed) {
    const auto read = [](const char* text) {
        return WriteJson(CsvReader::Read<Sample::Reward>(CsvModel(text, "test"), "kind"));
    };
    EXPECT_EQ(read("kind,amount\ncoins,5\n,6"), R"([{"type":"coins","amount":5},{"type":"coins","amount":6}])");
    EXPECT_EQ(read("kind,amount\ncoins,5\ngold,6"), "null");
    EXPECT_EQ(log.TakeErrors(), Lines{"test: row 3: there is no type 'gold'"});
}

TEST_F(CsvReaderTest, ATableOfNamesAndValuesFillsOneRecord) {
    EXPECT_EQ(WriteJson(ParseUtils::ToObject<Plant>(CsvModel("any,names\nlevel,4\nheight\nnobody,1\n", "test"))),
              R"({"id":"","level":4})");
    EXPECT_EQ(ParseUtils::ToValueArray<int>("1, 2,,x"), (std::vector{1, 2, 0, 0}));
    EXPECT_EQ(log.TakeErrors().size(), 1u);
    EXPECT_THROW(ParseUtils::ToIntList("1,,2"), DataError);
}

TEST_F(CsvReaderTest, ALineServesAsThePatternOfOthers) {
    const CsvModel model("level,id,height\n1\n2,Rose", "test");
    auto pattern = CsvTemplateModel::TryCreateByField(model, "id", [](const std::string&) { return true; });
    OrderedMap<std::string, std::string> overrides;
    overrides["id"] = overrides["height"] = overrides["nobody"] = "Lily";
    pattern->AddVariant(overrides);
    EXPECT_THAT(pattern->lines, ElementsAre(Lines{"2", "Lily"}));
}

}  // namespace
