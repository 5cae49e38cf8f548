/*
 * Feeds small entity and chain tables to an EntityFactory and checks the descriptions, chains and
 * errors that come out. Rows are packed into bytes first, so they take the same way as stored
 * content. Tables are added one after another, and Complete then ties the types to their chains
 * and to the descriptions of other levels, so tests of those call it before they look. The final
 * tests run the factory's validation and the assertions beneath it, whose failures are gathered
 * into one message.
 */
#include "game/data/EntityFactory.h"

#include "app/Validator.h"
#include "engine/content/Content.h"
#include "engine/core/Random.h"
#include "game/data/PVAssert.h"
#include "game/data/Sfx.h"
#include "game/data/TextHash.h"
#include "game/data/tables/EntityDescriptionCsvRow.h"
#include "tests/support/FrameTest.h"
#include "tools/packer/tables/StoredTables.h"

using namespace Game;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

using Row = EntityDescriptionCsvRow;
// An empty size or limit is read as this largest number, which means unlimited.
constexpr int noLimit = std::numeric_limits<int>::max();

struct EntityFactoryTest : FrameTest {
    EntityFactoryTest() {
        // Besides two good rows there is one without an id, one whose title index 9 lies beyond
        // its chain and whose sound is unknown, and one without a group.
        factory.AddChainTable(
            "id,group,titleEntityIndex,isDragon,mergeSound\n"
            "Moss,Keepers,1,True,sfx_merge_creatures\n"
            "Eggs,Keepers,0,False,\n"
            ",Nobody,0,False,\n"
            "Grass,Plants,9,False,no_such_sound\n"
            "Rocks,,0,False,\n",
            "chains");
    }

    // The packer's own format is used, so a test can also damage single bytes of the result before
    // it hands them over.
    static std::string Stored(std::vector<Row> rows) {
        return Pack::ToMessagePack(Orvalib::ParsedCSVListWrapper<Row>{std::move(rows)});
    }
    // The asset name heads the error messages, and what follows its last # names the level that
    // the table belongs to.
    void Add(std::vector<Row> rows, std::string_view asset = "entities") {
        factory.AddEntityTable(Stored(std::move(rows)), asset);
    }
    // For types that the factory has; the result is dereferenced unchecked.
    const EntityDescription& Of(EntityType type) { return *factory.GetEntityDescription(type); }

    EntityFactory factory;
};

