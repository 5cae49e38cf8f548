#include "game/designs/LevelFactory.h"

#include "game/data/PVAssert.h"
#include "game/designs/GameWorldConfig.h"
#include "game/designs/LevelRows.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/support/FrameTest.h"
#include "tools/packer/tables/StoredTables.h"

using namespace Game;
using Orvalib::ParsedCSVListWrapper;

namespace {

struct LevelFactoryTest : FrameTest {
    void Add(std::vector<GameLevelConfigRecord> rows) {
        factory.AddLevelTable(Pack::ToMessagePack(ParsedCSVListWrapper<GameLevelConfigRecord>{rows}), "levels");
    }

    LevelFactory factory;
};

TEST_F(LevelFactoryTest, TimeLevelsStandBeforeTheLevelOfTheirNumber) {
    Add({{.asset = "w", .id = "lesson"},
         {.asset = "w", .id = "race", .index = 2, .challenge_time = "30, 20,10"},
         {.asset = "w", .id = "far race", .index = 5, .challenge_time = "9"},
         {.asset = "w", .id = "one", .index = 1},
         {.id = "without world", .index = 4},
         {.asset = "w", .id = "typo", .index = 4, .challenge_time = "30,soon"},
         {.asset = "w", .id = "two", .index = 2},
         {.asset = "w", .id = "three", .index = 3}});
    EXPECT_EQ(log.TakeWarnings(), Lines{"No asset for level: without world"});
    EXPECT_THAT(log.TakeErrors(), testing::ElementsAre(testing::StartsWith("levels: row 6, challenge_time:")));

    Lines ids;
    for (const GameLevelConfig* level : factory.GetLevels()) ids.push_back(level->id);
    EXPECT_EQ(ids, (Lines{"one", "race", "two", "three"}));
    EXPECT_EQ(factory.NumLevels(), 3);
    EXPECT_EQ(factory.GetLevel(2)->id, "two");
    EXPECT_TRUE(factory.TryGetLevel("lesson")->IsTutorialLevel());
    EXPECT_EQ(factory.TryGetLevel("race")->timeLevelConfig.timers, (std::vector<float>{30, 20, 10}));
    EXPECT_FALSE(factory.TryGetStage("typo") || factory.TryGetLocation("one"));
}

TEST_F(LevelFactoryTest, TryingAgainIsFreeUntilTheFirstWin) {
    Add({{.asset = "w", .price = 5, .id = "one", .random_fill = "a:1, b:x:2, c: 1:4", .free_further_price = true}});
    const GameLevelConfig& level = *factory.TryGetLevel("one");
    EXPECT_EQ(level.GetPrice(0, 0), App::Price("Energy", 5));
    EXPECT_EQ(level.GetPrice(1, 0), App::Price("Energy", 0));
    EXPECT_EQ(level.GetPrice(2, 1), App::Price("Energy", 5));

    ASSERT_EQ(level.fillLevelConfig.chains.size(), 1u);
    EXPECT_EQ(level.fillLevelConfig.chains[0].chain, EntityChainId("c"));
    EXPECT_EQ(level.fillLevelConfig.chains[0].chainLevelMax, 4);
}

TEST_F(LevelFactoryTest, AWorldIsReadOnceWhenItIsFirstAskedFor) {
    Add({{.asset = "broken", .id = "one"}, {.asset = "missing", .id = "two"}});
    int reads = 0;
    factory.AddWorld("home", [&] { return ++reads, R"({"initialState":{"camera":{"zoom":3}}})"; });
    factory.AddWorld("broken", [] { return "{"; });
    EXPECT_THROW(factory.Complete("elsewhere"), DataError);
    factory.Complete("home");
    EXPECT_EQ(log.TakeErrors(), Lines{"World asset not found:missing"});
    EXPECT_EQ(reads, 0);

    EXPECT_EQ(factory.Garden().World()->initialState.camera.zoom, 3);
    EXPECT_EQ(factory.Garden().World()->mainQuest.id, "main");
    EXPECT_EQ(reads, 1);
    EXPECT_FALSE(factory.TryGetStage("Garden"));

    EXPECT_THROW(factory.TryGetStage("one")->World(), DataError);
    EXPECT_FALSE(factory.TryGetStage("one")->World() || factory.TryGetStage("two")->World());
}

TEST_F(LevelFactoryTest, ValidationNamesTheLevelAndItsColumn) {
    MadeUpCatalogue catalogue;
    Add({{.asset = "w",
          .id = "race",
          .time_chest_level = 3,
          .possible_rewards = "Orb,ghost$2",
          .challenge_time = "30,20",
          .challenge_reward_2 = "spook"}});
    const GameLevelConfig& race = *factory.TryGetLevel("race");
    race.Validate();
    EXPECT_THAT(PVAssert::TakeLogs(), testing::Contains("race: invalid time chest level (3 > )"));

    catalogue.Add("TimeChest_7_2");
    race.Validate();
    EXPECT_EQ(PVAssert::TakeLogs(),
              (Lines{"Entity type \"ghost\" not found for: race.possibleRewards",
                     "race: invalid time chest level (3 > 2)", "race: cannot have more or less then 3 timer values",
                     "race: it isn't allowed to have more rewards then timers",
                     "Entity type \"spook\" not found for: Level config: race has an error with generating challenge 1 "
                     "reward"}));
}

}  // namespace
