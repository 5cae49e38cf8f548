#include "game/land/storage/ManufactureController.h"

#include <limits>

#include "framework/utils/TimeTools.h"
#include "game/data/TextHash.h"
#include "game/land/storage/StorehouseController.h"

using namespace App;
using namespace Orvalib;

namespace Game {
namespace {

// Sending takes far longer than making a pack, and after a long absence there are thousands.
constexpr std::size_t reportsPerFrame = 50;

int DrawLimit(const ManufactureProperties& row) { return row.limit.max == 0 ? -1 : row.limit.GetRandomValue(); }

std::int64_t DrawInterval(const ManufactureProperties& row) {
    return static_cast<std::int64_t>(static_cast<double>(row.interval.GetRandomValue()) * TimeTools::SECOND);
}

void StartInterval(ManufactureProcess& process) {
    process.productionTimestamp = TimeTools::Now() + DrawInterval(*process.properties);
}

// Not so before the first interval, nor once a clock that was ahead is set right: nothing would come until that time.
bool IsUnderWay(const ManufactureProcess& process) {
    const double longest = static_cast<double>(process.properties->interval.max) * TimeTools::SECOND;
    return process.productionTimestamp.IsSet() &&
           process.productionTimestamp <= TimeTools::Now() + static_cast<std::int64_t>(longest);
}

}  // namespace

WORLD_CONTROLLER(ManufactureController)

std::vector<ManufactureProcess*> ManufactureController::GetProcesses(const GameEntity& entity) const {
    const Manufacture* manufacture = GetItem(entity);
    return manufacture ? manufacture->processList : std::vector<ManufactureProcess*>();
}

ManufactureProcess* ManufactureController::GetProcess(const GameEntity& entity, int processHash) const {
    Manufacture* manufacture = GetItem(entity);
    return manufacture ? manufacture->processes.Find(processHash) : nullptr;
}

std::optional<int> ManufactureController::TryGetFirstProcessId(const GameEntity& entity) const {
    const Manufacture* manufacture = GetItem(entity);
    return manufacture ? std::optional((*manufacture->processes.begin()).key) : std::nullopt;
}

void ManufactureController::EnableProcess(const GameEntity& entity, int processHash) {
    ManufactureProcess* process = GetProcess(entity, processHash);
    if (!process || !std::exchange(process->isDisabled, false)) return;
    checkedAt = 0;
    ProcessEnabledEvent.Raise();
}

bool ManufactureController::TryProduce(ManufactureProcess& process, const GameEntity& entity) {
    const std::optional<DropFormula>& formula = process.properties->formula;
    if (!formula || !process.CanProduce() || !process.storage->HasFreeSpace()) return false;
    const EntityTypeList result = formula->GenerateResult();
    process.storage->Add(PackOf(result));
    reports.push_back(PVAnalyticsEvent(AEvent::produce, {{"item", entity}, {"result", result}}));
    ++process.productionCount;
    return true;
}

void ManufactureController::Prepare() {
    locks.AddDependencies(manager->LocksAgainst(EntityUse::Manufacture));
    locks.AddDependency(ExternalDependencies());
    for (auto* event : {&locks.OnLocked, &locks.OnUnlocked})
        untilDisposed += event->Subscribe([this](GameEntity& entity, IEntityLock&) {
            if (HasItem(entity)) checkedAt = 0;
        });
}

void ManufactureController::UpdateProperties(Manufacture& manufacture, const EntityDescription& description) {
    const OrderedMap<int, ManufactureProcess> saved = std::exchange(manufacture.processes, {});
    for (const auto [name, row] : description.manufactures) {
        const ManufactureProcess* before = saved.Find(TextHash(name));
        ManufactureProcess& process = manufacture.processes[TextHash(name)];
        process = before ? *before : ManufactureProcess{.isDisabled = row.disabledByDefault};
        if (!before || !row.limit.Contains(process.productionLimit)) process.productionLimit = DrawLimit(row);
        process.properties = &row;
    }
    for (auto [nameHash, process] : manufacture.processes) manufacture.processList.push_back(&process);
}

void ManufactureController::OnItemAdded(Manufacture& manufacture) {
    const StorehouseController& storehouses = *manager->storehouseController;
    for (ManufactureProcess* process : manufacture.processList)
        process->storage = &storehouses.GetSource(*manufacture.entity, TextHash(process->properties->storage));
    checkedAt = 0;
    manufacture.InitedEvent.Raise(manufacture);
}

void ManufactureController::OnWorldUpdate() {
    const UnixMoment now = TimeTools::Now();
    if (checkedAt != manager->storehouseController->ContentVersion() || nextDue < now || now < updatedAt) UpdateAll();
    else
        for (ManufactureProcess* process : waitingForRoom) StartInterval(*process);
    SendReports(reportsPerFrame);
}

void ManufactureController::UpdateAll() {
    checkedAt = manager->storehouseController->ContentVersion();
    updatedAt = TimeTools::Now();
    nextDue = UnixMoment{std::numeric_limits<std::int64_t>::max()};
    waitingForRoom.clear();
    ForEach([this](const Manufacture& manufacture) {
        for (ManufactureProcess* process : manufacture.processList) Update(*process, *manufacture.entity);
    });
}

// A full storage saves up no time: the next pack comes a whole interval after there is room again.
void ManufactureController::Update(ManufactureProcess& process, const GameEntity& entity) {
    constexpr float noTime = 1e-6f;
    if (!process.CanProduce() || locks.IsLocked(entity)) return;

    if (process.properties->interval.max < noTime) {
        TryProduce(process, entity);
    } else if (!process.storage->HasFreeSpace()) {
        StartInterval(process);
        waitingForRoom.push_back(&process);
    } else {
        if (IsUnderWay(process)) CatchUp(process, entity);
        else StartInterval(process);
        nextDue = std::min(nextDue, process.productionTimestamp);
    }
}

void ManufactureController::CatchUp(ManufactureProcess& process, const GameEntity& entity) {
    while (process.productionTimestamp < TimeTools::Now() && TryProduce(process, entity)) {
        const std::int64_t interval = DrawInterval(*process.properties);
        if (interval == 0) return;
        process.productionTimestamp += interval;
    }
}

void ManufactureController::SendReports(std::size_t most) {
    for (; most > 0 && !reports.empty(); --most) {
        reports.front().Send();
        reports.pop_front();
    }
}

void ManufactureController::Dispose() {
    SendReports(reports.size());
    GameSystem::Dispose();
}

}  // namespace Game
