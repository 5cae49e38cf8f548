#include "engine/content/Content.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "framework/localization/Locale.h"
#include "game/data/EntityFactory.h"
#include "game/designs/GameWorldConfig.h"
#include "tests/support/ContentTest.h"
#include "tools/packer/Packer.h"

using namespace Game;
using testing::HasSubstr;

namespace {

struct PackedCatalogueTest : ContentTest {
    // A step whose file is missing ends the packing.
    Lines PackSettings(const std::string& settings, std::set<std::string_view> packages = {"settings"}) {
        for (const char* table : {"currencies", "features", "notifications", "speeches"}) {
            const std::string file = fmt::format("tables/{}.yaml", table);
            files[file] = ReadFile(ProjectFolder() / "content" / file);
        }
        files["tables/settings.yaml"] = settings;
        return Pack(files, packages);
    }
    Lines PackAll() { return Pack(files, {"catalogue", "worlds"}); }

    GameWorldConfig World(std::string_view name) {
        GameWorldConfig world;
        ReadJson(world, Content::Current().Get("LevelAsset", name), name);
        return world;
    }

    // A world of the editor with one thing.
    const std::string box =
        R"("initialState": {"layer": {"map": {"a": "box"}}, "entities": {"position": {"map": {"a": {}}}}})";

