#include "game/land/MistController.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "engine/core/Random.h"
#include "engine/data/StableSort.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/MistLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityDescription.h"
#include "game/data/StageUtils.h"
#include "game/data/TechEntities.h"
#include "game/land/FogOfWarManager.h"
#include "game/land/LifeForceController.h"
#include "game/land/MistOpenController.h"
#include "game/touch/PickController.h"

using App::AppManager;

namespace Game {
namespace {

// No dialog offers to lift these mists, because the tutorial leads the player to them.
constexpr std::string_view neverOffered[] = {"MistGazebo_01", "MistGazebo_02"};

MistType LookOf(const MistGenerator& mist, Cell cell) {
    if (mist.premium) return MistType::Premium;
    return mist.HasGate() && cell == mist.entity->GetCell() ? MistType::WithIcon : MistType::Default;
}

Cells InClearingOrder(Cells cells) {
    std::ranges::sort(cells, {}, [](Cell cell) { return std::pair(-cell.y, cell.x); });
    return cells;
}

// Of mists with equal power, the older comes first.
std::vector<MistGenerator*> ByPower(std::vector<MistGenerator*> mists) {
    StableSortBy(mists, &MistGenerator::power);
    return mists;
}

}  // namespace

WORLD_CONTROLLER(MistController, mistController)

// ---- Questions ----

bool MistController::IsMisted(Cell cell) const { return manager->mistLayer->IsMisted(cell); }

MistGenerator* MistController::TryGetMist(std::string_view name) const {
    return Find([name](const MistGenerator& mist) { return mist.name == name; });
}

std::optional<Cell> MistController::TryGetMistCell(std::string_view name) const {
    const MistGenerator* mist = TryGetMist(name);
    return mist ? std::optional(mist->entity->GetCell()) : std::nullopt;
}

std::optional<int> MistController::TryGetMistPower(std::string_view name) const {
    const MistGenerator* mist = TryGetMist(name);
    return mist ? std::optional(mist->power) : std::nullopt;
}

bool MistController::IsMistRemoved(std::string_view name) const {
    const MistGenerator* mist = TryGetMist(name);
    return mist && mist->opened;
}

std::vector<MistGenerator*> MistController::GetMistsBehind(EntityType gate) const {
    return GetItems([gate](const MistGenerator& mist) {
        return !mist.opened && mist.HasGate() && mist.keyRequired == gate.ToString();
    });
}

std::vector<MistGenerator*> MistController::GetAvailableMist() const {
    return GetItems(std::mem_fn(&MistGenerator::ReadyToRemove));
}

std::vector<MistGenerator*> MistController::GetMistsOnTerritory(std::string_view territory) const {
    return GetItems([territory](const MistGenerator& mist) { return mist.territory == territory; });
}

bool MistController::IsFogCleared(std::string_view territory) const {
    return std::ranges::all_of(GetMistsOnTerritory(territory), &MistGenerator::opened);
}

bool MistController::HasReadyToRemoveOrOpenMist(std::string_view territory) const {
    return std::ranges::any_of(GetMistsOnTerritory(territory), [](const MistGenerator* mist) {
        return mist->opened || (mist->ReadyToRemove() && !mist->premium);
    });
}

int MistController::GetNumVisibleMists(std::string_view territory) const {
    return static_cast<int>(std::ranges::count_if(GetMistsOnTerritory(territory), &MistGenerator::isVisible));
}

std::string MistController::GetMaxMistName(std::string_view territory) const {
    const std::vector<MistGenerator*> mists = GetMistsOnTerritory(territory);
    return mists.empty() ? "" : std::ranges::max(mists, {}, &MistGenerator::power)->name;
}

// ---- Coming and going ----

bool MistController::HasComponent(const EntityDescription& description) const {
    return description.entityType == TechEntities::Mist;
}

void MistController::UpdateProperties(MistGenerator& mist, const EntityDescription&) {
    const App::FogConfig* fog = AppManager::fogOfWar->TryGetTerritory(mist.name);
    if (!fog) return;
    mist.power = fog->ForceRequired;
    mist.premium = fog->Premium;
    mist.territory = fog->Territory;
    mist.keyRequired = fog->KeyRequired;
    mist.missingProduct = mist.premium && !AppManager::fogOfWar->HasProductFor(mist.name);
}

void MistController::OnItemAdded(MistGenerator& mist) {
    if (mist.name.empty()) mist.name = "Undefined Mist " + Random::Global().Guid();
    if (mist.opened) return;
    Cover(mist);
    if (!manager->GameStarted()) return;
    OnForceUpdate();
    UpdateArea(mist);
}

// Only the editor removes and renames mists.
void MistController::OnItemRemoved(MistGenerator& mist) {
    for (auto [cell, covering] : manager->mistLayer->mists)
        if (covering == &mist) manager->mistLayer->mists.Remove(cell);
    if (mist.opened) return;
    for (const Cell cell : mist.GetInfluence()) Uncover(cell);
}

bool MistController::TryUpdateName(const GameEntity& entity, const std::string& name) {
    MistGenerator* mist = GetItem(entity);
    if (!mist || TryGetMist(name)) return false;
    mist->name = name;
    UpdateProperties(*mist, entity.description);
    return true;
}

void MistController::Prepare() { lifeForce = manager->Get<LifeForceController>(); }

void MistController::Activate() {
    GameSystem::Activate();
    OnForceUpdate();
    ForEach([this](const MistGenerator& mist) { UpdateArea(mist); });
    whileActive += lifeForce->UpdateEvent.Subscribe([this] { OnForceUpdate(); });
    whileActive += manager->Get<PickController>()->PointClickEvent.Subscribe(
        [this](Vector3 point, bool) { OnCloudClick(CellAt(point)); });
    whileActive += layer->EntityCreatedEvent.Subscribe([this](GameEntity& entity) {
        if (TouchesMist(entity)) MakeBusy(entity);
    });
    // What was made under mist may be sent to a place outside.
    whileActive +=
        manager->Get<LayerInteractionController>()->SnapTargetChangedEvent.Subscribe([this](GameEntity& entity) {
            if (IsEntityBusy(entity) && !TouchesMist(entity)) MakeFree(entity);
        });
}

// ---- Offering ----

void MistController::OnForceUpdate() {
    ForEach([this](MistGenerator& mist) { mist.removeForce = lifeForce->TotalForce(); });
    UpdateVisibility();
}

void MistController::UpdateVisibility() {
    int ordinaryLeft = OrdinaryMistMaxVisibleCount, premiumLeft = PremiumMistMaxVisibleCount;
    for (MistGenerator* mist : ByPower(GetItems())) {
        int& left = mist->premium ? premiumLeft : ordinaryLeft;
        mist->isVisible = !mist->opened && left > 0;
        if (mist->isVisible && (!mist->premium || mist->ForceLeft() > 0)) --left;
    }
    VisibilityUpdatedEvent.Raise();
}

void MistController::OnWorldUpdate() {
    ForEach([this](MistGenerator& mist) {
        if (mist.isWarned || !mist.IsReadyToAutoOpen() || std::ranges::count(neverOffered, mist.name)) return;
        mist.isWarned = true;
        if (StageUtils::IsGarden()) UnlockOfferEvent.Raise(mist);
    });
}

void MistController::ShowMistDialog(std::string_view mistName) {
    if (IsDialogForbiddenEvent.Invoke(true)) return;
    if (const MistGenerator* mist = TryGetMist(mistName)) MistDialogEvent.Raise(*mist);
}

// ---- Opening ----

bool MistController::OnMessage(const Message& message, GameEntity& entity) {
    if (const auto* gate = message.TryGetData<EntityType>(EntityMessage::unlockMist)) return TryOpenByKey(*gate);
    return (message == EntityMessage::click || message == EntityMessage::longTap) && TryOpenByClick(entity);
}

bool MistController::TryOpenByClick(const GameEntity& entity) {
    MistGenerator* mist = GetItem(entity);
    if (!mist || mist->HasGate()) return false;
    if (mist->ReadyToRemove()) {
        if (!AppManager::fogOfWar->RequireOpenTerritory(mist->name)) Open(*mist, {.useKeepers = true});
    } else {
        ShowMistDialog(mist->name);
        RefusedEvent.Raise(*mist, entity.GetCell());
    }
    return true;
}

// The lock may lie far beyond the screen, so all clouds of the mist answer. Only the lock opens a dialog, on power or
// on the price, which would be in the way of a careless tap.
void MistController::OnCloudClick(Cell cell) {
    const MistGenerator* mist = Find([cell](const MistGenerator& each) {
        return !each.opened && std::ranges::count(each.GetInfluence(), cell) > 0;
    });
    if (!mist) return;
    if (mist->ReadyToRemove() && !mist->premium) TryOpenByClick(*mist->entity);
    else RefusedEvent.Raise(*mist, cell);
}

bool MistController::TryOpenByKey(EntityType gate) {
    const std::vector<MistGenerator*> behind = GetMistsBehind(gate);
    for (MistGenerator* mist : behind) Open(*mist, {});
    return !behind.empty();
}

void MistController::OpenTerritory(std::string_view mistName, MistOpening opening) {
    if (MistGenerator* mist = TryGetMist(mistName)) Open(*mist, opening);
    else LogError("This world has no mist {} to open", mistName);
}

void MistController::EnsureCanOpen(std::string_view mistName) {
    MistGenerator* mist = TryGetMist(mistName);
    if (!mist || mist->opened || mist->ReadyToRemove()) return;
    if (mist->premium || mist->HasGate()) return Open(*mist, {.useKeepers = true});
    mist->power = mist->isVisible ? lifeForce->TotalForce() : 0;  // others that ask less would hide it
    UpdateVisibility();
}

void MistController::OpenReadyTerritoryWithSmallestPower() {
    const auto ready = ByPower(GetItems(std::mem_fn(&MistGenerator::IsReadyToAutoOpen)));
    if (!ready.empty()) Open(*ready.front(), {.useKeepers = true, .cameraFocus = true});
}

void MistController::OpenAllPossibleTerritories() {
    for (MistGenerator* mist : GetItems(std::mem_fn(&MistGenerator::IsOverpowered))) Open(*mist, {});
}

void MistController::Open(MistGenerator& mist, MistOpening opening) {
    if (MarkOpened(mist)) StartRoutine(ClearMist(mist.entity, opening));
    TerritoryOpenEvent.Raise(mist);
}

void MistController::OpenAtOnce(MistGenerator& mist) {
    if (!MarkOpened(mist)) return;
    for (const Cell cell : mist.GetInfluence()) Uncover(cell);
    FinishClearing(mist.name);
}

// Marks the mist as opened and creates what it hid in one step, so that no save holds the one without the other.
bool MistController::MarkOpened(MistGenerator& mist) {
    if (mist.opened) return false;
    layer->ReleaseEntitiesHiddenByMist(mist);
    UpdateArea(mist);
    mist.opened = true;
    if (!mist.territory.empty() && IsFogCleared(mist.territory)) FogClearedEvent.Raise(mist.territory);
    App::PVAnalyticsEvent(App::AEvent::fogOfWarRemoved, {{"cells", mist.GetInfluence()}, {"power", mist.power}}).Send();
    RemoveEvent.Raise(mist.name);
    return true;
}

Routine MistController::ClearMist(Ref<GameEntity> entity, MistOpening opening) {
    const std::string name = GetItem(*entity)->name;
    const Cells cells = InClearingOrder(GetItem(*entity)->GetInfluence());
    const bool focus = opening.cameraFocus || GetItem(*entity)->premium;
    const Vector2 heart = entity->WorldPosition();

    while (IsDialogOpenEvent.Invoke(true)) co_await NextFrame();
    if (CameraController* camera = StageUtils::CurrentCamera(); focus && camera) camera->MoveTo({heart, 0});
    if (opening.useKeepers && entity) co_await manager->Get<MistOpenController>()->MistUnlockCoroutine(entity);

    for (bool started = false; const Cell cell : cells) {
        if (!Uncover(cell)) continue;
        if (!std::exchange(started, true)) ClearingStartedEvent.Raise(name, cell);
        co_await Seconds(AnimationsConfig::Current().mistRemover.gap);
    }
    FinishClearing(name);
}

void MistController::FinishClearing(const std::string& name) {
    UpdateVisibility();
    ClearedEvent.Raise(name);
}

// ---- Cells ----

void MistController::Cover(MistGenerator& mist) {
    Cells cells = mist.GetInfluence();
    std::ranges::sort(cells, std::greater(), [](Cell cell) { return std::pair(cell.y, cell.x); });
    for (int index = 0; const Cell cell : cells) {
        manager->mistLayer->mists[cell] = &mist;
        ++cellMap[cell];
        manager->mistLayer->AddMist(cell, index++, mist.name, LookOf(mist, cell));
    }
}

// False while another mist stays on the cell.
bool MistController::Uncover(Cell cell) {
    if (--cellMap[cell] > 0) return false;
    cellMap.Remove(cell);
    manager->mistLayer->RemoveMist(cell);
    OnCellUpdated(cell);
    return true;
}

void MistController::UpdateArea(const MistGenerator& mist) {
    if (mist.opened) return;
    for (const Cell cell : mist.GetInfluence()) OnCellUpdated(cell);
}

// The VisibilityController hides what is held here.
void MistController::OnCellUpdated(Cell cell) {
    for (GameEntity* entity : fieldController->GetEntities(cell)) {
        if (TouchesMist(*entity)) {
            MakeBusy(*entity);
            continue;
        }
        MakeFree(*entity);
        if (!entity->destroyed) AppearEvent.Raise(*entity);
    }
    manager->mistLayer->OnCellUpdate.Raise(cell);
}

bool MistController::TouchesMist(const GameEntity& entity) const {
    if (!entity.layerInteraction->LayerChild()) return false;
    for (const Cell cell : LayerInteractionController::GetAreaInField(entity))
        if (IsMisted(cell)) return true;
    return false;
}

}  // namespace Game
