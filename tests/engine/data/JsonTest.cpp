/*
 * Checks the JSON reader and writer against records that describe their own fields: exact output,
 * round trips, unknown members, error places and salvage of damaged text. Most tests read a text
 * into a record and compare what WriteJson makes of it, so reading and writing are checked
 * together. WorldState serves as the large example, with maps, lists, polymorphic rewards and
 * nested records. ReadJson fills an existing value, so some tests read twice into the same one to
 * see what remains.
 */
#include "engine/data/Json.h"

#include <gtest/gtest.h>

#include <bit>
#include <random>

#include "engine/data/Decimal.h"
#include "engine/data/JsonSalvage.h"
#include "game/data/EntityLists.h"
#include "tests/fixtures/SampleWorld.h"
#include "tests/support/ErrorOf.h"

namespace Sample {
namespace {

// The gaps tell a number from a position: Rare is written as 20, not as 1.
ENUM(EntityRarity, Common, Rare = 20, Epic = 30)

template <class T>
T FromJson(std::string_view text) {
    // A plain number has no value until ReadJson fills it. "test" is the source name that heads
    // the error messages.
    T value;
    ReadJson(value, text, "test");
    return value;
}

TEST(Json, WritesRecordsAsTheyDescribeThemselves) {
    const auto written = [](const auto& value) { return WriteJson(value); };
    EXPECT_EQ(written(LayerInteraction()),
              R"({"size":{"x":1,"y":1,"z":0},"LayerChild":true,"SnapTarget":{"x":1,"y":1,"z":1}})");
    // A false pausable is left out, while the zeros in the next case are written.
    EXPECT_EQ(written(Growing{1.5f, 0.1f, false}), R"({"timeRemaining":1.5,"totalTime":0.1})");
    EXPECT_EQ(written(Growing{0, 0, true}), R"({"timeRemaining":0,"totalTime":0,"pausable":true})");
    EXPECT_EQ(written(RestPlace{{"a"}, {3, 7}}), R"({"residents":["a"],"beds":"3-7"})");

    OrderedMap<EntityRarity, std::vector<EntityRarity>> rarities;  // names as keys, numbers as values
    rarities[EntityRarity::Epic] = {EntityRarity::Rare};
    EXPECT_EQ(written(rarities), R"({"Epic":[20]})");

    std::vector<std::unique_ptr<Reward>> rewards;
    rewards.push_back(std::make_unique<ChestReward>());
    rewards.push_back(nullptr);
    // The type name comes first, and an empty pointer keeps its place in the list as null.
    EXPECT_EQ(written(rewards), R"([{"type":"chest","chest":{"typeId":""},"amount":1},null])");
}

TEST(Json, ReadsBackWhatItWrote) {
    const WorldState world = MakeWorld(50);
    const std::string text = WriteJson(world);
    const WorldState read = FromJson<WorldState>(text);
    EXPECT_TRUE(Equal(world, read));
    // Comparing the text as well shows that the order of the maps survives, not just their
    // content.
    EXPECT_EQ(WriteJson(read), text);

    WorldState copy;
    Copy(copy, world);
    EXPECT_TRUE(Equal(world, copy));
    // The reward is held by pointer. That the worlds now differ shows that Copy made a reward of
    // its own and that Equal looks behind the pointer.
    copy.rewards[1]->amount = 2;
    EXPECT_FALSE(Equal(world, copy));
}

TEST(Json, WritesPairsWhereTheRecordSaysSo) {
    EXPECT_TRUE(
        WriteJson(MakeWorld(1))
            .ends_with(R"("mist":{"keys":[{"x":1,"y":2,"z":0}],"values":[5]},"discovered":["Flower_2","Flower_1"]})"));

    // Either list may come first, the longer one is cut, and the later of two equal keys wins.
    const std::pair<std::string, std::string> cases[] = {
        {R"({"values":[1,2,3],"x":0,"keys":[{"x":7},{"x":8},{"x":7}]})", "7:3 8:2 "},
        {R"({"keys":[{"x":7},{"x":8},{"x":7}],"values":[1]})", "7:1 "},
        {R"({"keys":[{"x":7}],"values":[1,2]})", "7:1 "},
        {R"({"keys":[{"x":7}]})", ""},
    };
    // Stays one variable for all three texts: the first gives it a value, and the next two, which
    // lack one of the lists, must take it away again.
    std::optional<Game::EntitiesListDescription> bag;
    for (const std::string text : {R"({"keys":[],"values":[]})", R"({"values":[1]})", R"({"keys":["a"]})"}) {
        ReadJson(bag, text, "test");
        EXPECT_EQ(bag.has_value(), text.find("[]") != text.npos) << text;
    }

    WorldState world;
    // In the first case 7 gets 1, 8 gets 2, then 7 gets 3 but keeps its first place: "7:3 8:2 ".
    // The world is reused, so a read must also replace the pairs of the case before.
    for (const auto& [text, expected] : cases) {
        ReadJson(world, R"({"mist":)" + text + '}', "test");
        std::string read;
        for (auto [cell, value] : world.mist) read += std::to_string(cell.x) + ':' + std::to_string(value) + ' ';
        EXPECT_EQ(read, expected);
    }
}

TEST(Json, LetsATypeHaveAFormOfItsOwn) {
    OrderedMap<int, std::vector<Decimal>> prices;
    ReadJson(prices, R"({"1": [ 12.50 , 3], "2":[]})", "test");
    // 12.50 keeps its last zero, which it would lose on the way through a float.
    EXPECT_EQ(WriteJson(prices), R"({"1":[12.50,3],"2":[]})");
}

TEST(Json, KeepsEveryBitOfNumbers) {
    // The fixed seed gives the same numbers in each run, so a failure can be repeated.
    std::mt19937_64 random(3);
    for (int i = 0; i < 5'000; ++i) {
        const float single = std::bit_cast<float>(static_cast<std::uint32_t>(random()));
        const double exact = std::bit_cast<double>(random());
        // Random bits may form an infinity or a NaN, which are passed over; NaN would not even
        // equal itself.
        EXPECT_TRUE(!std::isfinite(single) || FromJson<float>(WriteJson(single)) == single);
        EXPECT_TRUE(!std::isfinite(exact) || FromJson<double>(WriteJson(exact)) == exact);
    }
    // A double cannot hold INT64_MAX exactly, so whole numbers must not pass through one.
    for (const std::int64_t whole : {INT64_MIN, INT64_MAX, std::int64_t(1) << 33})
        EXPECT_EQ(FromJson<std::int64_t>(WriteJson(whole)), whole);
}

TEST(Json, FillsWhatIsThere) {
    EntityMetaData data{5, "Rosa"};
    // A null leaves the number at 5, and this record has no field to keep the unknown member in.
    // For the name below, null is a value of its own and is written back.
    ReadJson(data, R"({"creationTimestamp":null,"unheard":[{"of":1}]})", "test");
    EXPECT_EQ(WriteJson(data), R"({"creationTimestamp":5,"name":"Rosa"})");
    ReadJson(data, R"({"name":null})", "test");
    EXPECT_EQ(WriteJson(data), R"({"creationTimestamp":5,"name":null})");

    // The last two escapes are a surrogate pair and must become one character.
    EXPECT_EQ(FromJson<EntityType>(R"("Rose\"\u00e9\ud83c\udf39")").typeId, "Rose\"é🌹");
    // "type" decides the class but stands last here, so it has to be found before the other
    // members are read. The "type" inside the chest must not be taken for it.
    const auto reward = FromJson<std::unique_ptr<Reward>>(R"({"amount":3,"chest":{"type":"no"},"type":"chest"})");
    EXPECT_EQ(WriteJson(reward), R"({"type":"chest","chest":{"typeId":""},"amount":3})");
}

TEST(Json, KeepsUnknownMembersInTheirPlace) {
    // The unknown members stand before, between and after the known ones. The text "\"}" holds an
    // escaped quote and a brace, which would mislead a reader that merely counts braces.
    const std::string newer =
        R"({"first":1,"position":{"map":{}},"wings":{"map":{"a":[1,{"b":"\"}"}]}},"meta":{"map":{}},)"
        R"("layerInteraction":{"map":{}},"growing":{"map":{}},"restPlace":{"map":{}},"last":"\n"})";
    EntitiesState state = FromJson<EntitiesState>(newer);
    EXPECT_EQ(WriteJson(state), newer);
    // Reading into the filled state must replace the unknown members, not add them a second time.
    ReadJson(state, newer, "test");
    EXPECT_EQ(WriteJson(state), newer);
}

