#include "engine/content/Content.h"
#include "engine/core/Event.h"
#include "engine/core/Log.h"
#include "engine/data/Text.h"
#include "engine/device/Files.h"
#include "framework/localization/Locale.h"
#include "tests/support/ContentTest.h"
#include "tools/packer/Packer.h"

using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;

namespace {

// A slip that would do nothing in the game, or what nobody means. `from` stands in the shipped table. What is told
// names the line of `to`, or that of `at`, which may stand in another file.
struct Slip {
    std::string file, from, to, told, at = to;
    bool isAlone = false;  // nothing is packed after it
    std::string toldIn = file;
};

const Slip slips[] = {
    // ---- Names that nobody reads: headings, and those of rows and of maps within them ----
    {"tutorials", "mainTutorials:", "mainTutorial:", "nothing reads 'mainTutorial' here, only mainTutorials"},
    {"hints", "hints:\n", "hint: {}\nhints:\n", "nothing reads 'hint'"},
    {"hints", "goals:\n", "goal: {}\ngoals:\n", "nothing reads 'goal'"},
    {"market", "availability:\n", "available: {}\navailability:\n", "nothing reads 'available'"},
    {"drops", "combos:\n", "combo: {}\ncombos:\n", "nothing reads 'combo'"},
    {"levels", "timeGap: 8-12", "timeGaps: 8-12", "nothing reads 'timeGaps'"},
    {"daily-gifts", "guaranteedReward: [Coin_5, Gem_0*3, Pine", "guaranteedRewards: [Coin_5, Gem_0*3, Pine",
     "nothing reads 'guaranteedRewards'"},
    {"daily-gifts", "possibleReward: &summer", "posibleReward: &summer", "nothing reads 'posibleReward'"},
    {"events", "duration: 28", "durations: 28\n    duration: 28", "nothing reads 'durations'"},
    {"events", "all: {skippingCost", "some: {}\n    all: {skippingCost", "nothing reads 'some'"},
    {"events", "common:\n", "comon: {}\n  common:\n", "nothing reads 'comon'"},
    {"levels", "{action: get, filter: Keeper_1_1}", "{action: get, filters: Keeper_1_1}", "nothing reads 'filters'"},
    {"quests", "filter: $Woods, count: 10", "filter: $Woods, cuont: 10", "nothing reads 'cuont'"},
    {"settings", "warningTime: 20", "warnTime: 20", "nothing reads 'warnTime'"},
    {"features", "Accents: ", "Accent: yes\nAccents: ", "nothing reads 'Accent'"},
    {"currencies", "{maxValue: 400}", "{maxvalue: 400}", "nothing reads 'maxvalue'"},
    {"notifications", "LevelEnergyRestored, availableLocalizations: 2, rangeHours", "LevelEnergyRestored, rangeHour",
     "nothing reads 'rangeHour'"},
    {"mists", "KeyRequired: MistLock_1", "keyRequired: MistLock_1", "nothing reads 'keyRequired'"},
    {"territories", "rewards:\n", "reward: {}\nrewards:\n", "nothing reads 'reward'"},
    {"twins", "dm_free_probability:", "dm_fre_probability:", "nothing reads 'dm_fre_probability'"},
    {"dialogues", "{filter: CrypticTrace_0}", "{filtr: CrypticTrace_0}", "nothing reads 'filtr'"},
    {"dialogues", "  trace:  ", "  pergola:  ", "'pergola' is written twice",
     "  pergola:       {filter: '$GardenSeats"},
    {"names", "lang_tr:\n", "lang_eng: [Ada]\nlang_tr:\n", "nothing reads 'lang_eng'"},
    {"sales", "days_interval: ", "day_interval: 1, days_interval: ", "nothing reads 'day_interval'"},
    {"analytics", "social:\n", "sozial:\n", "there is no analytics service 'sozial'"},
    {"chains", "{titleEntityIndex: 2, mergeSound: sfx_merge_stones}", "{titelEntityIndex: 2}",
     "there is no such column"},

    // ---- Lines that stand wrong, and one value where there are several ----
    {"drops", "{dropFormula: FlyingHealPlant_0, timeGap: 40-80, stages: Garden}", "FlyingHealPlant_0",
     "names and their values are expected", "GardenFlyingPlants:"},
    {"drops", "  sprouts: ", "   sprouts: ", "this line does not fit those above", "sprouts: ", true},
    {"analytics", "    sessionStart: ", "   sessionStart: ", "this line does not fit those above",
     "sessionStart:", true},
    {"levels", "{action: get, filter: Mushroom_3, count: 2}", "{action: get, filter: Mushroom_3 count: 2}",
     "between brackets, a comma follows each value", "filter: Mushroom_3 count", true},
    {"twins", "  dm_probability:", "\tdm_probability:", "this line does not fit those above", "dm_probability:", true},
    {"speeches", "question: ", " question: ", "the lines above are indented, and this one is not", "game: ", true},
    {"territories", "PremiumB:   ''", "PremiumB:   '", "a quote has no other end", "PremiumB:", true},

    // ---- Values that cannot be meant ----
    {"time-chests", "[15m, 1h, 4h]", "[15, 1h, 4h]", "'15' is no time"},
    {"time-chests", "[2h, 4h, 8h]", "[2h, 4h]", "3 times are expected"},
    {"levels", "  main: {action: get, filter: LifeSpring_1", "  index: 0\n  main: {action: get, filter: LifeSpring_1",
     "the map shows no level 0"},
    {"levels", "'150,120,95'", "'2.5,2,1.5'", "challenge_time: ten seconds or more is expected"},
    {"settings", "energyReplenishSS: 180", "energyReplenishSS: 180000",
     "energyReplenishSS: more than 0, and up to a day"},
    {"sales", "duration: 2880", "duration: 48", "duration: an hour or more, in minutes,"},
    {"events", "announcementDuration: 2 ", "announcementDuration: 172800 ", "up to a hundred years, in days,"},
    {"events", "startTimeLimit: '1970-01-01T00:00:00Z'", "startTimeLimit: '1.1.2027'", "'1.1.2027' is no date",
     "startTimeLimit: ", true},
    {"notifications", "rangeHours: 9-20", "rangeHours: 20-9", "rangeHours goes from an hour to a later one"},
    {"currencies", "{startValue: 30, maxValue: 30}", "{startValue: 300, maxValue: 30}", "Energy is above its maxValue"},
    {"daily-gifts", "HealItem_2*2, Coin_2*3, Keeper_3_0*3]", "HealItem_2*2, Coin_2*3]",
     "a week has 7 gifts, and here are 6"},
    {"names", "[Acorn, Alma, ", "[Alma, ", "lang_en has "},
    {"worlds/level_5.txt", "   3 | 111222233-", "   3 |111222233-", "there is no land at 6:3", "   3 | ..s..s....\n"},
    {"levels", "next_level: before_garden_level_6", "next_level:  before_garden_level_4",
     "next_level: only a level further down may follow"},
    {"mists", "MistRiver_01:      {ForceRequired: 55}", "MistRiver_01:      {}",
     "MistRiver_01 needs its ForceRequired"},
    {"levels", "- {action: get, filter: Statue_2}", "- {action: get, filter: Statue_2, reward: Coin_5}",
     "star_2 would bring a star in place of Coin_5", "level_3:\n  price: 3"},
    {"levels", "level_4:\n", "level_4:\n  products: healitem_2_level\n", "products: only a level with a challenge_time",
     "  products: healitem_2_level"},
    {"entities", "experience_event_id: festival", "experience_event_id: feast", "there is no festival 'feast'"},
    {"entities", "territory_key: [Gazebo,", "territory_key: [Gazbo,", "there is no territory 'Gazbo'"},
    {"dialogues", "SecondKeeperSpawned:      {filter: SecondKeeperSpawned}",
     "SecondKeeperSpawned:      {filter: ThirdKeeperSpawned}", "there is no flag 'ThirdKeeperSpawned'"},
    {"twins", "dm_probability: 0.08", "dm_probability: 8", "dm_probability: from 0 to 1 is expected"},
    {"twins", "double_merge_lifetime: 180", "double_merge_lifetime: -180", "double_merge_lifetime: more than 0"},
    {"hints", "showingTime: 16, triggeringTime: 16, removeAfterTriggering: yes", "showingTime: -14",
     "showingTime: 0 or more"},
    {"drops", "Coin_1:5", "Coin_1:-5", "is no formula"},
    {"entities", "'Coin_1:40,Flowerbed_1:9,Gem_0'", "'Coin_1 40,Flowerbed_1:9,Gem_0'",
     "a blank where a sign is missing"},
    {"drops", "Pond_1:2,Hive_1,LifeSpring_1,Cloud_0", "Pond_1:2,Hive_1,@sprouts", "the formula @furniture holds itself",
     "  furniture: "},
    {"speeches", "dream:    3", "dream:    -3", "a weight of 0 or more"},
    {"sales", "  all: 1\n", "  StarterPack: {StarterPack: -1}\n", "a weight of 0 or more"},
    {"events", "october:\n", "october:\n  calendar: {startTime: '2020-01-01', duration: 20}\n", "october is over"},
    {"market", "{currency: Gem, refillable_max_quantity: 1, refillable_period: 28d", "{refillable_period: 28",
     "'28' is no time, such as 7d"},
    {"quests", "reward: HealItem_2*2}", "reward: HealItem_2:5%}", "'HealItem_2:5%' may give nothing"},
    {"levels", "'HealPlant_2$2*2:3,Statue_0$2*2:2,LifeSpring_0$3'", "'HealPlant_2$2*2:0,Statue_0$2*2:0'",
     "may give nothing at all"},
    {"twins", "HealPlant_5:                            {double_merge_buy_price: 7}",
     "HealPlant_5: {double_merge_buy_price: 0}", "HealPlant_5 needs a double_merge_buy_price"},
    {"events", "  starts: {action: got_life_force, count: 430}\n", "", "festival needs a startTime", "festival:"},
    {"worlds/mists.txt", "-10:4", "-100:40", "the heart of MistPond_02 does not lie under it"},
    {"chains", "Landmarks:\n", "Insects: {Moths: {}}\nLandmarks:\n", "there is no text 'moths_chain'"},
    {"entities", "Helpers:\n", "Moths: {Moth_0: {}}\nHelpers:\n", "there is no text 'moth_0_name'"},
    {"mists", "MistPond_04:       {ForceRequired: 560}", "MistPond_04: {ForceRequired: 560, KeyRequired: MistLock_0}",
     "MistLock_0 opens another mist already", "MistIvy_01:"},
    {"entities", "  Keeper_2_2: {", "  Keeper_2_4: {is: great}\n  Keeper_2_2: {",
     "Keeper_2_4 would merge into Keeper_2_2", "  Keeper_2_2: {"},
    {"market", "{days: 30,", "{days: 0,", "gem_calendar needs days, and an everyDayReward"},
    {"market", "price: 250, entities: Cloud_2", "price: 2,50, entities: Cloud_2", "'50' stands alone behind a comma"},
    {"settings", "gemsToCoinsRate: 100", "gemsToCoinsRate: 1", "gemsToCoinsRate: more than 1"},
    {"settings", "timeGapBetweenRewards: 72000000", "timeGapBetweenRewards: 72000", "from an hour to a day"},
    {"levels", "heal, count: 6, entity_to_show: HealItem_1}\n  challenge_time: '75,60,45'",
     "heal, entity_to_show: HealItem_1}\n  challenge_time: '45,60,75'", "each win asks for a shorter time",
     "'45,60,75'"},
    {"sales", "[[3, 4, 25]", "[[3, 4, 50]", "3 is not 50% less than 4"},
    {"quests", "reward: Coin_5*3}", "reward: Coin_5*0}", "what comes *0 never comes"},
    {"levels", "next_level: before_garden_level_3", "next_level: before_garden_level_4", "the map shows no level -4",
     "index: -4"},
    {"entities", "harvestable_formula: 'Coin_0:3,Coin_1'", "harvestable_formula: 'Coin_0$3,Coin_1'",
     "harvestable_formula: only rewards have prices"},

    // ---- Events and products ----
    {"events", "2: MistPond_01", "7: MistPond_01", "'SphereChest_HealOrb_7'", "freeReward: SphereChest_HealOrb"},
    {"events", "trader: ui", "squirrel: ui", "Id:trader wasn't found", "october:"},
    {"events", "october:\n", "test_spring: {stages: {}}\noctober:\n", "nobody would earn experience", "test_spring: {"},
    {"events", "test_spring: {", "test_spring: {", "there is no product with the battle_pass_premium 'test_spring'"},
    {"events", "test_spring: {", "test_spring: {", "from 1 to 3 stages with premiumShowInDialog are expected"},
    {"events", "test_spring: {", "test_spring: {", "there is no text 'test_spring_widget_title'"},
    {"events", "dropFormula: Cloud_2}\n  - {progress: 0.3,", "dropFormula: Cloud_2}\n  - {progress: 0.151,",
     "at least one purchase", "progress: 0.151"},
    {"events", "freeReward: Gem_0*3, premiumReward: Gem_1*2", "freeReward: Gem_0*3",
     "who has paid for the ticket gets nothing here"},
    {"events", "freeReward: AlarmClock_0*2", "freeReward: 'AlarmClock_0,Coin_2*2'", "gives one of several things"},
    {"daily-gifts", "&spring Coin_3:5,HealItem_2:4", "&spring Coin_3:5,HealItem_2*3:4",
     "single things with their weights"},
    {"sales", "costs: [1], content: 'HealItem_5:", "costs: [1], content: 'HealItem_5*3:",
     "the bag holds one of each thing, and not HealItem_5*3"},
    {"levels", "replays_rewards: Crystal_3", "replays_rewards: 'Crystal_3,Gem_0'",
     "replays_rewards: one kind of thing"},
    {"events", "dropFormula: Cloud_1,", "dropFormula: Cloud_1*3,",
     "each purchase gives one thing, and not 'Cloud_1*3'"},
    {"events", "skippingCost: 15", "skippingCost: 0", "skippingCost: more than 0"},
    {"events", "prices: [4, 6, 8]", "prices: [4, 0, 8]", "prices: more than 0"},
    {"currencies", "exchangePrice: 5", "exchangePrice: 0", "exchangePrice: more than 0"},
    {"currencies", "exchangeCurrency: Coin, ", "", "Currency_october needs exchangeCurrency", "october:", false,
     "events"},
    {"market", "entities: Fountain_3}", "entities: Fountain_2}",
     "fountain_3_stone holds the same as fountain_2_stone, and costs more", "    fountain_3_stone:"},
    {"market", "entities: Cloud_0}", "entities: Ghost}", "there is no entity type 'Ghost'"},
    {"market", "entities: Cloud_2}", "entities: Cloud_2*two, loc: price_free}", "'two' is no count"},
    {"market", "entities: Pine_3}", "entities: Pine_3, loc: nowhere}", "there is no text 'nowhere'"},
    {"market", "entities: Grass_4}", "entities: Grass_4, currency: Pearl}", "there is no currency 'Pearl'"},
    {"market", "entities: _Gems}", "entities: _Gems, territories: Fog}", "there is no mist 'Fog'"},
    {"market", "gems_6:  ", "gems_7:  ", "there is no text 'product_gems_7'"},
    {"market", "gem_calendar_first:     {price: free", "gem_calendar_first:     {price: 7", "no tab sells instalments"},
    {"market", "festival_ticket:  ", "test_ticket:  ", "there is no text 'product_test_ticket'"},
    {"market", "time_levels: []", "toys: []\n  time_levels: []", "nothing reads 'toys' here, only main"},
    {"market", "[for_coins, for_bricks,", "[for_coins, for_love,", "there is no group of products 'for_love'"},
    {"market", "creaturehome_0_stone:", "creaturehome_0_stone:", "no tab sells for_bricks"},
    {"market", "everyDayReward: gem_calendar_day", "everyDayReward: air", "there is no product 'air'"},
};

// What is well written and does not fit together. It is told only where all is well written.
const Slip misfits[] = {
    {"tutorials", "setName: goals", "setName: levels_before_garden", "startLevel: before_garden_level_1 is needed",
     "  gardenName: ", false, "settings"},
    {"mists", "MistRiver_03:      {ForceRequired: 95}", "MistRiver_03: {ForceRequired: 11}",
     "MistRiver_03 asks for less than the mist before it, 70"},
    {"mists", "MistPond_04:       {ForceRequired: 560}", "MistPond_04: {ForceRequired: 5600}",
     "the keepers who lift the mist before it grow to "},
    {"quests", "filter: MistGreenhouse_03", "filter: MistPond_02",
     "the quest waits for a power of 400, and a later one"},
    {"entities", "River, Pond]", "Pond, River]", "TerritoryKey_Bridge is the landmark of Pond, and not of River",
     "  bridge: ", true, "quests"},
    {"levels", "filter: '2:1,1:2,-1:3'", "filter: '2:1,1:2,-1:33'", "there is no land at -1:33"},
    {"entities", "experience_amount: 25", "experience_amount: ''", "what gives experience needs an experience_amount"},
    {"entities", "  Rock_0: {}", "  Rock_0: {currency_source_type: Energy, currency_source_amount: 5}",
     "a purse with a maxValue needs a pile for the rest"},
    {"entities", "storage_size: [3, 5, 5, 5]", "storage_size: [0, 5, 5, 5]", "what holds things needs a storage_size",
     "  LifeSpring_0: {}"},
    {"entities", "rest_place_time: [210, 160, 100, 55]", "rest_place_time: [210, 160, 100, 55, 20]",
     "the list has 5 values, and only 4 are read"},
    {"market", "gems: [gems, subscription]", "gems: [subscription]", "no tab sells gems", "    gems_1:", true},
    {"market", "crystal_4_gem:          {min_quests_to_open: 184", "crystal_4_gem: {min_quests_to_open: 1600",
     "1600 quests are never done"},
    {"settings", "tierProgression: '60,110'", "tierProgression: '60,1250'", "1250 quests are never done"},
    {"levels", "  - {action: merge5, filter: $FruitTrees}\n", "", "a level has 3 stars", "level_5:\n  price: 5"},
    {"entities", "    stamina: 6\n", "    stamina: 0\n", "who harvests needs a stamina", "Keeper_1_1: {is: little"},

    {"entities", "grow_to: Mushroom_2", "grow_to: Mushroom_0", "what grows becomes no smaller"},
    {"levels", "'Flowerbeds:1:4'", "'Flowerbeds:1:14'", "Flowerbeds has no types from 1 to 14"},

    // ---- What no player can ever get or do ----
    {"entities", "  Flowerbed_6: {", "  Flowerbed_6: {merge_to: '', ", "nothing gives the player Flowerbed_7",
     "  Flowerbed_7: {"},
    {"quests", "{action: merge, filter: Flowerbed_1,", "{action: harvest, filter: $Woods,",
     "harvest: nothing of $Woods can be harvested"},
    {"quests", "{action: merge, filter: $Shells, count: 3", "{action: merge, filter: Flowerbed_7, count: 4",
     "merge: nothing of Flowerbed_7 can be merged"},
    {"quests", "collect, filter: '$Keepers_5:1+'", "collect, filter: '$Keepers_5:5+'",
     "nothing of $Keepers_5:5+ can be had"},
    {"quests", "frogs:           {action: harvest", "frogs:           {action: tap",
     "nothing of $Ponds can be used by a tap"},
    {"quests", "rain_chests:     {action: tap, filter: '#Chests'",
     "rain_chests:     {action: storage_exhausted, entity_to_show: Chest_1, filter: $Rocks",
     "nothing of $Rocks can run empty"},
    {"quests", "levels_5:        {action: progress, count: 9,", "levels_5: {action: progress, count: 150,",
     "there are only "},
    {"quests", "got_life_force, count: 95", "got_life_force, count: 145000", "nobody ever has a power of 145000"},
    {"quests", "territory_key_revived, filter: Pond", "territory_key_revived, filter: PremiumA",
     "the garden has no landmark of PremiumA"},
    {"quests", "filter: MistRiver_02", "filter: PremiumB_01", "only money lifts PremiumB_01"},
    {"quests", "buy_entities, filter: ButterflyBush_0", "buy_entities, filter: Reed_2", "no shop sells Reed_2"},
    {"quests", "buy_entities, filter: $Fountains", "buy_entities, filter: Keeper_8_2", "no shop sells Keeper_8_2"},
    {"quests", "'UnbuiltCreatureHome_0,$CreatureHomes', entity_to_show: CreatureHome_0, reward: Chest_2",
     "Crystal_4, reward: Chest_2", "garden_1/45 wishes for crystal_4_gem, which opens only after ", "guest_house:"},
    {"market", "  keeper_7_gem:     {",
     "  lifespring_2_stone: {action: quest_complete, filter: garden_1/82}\n  keeper_7_gem:     {",
     "garden_1/82 wishes for lifespring_2_stone, which opens only after quest garden_1/82",
     "buy_entities, filter: $LifeSprings", false, "quests"},
    {"worlds/garden.txt", "-aaa-aoox-", "-aaa-xoox-", "the dead ground at -6:-13 can never wake"},
    {"worlds/garden.txt", "Keeper_1_0           -3:0 -2:-2 -1:0", "Keeper_1_0           -3:0 -2:-2",
     "no keeper can hatch", "  -6 |o-d    -"},
    {"worlds/level_3.txt", "start   0 0 4\n", "start   0 0 4\nbounds  0 -9 12 18\n",
     "the bounds of the camera leave out", "   4 | 1 1111"},
    {"worlds/garden.txt", "TerritoryKey_Windmill 10:3\n", "", "the garden has no landmark of Windmill",
     "  Windmill: ", false, "territories"},
    {"worlds/garden.txt", "MistKey_0 ", "MistKey_1 ", "MistIvy_01 opens only with MistKey_0, which nothing gives",
     "MistIvy_01:", false, "mists"},
    {"entities", "MistKey_0: {is: opens, ", "MistKey_0: {is: opens, removable: yes, ", "MistKey_0 can be sold",
     "MistIvy_01:", true, "mists"},
    {"entities", "MistKey_1: {is: opens, extraction_trigger: bought", "MistKey_1: {is: opens",
     "a tap would use up MistKey_1", "MistMoon_01:", false, "mists"},
    {"mists", "MistPond_03:       {ForceRequired: 480}", "MistPond_03: {ForceRequired: 480, KeyRequired: Pond_0}",
     "Pond_0 has no key_entity_type"},
    {"entities", "Flowerbed_3: {", "Flowerbed_3: {merge_to: '', ", "get: the player never gets Flowerbed_5",
     "filter: Flowerbed_5}", false, "levels"},
    {"levels", "level_11:\n  price: 6\n", "level_11:\n  price: 50\n", "the purse never holds more than 30 Energy",
     "price: 50\n"},
    {"levels", "main: {action: get, filter: Statue_2}", "main: {action: mail_received, entity_to_show: Coin_0}",
     "mail_received never happens in a level"},
    {"overrides", "{storage_formula: Lantern_0}", "{storage_formula: 'Lantern_0:0,Coin_0'}", "of Lantern_2 can be made",
     "filter: Lantern_2, count: 2", false, "levels"},

    // ---- What is sold, and holds nothing ----
    {"market", "gems_3:                 {price: 5, gems: 265}", "gems_3: {price: 5}", "gems_3 holds nothing"},
    {"sales", "{gems: 170, entities: EggsBasket_6_0}", "{}", "starter_pack_5 holds nothing", "starter_pack_5:"},
    {"market", "gem_calendar_day:       {price: free, gems: 14}", "gem_calendar_day:  {price: free}",
     "gem_calendar_day holds nothing"},

    // ---- Money for nothing, and nothing for money ----
    {"market", "price: 200, entities: _Gems", "price: 20, entities: _Gems",
     "gem_0_gold costs 20 Coin, and a price paid in gems brings back 100"},
    {"market", "price: 160, entities: Fountain_4", "price: 1, refillable_max_quantity: 0, entities: Coin_4",
     "fountain_4_gem costs 1 Gem, and gem_0_gold brings back"},
    {"market", "price: 30, entities: AlarmClock_0", "price: 30, coins: 60, loc: price_free",
     "what it holds brings back 60"},
    {"market", "{price: 45, entities: HealItem_3}", "{price: 45, entities: Coin_4}", "what it holds brings back 130"},
    {"levels", "Crystal_1$6*2,", "Gem_3$4,", "Gem_3 costs 4 Gem, and what it holds brings back 40"},
    {"levels", "Crystal_1$6,", "Gem_1$4,", "Gem_1 costs as many gems as it holds"},
    {"levels", "'Fountain_1$3:3,", "'EggsBasket_5_0$180:0,", "it is never free, and the shop sells it"},
    {"market", "price: 15, entities: HealItem_2", "price: 0, entities: HealItem_2", "needs a price, or the word free"},
    {"market", "{price: 60, price_balance_step", "{price: 6000, price_balance_step",
     "a new purse holds only 1500 Coin"},
    {"market", "gems_4:                 {price: 10, gems: 550", "gems_4: {price: 10, gems: 55",
     "gems_4 costs more than gems_2, and holds no more"},
    {"market", "{price: free}", "{price: free}", "gem_calendar costs more than gems_2", "gem_calendar:  "},
    {"market", "gem_calendar_day:       {price: free, gems: 14}", "gem_calendar_day: {price: free, gems: 1400}",
     "gems_5 costs more than gem_calendar", "gems_5:", true},
    {"entities", "Coin_5: {rarity: Epic}", "Coin_5: {rarity: Epic, currency_source_amount: 4}",
     "3 Coin_4 bring 390 Coin, and merge into what brings 4", "Coin_4: {rarity"},
    {"entities", "merge_to: Coin_5", "merge_to: Coin_0", "3 Honey_3 bring 330 Coin, and merge into what brings 1"},
    {"entities", "  HealItem_1: {}", "  HealItem_1: {heal_source: 0}", "3 HealItem_0 bring 3 dew", "HealItem_0: {}"},

    // ---- A goal that can be wasted ----
    {"overrides", "time_level_3: {$Stones: {currency_source_amount: 0}}", "",
     "Stone_1: a tap takes what the goal is made of", "time_level_3:", false, "levels"},
    {"overrides", "time_level_2: {BerryBush_3: {merge_to: ''}}", "",
     "BerryBush_3: it merges into what the goal does not count", "time_level_2:", false, "levels"},
    {"levels", "main: {action: get, filter: Crystal_2}", "main: {action: tap, filter: Coin_1}",
     "Coin_1: it merges into what the goal does not count", "level_20:\n  price"},
    {"overrides", "$Coins,$Stones,$Gems: *worthless", "$Stones,$Gems: *worthless",
     "Coin_0: a tap takes what the goal is made of", "level_20:\n  price", false, "levels"},
    {"levels", "main: {action: get, filter: Coin_3, count: 3}", "main: {action: tap, filter: $Coins, count: 3}",
     "tap: nothing of $Coins can be used by a tap"},
    {"overrides", "Chest_0: {merge_to: ''}}", "}", "Chest_0: a merge loses what it holds", "level_6:\n  price", false,
     "levels"},

    // ---- Events and sales ----
    {"events", "premiumReward: Coin_4}\n    - {experience: 300,", "premiumReward: Coin_4}\n    - {experience: 1,",
     "grows from stage to stage", "experience: 1,"},
    {"entities", "currency_source_type: Currency_october", "currency_source_type: Coin",
     "has the currency_source_type 'Currency_october'", "october:", false, "events"},
    {"sales", "  starter_pack_4: ", "  starter_pack_9: ", "Can't find the product starter_pack_4", "  StarterPack:"},
    {"sales", "premium_territory_2_7:  {price: 7}", "premium_territory_2_7:  {price: 77}",
     "premium_territory_2_5 does not cost 28% less than premium_territory_2_7", "  premium_territory_2_5:"},
    {"sales", "premium_territory_1_6:  {price: 6, discount: 40}", "premium_territory_1_6: {price: 7, discount: 40}",
     "does not cost 40% less"},
    {"sales", "premium_territory_2_2:  {price: 2, discount: 72}", "premium_territory_2_2:  {price: 2, discount: 71}",
     "with discount 72% not found", "  PremiumTerritory_2:"},
    {"sales", "BundleCoins: Coin_6*6, Gem_4", "BundleCoins: Coin_0*6, Gem_4", "whose money is worth only 130 gems"},
    {"sales", "Gem_4*2\n    BundleStone: Stone_4*16\n", "Gem_4*2\n", "has no contents for the price 8",
     "  BundleStone:"},
    {"sales", "bundle_coins_3:   {", "bundle_coins_3: {entities: Coin_1, ", "may hold no entities", "  BundleCoins:"},
};

// Packs the content with these slips.
void ExpectTold(const std::vector<Slip>& together, const std::set<std::string_view>& packages) {
    const TempFolder content;
    CopyContent({}, content.path);
    const auto pathOf = [&](const std::string& file) {
        return file.find('/') == file.npos ? fmt::format("tables/{}.yaml", file) : file;
    };
    for (const Slip& slip : together) {
        const std::filesystem::path file = content.path / pathOf(slip.file);
        std::string text = ReadFile(file);
        const std::string_view found = FindLike(text, slip.from);
        ASSERT_TRUE(found.data()) << slip.file << " no longer has " << slip.from;
        WriteFile(file, ReplaceAll(text, found, slip.to));
    }

    Lines told;
    const Subscription warnings =
        LogEvent().Subscribe([&](LogType, std::string_view text) { told.emplace_back(text); });
    Pack::Packer packer(content.path);
    packer.Run(packages);
    told.insert(told.end(), packer.Refusals().begin(), packer.Refusals().end());
    for (const Slip& slip : together) {
        const std::string text = ReadFile(content.path / pathOf(slip.toldIn));
        const std::string_view found = FindLike(text, slip.at);
        ASSERT_TRUE(found.data()) << slip.toldIn << " no longer has " << slip.at;
        const auto line = 1 + std::count(text.data(), found.data(), '\n');
        const auto isTold = [&](const std::string& refusal) { return FindLike(refusal, slip.told).data() != nullptr; };
        EXPECT_THAT(
            told, Contains(AllOf(HasSubstr(fmt::format("{}:{}: ", pathOf(slip.toldIn), line)), testing::Truly(isTold))))
            << slip.told;
    }
}

// Most slips go into the content at once, since packing takes a while.
TEST_F(ContentTest, EachSlipInTheTablesIsToldWithItsLine) {
    for (const std::span<const Slip> table : {std::span<const Slip>(slips), std::span<const Slip>(misfits)}) {
        std::vector<Slip> together;
        for (const Slip& slip : table)
            if (slip.isAlone) ExpectTold({slip}, AllPackagesButMedia());
            else together.push_back(slip);
        ExpectTold(together, AllPackagesButMedia());
    }
}

// What looks odd, and is meant.
TEST_F(ContentTest, RightDesignsPass) {
    std::vector<ContentChange> designs{
        // It comes only as a reward that costs gems.
        {"tables/chains.yaml", "  Lanterns: ", "  Gnomes: {}\n  Lanterns: "},
        {"tables/entities.yaml", "\nLanterns:\n", "\nGnomes: {Gnome_0: {view: Statue_0}}\n\nLanterns:\n"},
        {"tables/levels.yaml", "Rock_2$2:2'", "Rock_2$2:2,Gnome_0$12:0'"},
        // A name with a blank, as the editor takes it, and a goal that a tap uses up because it counts taps.
        {"tables/levels.yaml", "\n# ---- Against the clock", R"(
Coin Wood:
  main: {action: tap, filter: $Coins, count: 2}
  stars: [{action: get, filter: Lantern_1}, {action: get, filter: Wood_1}, {action: get, filter: Rock_3}]
  possible_rewards: Coin_2$2

# ---- Against the clock)"},
        {"worlds/Coin Wood.txt", "", ReadFile(ProjectFolder() / "content/worlds/level_9.txt")},
        // A ruin belongs to no chain, like the coins that fly into the purse.
        {"tables/levels.yaml", "main: {action: merge, count: 18, entity_to_show: GardenSeat_1}",
         "main: {action: harvest, filter: RuinedGreenhouse_0}"},
        {"worlds/level_21.txt", "\nGardenSeat_1 ", "\nRuinedGreenhouse_0 "},
        // The first lessons may be levels.
        {"tables/tutorials.yaml", "setName: goals", "setName: levels_before_garden"},
        {"tables/settings.yaml", "  gardenName: ", "  startLevel: before_garden_level_1\n  gardenName: "},
        // Later players have more room in the purse, and more power.
        {"tables/market.yaml", "{min_quests_to_open: 160, price: 2400,", "{price: 5000,"},
        {"tables/market.yaml", "  keeper_7_gem:     {", "  statue_4_gold: {filter: Statue_3}\n  keeper_7_gem:     {"},
        {"tables/mists.yaml", "MistPond_04:       {ForceRequired: 560", "MistPond_04: {ForceRequired: 1200"},
        // A gift of the week, an offer for once, and a pack that gives something else.
        {"tables/market.yaml", "entities: PiggyBank_0, refillable_max_quantity: 3",
         "gems: 5, refillable_max_quantity: 1"},
        {"tables/sales.yaml", "{gems: 170, entities: EggsBasket_6_0}", "{gems: 900}"},
        {"tables/market.yaml", "gems_4:                 {price: 10, gems: 550",
         "gems_4: {price: 10, gems: 40, coins: 9000"},
    };
    for (const std::string& language : Orvalib::LanguageNames())
        designs.push_back({fmt::format("texts/{}.tsv", language), "",
                           "\ngnomes_chain\tGnomes\ngnome_0_name\tGnome\ngnome_0_desc\tGnome\n"
                           "Coin Wood_title\tCoin Wood\nCoin Wood_desc\tCoin Wood\n"});
    const TempFolder content;
    CopyContent(designs, content.path);
    // Worlds that come back from the editor, and what a text editor keeps beside a file that is being changed.
    for (const std::string world : {"garden", "level_9", "restored"}) {
        remove(content.path / "worlds" / (world + ".txt"));
        copy(Content::ShippedFolder() / "worlds" / (world + ".json"), content.path / "worlds");
    }
    for (const char* file : {"#quests.yaml#", "quests.yaml~", ".quests.yaml.swp"})
        WriteFile(content.path / "tables" / file, "garden_1:");
    Pack::Packer packer(content.path);
    packer.Run(AllPackagesButMedia());
    EXPECT_EQ(packer.Refusals(), Lines{});
    packer.Save(folder.path);

    // Only what it has written may go again.
    for (const char* file : {"garden.txt", "mine.json"}) WriteFile(folder.path / "worlds" / file, "");
    Pack::Packer(folder.path / "nothing").Save(folder.path);
    EXPECT_FALSE(exists(folder.path / "worlds/garden.json"));
    EXPECT_TRUE(exists(folder.path / "worlds/garden.txt") && exists(folder.path / "worlds/mine.json"));
}

// What follows from it would hide it.
TEST_F(ContentTest, AFileThatIsNotReadIsToldWithoutItsConsequences) {
    const ContentChange slips[] = {{"worlds/garden.txt", "[land]", "[lnad]"},
                                   {"worlds/garden.txt", "[things]", "[thing]"},
                                   {"worlds/level_9.json", "", "{"},
                                   {"texts/de (1).tsv", "", "win\tSieg\n"}};
    for (const ContentChange& slip : slips) {
        const TempFolder content;
        CopyContent({slip}, content.path);
        if (slip.file.ends_with(".json")) std::filesystem::remove(content.path / "worlds/level_9.txt");
        Pack::Packer packer(content.path);
        packer.Run(AllPackagesButMedia());
        EXPECT_THAT(packer.Refusals(), testing::ElementsAre(HasSubstr(slip.file))) << slip.to;
    }
}

}  // namespace
