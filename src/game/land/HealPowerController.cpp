#include "game/land/HealPowerController.h"

#include <functional>

#include "engine/data/StableSort.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityDescription.h"
#include "game/data/TechEntities.h"

using namespace Orvalib;

namespace Game {
namespace {

constexpr int targetsPerSpawn = 3;

struct HealPowerDropCase {
    int maxHealAmount;  // the row serves smaller amounts than this
    int (*GetCount)(int healAmount);
    float viewScale;
};

const HealPowerDropCase healPowerConfig[] = {
    {16, [](int heal) { return heal; }, 1},
    {63, [](int heal) { return heal / 2; }, 1.2f},
    {255, [](int) { return 2; }, 1.5f},
    {1024, [](int) { return RandomUtility::Range(2, 4); }, 2},
    {4095, [](int) { return RandomUtility::Range(3, 5); }, 2.5f},
    {16383, [](int) { return RandomUtility::Range(4, 6); }, 3},
    {std::numeric_limits<int>::max(), [](int) { return RandomUtility::Range(5, 7); }, 4},
};

const HealPowerAnimationConfig& Flight() { return AnimationsConfig::Current().healPowerAnimation; }

const CellTerrainModel* GroundAt(const TerrainLayer& terrain, Cell cell) {
    const CellTerrainModel* ground = terrain.GetCell(cell);
    if (!ground) LogError("There is no ground at ({}, {}, {})", cell.x, cell.y, cell.z);
    return ground;
}

}  // namespace

WORLD_CONTROLLER(HealPowerController, healPowerController)

bool HealPowerController::HasComponent(const EntityDescription& description) const {
    return description.entityType == TechEntities::HealPower;
}

void HealPowerController::Prepare() {
    untilDisposed +=
        layer->HealSpawnedEvent.Subscribe([this](int amount, Cell cell) { SpawnHealPowers(amount, cell); });
}

void HealPowerController::Activate() {
    GameSystem::Activate();
    whileActive += manager->terrainLayer->CellUnlockedEvent.Subscribe([this](Cell cell) { OnCellUpdate(cell); });
}

// ---- Targets ----

bool HealPowerController::IsCellHealable(Cell cell) const {
    const CellTerrainModel* ground = GroundAt(*manager->terrainLayer, cell);
    return ground && !ground->IsHealed() && !fieldController->IsMisted(cell);
}

bool HealPowerController::IsCellSuperDry(Cell cell) const {
    const CellTerrainModel* ground = GroundAt(*manager->terrainLayer, cell);
    return ground && ground->superDry;
}

bool HealPowerController::IsMoreHealNeeded() const {
    int needed = 0;
    for (const Cell cell : fieldController->DryCells())
        if (TakesHeal(cell)) needed += manager->terrainLayer->GetCell(cell)->HealLeft();
    ForEach([&](const HealPower& spark) { needed -= IsCellSuperDry(spark.target) ? 0 : spark.healAmountLeft; });
    return needed > 0;
}

Cells HealPowerController::GetCellsToBeHealed(Cell searchFrom, int limit) {
    std::erase_if(priorityHealTargets, [this](Cell cell) { return !IsCellHealable(cell); });
    const TerrainLayer& terrain = *manager->terrainLayer;
    Cells dry = terrain.CellsEnumerator(searchFrom, terrain.CellsCount(), [this](const CellTerrainModel& ground) {
        return !ground.IsHealed() && !fieldController->IsMisted(ground.position);
    });
    const auto isWanted = [&](Cell cell) { return std::ranges::count(terrain.wanted, cell) > 0; };
    // Who lays dew beside something small wants to wake it. What is large wakes only with all its land.
    StableSortBy(dry, [&, land = fieldController->LandOf(searchFrom)](Cell cell) {
        const auto isSmall = [](const GameEntity* thing) { return thing->layerInteraction->SizeInCells() == 1; };
        const int ring = std::max(std::abs(cell.x - searchFrom.x), std::abs(cell.y - searchFrom.y));
        const bool isAtHand =
            ring <= 1 || (fieldController->LandOf(cell) == land && (isWanted(cell) || CameraController::Sees(cell)));
        return std::tuple(terrain.GetCell(cell)->superDry, !isAtHand, !isWanted(cell), ring,
                          std::ranges::none_of(fieldController->GetEntities(cell), isSmall));
    });
    if (!dry.empty() && isWanted(dry.front())) std::erase_if(dry, std::not_fn(isWanted));  // it gets all that it needs
    Cells cells = priorityHealTargets;
    std::ranges::copy(dry, std::back_inserter(cells));
    cells.resize(std::min<std::size_t>(cells.size(), limit));
    return cells;
}

bool HealPowerController::IsDewCalledTo(Cell cell) const {
    const auto isStillDry = [this](Cell target) { return IsCellHealable(target); };
    const auto canSetDewFree = [this, land = fieldController->LandOf(cell)](const GameEntity* thing) {
        return thing->description.draggable && !fieldController->IsEntityLocked(*thing) &&
               fieldController->LandOf(thing->GetCell()) == land;
    };
    return std::ranges::count(manager->terrainLayer->wanted, cell) > 0 &&
           std::ranges::none_of(priorityHealTargets, isStillDry) &&
           std::ranges::any_of(fieldController->GetEntities(), canSetDewFree);
}

void HealPowerController::SetPriorityTargets(Cells cells, Owner responsible) {
    healPriorityMap[responsible] = std::move(cells);
    UpdateHealPriority();
}

void HealPowerController::ClearPriorityTargets(Owner responsible) {
    healPriorityMap.Remove(responsible);
    UpdateHealPriority();
}

void HealPowerController::UpdateHealPriority() {
    priorityHealTargets.clear();
    for (const auto [responsible, cells] : healPriorityMap)
        for (const Cell cell : cells) {
            const CellTerrainModel* ground = manager->terrainLayer->GetCell(cell);
            if (ground && !ground->IsHealed() && std::ranges::count(priorityHealTargets, cell) == 0)
                priorityHealTargets.push_back(cell);
        }
}

void HealPowerController::ForceHealPromisedCells() {
    int heal = 0;
    ForEach([&heal](const HealPower& spark) { heal += spark.healAmountLeft; });
    for (const auto [cell, ground] : manager->terrainLayer->GetAllCells()) {
        const int needed = ground.HealLeft();
        if (needed > heal || ground.superDry || fieldController->IsMisted(cell)) continue;
        heal -= needed;
        manager->terrainLayer->ForceHeal(cell);
    }
}

void HealPowerController::ForceHealCell(Cell cell) {
    if (IsCellHealable(cell)) manager->terrainLayer->ForceHeal(cell);
}

void HealPowerController::ForceHealAllCells() {
    for (const auto [cell, ground] : manager->terrainLayer->GetAllCells()) ForceHealCell(cell);
}

// ---- Sparks ----

HealPowerController::Drop HealPowerController::GetPowerDropConfig(int healAmount) {
    const HealPowerDropCase* row = std::begin(healPowerConfig);
    while (row + 1 != std::end(healPowerConfig) && healAmount >= row->maxHealAmount) ++row;
    return {row->GetCount(healAmount), row->viewScale};
}

// All sparks carry the same; what does not divide evenly is lost.
void HealPowerController::SpawnHealPowers(int healAmount, Cell cell) {
    if (healAmount < 1) return;
    const Cells targets = GetCellsToBeHealed(cell, targetsPerSpawn);
    if (targets.empty()) return HealPowerDiesUnused.Raise(cell, healAmount);

    const Drop drop = GetPowerDropConfig(healAmount);
    const auto charge = [&](GameEntity& spark) {
        spark.isometric->SetAltitude(Flight().altitude);
        spark.Get<HealPower>()->healAmountLeft = healAmount / drop.count;
        spark.Get<HealPower>()->size = drop.scale;
    };
    for (int i = 0; i < drop.count; ++i)
        if (GameEntity* spark = layer->Create(TechEntities::HealPower, cell, charge); spark && !spark->destroyed)
            StartHealAnimation(*GetItem(*spark), targets[i % targets.size()]);
}

void HealPowerController::StartHealAnimation(HealPower& power, Cell target) {
    power.target = target;
    power.routine = StartRoutine(HealCoroutine(&power));
}

// This routine is stopped when the spark is removed, so the pointer stays valid.
Routine HealPowerController::HealCoroutine(HealPower* power) {
    co_await power->Move(power->target, Flight());
    power->routine = {};  // it has arrived, so other sparks no longer hand their heal over to it
    Spend(*power);
    if (const int left = power->healAmountLeft; left > 0) {
        const bool crowded = GetAvailableHealPowerAmount() < GetPowerDropConfig(left).count;
        if (!crowded || !TryMigrateHealToRandom(left)) SpawnHealPowers(left, power->entity->GetCell());
    }
    power->entity->RemoveWithAnimation();
}

void HealPowerController::Spend(HealPower& power) {
    const int heal = std::exchange(power.healAmountLeft, 0);
    if (!IsCellSuperDry(power.target)) {
        power.healAmountLeft = manager->terrainLayer->SpendHeal(power.target, heal);
        return;
    }
    SuperDryHitEvent.Raise(power.target);
    HealPowerDiesUnused.Raise(power.target, heal);
}

bool HealPowerController::TryMigrateHealToRandom(int healAmount) {
    HealPower* flying = FindRandom([](const HealPower& power) { return static_cast<bool>(power.routine); });
    if (flying) flying->healAmountLeft += healAmount;
    return flying;
}

void HealPowerController::OnCellUpdate(Cell cell) {
    ForEach([&](HealPower& power) {
        if (power.target == cell && !IsCellHealable(cell)) StopRoutine(std::exchange(power.routine, {}));
    });
}

void HealPowerController::OnWorldUpdate() {
    ForEachInverse([this](HealPower& power) {
        if (!power.routine) Retarget(power);
    });
}

// Finds a new cell for a spark that was loaded from a save, or whose cell other sparks have healed.
void HealPowerController::Retarget(HealPower& power) {
    if (power.healAmountLeft > 0) {
        const Cells targets = GetCellsToBeHealed(power.entity->GetCell(), 1);
        if (!targets.empty()) return StartHealAnimation(power, targets.front());
        HealPowerDiesUnused.Raise(power.entity->Position(), power.healAmountLeft);
    }
    power.entity->RemoveWithAnimation();
}

}  // namespace Game