    Files files{
        {"tables/drops.yaml",
         "formulas: {seeds: 'g0,g1', gift: 'g2,@seeds*2:100%'}\n"
         "combos: {groups: {DEFAULT: treats}, rewards: {treats: [g0]}}"},
        {"tables/names.yaml", "lang_en: [Moss]"},
        {"tables/chains.yaml", "Plants: {all: {isDragon: yes}, Grass: {}}"},
        {"tables/entities.yaml", R"(
default: {draggable: yes, heal_source: 1}
kinds:
  holds: {storage: inside, heal_source: 20}
  ripens: {is: holds, storage_fill: 1, storage_formula: =grow_to, harvestable_storage: inside, grow_time: 5}
Grass:
  all: {is: holds, heal_source: [3, 4, 60], stamina: 7}
  g0: {production_name: a, production_time: 9, more: [{production_name: b}]}
  g1: {is: ripens, grow_to: '@gift:3,g0'}
  g2: {size: 2x2, stamina: 8}
'':
  Mist: {flying: yes}
  box: {storage: inside, storage_fill: 1, wiki: yes, tiers: [g0, g1*5]}
  TimeChest_0: {}
  Star_0: {}
)"},
        {"tables/levels.yaml",
         "one: {title: t, possible_rewards: g0, main: {action: get, filter: g2}, stars: [&wish {action: merge, filter: "
         "g0}, *wish, *wish], "
         "holds: {box: [g0*2]}}"},
        {"tables/quests.yaml",
         "default: {merge: {count: 3}}\ngarden:\n  seeds_2: {action: merge, filter: $Grass, reward: '@gift'}\n"},
        {"worlds/mists.txt", "a  North  Hill  no  1:1"},
        {"worlds/one.txt",
         "[land]\n x -1\n 1 |-cx\n 0 |o3o\n[mist]\n x 0\n 1 |aa\n 0 |H\n[ground]\n x -1\n 0 |s\n"
         "[things]\ng2  1:1\nbox -1:0 # a comment\n[goals]\nprize 0:0\n"},
    };
};

TEST_F(PackedCatalogueTest, TheGardenMustBeOneOfTheWorlds) {
    EXPECT_THAT(PackSettings("AppConfig:\n  gardenName: ome", {"catalogue", "settings", "worlds"}),
                testing::Contains("tables/settings.yaml:2: there is no world 'ome'"));
}

TEST_F(PackedCatalogueTest, SettingsSuitTheRecordsThatTheGameReads) {
    Lines refusals = PackSettings(
        "TimeChestsConfig:\n  minutPrice: 0.1\n  tierProgression: 60;110\n  tutorialUnlockTime: '3m,10m'\n"
        "DailyRewardsConfig: {chainSize: 10, minCards: 7, maxCards: 8}\n"
        "AppRaterConfig: {skipDelays: [3, soon]}\n"
        "Stranger: {}");
    std::erase_if(refusals, [](const std::string& line) { return !line.starts_with("tables/settings.yaml"); });
    EXPECT_THAT(refusals,
                testing::UnorderedElementsAre(
                    HasSubstr(":2: nothing reads 'minutPrice' here, only tierProgression, minutePrice"),
                    HasSubstr(":3: tierProgression: rising numbers"),
                    HasSubstr(":4: tutorialUnlockTime: rising numbers"), HasSubstr(":5: chainSize is no multiple"),
                    HasSubstr(":6: 'soon'"), HasSubstr(":7: nothing reads 'Stranger' here, only AppConfig")));
}

TEST_F(PackedCatalogueTest, NumbersWithWhichTheGameCannotReckonAreRefused) {
    constexpr std::tuple<std::string_view, std::string_view, std::string_view> slips[] = {
        {"AppConfig", "gemsToCoinsRate: 0", "gemsToCoinsRate: more than 1"},
        {"AppConfig", "gemsToStonesRate: 0.0", "gemsToStonesRate: more than 0"},
        {"AppConfig", "energyReplenishSS: 0", "energyReplenishSS: more than 0"},
        {"AppConfig", "energyInGems: 0", "energyInGems: more than 0"},
        {"AppConfig", "keepersWakeUpCost: -1", "0 or more"},
        {"AppConfig", "gardenName: garden", "gemsToCoinsRate is missing: more than 1"},
        {"TimeChestsConfig", "maxChests: 0", "more than 0"},
        {"TimeChestsConfig", "minutePrice: 0", "more than 0"},
        {"AppRaterConfig", "skipDelays: [3, -3]", "0 or more"},
        {"AppRaterConfig", "minGameDay: -4", "0 or more"},
        {"DoubleMergeConfig", "warningTime: -20", "0 or more"},
        {"WikiRewardsConfig", "distribution: [7, -2]", "0 or more"},
        {"WikiRewardsConfig", "minReward: 5, maxReward: 3", "minReward is above maxReward"},
        {"WikiRewardsConfig", "minReward: 1, maxReward: 3, distribution: [7]", "at least two parts"},
    };
    for (const auto& [record, fields, refusal] : slips) {
        const std::string line = fmt::format("{}: {{{}}}", record, fields);
        EXPECT_THAT(PackSettings(line), testing::Contains(AllOf(HasSubstr("settings.yaml:1: "), HasSubstr(refusal))))
            << line;
    }
    // It means the usual price.
    EXPECT_THAT(PackSettings("AppConfig: {keepersWakeUpCost: 0}"),
                testing::Not(testing::Contains(HasSubstr("keepersWakeUpCost"))));
}

TEST_F(PackedCatalogueTest, AWorldEndsWhereTheBoardCannotHoldIt) {
    const std::string sound = files["worlds/one.txt"];
    files["worlds/one.txt"] = "[land]\n x 990\n 1 |ooooooooooooo\n 1001 |o\n[things]\ng0 0:5000\n" + sound;
    EXPECT_THAT(PackAll(), testing::IsSupersetOf({HasSubstr("one.txt:3: the cell 1001:1 is too far away"),
                                                  HasSubstr("one.txt:4: the cell 990:1001 is too far away"),
                                                  HasSubstr("one.txt:6: the cell 0:5000 is too far away")}));
    files.erase("worlds/one.txt");
    files["worlds/one.json"] = R"({"initialState": {"layer": {"map": {"a": "box"}},
        "terrain": {"models": [{"position": {"x": 2147483647, "y": 0, "z": 0}}]}}})";
    EXPECT_THAT(PackAll(), testing::ElementsAre(HasSubstr("worlds/one.json: the cell 2147483647:0 is too far away")));
    files["worlds/one.json"] = R"({"initialState": {"layer": {"map": {"a": "box"}},
        "entities": {"position": {"map": {"a": {"position": {"x": 1e30, "y": 0, "z": 0}}}}}}})";
    EXPECT_THAT(PackAll(), testing::ElementsAre(HasSubstr("is too far away")));
    files["worlds/one.json"] = R"({"initialState": {"entities": {"mist": {"map": {"a": {"name": "North"}}}}}})";
    EXPECT_THAT(PackAll(), testing::Contains("worlds/one.json: North has no place"));
    files["worlds/one.json"] = R"({"initialState": {"entities": {"position": {"map": {"a": {}}},
        "mist": {"map": {"a": {"name": "North", "influence": [{"x": 5, "y": 7, "z": 0}]}}}}}})";
    EXPECT_THAT(PackAll(), testing::Contains("worlds/one.json: there is no land under North at 5:7"));
}