TEST_F(EntityFactoryTest, EmptyAndLenientCellsHaveTheirDefaults) {
    // "much" is no number and gives a price of 0. The construct speed is dropped on a row that is
    // no engineer, and the spawn zone "near" on one that has no such zone.
    Add({{.id = "plain", .sell_price = "much", .engineer_construct_speed = 3, .butterfly_spawn_zone = "near"},
         {.id = "rich",
          .view = "other",
          .size = "3x2",
          .merge_rule_override = "5-2;2-7;2-1",
          .engineer = true,
          .double_merge_lifetime = 3'000'000,
          .unlock_price = "5"}});
    factory.Complete();

    const EntityDescription &plain = Of("plain"), &rich = Of("rich");
    EXPECT_EQ(plain.view, "plain");
    EXPECT_EQ(plain.size, Vector2Int(1, 1));
    EXPECT_EQ(plain.sellPrice, App::Price("Coin", 0));
    EXPECT_EQ(plain.harvestableExtractionJob, 1);
    EXPECT_EQ(plain.harvestableMaxHarvesters, noLimit);
    EXPECT_EQ(plain.engineerConstructSpeed, 0);
    EXPECT_FALSE(plain.mergeableInto || plain.growTime || plain.engineerTargetFilter || plain.butterflySpawnZoneId);
    EXPECT_EQ(*plain.mergeRules, CommonMergeRules());

    EXPECT_EQ(rich.size, Vector2Int(3, 2));
    // Of the two rules for 2 the later one wins, so 2-7 gives way to 2-1.
    EXPECT_EQ(*rich.mergeRules, (MergeRules{{2, 1}, {5, 2}}));
    EXPECT_TRUE(rich.engineerTargetFilter->CheckEntity(plain));
    // The table's figure is multiplied by 1000. The product no longer fits into 32 bits, so the
    // field and the multiplication need a wider type.
    EXPECT_EQ(rich.doubleMergeLifetime, 3'000'000'000);
    // A bare number takes the currency of its column: Gem for the unlock price, Coin for the sell
    // price above.
    EXPECT_EQ(rich.unlockPrice, App::Price("Gem", 5));
}

TEST_F(EntityFactoryTest, FurtherRowsAddTheirEntriesAndNothingElse) {
    // A row without an id continues the one above it. The very first row has none above, so its
    // storage belongs to nobody and must not turn up in hive.
    Add({{.storage = "of nobody"},
         {.id = "hive", .merge_to = "a", .storage = "inside", .storage_size = "3", .extraction_storage = "inside"},
         {.level = 9,
          .transmitter_input = "unlockMist",
          .transmitter_output = "bought",
          .transmitter_zone = "near",
          .storage = "inside",
          .storage_formula = "b",
          .manufacture = "work",
          .manufacture_formula = "c,a",
          .zone = "near",
          .zone_shape = "DIAMOND",
          .extraction_trigger = "click",
          .extraction_storage = "inside"}});

    const EntityDescription& hive = Of("hive");
    // The level 9 stands in a further row, and such rows add to the lists without touching single
    // values.
    EXPECT_EQ(hive.level, 0);
    ASSERT_EQ(hive.storages.Count(), 1);
    // Storages go by name: the second "inside" replaces the first together with its size of 3, and
    // its own size is empty.
    EXPECT_EQ(hive.storages.Find("inside")->size, noLimit);
    EXPECT_EQ(hive.manufactures.Find("work")->limit, Orvalib::IntRange(noLimit));
    EXPECT_EQ(hive.zones.Find("near")->shape, EntityZoneShape::diamond);
    EXPECT_EQ(hive.messageTransmitterRules.at(0).zoneHash, TextHash("near"));
    // Extractors are a plain list, so both rows add one, even for the same storage. The first has
    // no trigger and thus no message.
    EXPECT_FALSE(hive.extractors.at(0).message);
    EXPECT_EQ(hive.extractors.at(1).message, EntityMessage::click);
    EntityTypeList preloading;
    for (const EntityType type : hive.preloading) preloading.push_back(type);
    // These come from merge_to, the storage formula and the manufacture formula; a is named twice
    // but listed once.
    EXPECT_EQ(preloading, (EntityTypeList{"a", "b", "c"}));
}

TEST_F(EntityFactoryTest, ABadCellCostsItsRowAndNeverTheTable) {
    std::string bytes = Stored({{.id = "first"},
                                {.storage = "half", .extraction_storage = "half", .extraction_sound = "boom"},
                                {.storage = "kept"},
                                {.id = "wide", .size = "2"},
                                {.storage = "of wide"},
                                {.id = "second"},
                                {.id = "broken", .level = 77},
                                {.storage = "of broken"},
                                {.id = "last"}});
    // A number as small as 77 is a single byte in MessagePack, so swapping it for another one-byte
    // value leaves the rest of the table readable.
    bytes[bytes.find(77, bytes.find("broken"))] = '\xc3';  // true, where a number belongs
    factory.AddEntityTable(bytes, "entities");

    // The ids of rows 4 and 7 are refused, and the storages that follow them are dropped too. They
    // must not fall to "first" or "second", which are the last good ids above them.
    EXPECT_EQ(factory.GetTypes(), (EntityTypeList{"first", "second", "last"}));
    EXPECT_EQ(Of("first").storages.Count(), 1);
    // One bad sound costs the whole further row, including its valid storage "half", but the row
    // after it still reaches "first".
    EXPECT_TRUE(Of("first").storages.Contains("kept"));
    EXPECT_TRUE(Of("second").storages.IsEmpty());
    // Rows are counted from 1. The wrong type in row 7 is reported ahead of the cells in rows 2
    // and 4.
    EXPECT_THAT(log.TakeErrors(),
                ElementsAre(HasSubstr("entities: row 7, level:"),
                            "entities: row 2, extraction_sound: Can't find the sound boom in Sfx enum",
                            HasSubstr("entities: row 4, size:")));
}

// Creating one of these would take all memory, or for ever.
TEST_F(EntityFactoryTest, WhatNoWorldCouldHoldIsRefused) {
    // The cases sit right at the limits: a side of 100 and a fill of 1000 are accepted in "large",
    // while 101 and 1001 are refused.
    Add({{.id = "giant", .size = "1x101"},
         {.id = "swarm", .merge_rule_override = "3-1001"},
         {.id = "hoard", .storage = "inside", .storage_fill = "1-1001"},
         {.id = "sun", .zone = "light", .zone_size = 101},
         {.id = "large", .size = "100x100", .storage = "inside", .storage_fill = "1000"}});
    EXPECT_EQ(factory.GetTypes(), EntityTypeList{"large"});
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("size:"), HasSubstr("merge_rule_override:"),
                                              HasSubstr("storage_fill:"), HasSubstr("zone_size:")));
}

