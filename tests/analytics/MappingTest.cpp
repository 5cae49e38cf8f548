/*
 * Follows analytics data from objects of the game to the columns of a record. Game types convert
 * to AnalyticsValue, expressions pick values out of an event's map, and a configuration, read from
 * a CSV table or from its stored binary form, says which expression fills which field. An
 * evaluated expression may give null or an undefined value, and the tests keep the two apart. Many
 * tests are lists of inputs with the JSON or error text they must give; ErrorOf turns a thrown
 * error into its message, or into "no error".
 */
#include "analytics/game/PVAnalyticsEvent.h"
#include "engine/data/Json.h"
#include "game/core/components/EntitySource.h"
#include "game/designs/GameLevelConfig.h"
#include "game/designs/GameWorldConfig.h"
#include "game/player/Reward.h"
#include "services/analytics/PVAnalytics.h"
#include "tests/support/ErrorOf.h"
#include "tests/support/FrameTest.h"

using namespace Orvalib;
using namespace std::string_literals;
using testing::HasSubstr;
using List = AnalyticsValue::List;
using Map = AnalyticsValue::Map;

namespace {

using MappingTest = FrameTest;

TEST_F(MappingTest, ThingsOfTheGameBecomePlainValues) {
    OrderedMap<int, bool> byNumber;
    byNumber[3] = true;
    Game::ResourcesPack price;
    price["Coin"] = 5;
    Game::GardenConfig garden;
    garden.id = "garden";
    Game::GameLevelConfig level;
    level.index = 4;
    // Of these two quests the second, heal b, is the one that appears as levelGoal below.
    level.SetWorld({.mainQuest = {.quests = {{{"merge", "a"}}, {{"heal", "b"}}}}});

    // Some conversions lose or reshape data: a position drops its z, a list of entities becomes
    // counts in order of first appearance, and a map with number keys becomes a list of Key and
    // Value pairs, since JSON keys must be strings. A Decimal keeps its trailing zero.
    const std::pair<AnalyticsValue, std::string> cases[] = {
        {App::RewardLevel::temp, R"("temp")"},
        {std::optional<int>(), "null"},
        {Decimal::Parse("1.50"), "1.50"},
        {Vector3Int(3, 4, 1), R"({"x":3,"y":4})"},
        {byNumber, R"([{"Key":3,"Value":true}])"},
        {price, R"({"Coin":5})"},
        {Game::EntityTypeList{"a", "b", "a"}, R"([{"type":"a","count":2},{"type":"b","count":1}])"},
        {Game::PackOf(Game::EntityTypeList{"a", "a"}), R"([{"type":"a","count":2}])"},
        {std::vector{App::Reward("a", "")}, R"([{"content":"a","count":1}])"},
        {&garden, R"({"id":"garden","name":"","index":0,"levelType":null,"eventId":null,"levelGoal":null})"},
        {level,
         R"({"id":"","name":"","index":4,"levelType":"original_level","eventId":null,"levelGoal":{"action":"heal","item":"b"}})"},
    };
    for (const auto& [value, json] : cases) EXPECT_EQ(value.ToJson(), json);
    // As text, a float gets two decimals and a double only those it needs: "1.50" followed by
    // "1.5".
    EXPECT_EQ(AnalyticsValue(1.5f).Stringify() + AnalyticsValue(1.5).Stringify(), "1.501.5");
}

TEST_F(MappingTest, ParametersThatAreTakenOutAreNotSent) {
    Map event{{"a", 1}, {"b", "x"}, {"c", 3}, {"d", 4}};
    // Several keys go at once, and one that is not there is passed over.
    event.Remove({"a", "c", "missing"});
    EXPECT_EQ(event.Extract<std::string>("d") + event.Extract<std::string>("b") + event.ToJson(), "x{}");
}

TEST_F(MappingTest, ExpressionsFindTheirValueOrNothing) {
    const Map event{{"level", 2},
                    {"none", nullptr},
                    {"cell", Vector2Int(7, 8)},
                    {"item", Map{{"a", 1}, {"b", nullptr}}},
                    {"rewards", List{Map{{"type", "A"}}, Map{}, Map{{"type", "C"}}}}};
    // "nothing" stands for an undefined value. item.b is present and null, but none.count looks
    // inside a null and finds nothing. For @ifNotExists a null counts as existing. Operators apply
    // from the right: "@json @keys item" first takes the keys a and b, then writes that list as
    // JSON text. @repeat gives the value once per element, so three rewards make [2,2,2], and @map
    // keeps a place for the element without a type.
    const std::pair<const char*, const char*> cases[] = {
        {"level ", "2"},
        {"cell.y", "8"},
        {"item.b", "null"},
        {"none.count", "nothing"},
        {"@map( rewards) type", R"(["A",{},"C"])"},
        {"@map(level) type", "nothing"},
        {"@repeat(rewards) level", "[2,2,2]"},
        {"@ifNotExists(count) level", "2"},
        {"@ifNotExists(none) level", "nothing"},
        {"@json count", "nothing"},
        {"@json @keys item", R"("[\"a\",\"b\"]")"},
        {"@values item", "[1,null]"},
        {"@keys cell", "nothing"},
    };
    for (const auto& [line, expected] : cases) {
        const AnalyticsValue value = OAFieldMapperParser::ParseExtractionExpression(line)->Evaluate(event);
        EXPECT_EQ(value.IsUndefined() ? "nothing" : value.ToJson(), expected) << line;
    }
}

TEST_F(MappingTest, ALineThatIsNoExpressionSaysWhy) {
    std::string endless, deep;
    // Parsing or evaluating such lines by recursion could exhaust the stack, so they must be
    // refused with an ordinary error.
    for (int i = 0; i < 100'000; ++i) endless += "@json ", deep += "a.";
    // Positions count from 1. In "@map (rewards) type" the sixth character is the parenthesis that
    // may not follow a space, and "item." has five characters, so position 6 is its end, where a
    // name was expected.
    const std::pair<std::string, const char*> cases[] = {
        {"@map (rewards) type", "(at position 6)"},
        {" item", "(at position 1)"},
        {"item-name", "(at position 5)"},
        {"item.", "(at position 6)"},
        {"@map rewards", "operator '@map' must have 1 arguments"},
        {"@json(item) x", "operator '@json' must have 0 arguments"},
        {"@sum x", "unknown operator '@sum'"},
        {endless, "fewer operators"},
        {deep + "a", "fewer names"},
    };
    for (const auto& [line, error] : cases)
        EXPECT_THAT(ErrorOf([&] { OAFieldMapperParser::ParseExtractionExpression(line); }), HasSubstr(error));
}

TEST_F(MappingTest, RowsOfATableAddFieldsToTheEventAboveThem) {
    // A row without an event name continues the event above it, and an empty eventType takes over
    // the last one. The first row has no event above it and leaves no trace in merge.
    OrvaneAnalyticsConfig config =
        OrvaneAnalyticsCsvParser::Parse(R"(eventType,eventName,a_name,a_fields,a_values,b_name,b_fields
,,,early,,,
board,merge, >,item,,joined ,count
,merge,>,x.y,@json item,,
7,,,level,,,score
,sale,>)");
    // The second merge row has a name for a, so it starts that entry afresh: item is gone, and x.y
    // and the later level remain.
    const OrvaneAnalyticsEventConfig& replaced = config.map["a"].eventConfigs["merge"];
    ASSERT_EQ(replaced.fields.size(), 2u);
    EXPECT_EQ(replaced.fields[0].fieldPath, (Lines{"x", "y"}));
    EXPECT_EQ(replaced.fields[0].valueExtractor->kind, ASTExpression::Kind::JSON);
    // Taken over from the first merge row; the 7 on the continuing row between them is not used as
    // a category.
    EXPECT_EQ(config.map["a"].eventConfigs["sale"].category, "board");
    EXPECT_EQ(config.map["b"].eventConfigs["merge"].name, "joined ");
    // The second merge row has no name for b, so b keeps its entry with count, and the continuing
    // row adds score to it.
    EXPECT_EQ(config.map["b"].eventConfigs["merge"].fields.size(), 2u);
    EXPECT_EQ(config.map["b"].eventConfigs.Count(), 1);
}

TEST_F(MappingTest, TheStoredFormIsReadAsOtherWritersMayHaveLeftIt) {
    // Wraps an entry into a whole stored configuration, as event z of listener q. The result is a
    // copy, because the configuration read here is gone when the lambda returns.
    const auto read = [](const std::string& entry) {
        return OrvaneAnalyticsConfig::Read("\x92\x81\xa1q\x91\x81\xa1z\x94\xc3\xc0\xc0\x91" + entry + "\x07", "test")
            ->map["q"]
            .eventConfigs["z"];
    };
    const std::string path = "\x91\x91\xa1x";
    // The s suffix is needed because the literal contains a zero byte, at which a plain C string
    // would end.
    const OrvaneAnalyticsEventConfig event = read("\x92" + path + "\x92\x04\x91\x92\x00"s + path);
    EXPECT_TRUE(event.skip);
    EXPECT_EQ(event.fields[0].valueExtractor->Evaluate({{"x", 5}}).ToString(), "5")
        << "json with its continuation alone";
    // This field is read without an extractor and without an error, while the next two entries
    // make the whole read fail.
    EXPECT_FALSE(read("\x92" + path + "\x92\x09\x91\x01").fields[0].valueExtractor);
    EXPECT_EQ(ErrorOf([&] { read("\xc0"); }), "test: typecode is null, struct not supported");
    EXPECT_THAT(ErrorOf([&] { read("\x92" + path + "\x93"); }), HasSubstr("Invalid Union data"));

    std::string pit = "\x92" + path;
    // Each repetition opens one more expression inside the last. The reader has to give up at a
    // limit of its own before the recursion exhausts the stack.
    for (int i = 0; i < 100'000; ++i) pit += "\x92\x04\x91";
    EXPECT_EQ(ErrorOf([&] { read(pit); }), "test: nested too deeply");
    // Length is limited too: a path of 0xffff entries side by side draws the same error.
    EXPECT_EQ(ErrorOf([&] { read("\x92\x91\xdc\xff\xff" + std::string(0xffff, '\xa0') + "\xc0"); }),
              "test: nested too deeply");
    // A nil in place of the whole configuration means that there is none, whereas a nil in place
    // of an event throws.
    EXPECT_FALSE(OrvaneAnalyticsConfig::Read("\xc0", "test"));
}

TEST_F(MappingTest, ColumnsTakeOnlyWhatSuitsThem) {
    // Fills one column of a fresh record and gives the record's JSON, or the error's text if the
    // value was refused.
    const auto fill = [](const char* column, const AnalyticsValue& value) {
        AnalyticsEventData record;
        const std::string error = ErrorOf([&] { App::FillColumns(record, {{column, value}}); });
        return error == "no error" ? WriteJson(record) : error;
    };
    // A single position is wrapped in a list, and its z of 9 is written as 0.
    EXPECT_THAT(fill("subject__position", Vector3Int(1, 2, 9)), HasSubstr(R"("subject__position":[[1,2,0]])"));
    // Text that holds a number is accepted, and fractions are cut toward zero: 2.9 gives 2 and
    // -2.9 gives -2.
    EXPECT_THAT(fill("result__amountInt", List{"12", 2.9, -2.9f}), HasSubstr(R"("result__amountInt":[12,2,-2])"));
    EXPECT_THAT(fill("event_duration", 1500), HasSubstr(R"("event_duration":1500,)"));
    // Keys and values go into two lists that must stay aligned, so the null still takes a place,
    // as an empty text.
    EXPECT_THAT(fill("custom_props", Map{{"a", nullptr}, {"b", List{1, 2}}}),
                HasSubstr(R"("custom_props__key":["a","b"],"custom_props__value":["","[1,2]"])"));
    EXPECT_EQ(fill("subject__amountInt", true), "PVAnalytics: can't cast 'Boolean' to long");
    EXPECT_EQ(fill("object__type", List{"a", nullptr}), "PVAnalytics: nested argument can't be null");
    EXPECT_EQ(fill("object__position", 5), "PVAnalytics: position can't be 'Int32'");
    EXPECT_EQ(fill("custom_props", List{}), "PVAnalytics: custom_props can't be 'List'");
}

}  // namespace