TEST_F(PackedCatalogueTest, AFileOfTheEditorGetsWhatTheTableAdds) {
    files["worlds/one.json"] = "{" + box + "}";
    EXPECT_THAT(PackAll(), testing::ElementsAre(HasSubstr("worlds/one.txt is the same world")));
    files.erase("worlds/one.txt");
    ASSERT_EQ(PackAll(), Lines{});
    const GameWorldConfig world = World("one");
    EXPECT_TRUE(world.initialState.terrain.models.empty());
    EXPECT_EQ(world.mainQuest.quests.at(0).action, "get");
    EXPECT_EQ(world.quests.at(0).id, "star_1");
    const auto isFilled = [this] {
        return !World("one").initialState.entities.storage.map.Find("a")->storageMap.IsEmpty();
    };
    EXPECT_TRUE(isFilled());
    // Older editors wrote all of that into the file.
    files["worlds/one.json"] = WriteJson(world);
    EXPECT_EQ(PackAll(), Lines{});
    files["worlds/one.json"] =
        ReplaceAll("{" + box + "}", R"("position":)",
                   R"("storage": {"map": {"a": {"contentFormulaOverrides": {"inside": "g1"}}}}, "position":)");
    ASSERT_EQ(PackAll(), Lines{});
    EXPECT_FALSE(isFilled()) << "its own formula holds";
}

TEST_F(PackedCatalogueTest, EachQuestOfALevelHasOneHome) {
    files.erase("worlds/one.txt");
    const auto packWith = [this](std::string_view quests) {
        files["worlds/one.json"] = "{" + box + ", " + std::string(quests) + "}";
        return PackAll();
    };
    constexpr std::string_view main = R"("mainQuest": {"quests": [{"action": "merge", "filter": "g0"}]})",
                               chain =
                                   R"("quests": [{"id": "Quest_1", "quests": [{"action": "merge", "filter": "g0"}]}])";
    EXPECT_THAT(packWith(main), testing::ElementsAre("tables/levels.yaml:1: worlds/one.json has quests in place of "
                                                     "`main`: take them out of one of the two"));
    EXPECT_THAT(packWith(chain), testing::ElementsAre(HasSubstr("in place of `stars`")));
    EXPECT_THAT(packWith(R"("quests": [{"id": "Quest_1"}])"),
                testing::ElementsAre("worlds/one.json: the chain Quest_1 has no quest"));
    EXPECT_THAT(packWith(R"("mainQuest": {"quests": [{"action": "dance"}]})"),
                testing::Contains(HasSubstr("there is no game action 'dance'")));

    std::string& table = files["tables/levels.yaml"];
    table = ReplaceAll(table, "main: {action: get, filter: g2}, ", "");
    files["texts/en.tsv"] = "one_goal\tMerge!";
    ASSERT_EQ(packWith(main), Lines{});
    EXPECT_EQ(World("one").mainQuest.quests.at(0).action, "merge");
    EXPECT_EQ(World("one").quests.at(0).id, "star_1");
}

