#pragma once

#include <source_location>

#include "game/core/EntityLocks.h"
#include "game/core/GameManager.h"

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

// Puts a controller into every world. The line stands in its source file, inside its namespace, and names the field of
// GameManager that leads to it, if there is one. Its place among the others is in WorldControllers.cpp.
//
//     WORLD_CONTROLLER(DragController, dragController)
#define WORLD_CONTROLLER(Type, ...)                                                 \
    static const ::Game::WorldController worldControllerOf##Type(                   \
        #Type, [](::Game::GameManager& manager) -> ::Game::BaseGameController* {    \
            return __VA_OPT__(manager.__VA_ARGS__ =) manager.AddController<Type>(); \
        });

struct WorldController {
    using Add = BaseGameController* (*)(GameManager& manager);
    WorldController(std::string_view name, Add add, std::source_location place = std::source_location::current());

    static void AddAllTo(GameManager& manager);
};

}  // namespace Game
