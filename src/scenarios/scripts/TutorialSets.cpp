#include "scenarios/scripts/TutorialSets.h"

#include <algorithm>

#include "scenarios/scripts/Scripts.h"

namespace App {
namespace {

using namespace Tutorials;

constexpr std::string_view names[] = {
    "regularBalance",
    "balance_april_2021",
    "balance_md",
    "no_basket_just_eggs",
    "no_basket_just_eggs_v2",
    "new_balance_with_fade",
    "dialogues_tutorial",
    "levels_before_garden",
    "camera_on_T2_key_object",
    "levels_before_garden_v2",
    "tutorial_accents",
    "tutorial_accents_camera_fly",
    "no_basket_just_eggs_accents",
    "goals",
};

// A mask of sets has one bit for each name.
constexpr unsigned Set(std::string_view name) { return 1u << (std::ranges::find(names, name) - std::begin(names)); }

constexpr unsigned regular = Set("regularBalance"), april = Set("balance_april_2021"), md = Set("balance_md");
constexpr unsigned oneEgg = Set("no_basket_just_eggs"), eggsV2 = Set("no_basket_just_eggs_v2");
constexpr unsigned fade = Set("new_balance_with_fade"), dialogues = Set("dialogues_tutorial");
constexpr unsigned levelsV1 = Set("levels_before_garden"), levelsV2 = Set("levels_before_garden_v2");
constexpr unsigned cameraT2 = Set("camera_on_T2_key_object"), accents = Set("tutorial_accents");
constexpr unsigned cameraFly = Set("tutorial_accents_camera_fly"), eggsAccents = Set("no_basket_just_eggs_accents");
constexpr unsigned goals = Set("goals");

constexpr unsigned none = 0, all = (1u << std::size(names)) - 1, newer = all & ~regular;
constexpr unsigned levelsFirst = levelsV1 | levelsV2;
constexpr unsigned twoEggs = eggsV2 | eggsAccents | goals;
constexpr unsigned mdBasket = md | cameraT2 | accents | cameraFly;

constexpr unsigned hidesLevels = md | oneEgg | twoEggs | accents | cameraFly | levelsV1;

template <auto script, auto argument>
Script With() {
    return script(argument);
}

const struct {
    Script (*build)();
    unsigned sets;
} scripts[] = {
    {With<LevelBeforeGardenScenario_1, false>, levelsV1},
    {With<LevelBeforeGardenScenario_1, true>, levelsV2},
    {With<LevelBeforeGardenScenario_2, false>, levelsV1},
    {With<LevelBeforeGardenScenario_2, true>, levelsV2},
    {With<LevelBeforeGardenScenario_3, false>, levelsV1},
    {With<LevelBeforeGardenScenario_3, true>, levelsV2},
    {With<LevelBeforeGardenScenario_4, false>, levelsV1},
    {With<LevelBeforeGardenScenario_4, true>, levelsV2},
    {With<LevelBeforeGardenScenario_5, false>, levelsV1},
    {With<LevelBeforeGardenScenario_5, true>, levelsV2},
    {With<LevelBeforeGardenScenario_6, false>, levelsV1},
    {With<LevelBeforeGardenScenario_6, true>, levelsV2},

    {GardenTutorial_1, regular},
    {With<GardenTutorial_1_nb, false>, april},
    {GardenTutorial_1_md, md | oneEgg | eggsV2 | cameraT2},
    {With<GardenTutorial_1_nb, true>, fade},
    {GardenTutorial_1_dialogues, dialogues},
    {GardenTutorial_1_levels_before_garden, levelsV1},
    {GardenTutorial_1_levels_before_garden_v2, levelsV2},
    {GardenTutorial_1_accents, accents | eggsAccents},
    {GardenTutorial_1_accents_camera_fly, cameraFly},
    {GardenTutorial_1_goals, goals},

    {GardenTutorial_2, regular},
    {FirstMistOnT2Tutorial, cameraT2},
    {KoReviveTutorial, goals},
    {RewardOrbTutorial, accents | cameraFly | eggsAccents | goals},
    {SellAndRemoveLockActionTutorial, eggsAccents | goals},
    {UnlockLevelsTutorial_md, mdBasket | oneEgg},
    {UnlockLevelsTutorial_no_basket_just_eggs_v2, twoEggs},
    {UnlockLevelsTutorial_dialogues, dialogues | levelsFirst},
    {RewardsDialogTutorial, all},
    {OrbsTutorial, all},
    {ChestsTutorial, all},
    {CoinsTutorial, all},
    {StonesTutorial, regular},
    {StonesTutorial_nb, newer},

    {MarketTutorial_1, regular},
    {MarketTutorial_2, regular},
    {MarketTutorial_2_nb, april | fade},
    {MarketTutorial_2_md, mdBasket},
    {MarketTutorial_2_no_basket_just_eggs, oneEgg},
    {MarketTutorial_2_no_basket_just_eggs_v2, twoEggs},
    {MarketTutorial_2_dialogues, dialogues},
    {MarketTutorial_2_levels_before_garden, levelsFirst},
    {EggBasket_1_0_TapTutorial, oneEgg},

    {DragonBookTutorial, regular | april | fade},
    {DragonBookTutorial_md, mdBasket | oneEgg},
    {DragonBookTutorial_no_basket_just_eggs_v2, twoEggs},
    {DragonBookTutorial_dialogues, dialogues | levelsFirst},
    {GazeboDoubleTapArrowTutorial, mdBasket | oneEgg},
    {WikiTutorial, regular},
    {WikiTutorial_nb, newer & ~levelsFirst},
    {WikiTutorial_levels_before_garden, levelsFirst},
    {QuestTutorial, regular},
    {QuestTutorial_nb, newer & ~(dialogues | levelsFirst)},
    {QuestTutorial_dialogues, dialogues},
    {QuestTutorial_levels_before_garden, levelsFirst},
    {FlyingPlantsTutorial, all & ~(twoEggs | levelsFirst)},
    {FlyingPlantsTutorial_no_basket_just_eggs_v2, twoEggs},
    {FlyingPlantsTutorial_levels_before_garden, levelsFirst},
    {With<HealItemTutorial, 1>, all},
    {TutorialLogger, all},

    {LevelTutorial_1, all & ~levelsFirst},
    {LevelTutorial_1_levels_before_garden, levelsFirst},
    {LevelTutorial_2, all},
    {LevelTutorial_2_arrows, all},
    {LevelTutorial_3, all},
    {TimeChestTutorial, all},
    {PlayWhileDragonsAreAsleepNotice, regular},

    {MistDialogTutorial, regular},
    {MistDialogTutorial_nb, newer},
    {GemsCounterTutorial, regular},
    {GemsCounterTutorial_nb, newer},
    {DailyRewardsTutorial, regular},
    {DailyRewardsTutorial_nb, newer},
    {EngineeringTutorial, all},
    {HarvestLockTutorial, all},
    {RestrictGrassHarvestTutorial, all},
    {MailTutorial, all},
    {[] { return LocationEventTutorial("event_location_october", "tutorial_event_location"); }, all},
    {HealItemsTapTutorial, newer},
    {FadingFlowersTapTutorial, newer},
    {HealPlantsDoubleTapTutorial, newer},
    {CoinFilledTutorial, newer & ~twoEggs},
    {CoinFilledTutorial_no_basket_just_eggs_v2, twoEggs},
    {PlayWhileDragonsAreAsleepNotice_nb, newer & ~twoEggs},
    {PlayWhileDragonsAreAsleepNotice_no_basket_just_eggs, twoEggs},
    {HarvestHealPlantTutorial, newer},
    {Coin2Gazebo1Tutorial, twoEggs},
    {Coin2Gazebo2Tutorial, twoEggs},
    {BasketArrowTutorialGazeboClear, twoEggs},
    {RestoreGazeboTutorial, twoEggs},

    {DoubleMergeContainerTutorial, none},
    {StoryEnd, none},
    {MarketTutorial_1_nb, none},
    {Level3Locker, none},
    {With<LockFirstKeyObjectTutorial_md, 10>, none},
    {PigTutorial, none},
};

}  // namespace

std::span<const std::string_view> TutorialSetNames() { return names; }

bool TutorialSetHidesLevels(std::string_view name) { return Set(name) & hidesLevels; }

std::vector<GameScenarioConfig> BuildTutorialSet(std::string_view name) {
    std::vector<GameScenarioConfig> set;
    for (const auto& [build, sets] : scripts)
        if (sets & Set(name)) set.push_back(build());
    return set;
}

std::vector<GameScenarioConfig> BuildScriptsOutsideSets() {
    std::vector<GameScenarioConfig> others;
    for (const auto& [build, sets] : scripts)
        if (sets == none) others.push_back(build());
    return others;
}

}  // namespace App
