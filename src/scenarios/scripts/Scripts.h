#pragma once

#include "scenarios/GameScenarioConfig.h"

// Every tutorial script. Variants of one script share its name, and so its saved progress; TutorialSets.cpp says which
// set has which.
//
// The progress is the number of finished steps. So no step may be added, removed or moved, not even one that does
// nothing or repeats the one before it.
namespace App::Tutorials {

using Script = GameScenarioConfig;

// ---- GardenIntroduction.cpp: from the letter to the first mist ----
Script GardenTutorial_1(), GardenTutorial_1_md(), GardenTutorial_1_nb(bool fadeScreenOnLevelsButton);
Script GardenTutorial_1_dialogues(), GardenTutorial_1_accents(), GardenTutorial_1_accents_camera_fly();
Script GardenTutorial_1_goals(), GardenTutorial_1_levels_before_garden(), GardenTutorial_1_levels_before_garden_v2();
Script GardenTutorial_2();

// ---- MarketLessons.cpp ----
Script MarketTutorial_1(), MarketTutorial_1_nb();
Script MarketTutorial_2(), MarketTutorial_2_nb(), MarketTutorial_2_md(), MarketTutorial_2_dialogues();
Script MarketTutorial_2_levels_before_garden(), MarketTutorial_2_no_basket_just_eggs();
Script MarketTutorial_2_no_basket_just_eggs_v2();
Script PigTutorial();

// ---- MoneyLessons.cpp ----
Script CoinFilledTutorial(), CoinFilledTutorial_no_basket_just_eggs_v2();
Script GemsCounterTutorial(), GemsCounterTutorial_nb();
Script DailyRewardsTutorial(), DailyRewardsTutorial_nb();

// ---- LevelLessons.cpp: in the levels, and the way to them ----
Script LevelBeforeGardenScenario_1(bool v2), LevelBeforeGardenScenario_2(bool v2), LevelBeforeGardenScenario_3(bool v2);
Script LevelBeforeGardenScenario_4(bool v2), LevelBeforeGardenScenario_5(bool v2), LevelBeforeGardenScenario_6(bool v2);
Script LevelTutorial_1(), LevelTutorial_1_levels_before_garden(), LevelTutorial_2(), LevelTutorial_2_arrows();
Script LevelTutorial_3(), Level3Locker(), RewardsDialogTutorial(), RewardOrbTutorial(), TimeChestTutorial();
Script UnlockLevelsTutorial_md(), UnlockLevelsTutorial_dialogues(), UnlockLevelsTutorial_no_basket_just_eggs_v2();
Script PlayWhileDragonsAreAsleepNotice(), PlayWhileDragonsAreAsleepNotice_nb();
Script PlayWhileDragonsAreAsleepNotice_no_basket_just_eggs();

// ---- FeatureLessons.cpp: what is held back until the player is ready for it ----
Script DragonBookTutorial(), DragonBookTutorial_md(), DragonBookTutorial_dialogues();
Script DragonBookTutorial_no_basket_just_eggs_v2();
Script QuestTutorial(), QuestTutorial_nb(), QuestTutorial_dialogues(), QuestTutorial_levels_before_garden();
Script WikiTutorial(), WikiTutorial_nb(), WikiTutorial_levels_before_garden();
Script FlyingPlantsTutorial(), FlyingPlantsTutorial_levels_before_garden(),
    FlyingPlantsTutorial_no_basket_just_eggs_v2();
Script MailTutorial(), DoubleMergeContainerTutorial(),
    LocationEventTutorial(std::string stageId, std::string narrativeLocKey);
Script TutorialLogger();

// ---- LandLessons.cpp: harvest, mist and landmarks ----
Script HarvestHealPlantTutorial(), HarvestLockTutorial(), RestrictGrassHarvestTutorial();
Script SellAndRemoveLockActionTutorial(), EngineeringTutorial();
Script MistDialogTutorial(), MistDialogTutorial_nb(), FirstMistOnT2Tutorial(), RestoreGazeboTutorial();
Script LockFirstKeyObjectTutorial_md(float lockTime), KoReviveTutorial(), StoryEnd();

// ---- TapHints.cpp: an arrow on a thing until it is used once ----
Script OrbsTutorial(), ChestsTutorial(), CoinsTutorial(), Coin2Gazebo1Tutorial(), Coin2Gazebo2Tutorial();
Script EggBasket_1_0_TapTutorial(), HealItemsTapTutorial(), FadingFlowersTapTutorial();
Script BasketArrowTutorialGazeboClear(), HealPlantsDoubleTapTutorial(), StonesTutorial(), StonesTutorial_nb();
Script HealItemTutorial(int count), GazeboDoubleTapArrowTutorial();

}  // namespace App::Tutorials
