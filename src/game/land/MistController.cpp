#include "game/land/MistController.h"

#include "engine/core/Random.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/MistLayer.h"
#include "game/data/TechEntities.h"
#include "game/views/entity/ViewComponent.h"

namespace Game {
namespace {

MistType LookOf(const MistGenerator& mist, Cell cell) {
    if (mist.premium) return MistType::Premium;
    return mist.HasGate() && cell == mist.entity->GetCell() ? MistType::WithIcon : MistType::Default;
}

}  // namespace

WORLD_CONTROLLER(MistController, mistController)

MistGenerator* MistController::TryGetMistGeneratorByCell(Cell cell) const {
    MistGenerator* const* mist = cellMistGeneratorMap.Find(cell);
    return mist ? *mist : nullptr;
}

MistGenerator* MistController::TryGetMist(std::string_view name) const {
    return Find([name](const MistGenerator& mist) { return mist.name == name; });
}

bool MistController::HasComponent(const EntityDescription& description) const {
    return description.entityType == TechEntities::Mist;
}

void MistController::OnItemAdded(MistGenerator& mist) {
    if (mist.name.empty()) mist.name = "Undefined Mist " + Random::Global().Guid();
    if (mist.opened) return;
    Cover(mist);
    if (manager->GameStarted()) UpdateArea(mist);
}

// Only the editor removes mists.
void MistController::OnItemRemoved(MistGenerator& mist) {
    for (auto [cell, covering] : cellMistGeneratorMap)
        if (covering == &mist) cellMistGeneratorMap.Remove(cell);
    if (mist.opened) return;
    for (const Cell cell : mist.GetInfluence()) Uncover(cell);
}

void MistController::Activate() {
    GameSystem::Activate();
    ForEach([this](const MistGenerator& mist) { UpdateArea(mist); });
}

void MistController::OpenAtOnce(MistGenerator& mist) {
    if (mist.opened) return;
    layer->ReleaseEntitiesHiddenByMist(mist);
    UpdateArea(mist);
    mist.opened = true;
    for (const Cell cell : mist.GetInfluence()) Uncover(cell);
}

void MistController::Cover(MistGenerator& mist) {
    Cells cells = mist.GetInfluence();
    std::ranges::sort(cells, std::greater(), [](Cell cell) { return std::pair(cell.y, cell.x); });
    for (int index = 0; const Cell cell : cells) {
        cellMistGeneratorMap[cell] = &mist;
        ++cellMap[cell];
        manager->mistLayer->AddMist(cell, index++, mist.name, LookOf(mist, cell));
    }
}

void MistController::Uncover(Cell cell) {
    if (--cellMap[cell] > 0) return;
    cellMap.Remove(cell);
    manager->mistLayer->RemoveMist(cell);
    OnCellUpdated(cell);
}

void MistController::UpdateArea(const MistGenerator& mist) {
    if (mist.opened) return;
    for (const Cell cell : mist.GetInfluence()) OnCellUpdated(cell);
}

void MistController::OnCellUpdated(Cell cell) {
    for (GameEntity* entity : fieldController->GetEntities(cell)) {
        const Cells area = LayerInteractionController::GetAreaInField(*entity).GetCells();
        const bool hidden = std::ranges::any_of(area, [this](Cell covered) { return IsMisted(covered); });
        if (entity->view) entity->view->SetVisible(!hidden);
        if (entity->view && !hidden) entity->view->AppearFromMistAnimation();
        if (hidden) MakeBusy(*entity);
        else MakeFree(*entity);
    }
    OnCellUpdate.Raise(cell);
}

}  // namespace Game
