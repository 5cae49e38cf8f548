#pragma once

#include "game/core/GameSystem.h"
#include "game/land/TerritoryState.h"

namespace App {
struct GameTerritoryConfig;
}

namespace Game {

// The named parts of the garden. Each is Locked until one of its mists can be opened, Dirty until the last of them is,
// then Clean, and Revived once its key is restored; its scenery shows that. Only the revival is saved.
class TerritoriesController : public BaseGameController {
public:
    static constexpr std::string_view FIRST_TERRITORY = "Gazebo";  // it is never locked

    // The state of a territory; Clean for an unknown name.
    TerritoryState GetState(std::string_view name) const;
    // Wakes the scenery and gives the rewards at every call. The territory's key makes sure that it is called only
    // once.
    void Revive(std::string_view name);

    // Raised when a territory's last mist has opened, and when it is revived.
    Event<const std::string&, TerritoryState> TerritoryStateUpdateEvent;
    Event<const std::string&, TerritoryState> StateLoadedEvent;  // for each of them, when the world begins
    Event<const std::string&> UnlockedEvent, RevivedEvent;

    void Prepare() override;
    void LoadFrom(const GameWorldState& state) override;
    void Activate() override;
    void SaveTo(GameWorldState& state) override;

private:
    struct GameTerritory {
        const App::GameTerritoryConfig* config = nullptr;
        bool open = false, clean = false, revived = false;
    };

    bool IsTerritoryUnlocked(std::string_view name) const;
    void OnUpdateVisibility();
    void OnFogRemoved(const std::string& name);

    OrderedMap<std::string, GameTerritory> map;
};

// An entity that is of no use while its territory is Dirty.
struct TerritoryDependent : GameEntityComponent {
    std::string territory;
    bool requireRevive = false;
};

// Holds those entities. No type of the catalogue is one of them so far.
class TerritoryDependencyController : public GameSystem<TerritoryDependent> {
public:
    void Activate() override;

private:
    bool HasComponent(const EntityDescription&) const override { return false; }
};

}  // namespace Game
