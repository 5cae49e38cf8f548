/*
 * Makes one string view for each event name and gathers the same names in ALL. Each constant is
 * initialized by Name, which appends the text to the list and hands the view back, so declaring a
 * constant is also what lists it. The constants and the list are inline variables: the program has
 * one of each, and a name is added once however many sources include the header. The list fills
 * while static objects are being initialized, so code that runs during that phase may find it
 * incomplete.
 */
#pragma once

#include <string_view>
#include <vector>

// The names of the game's events. What each brings, and who gets it, stands in content/tables/analytics.yaml.
namespace App::AEvent {

// All that are named below. The table must have each, and nothing else.
inline std::vector<std::string_view> ALL;

// ALL must stay defined above the constants, since inline variables of one header are initialized
// in the order they stand in. The view is returned by value, so when the vector grows and moves
// its elements, constants made earlier are not affected. The letters are not copied: pass a
// literal, which lives as long as the program. Nothing looks for duplicates, so a text given twice
// is listed twice.
inline std::string_view Name(std::string_view name) { return ALL.emplace_back(name); }

// On the board
inline const std::string_view selection = Name("selection");
// The list keeps the order of declaration: it begins with "selection", "move", "landing". A
// constant put in between shifts the places of all that follow.
inline const std::string_view move = Name("move");
inline const std::string_view landing = Name("landing");
inline const std::string_view merge = Name("merge");
inline const std::string_view produce = Name("produce");
inline const std::string_view extraction = Name("extraction");

// Keepers, land and what lives on it
inline const std::string_view harvestComplete = Name("creatureHarvestComplete");
// A constant and its text are independent. Code says harvestAborted, while ALL holds
// "creatureHarvestAborted"; renaming the constant leaves the text as it was, but a changed text
// has to change in the table too.
inline const std::string_view harvestAborted = Name("creatureHarvestAborted");
// Code says engineering where the text says building, so look for "buildingFinish" in the table
// and for engineeringFinish in the sources.
inline const std::string_view engineeringFinish = Name("buildingFinish");
inline const std::string_view engineeringStart = Name("buildingStart");
inline const std::string_view reincarnation = Name("reincarnation");
inline const std::string_view healing = Name("healing");
// Listed as "creaturePower"; the word dragonForce does not reach the table.
inline const std::string_view dragonForce = Name("creaturePower");
inline const std::string_view fogOfWarRemoved = Name("fogOfWarRemoved");
inline const std::string_view entitiesCreated = Name("entitiesCreated");
inline const std::string_view entitiesRemoved = Name("entitiesRemoved");
// The texts here speak of sleep: rest is "creatureGoSleep", and restAll below is
// "creatureSleepAll".
inline const std::string_view rest = Name("creatureGoSleep");
inline const std::string_view wakeUp = Name("creatureWakeUp");
inline const std::string_view restAll = Name("creatureSleepAll");

// Rewards and currencies
inline const std::string_view rewardsGot = Name("rewardsGot");
inline const std::string_view getDailyReward = Name("getDailyReward");
inline const std::string_view readyDailyReward = Name("readyDailyReward");
inline const std::string_view timeChest = Name("timeChest");
inline const std::string_view resourceSpent = Name("resourceSpent");
inline const std::string_view resourceGot = Name("resourceGot");
inline const std::string_view resourceConvert = Name("resourceConvert");

// The camera
inline const std::string_view cameraDrag = Name("cameraDrag");
inline const std::string_view cameraZoom = Name("cameraZoom");

// Buying and selling
inline const std::string_view buyButton = Name("buyButton");
inline const std::string_view bought = Name("bought");
inline const std::string_view sale = Name("sale");
inline const std::string_view transactionComplete = Name("transactionComplete");
inline const std::string_view transactionFailed = Name("transactionFailed");

// Dialogs
inline const std::string_view dialogOpened = Name("dialogOpened");
inline const std::string_view dialogTabOpen = Name("dialogTabOpen");
inline const std::string_view dialogClosed = Name("dialogClosed");

// Stages
inline const std::string_view levelStart = Name("levelStart");
// Texts mix snake_case with camelCase, and string views compare letter by letter, so
// "tapExitLevel" would not match this one.
inline const std::string_view tapExitLevel = Name("tap_exit_level");
inline const std::string_view tapSubmenuExitLevel = Name("tap_submenu_exit_level");
inline const std::string_view eventLocationStart = Name("eventLocationStart");
inline const std::string_view eventLocationExit = Name("eventLocationExit");
inline const std::string_view levelFinish = Name("levelFinish");
inline const std::string_view stageEnter = Name("stageEnter");
inline const std::string_view stageExit = Name("stageExit");

// Buttons, hints and a full board
inline const std::string_view buttonClick = Name("buttonClick");
inline const std::string_view showArrows = Name("showArrows");
// The text begins with tutorial, though the constant stands with the hints and not with the
// tutorials.
inline const std::string_view showLevelGoal = Name("tutorial_open_target");
inline const std::string_view noEmptyCellsLeft = Name("noEmptyCellsLeft");
inline const std::string_view noEnoughEmptyCells = Name("noEnoughEmptyCells");

// Tutorials
inline const std::string_view tutorial_learned_harvest = Name("tutorial_learned_harvest");
inline const std::string_view tutorial_learned_garden = Name("tutorial_learned_garden");
inline const std::string_view tutorial_learned_merge = Name("tutorial_learned_merge");
inline const std::string_view tutorial_learned_heal_item = Name("tutorial_learned_heal_item");
inline const std::string_view tutorial_learned_fog_of_war = Name("tutorial_learned_fog_of_war");
inline const std::string_view tutorial_learned_level = Name("tutorial_learned_level");
inline const std::string_view tutorial_learned_catch_seeds = Name("tutorial_learned_catch_seeds");
inline const std::string_view seed_start_flying = Name("seed_start_flying");
inline const std::string_view tutorialLevel_1_complete = Name("tutorial_dialog_finish_level_1");
// Carries the text of level 2's finish, one digit away from the constant above; mixing up the two
// texts would still compile.
inline const std::string_view tutorialComplete = Name("tutorial_dialog_finish_level_2");
inline const std::string_view progressReset = Name("progressReset");

// Quests and territories
inline const std::string_view QuestGot = Name("questGot");
// Only the constants of the quests begin with a capital; their texts begin with a small letter.
inline const std::string_view QuestComplete = Name("questComplete");
inline const std::string_view QuestReward = Name("questReward");
inline const std::string_view territoryRevive = Name("territoryRevive");
inline const std::string_view territoryHarvest = Name("territoryHarvest");

// Sales, notifications and mail
inline const std::string_view stockStart = Name("stockStart");
inline const std::string_view setPushNotification = Name("setPushNotification");
inline const std::string_view openGameAfterNotifications = Name("openGameAfterNotifications");
inline const std::string_view discardPushNotification = Name("discardPushNotification");
inline const std::string_view mailMessageReceived = Name("mailMessageReceived");
inline const std::string_view mailMessageOpen = Name("mailMessageOpen");
inline const std::string_view gotGift = Name("gotGift");
inline const std::string_view introLetterPageTurn = Name("introLetterPageTurn");

// Live events
inline const std::string_view eventStart = Name("eventStart");
inline const std::string_view eventFinish = Name("eventFinish");
inline const std::string_view eventStageComplete = Name("eventStageComplete");
inline const std::string_view eventReward = Name("eventReward");

// The store has started
inline const std::string_view statusGot = Name("statusGot");

}  // namespace App::AEvent
