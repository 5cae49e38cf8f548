#pragma once

// Flags that the game itself acts on. A world flag holds while a scenario of the running world sets it.
namespace App::WorldFlag {
inline constexpr char CameraLock[] = "CameraLock";
inline constexpr char CameraSavePosition[] = "CameraSavePosition";
inline constexpr char MistPause[] = "MistPause";            // the bars of the mists stand still
inline constexpr char HarvestSpeedUp[] = "HarvestSpeedUp";  // three times as fast
inline constexpr char CreaturesStayInViewport[] = "CreaturesStayInViewport";
inline constexpr char WikiLocked[] = "WikiLocked";          // discoveries show no label
inline constexpr char QuestsDisabled[] = "QuestsDisabled";  // read once, when the quests of the world start
inline constexpr char LockLevelUntilPowerIs5[] = "LockLevelUntilPowerIs5";
inline constexpr char HardcodeMarketTooltip[] = "HardcodeMarketTooltip";
inline constexpr char MergeButtonArrows[] = "MergeButtonArrows";
inline constexpr char AllowBookMerge[] = "AllowBookMerge";  // the keeper book may merge a locked keeper
inline constexpr char RewardsDialogTutorial[] = "rewards_dialog_tutorial";
}  // namespace App::WorldFlag

// A static flag is saved, and stays set for good.
namespace App::GameStaticFlag {
inline constexpr char EggsMergeTutorialEnabled[] = "EggsMergeTutorialEnabled";
inline constexpr char HealItemHelpers[] = "HealItemHelpers";
inline constexpr char GardenQuestsAvailable[] = "GardenQuestsAvailable";
inline constexpr char CanShowMistDialog[] = "CanShowMistDialog";
inline constexpr char DragonBookTutorialComplete[] = "DragonBookTutorialComplete";
inline constexpr char LEVELS_UNLOCK_TUTORIAL_COMPLETE[] = "LevelsUnlockTutorialComplete";
inline constexpr char WIKI_AVAILABLE_LEVELS_BEFORE_DIALOGUES[] = "WikiAvailable";
inline constexpr char FIRST_GARDEN_CAMERA_ACTION_DONE[] = "FirstGardenCameraActionDone";
inline constexpr char SECOND_KEEPER_SPAWNED[] = "SecondKeeperSpawned";
inline constexpr char MIST_GAZEBO_1_UNLOCKED[] = "mistGazebo1Unlocked";
inline constexpr char CAMERA_MOVED_TO_1_LEVEL_REWARD_ORB[] = "CameraMovedTo1LevelRewardOrb";
inline constexpr char GAZEBO_UNLOCKED[] = "gazeboUnlocked";
inline constexpr char NARRATIVE_DIALOGUE_DOUBLE_MERGE_CONTAINER[] = "doubleMergeContainer";
}  // namespace App::GameStaticFlag