TEST_F(EntityFactoryTest, DamagedTablesAreRefusedOrReadInPart) {
    const std::string sound(Content::Current().Get("EntitiesCSV", "entities"));
    // A fixed seed makes the damage the same in each run, so a failure can be repeated.
    Random random(7);
    for (int round = 0; round < 4; ++round) {
        std::string bytes = sound;
        // Letters and signs damage what cells say; the last round also damages the frame around them. A letter follows
        // another: the length of a text may look like one.
        for (int hit = 0; hit < 3000; ++hit) {
            // Starts at 1 because the byte before the chosen one is read below.
            char& byte = bytes[random.Range(1, static_cast<int>(bytes.size()))];
            if (byte > ' ' && (&byte)[-1] >= ' ' && round < 3) byte = "(),:*%-x$#9"[random.Range(0, 11)];
            // In the last round just the first 20 hits count, and they may strike lengths and type
            // marks as well as text.
            if (round == 3 && hit < 20) byte = static_cast<char>(random.Next());
        }
        EntityFactory damaged;
        try {
            damaged.AddEntityTable(bytes, "entities");
            // While the frame is whole, bad cells cost their own rows, and the bulk of the table
            // must come through. A refusal of the entire table is accepted in the last round
            // alone.
            if (round < 3) EXPECT_GT(damaged.Descriptions().Count(), 100);
        } catch (const DataError&) {
            EXPECT_EQ(round, 3);
        }
    }
    EXPECT_FALSE(log.TakeErrors().empty());
}

