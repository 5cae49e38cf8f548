#pragma once

#include "game/actions/GameEvent.h"
#include "game/keepers/behaviour/DragonTalkTrigger.h"
#include "game/views/effects/FxController.h"
#include "scenarios/Steps.h"

// Steps that act on things of the board. One that finds no such thing does nothing.
namespace App {

// On all that are not locked; it ends when they have stopped.
struct PlayEntitySplashAction {
    std::string entityFilter;
    FIELDS(PlayEntitySplashAction, entityFilter)
    Routine Execute(GameScenarioContext* context) const;
};

struct ShowFxOnEntityAction {
    Game::EntityType entityType;
    Game::GameFxType fxType{};
    FIELDS(ShowFxOnEntityAction, entityType, fxType)
    void Execute(GameScenarioContext* context) const;
};

struct EntitySpeakAction {
    Game::EntityType entityType;
    Game::DragonTalkTrigger trigger{};
    FIELDS(EntitySpeakAction, entityType, trigger)
    void Execute(GameScenarioContext* context) const;
};

// Waits until the player has merged this type, anywhere, or the board can no longer make such a merge.
struct RequireMergeAction {
    Game::EntityType type;
    bool arrows = false, arrowsOnDryLand = false;
    bool phantom = true;  // ghosts show the move: onto these cells, or onto the best group
    std::vector<Vector2Int> hardcodedCombinationCells;
    Vector2Int hardcodedCombinationRoot{};
    FIELDS(RequireMergeAction, type, arrows, arrowsOnDryLand, phantom, hardcodedCombinationCells,
           hardcodedCombinationRoot)
    Routine Execute(GameScenarioContext* context) const;
};

struct HealCellsAction {
    std::vector<Vector2Int> cellsToHeal;
    FIELDS(HealCellsAction, cellsToHeal)
    Routine Execute(GameScenarioContext* context) const;
};

// Waits while the player lifts a mist, which asks for no more power than there is. It ends at once in a world without
// it.
struct LiftMistAction {
    std::string mistName;
    std::string event = Game::GameEvent::mist_removed;  // that ends the step
    FIELDS(LiftMistAction, mistName, event)
    Routine Execute(GameScenarioContext* context) const;
};

// Keepers leave the landmark of this territory alone while it is locked.
struct LockKeyObjectAction {
    std::string territory;
    bool isLocked = false;
    FIELDS(LockKeyObjectAction, territory, isLocked)
    Routine Execute(GameScenarioContext* context) const;
};

// It outlives the scenario unless a step takes it back.
struct EntitySellAndRemoveLockAction {
    Game::EntityType entityType;
    bool locked = false;
    FIELDS(EntitySellAndRemoveLockAction, entityType, locked)
    void Execute(GameScenarioContext* context) const { context->SetSellAndRemoveLock(entityType, locked); }
};

struct DoubleMergeContainerSpawnOverride {
    Game::SpawnOverrideRule rule;
    bool removeRule = false;
    FIELDS(DoubleMergeContainerSpawnOverride, rule, removeRule)
    void Execute(GameScenarioContext* context) const;
};

// The oldest, or none.
Game::GameEntity* FirstOfType(Game::EntityType type, const GameScenarioContext& context);

}  // namespace App
