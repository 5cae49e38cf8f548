#include "scenarios/GameScenarioContext.h"

#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "game/camera/CameraController.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/land/HealPowerController.h"
#include "game/land/goods/EntityGeneratorController.h"
#include "game/land/money/EntitySaleController.h"
#include "game/merge/twins/DoubleMergeSpawnController.h"
#include "game/stage/GameStageController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/GameScenarioManager.h"
#include "ui/hud/BaseGameUI.h"
#include "ui/hud/BaseHudView.h"
#include "ui/hud/ScreenLocker.h"

using namespace Game;
using namespace UI;

namespace App {
namespace {

// Throws when the world lacks it.
template <class Controller>
Controller& Of(const GameManager& world) {
    return *Ref(world.Get<Controller>());
}

}  // namespace

GameScenarioContext::GameScenarioContext(GameManager& manager, std::string scenarioName)
    : manager(manager),
      hud(*Ref(BaseGameUI::Current())->hud),
      ScenarioName(std::move(scenarioName)),
      marketTabs(&AppManager::marketManager->filters, this),
      marketSettings(&AppManager::marketManager->tutorialSettings, AppManager::marketManager),
      gemsLock(&AppManager::purchaseManager->gamePurchaseController.convertPriceToGemsLocks, this) {}

CameraController& GameScenarioContext::Camera() const { return *Ref(GameStageController::CurrentCamera()); }

std::optional<int> GameScenarioContext::Counted(std::string_view key) const {
    const int* count = state.counted.Find(key);
    return count ? std::optional(*count) : std::nullopt;
}

void GameScenarioContext::SetCounted(const std::string& key, int count) {
    state.counted[key] = count;
    StageUtils::SaveWorld(SaveRequestType::Scenario);
    CountedEvent.Raise();
}

// ---- All at once ----

void GameScenarioContext::ApplyHudState() {
    hud.SetFilter(boardIsFull ? state.HudFilter | HudViewId::InfoPanel : state.HudFilter, this);
}

void GameScenarioContext::SetBoardFull(bool full) {
    boardIsFull = full;
    ApplyHudState();
    SetPassingWhiteList(whiteList);
}

void GameScenarioContext::ApplyState() {
    for (const std::string& flag : state.Flags) manager.gameScenarioController->SetFlag(this, flag);
    SetControllersWhiteList(state.controllersWhiteList);
    for (const auto [id, filter] : state.controllerFilter) SetEntityFilter(id, filter);
    for (const ArrowTask& task : state.GameArrows) manager.arrowsController->ShowArrows(task, this);
    ShowArrow(state.HudArrows, state.HudArrowType);
    SetHealPriorityTarget(state.HealPriorityCells);
    for (const std::string& id : state.lockedGenerators) Of<EntityGeneratorController>(manager).Lock(this, id);
    SetFreeBehaviourBlacklist(state.freeBehaviourBlacklist);
    if (state.gameBubble) Of<GameBubbleController>(manager).ShowBubble(*state.gameBubble, this);
    ApplyTooltip();
    SetMarketTabsFilter(state.marketTabsFilter);
    if (state.harvestLimit) SetHarvestLimitation(*state.harvestLimit);
    SetConvertPriceToGemsLock(state.convertPriceToGemsLock);
    for (const EntityType type : state.sellAndRemoveLockedItems)
        Of<EntitySaleController>(manager).SetSellAndRemoveLock(type, true);
    ApplyScreenLocker(state.screenLockerEnabled);
    if (state.doubleMergeOverrideRule) RegisterOverrideDoubleMergeContainersSpawn(*state.doubleMergeOverrideRule);
}

void GameScenarioContext::UnloadState() {
    manager.gameScenarioController->ClearFlags(this);
    hud.ClearFilter(this);
    SetPassingWhiteList(GameControllerId::Any);
    RemoveExternalLocks();
    manager.arrowsController->HideArrows(this);
    hud.RemoveArrow(this);
    Of<EntityGeneratorController>(manager).Unlock(this);
    manager.Get<FreeBehaviourController>()->SetBlackList(this, FreeBehaviourTask::none);
    RemoveTooltip();
    Of<GameBubbleController>(manager).HideBubble(this);
    AppManager::marketManager->filters.Remove(this);
    manager.harvestController->harvestLimits.Remove(ScenarioName);
    AppManager::purchaseManager->SetConvertPriceToGemsLock(false, this);
    ApplyScreenLocker(false);
    if (state.doubleMergeOverrideRule) Of<DoubleMergeSpawnController>(manager).UnregisterOverrideRule(this);
}

// ---- Flags ----

void GameScenarioContext::SetFlag(const std::string& flag) {
    state.Flags.Add(flag);
    manager.gameScenarioController->SetFlag(this, flag);
}

void GameScenarioContext::RemoveFlag(const std::string& flag) {
    state.Flags.Remove(flag);
    manager.gameScenarioController->RemoveFlag(this, flag);
}

void GameScenarioContext::ClearFlags() {
    state.Flags.Clear();
    manager.gameScenarioController->ClearFlags(this);
}

void GameScenarioContext::SetStaticFlag(const std::string& flag) { AppManager::scenarios->SetFlag(flag); }

void GameScenarioContext::Trigger(std::string_view name) { manager.gameScenarioController->Trigger(name); }

// ---- The interface ----

void GameScenarioContext::SetHudFilter(HudViewId filter) {
    state.HudFilter = filter;
    ApplyHudState();
}

void GameScenarioContext::ShowArrow(HudViewId filter, ArrowType arrowType) {
    state.HudArrows = filter;
    state.HudArrowType = arrowType;
    hud.ShowArrow(filter, this, arrowType);
}

void GameScenarioContext::ShowHudTooltip(HudViewId element, UiCustomTooltipData data) {
    RemoveTooltip();
    state.hudTooltip = {element, data};
    ApplyTooltip();
}

void GameScenarioContext::HideHudTooltip() {
    state.hudTooltip = {};
    RemoveTooltip();
}

void GameScenarioContext::ApplyTooltip() {
    hud.ForeachElement(state.hudTooltip.hudid,
                       [this](BaseHudView& view) { view.Effect().ShowTooltip(state.hudTooltip.data, this); });
}

void GameScenarioContext::RemoveTooltip() {
    hud.ForeachElement(HudViewId::Any, [this](BaseHudView& view) { view.Effect().HideTooltip(this); });
}

void GameScenarioContext::SetScreenLocker(bool enabled, HudViewId hudFilter) {
    state.screenLockerEnabled = enabled;
    state.screenLockerHudFilter = hudFilter;
    ApplyScreenLocker(enabled);
}

void GameScenarioContext::ApplyScreenLocker(bool enabled) {
    if (enabled) UI::ScreenLocker::Require(this, state.screenLockerHudFilter);
    else UI::ScreenLocker::Cancel(this);
}

// ---- The board ----

void GameScenarioContext::SetControllersWhiteList(GameControllerId list) {
    state.controllersWhiteList = list;
    SetPassingWhiteList(list);
}

void GameScenarioContext::SetPassingWhiteList(GameControllerId list) {
    using enum GameControllerId;
    whiteList = list;
    if (boardIsFull) list = list | Pick | Drag | Merge | EntitySell;
    if (list == Any) manager.RemoveControllerWhiteList(this);
    else manager.SetControllerWhiteList(list, this);
}

void GameScenarioContext::SetEntityFilter(GameControllerId controllerId, std::optional<EntityFilter> filter) {
    if (filter) state.controllerFilter[controllerId] = *filter;
    else state.controllerFilter.Remove(controllerId);

    IGameEntitySystem* system = manager.TryGet<IGameEntitySystem>(controllerId);
    if (!system) return;
    if (filter) system->SetExternalLock(this, *filter);
    else system->RemoveExternalLocks(this);
}

void GameScenarioContext::RemoveEntityFilters() {
    state.controllerFilter.Clear();
    RemoveExternalLocks();
}

void GameScenarioContext::RemoveExternalLocks() {
    for (IGameEntitySystem* system : manager.EntitySystems()) system->RemoveExternalLocks(this);
}

void GameScenarioContext::ShowArrows(const ArrowTask& task) {
    state.GameArrows = {task};
    manager.arrowsController->ShowArrows(state.GameArrows.front(), this);
}

void GameScenarioContext::HideArrows() {
    state.GameArrows.clear();
    manager.arrowsController->HideArrows(this);
}

bool GameScenarioContext::HasArrows(GameArrowType type) const { return manager.arrowsController->HasArrows(type); }

void GameScenarioContext::ShowBubble(EntityFilter filter, Orvalib::LocalizationKey speech) {
    state.gameBubble = GameBubbleData{std::move(filter), std::move(speech)};
    Of<GameBubbleController>(manager).ShowBubble(*state.gameBubble, this);
}

void GameScenarioContext::HideBubble() {
    Of<GameBubbleController>(manager).HideBubble(this);
    state.gameBubble.reset();
}

void GameScenarioContext::LockEntityGenerator(const std::string& generatorId) {
    state.lockedGenerators.Add(generatorId);
    Of<EntityGeneratorController>(manager).Lock(this, generatorId);
}

void GameScenarioContext::UnlockEntityGenerator(const std::string& generatorId) {
    if (generatorId.empty()) state.lockedGenerators.Clear();
    else state.lockedGenerators.Remove(generatorId);
    Of<EntityGeneratorController>(manager).Unlock(this, generatorId);
}

void GameScenarioContext::SetFreeBehaviourBlacklist(FreeBehaviourTask blacklist) {
    state.freeBehaviourBlacklist = blacklist;
    manager.Get<FreeBehaviourController>()->SetBlackList(this, blacklist);
}

void GameScenarioContext::SetHarvestLimitation(HarvestLimit limit) {
    state.harvestLimit = limit;
    manager.harvestController->harvestLimits[ScenarioName] = std::move(limit);
}

void GameScenarioContext::RemoveHarvestLimitation() {
    state.harvestLimit.reset();
    manager.harvestController->harvestLimits.Remove(ScenarioName);
}

void GameScenarioContext::RegisterOverrideDoubleMergeContainersSpawn(SpawnOverrideRule rule) {
    state.doubleMergeOverrideRule = rule;
    Of<DoubleMergeSpawnController>(manager).RegisterOverrideRule(this, rule);
}

void GameScenarioContext::UnregisterOverrideDoubleMergeContainersSpawn() {
    state.doubleMergeOverrideRule.reset();
    Of<DoubleMergeSpawnController>(manager).UnregisterOverrideRule(this);
}

void GameScenarioContext::SetHealPriorityTarget(Cells cells) {
    state.HealPriorityCells = cells;
    manager.healPowerController->SetPriorityTargets(std::move(cells), this);
}

void GameScenarioContext::SetSellAndRemoveLock(EntityType type, bool isLocked) {
    std::erase(state.sellAndRemoveLockedItems, type);
    if (isLocked) state.sellAndRemoveLockedItems.push_back(type);
    Of<EntitySaleController>(manager).SetSellAndRemoveLock(type, isLocked);
}

// ---- The market ----

void GameScenarioContext::SetMarketTabsFilter(MarketTabId filter) {
    state.marketTabsFilter = filter;
    AppManager::marketManager->filters.Set(this, filter);
}

void GameScenarioContext::SetConvertPriceToGemsLock(bool locked) {
    state.convertPriceToGemsLock = locked;
    AppManager::purchaseManager->SetConvertPriceToGemsLock(locked, this);
}

}  // namespace App
