#pragma once

#include "game/core/BaseGameController.h"
#include "game/land/TerritoryState.h"

class Animator;

namespace Game {

ENUM(EnvironmentLook, Locked, Ruined, Revived)

// A landmark, or the shade that lies over it: scenery that wakes with its territory.
class GameEnvironment : public Orvalib::BaseComponent {
public:
    static EnvironmentLook GetEnvironmentState(TerritoryState territoryState);

    EnvironmentLook State() const { return state; }
    void SetState(TerritoryState territoryState) { Show(GetEnvironmentState(territoryState), false); }
    void Unlock() { Show(EnvironmentLook::Ruined, true); }
    void Revive();

    // Tells the player who taps it that it is still locked, unless it is doing so.
    void PlayNotification();

    void OnCreated() override;

private:
    void Show(EnvironmentLook next, bool animate);

    Animator* animator = nullptr;
    EnvironmentLook state = EnvironmentLook::Locked;
    bool animationBusy = false;
    Subscriptions subscriptions;
};

// Finds the world's landmarks by the names of their territories, each with its twin NAME_Shading. An unknown name
// changes nothing.
class GameEnvironmentController : public BaseGameController {
public:
    void SetTerritoryState(std::string_view name, TerritoryState territoryState);
    void Unlock(std::string_view name);
    void Revive(std::string_view name);

    void Prepare() override;
    void LoadFrom(const GameWorldState& state) override;

private:
    std::vector<GameEnvironment*> PartAndTwin(std::string_view name) const;

    OrderedMap<std::string, Ref<GameEnvironment>> map;
};

}  // namespace Game
