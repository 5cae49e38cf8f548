#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/KeeperComponents.h"
#include "game/data/EntityDescription.h"
#include "game/keepers/IJobController.h"

namespace Game {

// Flights without a purpose: a keeper flies to a random point and hovers there for a moment, or to the point that the
// player has tapped. Keepers prefer the screen, as long as it is not crowded.
class FreeFlyController : public GameSystem<FreeFlight>, public IJobWithPointController {
public:
    // The filter is asked about the keeper itself.
    bool TryStartTask(GameEntity& worker, JobTrigger trigger, const EntityFilter* filter) override;
    bool TryStartTask(GameEntity& worker, Vector3 point, JobTrigger trigger) override;
    void AbortTask(GameEntity& worker, const std::string& workerLock) override;

    bool HasTask(const GameEntity& worker) const override { return IsEntityBusy(worker); }
    bool IsSuitableWorker(const GameEntity& worker) const override { return HasItem(worker); }
    bool IsAvailableWorker(const GameEntity& worker) const override;

    // The place around a waiting keeper where it hides the least. None if that is where it waits.
    std::optional<Vector3> FindPlaceAside(const GameEntity& keeper) const;

    int AllowedFlyersInScreen() const;      // the more, the further the camera is zoomed out
    Rect Bounds() const { return bounds; }  // from which the last goal on the screen was drawn, in the world

    void Prepare() override;

    bool alwaysClampToCameraBounds = true;
    Orvalib::IntRange allowedFlyersInScreenRange{1, 15};
    int minTotalForce = 15;  // up to this life force all keepers stay on the screen
    FIELDS(FreeFlyController, alwaysClampToCameraBounds, allowedFlyersInScreenRange, minTotalForce)

    Event<GameEntity&> FreeFlyerArrivedEvent;

private:
    bool HasComponent(const EntityDescription& description) const override { return description.freeFly; }
    void UpdateProperties(FreeFlight& flight, const EntityDescription& description) override;
    void OnItemRemoved(FreeFlight& flight) override { Stop(flight); }

    std::optional<Vector3> FindPointOnScreen(const GameEntity& flier);
    int HiddenThings(Vector3 point) const;
    Vector3 FindPointOverLand(const FreeFlight& flight) const;
    void Start(FreeFlight& flight, Vector3 point, float speed, float hoverTime);
    Routine Fly(FreeFlight* flight, float speed, float hoverTime);
    void Stop(FreeFlight& flight);

    EntitiesLockObserver notAvailableFliers;
    std::vector<const FreeFlight*> fliersHeadingToScreen;
    Rect bounds;
};

// Lets what is light as fluff drift across the board to the right, and removes it beyond the edge of the world.
class FluffController : public GameSystem<Fluff> {
public:
    void Prepare() override;
    void Activate() override;
    void OnWorldUpdate() override;

private:
    bool HasComponent(const EntityDescription& description) const override { return description.fluffy; }
    float RightEdge() const;

    EntitiesLockObserver dependencies;
};

}  // namespace Game
