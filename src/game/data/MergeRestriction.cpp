#include "game/data/MergeRestriction.h"

#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "game/core/board/EntityZoneController.h"
#include "game/data/TextHash.h"
#include "game/land/storage/StorehouseController.h"

namespace Game {
namespace {

struct WrittenRestriction {
    std::optional<std::string> type;
    std::optional<MergeRestrictionTarget> target;
    std::string zone;
    EntityFilter filter;
    std::string storage;

    FIELDS(WrittenRestriction, type, target, zone, filter, storage)
};

// The first type in the storage; none if the storage is empty or missing.
EntityType FirstContent(const GameEntity& entity, int storage) {
    const EntityTypeList pack =
        GameManager::current->storehouseController->GetSource(entity, storage).FirstPackPreview();
    return pack.empty() ? EntityType() : pack.front();
}

}  // namespace

std::optional<MergeRestriction> MergeRestriction::FromJson(std::string_view json) {
    if (!Trim(json).starts_with('{')) return std::nullopt;
    WrittenRestriction written;
    ReadJson(written, json, "merge restriction");
    if (!written.type) throw DataError("a merge restriction has no type");

    const bool byZone = written.type == "zone";
    if (!byZone && written.type != "storageMatch") return std::nullopt;
    return MergeRestriction{
        byZone ? MergeRestrictionType::zone : MergeRestrictionType::storageMatch,
        written.target.value_or(byZone ? MergeRestrictionTarget::all : MergeRestrictionTarget::neighbours),
        written.zone, written.filter, written.storage};
}

bool MergeRestriction::Filter(const GameEntity& targetEntity, const GameEntity& filterEntity) const {
    if (type == MergeRestrictionType::storageMatch)
        return FirstContent(targetEntity, TextHash(storage)) == FirstContent(filterEntity, TextHash(storage));
    return std::ranges::any_of(GameManager::current->zones->GetEntities(filterEntity, TextHash(zone)),
                               [this](const GameEntity* entity) { return filter.CheckEntity(entity->description); });
}

}  // namespace Game
