#pragma once

#include "game/keepers/jobs/GuideController.h"
#include "scenarios/Steps.h"

// Steps that put keepers to work and on stage. One whose keeper or target is gone ends, and leaves nothing locked.
namespace App {

// ---- Work ----

// A keeper harvests what stands nearest to one cell, and lays the goods down near another.
struct ForceHarvestAction {
    Vector2Int harvestCell{}, dropCell{};
    Orvalib::LocalizationKey message;  // what it says meanwhile, if anything
    bool CameraFollow = true;
    FIELDS(ForceHarvestAction, harvestCell, dropCell, message, CameraFollow)
    Routine Execute(GameScenarioContext* context) const;
};

// Arrows lead the player from harvesting to merging to healing, until two dry sprouts are awake.
struct ForceHealGetHealPlantAction {
    Game::EntityType plant = "HealPlant_1", smallItem = "HealItem_0", healItem = "HealItem_1";
    std::string harvestableFilter = "$HealPlants:2+";
    FIELDS(ForceHealGetHealPlantAction, plant, smallItem, healItem, harvestableFilter)
    Routine Execute(GameScenarioContext* context) const;
};

// The same until three eggs are awake and have become this keeper. When no more dew can come, the eggs wake without it.
struct HarvestToGetDragonAction {
    Game::EntityType harvestableType = "HealPlant_3", dragonType = "Keeper_2_1", healItem = "HealItem_1";
    Vector2Int dropCell{-2, -2};
    // What a keeper says, if anything, beside the arrow on a first harvest, on the next ones, and on their merge.
    Orvalib::LocalizationKey message, messageForMore, messageForMerge;
    FIELDS(HarvestToGetDragonAction, harvestableType, dragonType, healItem, dropCell, message, messageForMore,
           messageForMerge)
    Routine Execute(GameScenarioContext* context) const;
};

struct HarvestLimitSetAction {
    Game::HarvestLimit limit;
    bool toRemove = false;
    FIELDS(HarvestLimitSetAction, limit, toRemove)
    void Execute(GameScenarioContext* context) const;
};

// Keepers fly to the first thing of this type.
struct GuideAction {
    Game::EntityType targetEntity;
    Game::GuidanceScenario scenario;
    bool waitForEnd = false;
    FIELDS(GuideAction, targetEntity, scenario, waitForEnd)
    Routine Execute(GameScenarioContext* context) const;
};

// What idle keepers must not take up.
struct FreeBehaviourAction {
    Game::FreeBehaviourTask blacklist = Game::FreeBehaviourTask::none;
    FIELDS(FreeBehaviourAction, blacklist)
    void Execute(GameScenarioContext* context) const { context->SetFreeBehaviourBlacklist(blacklist); }
};

struct ForceFreeBehaviourTaskAction {
    std::string entityFilter;
    FIELDS(ForceFreeBehaviourTaskAction, entityFilter)
    void Execute(GameScenarioContext* context) const;
};

// ---- On stage ----

// Keeps the id of a keeper for later steps: an idle one if there is one, else one that it waits for, else a sleeper.
// It fails when the player has none.
struct ChooseRandomKeeperAction {
    std::string savedKeeperKey;
    FIELDS(ChooseRandomKeeperAction, savedKeeperKey)
    Routine Execute(GameScenarioContext* context) const;
};

// The chosen keeper comes to the saved place, or else into view. The board is locked meanwhile.
struct MoveKeeperAction {
    std::string savedKeeperKey, savedPositionKey;
    FIELDS(MoveKeeperAction, savedKeeperKey, savedPositionKey)
    Routine Execute(GameScenarioContext* context) const;
};

struct SetDragonLookAtCameraAction {
    std::string savedKeeperKey;
    bool shouldLookAtCamera = false;
    FIELDS(SetDragonLookAtCameraAction, savedKeeperKey, shouldLookAtCamera)
    Routine Execute(GameScenarioContext* context) const;
};

struct ForceLookInCamAction {
    std::string entityFilter;
    float overridedTime = 0;  // 0: as long as usual
    FIELDS(ForceLookInCamAction, entityFilter, overridedTime)
    void Execute(GameScenarioContext* context) const;
};

struct DragonAnimationTriggerAction {
    Game::EntityType entityType;
    Symbol trigger;
    bool waitForAnimationEnd = false;
    FIELDS(DragonAnimationTriggerAction, entityType, trigger, waitForAnimationEnd)
    Routine Execute(GameScenarioContext* context) const;
};

// None when no id is kept under this key, or its entity is gone.
Game::GameEntity* SavedEntity(std::string_view key, const GameScenarioContext& context);

}  // namespace App
