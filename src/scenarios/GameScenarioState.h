#pragma once

#include "app/assets/Factories.h"
#include "economy/market/MarketSettings.h"
#include "game/core/GameControllerId.h"
#include "game/data/ArrowTask.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/merge/twins/SpawnOverrideRule.h"
#include "game/views/marks/GameBubbleController.h"
#include "ui/effects/IUiViewEffect.h"
#include "ui/hud/HudViewId.h"

namespace App {

struct TutorialHudTooltipTask {
    UI::HudViewId hudid = UI::HudViewId::None;
    UI::UiCustomTooltipData data;

    FIELDS(TutorialHudTooltipTask, hudid, data)
};

// What steps hand on to later steps, each under a key of the script's choice.
struct GameScenarioContentHolder {
    OrderedMap<std::string, std::string> savedEntitiesMap;  // ids of entities
    OrderedMap<std::string, Vector3> savedObjectsPositionsMap;

    FIELDS(GameScenarioContentHolder, savedEntitiesMap, savedObjectsPositionsMap)
};

// How far a scenario has come, and all that it has placed on the world. GameScenarioContext writes it; the defaults
// restrict nothing.
struct GameScenarioState {
    OrderedSet<std::string> Flags;
    UI::HudViewId HudFilter = UI::HudViewId::Any;
    Game::GameControllerId controllersWhiteList = Game::GameControllerId::Any;
    OrderedMap<Game::GameControllerId, Game::EntityFilter> controllerFilter;  // the entities that each must leave alone
    std::vector<Game::ArrowTask> GameArrows;
    UI::HudViewId HudArrows = UI::HudViewId::None;
    ArrowType HudArrowType = ArrowType::HudArrow;
    Game::Cells HealPriorityCells;
    OrderedSet<std::string> lockedGenerators;
    Game::FreeBehaviourTask freeBehaviourBlacklist = Game::FreeBehaviourTask::none;
    TutorialHudTooltipTask hudTooltip;
    std::optional<Game::GameBubbleData> gameBubble;
    MarketTabId marketTabsFilter = MarketTabId::All;
    std::optional<Game::HarvestLimit> harvestLimit;
    GameScenarioContentHolder contentHolder;
    bool screenLockerEnabled = false;
    UI::HudViewId screenLockerHudFilter = UI::HudViewId::None;  // what stays usable above the locker
    bool convertPriceToGemsLock = false;
    Game::EntityTypeList sellAndRemoveLockedItems;
    std::optional<Game::SpawnOverrideRule> doubleMergeOverrideRule;

    int progress = -1;                     // of a script of version 0: its finished steps, or -1 before its start
    std::string lastActionId;              // of any other: its last finished step
    OrderedMap<std::string, int> counted;  // by the running step so far, under the action and filter of each condition

    FIELDS(GameScenarioState, Flags, HudFilter, controllersWhiteList, controllerFilter, GameArrows, HudArrows,
           HudArrowType, HealPriorityCells, lockedGenerators, freeBehaviourBlacklist, hudTooltip, gameBubble,
           marketTabsFilter, harvestLimit, contentHolder, screenLockerEnabled, screenLockerHudFilter,
           convertPriceToGemsLock, sellAndRemoveLockedItems, doubleMergeOverrideRule, progress,
           NullIfEmpty(lastActionId), UnlessDefault(counted))
};

// The scenarios of one controller as they are saved.
struct ScenarioControllerState {
    OrderedMap<std::string, GameScenarioState> map;  // by their names

    FIELDS(ScenarioControllerState, map)
};

}  // namespace App
