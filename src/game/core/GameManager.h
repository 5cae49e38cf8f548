#pragma once

#include <functional>
#include <map>
#include <unordered_map>

#include "engine/core/OwnerMap.h"
#include "framework/modules/BaseComponent.h"
#include "game/core/GameControllerId.h"

namespace Game {

class BaseGameController;
class GameEntity;
class IEntityCreationLocker;
class IEntityLock;
class IGameEntitySystem;
enum class EntityUse;
struct GameWorldState;

// Runs one world: the garden, a level, an event's island. On an object at the origin it is all that a world needs: it
// adds the layers and the controllers itself. The stage then calls Init, LoadFrom, Activate, Play, now and then
// SaveInto, and at last Dispose.
class GameManager : public Orvalib::BaseComponent {
public:
    // Without views the same rules run, but nothing is seen and nothing takes time to arrive or to vanish.
    enum class Views { Shown, None };
    explicit GameManager(Views views = Views::Shown);
    ~GameManager() override;

    static inline GameManager* current = nullptr;
    static inline Event<> FrameStartEvent;  // of every frame in which game time runs

    void Init();
    // Replaces terrain and entities. The state is kept, for what lies under mist comes out of it later.
    void LoadFrom(GameWorldState&& state);
    const GameWorldState& LoadedState() const { return *loadedState; }
    // From now on the controllers listen, but nothing happens yet. Who counts what happens in the world begins here.
    void Activate();
    // Activates the controllers, lets them catch up with the time the player was away, and runs the first frame.
    void Play(std::int64_t millisecondsAway);
    // Throws when a controller cannot save. What a controller failed to load is saved as it was found.
    void SaveInto(GameWorldState& state);
    void Dispose();

    // False while the world loads: entities created then come from the save and are not new.
    bool GameStarted() const { return gameStarted; }
    bool HasViews() const { return views == Views::Shown; }

    // A controller with an id runs only while the mask of every responsible object has that id.
    void SetControllerWhiteList(GameControllerId mask, Owner responsible);
    void RemoveControllerWhiteList(Owner responsible);

    // The controller of exactly this class, or none.
    template <class T>
    T* Get() const {
        return static_cast<T*>(Find(typeid(T)));
    }
    // The controller with this id, if it is a T.
    template <class T>
    T* TryGet(GameControllerId id) const {
        return dynamic_cast<T*>(Find(id));
    }
    // Whether this can be done with the entity now. Whoever leads the player to a thing asks here, as does the deed.
    bool Allows(EntityUse use, const GameEntity& entity) const;
    // The controllers that keep what they hold from this use, as locks for an observer.
    std::vector<IEntityLock*> LocksAgainst(EntityUse use) const;
    // Those controllers of these classes that this world has, as locks for an observer.
    template <class... Controllers>
    std::vector<IEntityLock*> GetLocks() const {
        std::vector<IEntityLock*> locks{Get<Controllers>()...};
        std::erase(locks, nullptr);
        return locks;
    }
    const std::vector<BaseGameController*>& Controllers() const { return controllers; }
    const std::vector<IGameEntitySystem*>& EntitySystems() const { return entitySystems; }
    const std::vector<IEntityCreationLocker*>& CreationLockers() const { return entityCreationLockers; }

    // Call it before Init. A controller that a template has already put on the world's object is kept, with its
    // settings.
    template <class T>
    T* AddController() {
        T& controller = RequireComponent<T>();
        Enrol(controller);
        return &controller;
    }

    class IsometricWorld* isometricWorld = nullptr;
    class TerrainLayer* terrainLayer = nullptr;
    class MistLayer* mistLayer = nullptr;
    class GameContentLayer* contentLayer = nullptr;

    // The busiest controllers. Get finds all others.
    class GameFieldContentController* gameFieldController = nullptr;
    class SelectionController* selectionController = nullptr;
    class HarvestController* harvestController = nullptr;
    class MistController* mistController = nullptr;
    class StaminaController* staminaController = nullptr;
    class RestController* restController = nullptr;
    class DragController* dragController = nullptr;
    class MergeController* mergeController = nullptr;
    class FxController* fxController = nullptr;
    class HealPowerController* healPowerController = nullptr;
    class ArrowPointersController* arrowsController = nullptr;
    class GameScenarioController* gameScenarioController = nullptr;
    class EntityMessageController* messages = nullptr;
    class StorehouseController* storehouseController = nullptr;

    void OnCreated() override;
    void OnDestroyed() override;

private:
    friend struct WorldController;

    void Enrol(BaseGameController& controller);
    BaseGameController* Find(const std::type_info& type) const;
    BaseGameController* Find(GameControllerId id) const;

    bool IsAllowed(const BaseGameController& controller) const;
    void ApplyWhiteLists();
    void GuardLoading(BaseGameController& controller, const std::function<void()>& step);
    void KeepUnreadStates(GameWorldState& state) const;
    Routine WorldLoop();
    void Step();

    const Views views;
    std::vector<BaseGameController*> controllers;
    std::unordered_map<const std::type_info*, BaseGameController*> controllersByType;
    std::vector<IGameEntitySystem*> entitySystems;
    std::vector<IEntityCreationLocker*> entityCreationLockers;
    std::map<EntityUse, std::vector<BaseGameController*>> locksAgainst;
    std::vector<BaseGameController*> notLoaded;  // their Prepare or LoadFrom has failed
    std::vector<BaseGameController*> updating;   // those that were active when the frame began
    OwnerMap<GameControllerId, std::bit_and<>> whiteLists{GameControllerId::Any};
    std::unique_ptr<GameWorldState> loadedState;
    RoutineRef loop;
    bool activated = false;
    bool gameStarted = false;
};

}  // namespace Game