TEST_F(EntityFactoryTest, FilesTypesIntoChainsAndChainsIntoGroups) {
    Add({{.id = "Keeper_6_0", .chain = "Moss"},
         {.id = "Keeper_6_1", .chain = "Moss", .level = 4, .category = EntityCategory::Creature},
         {.id = "Keeper_6_2", .chain = "Moss", .level = 2},
         {.id = "mole", .chain = "Grass", .category = EntityCategory::Creature},
         {.id = "loose"},
         {.id = "lost", .chain = "Nowhere"}});
    // Adding a known type again replaces its description, seen in the view "later", but does not
    // list it twice in its chain.
    Add({{.id = "Keeper_6_0", .chain = "Moss", .view = "later"}});
    factory.Complete();
    // The unknown sound of Grass is no error: its chain falls back to sfx_merge_objects.
    EXPECT_EQ(log.TakeErrors(), Lines{"Chain no found: Nowhere"});

    const GameEntityChain &moss = *factory.GetChainOf("Keeper_6_0"), &grass = *factory.GetChainOf("mole");
    EXPECT_EQ(moss.EntityTypes(), (EntityTypeList{"Keeper_6_0", "Keeper_6_1", "Keeper_6_2"}));
    EXPECT_EQ(moss.entities[0]->view, "later");
    // The highest level in the chain, which belongs to its second entity and not to its last.
    EXPECT_EQ(moss.MaxLevel(), 4);
    EXPECT_EQ(moss.TitleEntity(), "Keeper_6_1");
    EXPECT_EQ(moss.title.id, "moss_chain");
    EXPECT_EQ(moss.GetNextEntity("Keeper_6_1"), "Keeper_6_2");
    // There is no next entity after the last one or for a type of another chain, and no title when
    // its index lies outside the chain.
    EXPECT_FALSE(moss.GetNextEntity("Keeper_6_2") || moss.GetNextEntity("mole") || grass.TitleEntity());
    EXPECT_EQ(grass.mergeSound, SfxN::sfx_merge_objects);

    const CSVChainsMap& map = factory.chains;
    EXPECT_EQ(map.groupsMap.Find("Keepers")->chains.size(), 2u);
    EXPECT_THAT(map.objectChainGroups, ElementsAre(map.groupsMap.Find("Plants")));
    EXPECT_THAT(map.ungroupedChainsGroup.chains, ElementsAre(map.GetChain(EntityChainId("Rocks"))));
    // "lost" names a chain that does not exist, so it is reported above and not filed among the
    // unchained.
    EXPECT_EQ(map.unchainedEntitiesGroup.chains.at(0)->EntityTypes(), EntityTypeList{"loose"});

    // mole is a creature as well, but its chain is not marked isDragon, and the other two of Moss
    // are not creatures.
    EXPECT_THAT(factory.GetAllKeepers(), ElementsAre(&Of("Keeper_6_1")));
    EXPECT_TRUE(factory.IsEgg(Of("Keeper_6_0")));
    EXPECT_FALSE(factory.IsEgg(Of("mole")));
    // The basket takes the first number of the keeper and ends in 0, whichever keeper of the line
    // is asked for. An id without its second number has no basket.
    EXPECT_EQ(EntityFactory::BasketOfKeeper("Keeper_6_1"), "EggsBasket_6_0");
    EXPECT_FALSE(EntityFactory::BasketOfKeeper("Keeper_6"));
}

TEST_F(EntityFactoryTest, ALevelHasItsOwnDescriptionsButTheSameTwins) {
    // The text after the last # decides, so this table belongs to level_5, and "base#" with
    // nothing behind it holds the descriptions for levels without their own.
    Add({{.id = "g1", .chain = "Grass", .heal_source = 9}, {.id = "guest", .chain = "Grass"}}, "a#b#level_5");
    Add({{.id = "g0", .chain = "Grass"}}, "#5");
    Add({{.id = "g1", .chain = "Grass", .heal_source = 1, .double_merge = true, .double_merge_buy_price = "4"}},
        "base#");
    factory.Complete();

    const EntityDescription& inLevel = *factory.GetEntityDescription("g1", "level_5");
    // The level's row keeps its own heal source 9, but takes the double merge and its price 4 from
    // the base row of the same type.
    EXPECT_EQ(inLevel.healSource, 9);
    EXPECT_TRUE(inLevel.doubleMerge);
    EXPECT_EQ(inLevel.doubleMergeBuyPrice.IntValue(), 4);
    EXPECT_EQ(*inLevel.mergeRules, CommonMergeRules());
    // level_6 has no table, so the base description answers.
    EXPECT_EQ(factory.GetEntityDescription("g1", "level_6")->healSource, 1);
    EXPECT_EQ(Of("g1").indexInChain, 1);

    // A type described for a level alone is not found by this lookup, although its chain does list
    // it.
    EXPECT_FALSE(factory.GetEntityDescription("guest", "level_5"));
    // The chain gathers types from all three tables. g0 stands first though its table was added
    // second, which puts g1 at index 1.
    EXPECT_EQ(factory.GetChainOf("g0")->EntityTypes(), (EntityTypeList{"g0", "g1", "guest"}));
}

