#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/KeeperComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {

class ISimpleJobController;

// The chance that an idle keeper harvests is C, plus a share of A that depends on how much of the board is free.
struct HarvestFreeBehaviorConfig {
    float C = 0.2f;
    float A = 0.5f;
    float I = 3;      // the ratio of free to unlocked cells from which that share changes
    float B = 0.78f;  // the base of the exponential by which it does
    FIELDS(HarvestFreeBehaviorConfig, C, A, I, B)
};

// What keepers do while nobody needs them: idle for a while, harvest, fly about or build, and begin again. It is busy
// with a keeper for one such round; any of its locks ends the round together with its job.
class FreeBehaviourController : public GameSystem<FreeBehaviour> {
public:
    // Ends the keeper's idling now, or cuts its next short.
    void ForceDoSomething(const GameEntity& keeper) const;
    bool IsBored(const GameEntity& keeper) const;  // it idles between two tasks

    // Tasks that the keepers' formulas must not choose. `none` takes the owner's list back.
    void SetBlackList(Owner responsible, FreeBehaviourTask blacklist);
    // Keeps all tasks on the screen.
    void SetClampToCameraBounds(bool value) const;

    float CalculateHarvestProbability() const;
    int GetHarvestOrCarryDragonsAmount() const;

    std::string AnalyticsName() const override { return "freeBehaviour"; }
    GameControllerId Id() const override { return GameControllerId::FreeBehaviour; }
    void Prepare() override;
    void OnWorldUpdate() override;
    void Deactivate() override;

    bool locked = false;  // a scene may keep all keepers still
    FIELDS(FreeBehaviourController, locked)

    Event<GameEntity&> BoredEvent;  // it begins to idle

private:
    bool HasComponent(const EntityDescription& description) const override { return description.freeBehaviour; }
    void UpdateProperties(FreeBehaviour& item, const EntityDescription& description) override;
    void OnItemRemoved(FreeBehaviour& item) override { Stop(item, "destroyed"); }

    bool CouldSleep(const GameEntity& keeper) const;
    Routine Behave(FreeBehaviour* item);
    ISimpleJobController* StartTask(const FreeBehaviour& item);
    void Stop(FreeBehaviour& item, const std::string& cause = {});

    OrderedMap<FreeBehaviourTask, ISimpleJobController*> taskControllers;
    OrderedMap<const FreeBehaviour*, ISimpleJobController*> currentJobs;
    EntitiesLockObserver dependencies;
    OwnerMap<FreeBehaviourTask, std::bit_or<>> activitiesBlacklist;
    EntityFilter harvestTargetFilter;
    float room = INFINITY;  // the free cells that keepers fill; all of them when the world starts
};

}  // namespace Game
