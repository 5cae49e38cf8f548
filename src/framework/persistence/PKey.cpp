#include "framework/persistence/PKey.h"

#include <algorithm>

#include "engine/data/Json.h"
#include "engine/device/Preferences.h"
#include "framework/collections/ListExtender.h"

namespace Orvalib {
namespace {

// They belong to the process and not to the running game, for a key may be a constant that is made before main.
std::vector<PKey>& Registry(PKey::Type type) {
    static std::vector<PKey> game, tech;
    if (type != PKey::Type::Game && type != PKey::Type::Tech) throw std::out_of_range("type");
    return type == PKey::Type::Game ? game : tech;
}

const char* StoreKey(PKey::Type type) { return type == PKey::Type::Game ? "keys_game" : "keys_tech"; }

std::optional<std::vector<PKey>> StoredKeys(PKey::Type type) {
    if (!Preferences::Current().HasKey(StoreKey(type))) return {};
    try {
        std::vector<PKey> keys;
        ReadJson(keys, Preferences::Current().GetString(StoreKey(type)), StoreKey(type));
        return keys;
    } catch (const DataError& error) {
        LogError("{}", error.what());
        return {};
    }
}

}  // namespace

PKey PKey::Create(std::string id, Type type) {
    const PKey key{std::move(id), type};
    if (!Contains(Registry(Type::Game), key) && !Contains(Registry(Type::Tech), key)) Registry(type).push_back(key);
    return key;
}

const std::vector<PKey>& PKey::GetKeys(Type type) { return Registry(type); }

void PKey::MergePKeysToStore() {
    for (const Type type : GetTypes()) {
        std::vector<PKey> keys = Registry(type);
        for (const PKey& stored : StoredKeys(type).value_or(std::vector<PKey>()))
            if (!Contains(keys, stored)) keys.push_back(stored);
        Preferences::Current().SetString(StoreKey(type), WriteJson(keys));
    }
}

void PKey::MergePKeysToFile() {
    MergePKeysToStore();
    Preferences::Current().Flush();
}

void PKey::Load() {
    for (const Type type : GetTypes())
        if (auto stored = StoredKeys(type)) Registry(type) = std::move(*stored);
}

}  // namespace Orvalib