TEST_F(PackedCatalogueTest, AGoalOfTheEditorIsJudgedByWhatItsOwnLevelHas) {
    files.erase("worlds/one.txt");
    std::string& table = files["tables/levels.yaml"];
    table = ReplaceAll(table, "main: {action: get, filter: g2}, ", "");
    std::string& level = files["worlds/one.json"];
    level = "{" + box + R"(, "mainQuest": {"quests": [{"action": "get", "filter": "box"}]}})";
    EXPECT_THAT(PackAll(), testing::ElementsAre("worlds/one.json: get: the player never gets box"));
    level = ReplaceAll(level, R"("position":)",
                       R"("storage": {"map": {"a": {"contentFormulaOverrides": {"inside": "box"}}}}, "position":)");
    EXPECT_EQ(PackAll(), Lines{}) << "it lies in a thing that the designer has filled";
    level = "{" + box + R"(, "mainQuest": {"quests": [{"action": "harvest", "filter": "g1"}]}})";
    EXPECT_THAT(PackAll(),
                testing::ElementsAre(HasSubstr("worlds/one.json: g1: it merges into what the goal does not count")));
}

TEST_F(PackedCatalogueTest, ALevelMayChangeATypesColumnsAndItsFurtherRows) {
    const auto overrideWith = [this](std::string_view change, EntityFactory& factory) {
        files["tables/overrides.yaml"] = fmt::format("one: {{g0: {{{}}}}}", change);
        ASSERT_EQ(PackAll(), Lines{});
        factory.AddChainTable(Content::Current().Get("ChainsCSV", "chains"), "chains");
        for (const char* table : {"entities", "entities#one"})
            factory.AddEntityTable(Content::Current().Get("EntitiesCSV", table), table);
        factory.Complete();
    };
    EntityFactory column;
    overrideWith("heal_source: 40", column);
    EXPECT_EQ(column.GetEntityDescription("g0", "one")->healSource, 40);
    EXPECT_TRUE(column.GetEntityDescription("g0", "one")->productionConfigs.Contains("b"));
    EXPECT_EQ(column.GetEntityDescription("g0", "two")->healSource, 3);

    EntityFactory row;
    overrideWith("production_time: 7, more: [{production_name: c}]", row);
    const auto& productions = row.GetEntityDescription("g0", "one")->productionConfigs;
    EXPECT_EQ(productions.Count(), 2);
    EXPECT_EQ(productions.Find("c")->productionTime, 7);

    files["tables/overrides.yaml"] = "one: {g9: {heal_source: 40}}";
    EXPECT_THAT(PackAll(), testing::Contains(HasSubstr("there is no type 'g9'")));
}

TEST_F(PackedCatalogueTest, TheTableOfEventsNamesThoseOfTheGameAndNoOther) {
    const std::string table = Pack::Packer(ProjectFolder() / "content").Read("tables/analytics.yaml");
    EXPECT_THAT(Pack({{"tables/analytics.yaml", ReplaceAll(table, " merge:", " marge:")}}, {"analytics"}),
                testing::ElementsAre(HasSubstr("the game has no event 'marge'"), HasSubstr("'merge' is missing")));
}

