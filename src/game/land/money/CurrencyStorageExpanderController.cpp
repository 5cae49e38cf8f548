#include "game/land/money/CurrencyStorageExpanderController.h"

#include "app/AppManager.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/StageUtils.h"
#include "game/player/CurrencyManager.h"

using namespace App;

namespace Game {
namespace {

// A statue of a developer's world would stay in the real purse if the game ended there.
bool IsDevelopersWorld() {
    using enum GameLevelType;
    const GameLevelType stage = StageUtils::CurrentLevelType();
    return stage == TestLocation || stage == Editor || stage == EditorTestLevel;
}

}  // namespace

WORLD_CONTROLLER(CurrencyStorageExpanderController)

void CurrencyStorageExpanderController::Activate() {
    GameSystem::Activate();
    whileActive +=
        manager->terrainLayer->CellUnlockedEvent.Subscribe([this](Cell cell) { CheckForLockedExpanders(cell); });
    whileActive +=
        manager->Get<LayerInteractionController>()->SnapTargetChangedEvent.Subscribe([this](GameEntity& entity) {
            if (locked.Remove(&entity)) added.push_back(&entity);
        });
    if (!StageUtils::IsGarden()) return;
    // An island may have ended while the game was closed.
    for (const auto [currency, config] : AppManager::currency->configs)
        for (const auto [id, raise] : AppManager::currency->GetStorage(currency).Read().expanders)
            if (!manager->contentLayer->GetEntity(id)) removedIds.push_back(id);
}

// A level is thrown away with all that stands in it, so only the garden's statues count in other stages.
void CurrencyStorageExpanderController::Dispose() {
    OnLateUpdate();
    if (!StageUtils::IsGarden() && !IsDevelopersWorld())
        ForEach([](const auto& expander) { AppManager::currency->RemoveStorageExpander(expander.entity->id); });
    GameSystem::Dispose();
}

void CurrencyStorageExpanderController::UpdateProperties(CurrencyStorageExpander& expander,
                                                         const EntityDescription& description) {
    expander.influence = description.currencyPile;
}

void CurrencyStorageExpanderController::OnItemAdded(CurrencyStorageExpander& expander) {
    if (!IsDevelopersWorld()) added.push_back(expander.entity);
}

void CurrencyStorageExpanderController::OnItemRemoved(CurrencyStorageExpander& expander) {
    locked.Remove(expander.entity);
    if (!IsDevelopersWorld()) removedIds.push_back(expander.entity->id);
}

void CurrencyStorageExpanderController::CheckForLockedExpanders(Cell cell) {
    for (GameEntity* entity : fieldController->GetEntities(cell))
        if (locked.Remove(entity)) TryApply(*entity);
}

// The world is saved with the purse: otherwise a kill could leave a limit behind whose statue does not exist.
void CurrencyStorageExpanderController::OnLateUpdate() {
    for (const Ref<GameEntity>& entity : std::exchange(added, {}))
        if (entity && !entity->destroyed) TryApply(*entity);
    if (removedIds.empty()) return;
    for (const std::string& id : std::exchange(removedIds, {})) AppManager::currency->RemoveStorageExpander(id);
    StageUtils::SaveWorld();
}

void CurrencyStorageExpanderController::TryApply(GameEntity& entity) {
    if (manager->terrainLayer->IsLocked(entity.layerInteraction->SnapTarget())) return locked.Add(&entity);
    bool grown = false;
    for (const auto [currency, amount] : GetItem(entity)->influence)
        grown |= AppManager::currency->AddStorageExpander(entity.id, currency, amount);
    if (!grown || !StageUtils::IsWorldActive()) return;
    StageUtils::SaveWorld();
    ExpanderAddedEvent.Raise(entity);
}

}  // namespace Game
