#pragma once

#include <deque>

#include "analytics/game/PVAnalyticsEvent.h"
#include "game/core/GameSystem.h"
#include "game/core/components/StorageComponents.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Fills hives, springs and trees by the wall clock. What fell due while the player was away, the world stood still or
// the entity was held comes all at once, as far as there is room.
class ManufactureController : public GameSystem<Manufacture> {
public:
    std::vector<ManufactureProcess*> GetProcesses(const GameEntity& entity) const;
    ManufactureProcess* GetProcess(const GameEntity& entity, int processHash) const;
    bool HasProcess(const GameEntity& entity) const { return HasItem(entity); }
    std::optional<int> TryGetFirstProcessId(const GameEntity& entity) const;

    void EnableProcess(const GameEntity& entity, int processHash);
    // Produces one pack now, if the process may and its storage has room.
    bool TryProduce(ManufactureProcess& process, const GameEntity& entity);

    Event<> ProcessEnabledEvent;

    void Prepare() override;
    void OnWorldUpdate() override;
    void Dispose() override;

private:
    bool HasComponent(const EntityDescription& description) const override {
        return !description.manufactures.IsEmpty();
    }
    void UpdateProperties(Manufacture& manufacture, const EntityDescription& description) override;
    void OnItemAdded(Manufacture& manufacture) override;
    void OnItemRemoved(Manufacture&) override { checkedAt = 0; }

    void UpdateAll();
    void Update(ManufactureProcess& process, const GameEntity& entity);
    void CatchUp(ManufactureProcess& process, const GameEntity& entity);
    void SendReports(std::size_t most);

    EntitiesLockObserver locks;

    // What the last update of all processes found. It holds until a storage, a lock or a process changes.
    std::uint64_t checkedAt = 0;  // the content version of the storages; 0 asks for a new update
    UnixMoment updatedAt;         // an earlier time means that the clock was set back
    UnixMoment nextDue;           // the earliest due time of those that have room
    std::vector<ManufactureProcess*> waitingForRoom;

    std::deque<App::PVAnalyticsEvent> reports;  // of packs that were made, the oldest first
};

}  // namespace Game