TEST_F(PackedCatalogueTest, ATypesOwnLineWinsOverItsChainAndThatOverItsKinds) {
    ASSERT_EQ(PackAll(), Lines{});
    EntityFactory factory;
    factory.AddChainTable(Content::Current().Get("ChainsCSV", "chains"), "chains");
    factory.AddEntityTable(Content::Current().Get("EntitiesCSV", "entities"), "entities");
    factory.Complete();
    const auto of = [&](EntityType type) -> auto& { return *factory.GetEntityDescription(type); };

    EXPECT_TRUE(factory.GetChainOf("g0")->isDragon);
    EXPECT_EQ((std::vector{of("g0").healSource, of("g1").healSource, of("g2").healSource, of("box").healSource}),
              (std::vector{3, 20, 60, 1}));
    EXPECT_EQ(of("g2").stamina, 8);
    EXPECT_EQ(of("g2").level, 2);
    EXPECT_EQ(of("g1").mergeableInto->ToString(), "(g2)");
    EXPECT_FALSE(of("g2").mergeableInto || of("box").mergeableInto);
    EXPECT_TRUE(of("g1").harvestable);
    EXPECT_EQ(of("g1").storages.Find("inside")->formula->ToString(), "((g2,(g0,g1)*2:100%):3,g0)");
    EXPECT_EQ(of("g0").productionConfigs.Find("b")->productionTime, 9);

    EXPECT_EQ(of("box").storages.Find("inside")->formula->ToString(), "(g0)");
    EXPECT_EQ(of("box_1").storages.Find("inside")->formula->ToString(), "(g1*5)");
    EXPECT_EQ(of("box_1").view, "box");
    EXPECT_FALSE(of("box_1").wikiEntityConfig.showInWiki);
}

TEST_F(PackedCatalogueTest, AWorldHasItsGroundMistThingsAndGoals) {
    ASSERT_EQ(PackAll(), Lines{});
    const GameWorldConfig world = World("one");
    const GameWorldState& state = world.initialState;

    const std::vector<CellTerrainModel>& cells = state.terrain.models;
    ASSERT_EQ(cells.size(), 6u);
    EXPECT_TRUE(cells[0].isDecorative && cells[2].superDry && cells[3].IsHealed());
    EXPECT_EQ(cells[1].healRequired, 20);
    EXPECT_EQ(cells[3].position, Cell(-1, 0, 0));
    EXPECT_EQ(cells[3].tileType, "sand");

    const auto [mistId, mist] = *state.entities.mist.map.begin();
    EXPECT_EQ(mist.name, "North");
    EXPECT_EQ(mist.influence, (Cells{{-1, 0, 0}, {0, 0, 0}}));
    EXPECT_EQ(state.entities.position.map.Find(mistId)->GetCell(), Cell(1, 1, 0));

    // Players' saves hold the ids of the design: this one must never change.
    const std::string id = "e7177150-39ad-444f-ae2c-58e7e5ed44cc";
    EXPECT_EQ((*state.interactives.map.begin()).key, id);
    ASSERT_TRUE(state.layer.map.Contains(id));
    EXPECT_EQ(*state.layer.map.Find(id), "g2");

    EXPECT_EQ(world.mainQuest.quests.at(0).filter, "g2");
    EXPECT_EQ(world.quests.at(0).quests.at(0).chain, "star_1");
    EXPECT_THAT(WriteJson(state.entities), HasSubstr(R"("content":[[{"type":{"typeId":"g0"})"));
}

TEST_F(PackedCatalogueTest, AllMistakesAreToldAtOnceWithTheirLines) {
    files["tables/drops.yaml"] =
        "formulas:\n  gift: g0\n  loop: g0,@loop\ncombos: {groups: {DEFAULT: t}, rewards: {t: [g0]}}";
    files["tables/entities.yaml"] +=
        "  a: {colour: red}\n"  // line 16
        "  b: {is: tasty}\n"
        "  c: {sell_price: much}\n"
        "  d: {size: 2}\n"
        "  e: {grow_to: 'g0,,g1'}\n"
        "  f: {merge_to: ghost}\n"
        "  g: {engineer: yes, engineer_target_filter: $Trees}\n"
        "  h: {carrier_storage: bag}\n"
        "  box: {}\n";
    files["tables/levels.yaml"] +=
        "\ntwo: {title: t, possible_rewards: g0, main: {action: get, filter: g0}, random_fill: 'Grass:1', next_level: "
        "six}";
    files["worlds/one.txt"] += "[things]\ng0 0:1\ng0 5:5\nghost 0:0\ng0 north\n";  // from line 18

    const Lines expected{"drops.yaml:3: the formula @loop holds itself",
                         "entities.yaml:16: colour: there is no such column",
                         "entities.yaml:17: there is no kind 'tasty'",
                         "entities.yaml:18: sell_price: 'much' is not",
                         "entities.yaml:19: size: a size is written as 2x3",
                         "entities.yaml:20: 'g0,,g1' is no formula",
                         "entities.yaml:21: there is no entity type 'ghost'",
                         "entities.yaml:22: there is no chain 'Trees'",
                         "entities.yaml:23: h: Carrier's storage not found",
                         "entities.yaml:24: 'box' is written twice",
                         "levels.yaml:2: random_fill:",
                         "levels.yaml:2: there is no stage 'six'",
                         "levels.yaml:2: there is no worlds/two.txt",
                         "one.txt:18: 0:1 is taken",
                         "one.txt:19: g0 has no ground at 5:5",
                         "one.txt:20: there is no entity type 'ghost'",
                         "one.txt:21: 'north' is not x:y"};
    std::vector<testing::Matcher<std::string>> refusals;
    for (const std::string& part : expected) refusals.push_back(HasSubstr(part));
    EXPECT_THAT(PackAll(), testing::UnorderedElementsAreArray(refusals));
}

