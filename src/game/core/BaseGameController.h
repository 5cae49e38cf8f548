#pragma once

#include "game/core/EntityLocks.h"
#include "game/core/GameManager.h"
#include "game/core/WorldControllers.h"

namespace Game {

// One piece of a world's behaviour: dragging, merging, mist. It lives on the world's object, and the GameManager calls
// its hooks in the order in which they stand here. It is also a lock on the entities that it is busy with.
class BaseGameController : public Orvalib::BaseComponent, public IEntityLock {
public:
    std::string AnalyticsName() const override { return "unknown"; }
    // With an id, stages and scenarios can switch it off.
    virtual GameControllerId Id() const { return GameControllerId::None; }

    // All controllers exist; those that come earlier have been prepared.
    virtual void Prepare() {}
    // Reads the saved state, before the terrain and the entities are created.
    virtual void LoadFrom(const GameWorldState&) {}
    // An override calls the base first, and adds to `whileActive` what it listens to.
    virtual void Activate();
    // Catches up with the time for which the player was away.
    virtual void OnFastForward(float /*seconds*/) {}
    // Called in the world's first frame, even if the controller is not active.
    virtual void OnFirstUpdate() {}
    // In every frame in which game time runs, while it is active: all updates first, then all late ones.
    virtual void OnWorldUpdate() {}
    virtual void OnWorldLateUpdate() {}
    virtual void SaveTo(GameWorldState&) {}
    // An override calls the base last.
    virtual void Deactivate();
    virtual void Dispose();

    bool IsActive() const { return isActive; }
    bool IsInitialized() const { return isInitialized; }

    // While an entity is busy, others do not do with it what this controller's line in WorldControllers.cpp prevents.
    // It is busy or not: these do not count. A removed entity is forgotten without an event.
    void MakeBusy(GameEntity& entity);
    void MakeFree(GameEntity& entity);
    void UnlockAll();
    virtual bool IsEntityBusy(const GameEntity& entity) const;
    int NumBusyItems() const { return busy.Count(); }
    Entities GetLockedEntities() const override;

    Event<> ActiveChangeEvent;

protected:
    virtual void PreInit(GameManager& manager);

    GameManager* manager = nullptr;
    GameContentLayer* layer = nullptr;
    GameFieldContentController* fieldController = nullptr;

    Subscriptions whileActive;    // end with Deactivate
    Subscriptions untilDisposed;  // for what Prepare listens to

private:
    friend class GameManager;

    OrderedSet<GameEntity*> busy;
    Subscription removals;
    bool isActive = false;
    bool isInitialized = false;
};

}  // namespace Game