// Here only EntitiesState has a field for them.
TEST(Json, KeepsUnknownMembersOfAllThatARecordIsMadeOf) {
    const std::string newer =
        R"({"position":{"map":{"a":{"position":{"x":1,"y":2,"z":0,"w":9}},"b":{"position":{"x":1,"y":2,"z":0}},)"
        R"("c":{"tilt":[1],"position":{"x":0,"y":0,"z":0}}},"version":2},"meta":{"map":{}},)"
        R"("layerInteraction":{"map":{}},"growing":{"map":{}},"restPlace":{"map":{}}})";
    EntitiesState state = FromJson<EntitiesState>(newer);
    EXPECT_EQ(WriteJson(state), newer);
    EntitiesState copy;
    Copy(copy, state);
    // Unknown members go with their owner: "tilt" leaves with "c", while "w" stays with "a"
    // although its x changes.
    copy.position.map.Remove("c");
    copy.position.map["a"].position.x = 5;
    // Written by itself, this part lacks "w" and "version", since the outer EntitiesState keeps
    // them. Writing the whole copy below brings them back.
    EXPECT_EQ(WriteJson(copy.position),
              R"({"map":{"a":{"position":{"x":5,"y":2,"z":0}},"b":{"position":{"x":1,"y":2,"z":0}}}})");
    EXPECT_THAT(
        WriteJson(copy),
        testing::StartsWith(
            R"({"position":{"map":{"a":{"position":{"x":5,"y":2,"z":0,"w":9}},"b":{"position":{"x":1,"y":2,"z":0}}},"version":2})"));
}

