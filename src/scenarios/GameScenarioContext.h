#pragma once

#include "scenarios/GameScenarioState.h"

namespace Game {
class CameraController;
}

namespace UI {
class HudController;
}

namespace App {

// What the steps of a running scenario act through. Every lock, filter, arrow and flag that they place here is written
// into the scenario's state, so that it is saved, comes back after a reload, and is taken away when the scenario
// completes. Other owners' effects are never touched.
class GameScenarioContext {
public:
    GameScenarioContext(Game::GameManager& manager, std::string scenarioName);
    GameScenarioContext(const GameScenarioContext&) = delete;  // its address is the owner of its effects

    // ---- Flags ----
    void SetFlag(const std::string& flag);
    void RemoveFlag(const std::string& flag);
    void ClearFlags();
    bool GetFlag(std::string_view flag) const { return state.Flags.Contains(flag); }
    const OrderedSet<std::string>& GetFlags() const { return state.Flags; }
    void SetStaticFlag(const std::string& flag);  // for good
    void Trigger(std::string_view triggerName);

    // ---- The interface ----
    void SetHudFilter(UI::HudViewId filter);
    void ClearHudFilter() { SetHudFilter(UI::HudViewId::Any); }
    void ShowArrow(UI::HudViewId filter, ArrowType arrowType);
    void RemoveArrow() { ShowArrow(UI::HudViewId::None, ArrowType::HudArrow); }
    void ShowHudTooltip(UI::HudViewId element, UI::UiCustomTooltipData data);
    void HideHudTooltip();
    void SetScreenLocker(bool enabled, UI::HudViewId hudFilter);

    // ---- The board ----
    void SetControllersWhiteList(Game::GameControllerId whiteList);
    // Holds instead of the state's list until that is set again, and is not saved.
    void SetPassingWhiteList(Game::GameControllerId whiteList);
    // Passing no filter removes the lock.
    void SetEntityFilter(Game::GameControllerId controllerId, std::optional<Game::EntityFilter> filter);
    void RemoveEntityFilters();
    // Only the last task is remembered.
    void ShowArrows(const Game::ArrowTask& task);
    void HideArrows();
    bool HasArrows(Game::GameArrowType arrowType) const;  // whoever owns them
    void ShowBubble(Game::EntityFilter filter, Orvalib::LocalizationKey speech);
    void HideBubble();
    void LockEntityGenerator(const std::string& generatorId);
    void UnlockEntityGenerator(const std::string& generatorId = {});  // without an id, all
    void SetFreeBehaviourBlacklist(Game::FreeBehaviourTask blacklist);
    void SetHarvestLimitation(Game::HarvestLimit limit);
    void RemoveHarvestLimitation();
    void RegisterOverrideDoubleMergeContainersSpawn(Game::SpawnOverrideRule rule);
    void UnregisterOverrideDoubleMergeContainersSpawn();
    // These two outlive the scenario, unless one of its steps takes them back.
    void SetHealPriorityTarget(Game::Cells cells);
    void ClearHealPriorityTarget() { SetHealPriorityTarget({}); }
    void SetSellAndRemoveLock(Game::EntityType type, bool isLocked);

    // ---- The market ----
    void SetMarketTabsFilter(MarketTabId filter);
    void RemoveMarketTabsFilter() { SetMarketTabsFilter(MarketTabId::All); }
    void SetConvertPriceToGemsLock(bool locked);

    // ---- What the running step has counted ----
    // It is saved together with the world, and forgotten when the step ends.
    std::optional<int> Counted(std::string_view key) const;
    void SetCounted(const std::string& key, int count);
    void ForgetCounted() { state.counted.Clear(); }
    Event<> CountedEvent;

    Game::CameraController& Camera() const;

    // ---- For the scenario ----
    void ApplyHudState();
    // Applies all effects that the state holds, except the HUD filter.
    void ApplyState();
    // Removes those effects, and leaves the state as it is.
    void UnloadState();
    // On a full board the scenario locks nothing by which the player can make room: it might be waiting for some.
    void SetBoardFull(bool full);

    Game::GameManager& manager;
    UI::HudController& hud;
    const std::string ScenarioName;
    GameScenarioState state;
    bool IsPlayable = true;  // if not, the state is applied but no step runs

private:
    void ApplyTooltip(), RemoveTooltip();
    void ApplyScreenLocker(bool enabled);
    void RemoveExternalLocks();

    // The market outlives the world. What scenarios have said there ends with them.
    const Contribution marketTabs, marketSettings, gemsLock;

    Game::GameControllerId whiteList = Game::GameControllerId::Any;
    bool boardIsFull = false;
};

}  // namespace App
