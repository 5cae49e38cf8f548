/*
 * Reads a merge restriction from JSON in two steps: first into a record whose type and target may
 * be absent, then into the final form with the gaps filled.
 */
#include "game/data/MergeRestriction.h"

#include "engine/data/Json.h"
#include "engine/data/Text.h"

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

}  // namespace

std::optional<MergeRestriction> MergeRestriction::FromJson(std::string_view json) {
    // Text that does not open an object leaves here, before the JSON reader sees it.
    if (!Trim(json).starts_with('{')) return std::nullopt;
    WrittenRestriction written;
    ReadJson(written, json, "merge restriction");
    if (!written.type) throw DataError("a merge restriction has no type");

    const bool byZone = written.type == "zone";
    // An unknown type is passed over quietly, while a missing one has already thrown.
    if (!byZone && written.type != "storageMatch") return std::nullopt;
    // The default target depends on the type: a zone restriction asks about all, a storage match
    // about the neighbours.
    return MergeRestriction{
        byZone ? MergeRestrictionType::zone : MergeRestrictionType::storageMatch,
        written.target.value_or(byZone ? MergeRestrictionTarget::all : MergeRestrictionTarget::neighbours),
        written.zone, written.filter, written.storage};
}

}  // namespace Game