// Holds itself, so that a text can nest a known type to any depth.
struct Branch {
    std::vector<Branch> children;

    FIELDS(Branch, children)
};

TEST(Json, TellsWhereBadTextIsBad) {
    const std::string structure =
        "The JSON document has an improper structure: missing or superfluous commas, braces, missing keys, etc.";
    // An error reads as source, line, column and path. Lines count from 1 and columns from 0:
    // "timestamp": takes 12 characters, so the value after it is at 2:12.
    const std::pair<std::string, std::string> cases[] = {
        {"", "test:1:0: a value is expected"},
        {"{\n\"timestamp\":1.5}", "test:2:12: timestamp: a whole number is expected"},
        {R"({"timestamp":""})", "test:1:13: timestamp: '' is not a whole number"},
        {R"({"timestamp":"soon"})", "test:1:13: timestamp: 'soon' is not a whole number"},
        {R"({"limits":{"3":01}})", "test:1:15: limits: 3: a number is expected"},
        {R"({"entities":{"new":[1,tru]}})",
         "test:1:12: entities: new: Problem while parsing an atom starting with the letter 't'"},
        {"{\n\"layer\":{\"a\":\"b\n", "test:2:15: A string is opened, but never closed."},
        {"{\n\"layer\":\"\xe9\"}", "test:2:9: The input is not valid UTF-8"},
        {R"({"limits":{"3":{}}})", "test:1:15: limits: 3: a number is expected"},
        {R"({"rewards":[{"type":"coins"},{"type":"gold"}]})", "test:1:29: rewards: [1] there is no type 'gold'"},
        {R"({"layer":{"a":{"typeId":[1]}}})", "test:1:24: layer: a: typeId: a text is expected"},
        {R"({"rewards":[5]})", "test:1:12: rewards: [0] an object is expected"},
        {R"({"rewards":5})", "test:1:11: rewards: a list is expected"},
        {R"({"entities":{"restPlace":{"map":{"a":{"beds":"7-3"}}}}})",
         "test:1:45: entities: restPlace: map: a: beds: Min cannot be greater then max"},
        {R"({"entities":{"growing":{"map":{"a":{"totalTime":1e99}}}}})",
         "test:1:48: entities: growing: map: a: totalTime: the number is out of range"},
        {R"({"layer":{"a":"b")", "test:1:14: layer: a: " + structure},
        {R"({"layer":{"a":"\ud800"}})", "test:1:14: layer: a: Problem while parsing a string"},
        {"{} {}", "test:1:0: something follows the end"},
    };
    for (const auto& [text, error] : cases) EXPECT_EQ(ErrorOf([&] { FromJson<WorldState>(text); }), error);
}

