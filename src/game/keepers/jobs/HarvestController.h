#pragma once

#include "game/data/EntityDescription.h"
#include "game/keepers/jobs/BaseTargetJobController.h"

namespace Game {

// Keeps idle keepers from filling the board during a lesson: they harvest a thing only while fewer of its goods than
// this lie around.
struct HarvestLimit {
    bool Check(const IEntitySource::Counts& counts) const;

    OrderedMap<std::string, int> limitedEntities;  // by the text of a filter
    FIELDS(HarvestLimit, limitedEntities)
};

// Gives what can be harvested its source: its formula, which never runs out, or one of its storages.
class HarvestableController : public GameSystem<Harvestable> {
public:
    // Both give none for what cannot be harvested.
    IEntitySource* TryGetEntitySource(const GameEntity& entity) const;
    std::optional<EntityPack> TryExtract(const GameEntity& entity) const;

private:
    bool HasComponent(const EntityDescription& description) const override { return description.harvestable; }
    void UpdateProperties(Harvestable& item, const EntityDescription& description) override;
    void OnItemAdded(Harvestable& item) override;

    OrderedMap<EntityType, std::unique_ptr<InfiniteEntitySource>> endlessSources;  // shared by all of a type
};

// A keeper works on a plant, for as long as Job says, and takes one pack of its goods into its own storage, at a cost
// in stamina. The CarrierController brings the pack to the board.
class HarvestController : public BaseTargetJobController<HarvestTask> {
public:
    HarvestController();

    bool IsEntityHarvesting(const GameEntity& keeper) const;
    // Whether keepers live in this world or may still hatch. In many levels nobody ever comes.
    bool MayKeepersCome() const;

    GameControllerId Id() const override { return GameControllerId::Harvest; }

    Event<GameEntity&> HarvestAnimationStartEvent;  // with the target
    // With the keeper and the target, just before the pack goes into the keeper's storage.
    Event<GameEntity&, GameEntity&, JobTrigger> HarvestSuccessEvent;

    OrderedMap<std::string, HarvestLimit> harvestLimits;  // by the name of the scenario that has set it
    float harvestTimeMultiplier = 1;  // of the speed: 3 makes every harvest take a third of its time

private:
    bool HasComponent(const EntityDescription& description) const override { return description.harvester; }
    void UpdateProperties(Harvester& item, const EntityDescription& description) override;

    GameSystem<Harvestable>& Targets() const override;
    bool ValidateTask(const Harvestable& target, JobTrigger trigger) const override;
    bool IsLegitToHarvest(const Harvestable& target) const;
    Routine Job(HarvestTask* task) override;
    void TakePack(HarvestTask& task);
    void OnJobEnd(HarvestTask& task) override;
};

}  // namespace Game
