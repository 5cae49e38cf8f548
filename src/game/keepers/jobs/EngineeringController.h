#pragma once

#include "game/data/EntityDescription.h"
#include "game/keepers/jobs/BaseTargetJobController.h"

namespace Game {

// Turns a building site into its result once all its work is done.
class ConstructableController : public GameSystem<Constructable> {
public:
    void OnWorldUpdate() override;

    Event<GameEntity&, const EntityTypeList&> ConstructionCompleteEvent;  // the site is removed next

private:
    bool HasComponent(const EntityDescription& description) const override { return description.constructableJob > 0; }
    void UpdateProperties(Constructable& item, const EntityDescription& description) override;
    void Complete(const Constructable& site);
};

// Keepers build on a site together, each at its own speed. Only those who are there when it is finished pay stamina.
// The removal of the finished site ends their tasks, so these report themselves as aborted, with a `result`.
class EngineeringController : public BaseTargetJobController<EngineeringTask> {
public:
    EngineeringController();

    GameControllerId Id() const override { return GameControllerId::Engineering; }
    void Prepare() override;

private:
    bool HasComponent(const EntityDescription& description) const override { return description.engineer; }
    void UpdateProperties(Engineer& item, const EntityDescription& description) override;

    GameSystem<Constructable>& Targets() const override;
    bool IsAvailableTarget(const Constructable& target, const GameEntity& worker) const override;
    Routine Job(EngineeringTask* task) override;
    void OnJobEnd(EngineeringTask& task) override;
};

}  // namespace Game