TEST(Json, SalvagesAllButWhatCannotBeRead) {
    // Pairs a damaged text with a sound one that must give the same record. A bad value keeps its
    // default, so limit 3 becomes 0, and an unknown reward becomes null. A limit whose key is no
    // number is dropped, and a bad key in the mist takes its value with it: 2 goes along with "?".
    const std::pair<std::string, std::string> cases[] = {
        {R"({"timestamp":1e30,"layer":{"a":"b"}})", R"({"layer":{"a":"b"}})"},
        {R"({"limits":{"one":1,"3":"x","4":2}})", R"({"limits":{"3":0,"4":2}})"},
        {R"({"entities":{"growing":{"map":{"a":{"totalTime":[1,[2,{}]],"timeRemaining":5},"b":7,"c":{"totalTime":1}}}}})",
         R"({"entities":{"growing":{"map":{"a":{"timeRemaining":5},"b":{},"c":{"totalTime":1}}}}})"},
        {R"({"rewards":[{"type":"gold","chest":{"typeId":"a"}},{"type":"coins","amount":3}],"timestamp":7})",
         R"({"rewards":[null,{"type":"coins","amount":3}],"timestamp":7})"},
        {R"({"mist":{"keys":[{"x":7},"?",{"x":8}],"values":[1,2,3]}})",
         R"({"mist":{"keys":[{"x":7},{"x":8}],"values":[1,3]}})"},
    };
    for (const auto& [damaged, sound] : cases) {
        // The ordinary reader must refuse the same text, or the case would prove nothing about
        // salvage.
        EXPECT_THROW(FromJson<WorldState>(damaged), DataError);
        WorldState salvaged;
        EXPECT_TRUE(SalvageJson(typeOf<WorldState>, &salvaged, damaged));
        EXPECT_EQ(WriteJson(salvaged), WriteJson(FromJson<WorldState>(sound)));
    }
    WorldState world;
    // Salvage needs a complete object: empty text, a bare number and a text that breaks off all
    // give false.
    for (const char* text : {"", "7", R"({"timestamp":7,"layer":{)"})
        EXPECT_FALSE(SalvageJson(typeOf<WorldState>, &world, text)) << text;
}

TEST(Json, RefusesWhatIsNestedAMillionDeep) {
    std::string branches;
    // Adds two levels a round, a list and an object, so the text goes 2000 levels deep through
    // types the reader knows.
    for (int i = 0; i < 1000; ++i) branches += R"([{"children":)";
    EXPECT_TRUE(ErrorOf([&] { FromJson<std::vector<Branch>>(branches); }).ends_with("nested too deeply"));

    // Here the depth is inside an unknown member, which no record type limits. EntitiesState would
    // keep that member and Branch has no field for it, so both ways are tried; a reader recursing
    // without limit could exhaust the stack.
    const std::string pit = R"({"unknown":)" + std::string(1'000'000, '[') + std::string(1'000'000, ']');
    EXPECT_TRUE(ErrorOf([&] { FromJson<EntitiesState>(pit + '}'); }).starts_with("test:1:"));
    EXPECT_TRUE(ErrorOf([&] { FromJson<Branch>(pit); }).starts_with("test:1:"));
}

TEST(Json, WritesOnlyWhatItCanReadAgain) {
    // Bytes that are not UTF-8 become question marks one by one: the cut sequence of two bytes
    // gives two, and the last byte one. The valid two-byte letter stays.
    EXPECT_EQ(FromJson<std::string>(WriteJson(std::string("Zo\xc3\xab cut \xe2\x82 off\xff"))), "Zoë cut ?? off?");
}

}  // namespace
}  // namespace Sample
