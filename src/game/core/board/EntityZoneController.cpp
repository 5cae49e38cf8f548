#include "game/core/board/EntityZoneController.h"

#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/data/TextHash.h"

namespace Game {
namespace {

void AddSquare(OrderedSet<Cell>& cells, Cell root, int size) {
    for (int dx = -size; dx <= size; ++dx)
        for (int dy = -size; dy <= size; ++dy) cells.Add({root.x + dx, root.y + dy, 0});
}

// A diamond is two squares on their tips, one within the other, like the colours of a chessboard.
void AddDiamond(OrderedSet<Cell>& cells, Cell root, int size) {
    for (const int reach : {size, size - 1})
        for (int i = 0; i <= reach; ++i)
            for (int j = 0; j <= reach; ++j) cells.Add({root.x + i - j, root.y + reach - i - j, 0});
}

void Fill(EntityZones& zones) {
    const Cells roots = LayerInteractionController::GetAreaInField(*zones.entity).GetCells();
    for (const auto [key, zone] : zones.zoneMap) zones.cells[key] = EntityZoneController::GetZoneCells(zone, roots);
}

}  // namespace

WORLD_CONTROLLER(EntityZoneController)

void EntityZoneController::Prepare() {
    const auto refill = [this](GameEntity& entity) {
        if (EntityZones* zones = GetItem(entity)) Fill(*zones);
    };
    LayerInteractionController& places = *manager->Get<LayerInteractionController>();
    for (auto* changed : {&places.SnapTargetChangedEvent, &places.LayerChildChangedEvent, &places.SizeUpdateEvent})
        untilDisposed += changed->Subscribe(refill);
}

void EntityZoneController::UpdateProperties(EntityZones& zones, const EntityDescription& description) {
    for (const auto [name, zone] : description.zones) zones.zoneMap[TextHash(name)] = zone;
}

void EntityZoneController::OnItemAdded(EntityZones& zones) { Fill(zones); }

const Cells* EntityZoneController::TryGetZoneCells(const GameEntity& entity, int zone) const {
    const EntityZones* zones = entity.Get<EntityZones>();
    return zones ? zones->cells.Find(zone) : nullptr;
}

Entities EntityZoneController::GetEntities(const GameEntity& entity, int zone) const {
    const Cells* cells = TryGetZoneCells(entity, zone);
    return cells ? fieldController->GetEntities(*cells) : Entities();
}

std::optional<Cells> EntityZoneController::TryGetAreaRelativeTo(const GameEntity& owner, const GameEntity& origin,
                                                                int zone) const {
    const EntityZones* zones = owner.Get<EntityZones>();
    const EntityZoneInfo* info = zones ? zones->zoneMap.Find(zone) : nullptr;
    if (!info) return std::nullopt;
    return GetZoneCells(*info, LayerInteractionController::GetArea(origin).GetCells());
}

Cells EntityZoneController::GetZoneCells(EntityZoneInfo zone, const Cells& roots) {
    OrderedSet<Cell> united;
    for (const Cell root : roots)
        if (zone.shape == EntityZoneShape::square) AddSquare(united, root, zone.size);
        else if (zone.shape == EntityZoneShape::diamond) AddDiamond(united, root, zone.size);
        else throw DataError(fmt::format("Zone shape {} is not implemented", static_cast<int>(zone.shape)));
    Cells cells;
    for (const Cell cell : united) cells.push_back(cell);
    return cells;
}

}  // namespace Game
