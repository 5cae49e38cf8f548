#pragma once

#include <string_view>

// The names of the game's events. What each brings, and who gets it, stands in content/tables/analytics.yaml.
namespace App::AEvent {

// On the board
inline constexpr std::string_view selection = "selection";
inline constexpr std::string_view move = "move";
inline constexpr std::string_view landing = "landing";
inline constexpr std::string_view merge = "merge";
inline constexpr std::string_view produce = "produce";
inline constexpr std::string_view extraction = "extraction";

// Keepers, land and what lives on it
inline constexpr std::string_view harvestComplete = "creatureHarvestComplete";
inline constexpr std::string_view harvestAborted = "creatureHarvestAborted";
inline constexpr std::string_view engineeringFinish = "buildingFinish";
inline constexpr std::string_view engineeringStart = "buildingStart";
inline constexpr std::string_view reincarnation = "reincarnation";
inline constexpr std::string_view healing = "healing";
inline constexpr std::string_view dragonForce = "creaturePower";
inline constexpr std::string_view fogOfWarRemoved = "fogOfWarRemoved";
inline constexpr std::string_view entitiesCreated = "entitiesCreated";
inline constexpr std::string_view entitiesRemoved = "entitiesRemoved";
inline constexpr std::string_view rest = "creatureGoSleep";
inline constexpr std::string_view wakeUp = "creatureWakeUp";
inline constexpr std::string_view restAll = "creatureSleepAll";

// Rewards and currencies
inline constexpr std::string_view rewardsGot = "rewardsGot";
inline constexpr std::string_view getDailyReward = "getDailyReward";
inline constexpr std::string_view readyDailyReward = "readyDailyReward";
inline constexpr std::string_view timeChest = "timeChest";
inline constexpr std::string_view resourceSpent = "resourceSpent";
inline constexpr std::string_view resourceGot = "resourceGot";
inline constexpr std::string_view resourceConvert = "resourceConvert";

// The camera
inline constexpr std::string_view cameraDrag = "cameraDrag";
inline constexpr std::string_view cameraZoom = "cameraZoom";

// Buying and selling
inline constexpr std::string_view buyButton = "buyButton";
inline constexpr std::string_view bought = "bought";
inline constexpr std::string_view sale = "sale";
inline constexpr std::string_view transactionComplete = "transactionComplete";
inline constexpr std::string_view transactionFailed = "transactionFailed";

// Dialogs
inline constexpr std::string_view dialogOpened = "dialogOpened";
inline constexpr std::string_view dialogTabOpen = "dialogTabOpen";
inline constexpr std::string_view dialogClosed = "dialogClosed";

// Stages
inline constexpr std::string_view levelStart = "levelStart";
inline constexpr std::string_view tapExitLevel = "tap_exit_level";
inline constexpr std::string_view tapSubmenuExitLevel = "tap_submenu_exit_level";
inline constexpr std::string_view eventLocationStart = "eventLocationStart";
inline constexpr std::string_view eventLocationExit = "eventLocationExit";
inline constexpr std::string_view levelFinish = "levelFinish";
inline constexpr std::string_view stageEnter = "stageEnter";
inline constexpr std::string_view stageExit = "stageExit";

// Buttons, hints and a full board
inline constexpr std::string_view buttonClick = "buttonClick";
inline constexpr std::string_view showArrows = "showArrows";
inline constexpr std::string_view showLevelGoal = "tutorial_open_target";
inline constexpr std::string_view noEmptyCellsLeft = "noEmptyCellsLeft";
inline constexpr std::string_view noEnoughEmptyCells = "noEnoughEmptyCells";

// Tutorials
inline constexpr std::string_view tutorial_learned_harvest = "tutorial_learned_harvest";
inline constexpr std::string_view tutorial_learned_garden = "tutorial_learned_garden";
inline constexpr std::string_view tutorial_learned_merge = "tutorial_learned_merge";
inline constexpr std::string_view tutorial_learned_heal_item = "tutorial_learned_heal_item";
inline constexpr std::string_view tutorial_learned_fog_of_war = "tutorial_learned_fog_of_war";
inline constexpr std::string_view tutorial_learned_level = "tutorial_learned_level";
inline constexpr std::string_view tutorial_learned_catch_seeds = "tutorial_learned_catch_seeds";
inline constexpr std::string_view seed_start_flying = "seed_start_flying";
inline constexpr std::string_view tutorialLevel_1_complete = "tutorial_dialog_finish_level_1";
inline constexpr std::string_view tutorialComplete = "tutorial_dialog_finish_level_2";
inline constexpr std::string_view progressReset = "progressReset";

// Quests and territories
inline constexpr std::string_view QuestGot = "questGot";
inline constexpr std::string_view QuestComplete = "questComplete";
inline constexpr std::string_view QuestReward = "questReward";
inline constexpr std::string_view territoryRevive = "territoryRevive";
inline constexpr std::string_view territoryHarvest = "territoryHarvest";

// Sales, notifications and mail
inline constexpr std::string_view stockStart = "stockStart";
inline constexpr std::string_view setPushNotification = "setPushNotification";
inline constexpr std::string_view openGameAfterNotifications = "openGameAfterNotifications";
inline constexpr std::string_view discardPushNotification = "discardPushNotification";
inline constexpr std::string_view mailMessageReceived = "mailMessageReceived";
inline constexpr std::string_view mailMessageOpen = "mailMessageOpen";
inline constexpr std::string_view gotGift = "gotGift";
inline constexpr std::string_view introLetterPageTurn = "introLetterPageTurn";

// Live events
inline constexpr std::string_view eventStart = "eventStart";
inline constexpr std::string_view eventFinish = "eventFinish";
inline constexpr std::string_view eventStageComplete = "eventStageComplete";
inline constexpr std::string_view eventReward = "eventReward";

// The store has started
inline constexpr std::string_view statusGot = "statusGot";

// All of the above. The table must name each, and nothing else.
// clang-format off
inline constexpr std::string_view ALL[] = {
    selection, move, landing, merge, produce, extraction, harvestComplete, harvestAborted, engineeringFinish,
    engineeringStart, reincarnation, healing, dragonForce, fogOfWarRemoved, entitiesCreated, entitiesRemoved, rest,
    wakeUp, restAll, rewardsGot, getDailyReward, readyDailyReward, timeChest, resourceSpent, resourceGot,
    resourceConvert, cameraDrag, cameraZoom, buyButton, bought, sale, transactionComplete, transactionFailed,
    dialogOpened, dialogTabOpen, dialogClosed, levelStart, tapExitLevel, tapSubmenuExitLevel, eventLocationStart,
    eventLocationExit, levelFinish, stageEnter, stageExit, buttonClick, showArrows, showLevelGoal, noEmptyCellsLeft,
    noEnoughEmptyCells, tutorial_learned_harvest, tutorial_learned_garden, tutorial_learned_merge,
    tutorial_learned_heal_item, tutorial_learned_fog_of_war, tutorial_learned_level, tutorial_learned_catch_seeds,
    seed_start_flying, tutorialLevel_1_complete, tutorialComplete, progressReset, QuestGot, QuestComplete,
    QuestReward, territoryRevive, territoryHarvest, stockStart, setPushNotification, openGameAfterNotifications,
    discardPushNotification, mailMessageReceived, mailMessageOpen, gotGift, introLetterPageTurn, eventStart,
    eventFinish, eventStageComplete, eventReward, statusGot
};
// clang-format on

}  // namespace App::AEvent
