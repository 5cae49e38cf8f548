#include "framework/persistence/SavedNumbers.h"

#include "engine/data/MathFields.h"
#include "framework/persistence/PersistenceManager.h"

namespace Orvalib {
namespace {

constexpr int farthestCell = 1000;
constexpr int largestSize = 16;  // cells

// The largest number stands for no limit.
bool MayBeAnything(std::string_view name) {
    return name.ends_with("Hash") || name.ends_with("Limit") || name == "limit" || name.starts_with("max");
}

}  // namespace

void SavedNumbers::Visit(const TypeInfo& type, void* value, std::string_view name, Range range) {
    if (&type == &typeOf<int>) {
        if (!MayBeAnything(name)) Bound(*static_cast<int*>(value), name, range.least, range.most);
    } else if (type.kind == Kind::Integer && type.size == sizeof(std::int64_t)) {
        Bound(*static_cast<std::int64_t*>(value), name, -largestTime, largestTime);
    } else if (&type == &typeOf<float>) {
        Bound(*static_cast<float*>(value), name, static_cast<float>(range.least), static_cast<float>(range.most));
    } else if (type.kind == Kind::Record) {
        if (&type == &typeOf<Vector3> || &type == &typeOf<Vector3Int>) range = {-farthestCell, farthestCell};
        if (&type == &typeOf<Vector2Int> && name == "size") range = {0, largestSize};
        for (const FieldInfo& field : type.record().fields) Visit(*field.type, field.In(value), field.name, range);
    } else if (type.element && type.kind != Kind::Set) {
        for (Elements all(type, value); all.Next();) Visit(*all.type, const_cast<void*>(all.value), name, range);
    }
}

void SavedNumbers::Report(std::string_view name) {
    if (std::exchange(reported, true)) return;
    LogError("Loading [{}]: {} is out of range and was bounded", slot.id, name);
    PersistenceManager::KeepAside(slot);
}

}  // namespace Orvalib