TEST_F(PackedCatalogueTest, AGoalThatNobodyCouldReachIsRefused) {
    const std::pair<std::string_view, std::string_view> slips[] = {
        {"index: 3, main: {action: get, filter: g0}", "index: 2 is the next"},
        {"index: 3, challenge_time: '3,2,1', main: {action: get, filter: g0}", "there is no level 3 for the race"},
        {"wind: Storm, main: {action: get, filter: g0}", "there is no generator 'Storm'"},
        {"main: {action: get, filter: g0}", "a win offers nothing"},
        {"event_id: spring", "an island needs its wind"},
        {"possible_rewards: g0, main: {action: got_healed, count: 7, entity_to_show: g0}", "heal 7 cells finds only 5"},
        {"possible_rewards: g0, main: {action: heal, count: 2, filter: '0:0,1:0', entity_to_show: g0}",
         "heal 2 cells finds only 1"},
        {"possible_rewards: g0, main: {action: get, filter: g0}, stars: [&a {action: merge, filter: g0}, *a, *a, *a]",
         "has 3 stars"},
    };
    files["worlds/two.txt"] = files["worlds/one.txt"];
    files["tables/drops.yaml"] += "\ngenerators: {Breeze: {dropFormula: g0, timeGap: 3, stages: Garden}}";
    const std::string sound = files["tables/levels.yaml"];
    for (const auto& [level, refusal] : slips) {
        files["tables/levels.yaml"] = fmt::format("{}\ntwo: {{{}}}", sound, level);
        EXPECT_THAT(PackAll(), testing::Contains(AllOf(HasSubstr("levels.yaml:2: "), HasSubstr(refusal)))) << level;
    }
}

TEST_F(PackedCatalogueTest, AQuestNeedsItsTextAndItsMist) {
    for (const std::string& language : Orvalib::LanguageNames())
        files[fmt::format("texts/{}.tsv", language)] = "quest_seeds_desc\tMerge\n";
    files["tables/mists.yaml"] = "Hill: {North: {ForceRequired: 1}}";
    files["tables/quests.yaml"] +=
        "  lift: {action: mist_removed, filter: South, entity_to_show: g0, reward: g0}\n"
        "  after: {action: quest_complete, filter: garden/7, entity_to_show: g0, reward: g0}";

    Lines refusals = Pack(files, {"texts", "catalogue"});
    std::erase_if(refusals, [](const std::string& line) { return !line.starts_with("tables/quests.yaml"); });
    EXPECT_THAT(refusals, testing::ElementsAre("tables/quests.yaml:4: there is no mist 'South'",
                                               "tables/quests.yaml:4: there is no text 'quest_lift_desc'",
                                               "tables/quests.yaml:5: there is no quest 'garden/7'",
                                               "tables/quests.yaml:5: there is no text 'quest_after_desc'"));
    EXPECT_THAT(Pack(files, {"texts", "catalogue"}),
                testing::Contains("tables/levels.yaml:1: there is no text 'quest_action_merge'"));
}

