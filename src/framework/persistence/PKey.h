#pragma once

#include <string>
#include <vector>

#include "engine/data/Types.h"

namespace Orvalib {

// Game: the player's progress, which save archives hold. Tech: all else.
ENUM(PKeyType, Tech, Game)

// The name of a save slot. Every key that is created is remembered, so that save archives know which slots there are.
struct PKey {
    using Type = PKeyType;

    // An id stays registered under the type with which it came first.
    static PKey Create(std::string id, Type type);

    static const std::vector<PKey>& GetKeys(Type type);
    static std::vector<Type> GetTypes() { return {Type::Game, Type::Tech}; }

    // Adds the registered keys to those that earlier runs stored. The second also flushes the store.
    static void MergePKeysToStore();
    static void MergePKeysToFile();
    // The stored keys replace the registered ones.
    static void Load();

    bool operator==(const PKey& other) const { return id == other.id; }

    std::string id;  // empty: a slot that keeps nothing
    Type type = Type::Tech;

    FIELDS(PKey, id, type)
};

}  // namespace Orvalib