TEST_F(EntityFactoryTest, ValidationTellsAllThatIsWrongInOneEntry) {
    // "Empty" and "Orb" have no rows and still raise no complaint, unlike "ghost" further down.
    Add({{.id = "sound", .merge_to = "Empty,Orb,mill"},
         {.id = "mill",
          .chain = "Nowhere",
          .grow_to = "ghost",
          .harvestable = true,
          .manufacture = "work",
          .manufacture_storage = "missing",
          .manufacture_limit = "0"},
         {.id = "well",
          .carrier_storage = "bag",
          .storage = "inside",
          .storage_fill = "2",
          .manufacture = "work",
          .manufacture_formula = "sound",
          .manufacture_storage = "inside",
          .manufacture_limit = "0"},
         {.id = "spring",
          .storage = "inside",
          .manufacture = "work",
          .manufacture_formula = "sound",
          .manufacture_storage = "inside"}});
    const std::vector<Validator::Check> checks{{ValidationMode::Play, [&] { factory.Validate(); }}};

    // The check is registered for Play, so a run in LevelEditor mode skips it, while the Prod run
    // below includes it.
    Validator::Run(checks, ValidationMode::LevelEditor);
    EXPECT_EQ(log.TakeErrors(), Lines{});
    Validator::Run(checks, ValidationMode::Prod);
    // One run gathers all failures of an entity before it goes on to the next. "well" sets its
    // limit to 0 and "spring" leaves it empty, and both count as endless.
    EXPECT_EQ(log.TakeErrors(), Lines{"Validation errors: 9\n"
                                      "mill: Chain not found: Nowhere\n"
                                      "mill: manufacture storage not found\n"
                                      "mill: missing manufacture formula\n"
                                      "mill: harvestable should have formula or storage, not both\n"
                                      "Entity type \"ghost\" not found for: mill.growTo\n"
                                      "well: Carrier's storage not found\n"
                                      "well: endless manufacture + infinite storage error\n"
                                      "well.inside: initialFill requires formula\n"
                                      "spring: endless manufacture + infinite storage error"});
}

}  // namespace

TEST_F(EntityFactoryTest, ValidationFindsAMessageThatCausesItself) {
    // echo answers a click with a click and would go on for ever. bell turns the click into
    // another message that nothing of its own waits for, so it passes.
    Add({{.id = "echo", .transmitter_input = "click", .transmitter_output = "click"},
         {.id = "bell", .transmitter_input = "click", .transmitter_output = "bought"}});
    Validator::Run(std::vector<Validator::Check>{{ValidationMode::Play, [&] { factory.Validate(); }}},
                   ValidationMode::Prod);
    EXPECT_THAT(log.TakeErrors(), testing::ElementsAre(testing::StartsWith("Validation errors: 1\necho: transmitter")));
}

TEST_F(EntityFactoryTest, AFailedCheckThrowsOnlyWhereSomebodyWantsThat) {
    PVAssert::SetExceptionLevel(PVAssert::ExceptionLevel::exception);
    // Outside a validation run the failed check throws at this level, and it is remembered as
    // well: "same" heads the list of the run that follows.
    EXPECT_THROW(PVAssert::AreNotEqual(1, 1, "same"), std::runtime_error);
    Validator::Run({{ValidationMode::Any,
                     [] {
                         PVAssert::IsFalse(true, "one");
                         // Reached although the check before it failed, since within a run
                         // failures are collected and do not throw.
                         PVAssert::IsFalse(true, "two");
                     }}},
                   ValidationMode::Prod);
    EXPECT_EQ(log.TakeErrors(), Lines{"Validation errors: 3\nsame\none\ntwo"});
}