TEST_F(PackedCatalogueTest, EachMistakeIsRefusedOnceWithItsLine) {
    struct Slip {
        std::string table, added, refusal;
    };
    const Slip slips[] = {
        {"chains", "\nOops: [a, b]", "chains.yaml:2: Oops: names and their values are expected"},
        {"chains", "\nMore: {Pines: {}}", "chains.yaml:2: Pines has no type at its titleEntityIndex"},
        {"levels", "\ntwo: 3", "levels.yaml:2: two: names and"},
        {"levels", "\ndefault: {price: -5}", "levels.yaml:2: price: 0 or more is expected"},
        {"entities", "Oops: [a, b]", "entities.yaml:16: Oops: names and"},
        {"entities", "Grass: {g3: {}}", "entities.yaml:16: 'Grass' is written twice"},
        {"entities", "  a: {more: [}", "entities.yaml:16: "},
        {"entities", "  a: {stamina: 1\n  b: {stamina: 2}\n  c: {}", "entities.yaml:16: a bracket has no other end"},
        {"entities", "  a:\n  - {stamina: 1\n  - {stamina: 2}\n  - {}", "entities.yaml:17: a bracket has no other end"},
        {"entities", "  all: 3", "entities.yaml:16: all: names and"},
        {"entities", "  a: {tiers: 4}", ":16: a list is expected"},
        {"entities", "  a: {stamina: 1, stamina: 2}", ":16: 'stamina' is written twice"},
        {"entities", "  a: {sell_price: -1}", ":16: sell_price: 0 or more is expected"},
        {"entities", "  a: {grow_time: 9-3}", ":16: grow_time: the range ends before it begins"},
        {"entities", "  a: {grow_to: g0, grow_time: 0}", ":16: what grows needs a grow_time"},
        {"entities", "  a: {merge_to: 'g0:150%'}", ":16: 150 % is more than always"},
        {"entities", "  a: {merge_to: 'g0:95,g1:5%'}", ":16: 'g1:5%' stands among weights"},
        {"entities", "  a: {rarity: 3}", ":16: rarity: '3' is not one of"},
        {"entities", "  a: {size: 0x1}", ":16: size: at least 1x1"},
        {"entities", "  a: {zone: near, more: [{extraction_zone: far}]}", ":16: extraction_zone: a has no zone 'far'"},
        {"twins", "g0,ghost: {dm_probability: 1}", "twins.yaml:1: there is no entity type 'ghost'"},
        {"twins", "g0: {}\ng1,g0: {}", "twins.yaml:2: 'g0' is written twice"},
        {"quests", "  a: {action: juggle, reward: g0}", "quests.yaml:4: there is no game action 'juggle'"},
        {"quests", "  a: {action: collect, filter: $Trees, reward: g0}", "quests.yaml:4: there is no chain 'Trees'"},
        {"quests", "  a: {action: heal, filter: '3:x', reward: g0}", ":4: '3:x' is no list of cells"},
        {"quests", "  a: {action: quest_complete, filter: garden, entity_to_show: g0, reward: g0}",
         ":4: Invalid quest uid format"},
        {"quests", "  a: {action: merge, filter: g0, reward: ghost}", ":4: there is no entity type 'ghost'"},
        {"quests", "  a: {action: merge, filter: g0}", ":4: a quest of the garden needs a reward"},
        {"quests", "  a: {action: merge, filter: g0, count: 0, reward: g0}", ":4: a goal needs a count of at least 1"},
        {"quests", "  a: {action: merge5, reward: g0}", ":4: the goal has no picture of its own"},
    };
    const Files sound = files;
    for (const auto& [table, added, refusal] : slips) {
        files = sound;
        files["tables/" + table + ".yaml"] += added;
        EXPECT_THAT(PackAll(), testing::ElementsAre(HasSubstr(refusal))) << added;
    }
}

}  // namespace
