#pragma once

#include <optional>
#include <vector>

#include "engine/data/Symbol.h"
#include "engine/data/Types.h"

namespace Game {

// Names a kind of thing on the board, such as "Flowerbed_2": the key of the catalogue. Saves hold {"typeId":"..."}, and
// a plain text is read as well. A missing id and an empty one are both no type, but they are not equal.
struct EntityType {
    EntityType() = default;
    EntityType(Symbol id) : typeId(id) {}
    EntityType(std::string_view id) : typeId(id) {}
    EntityType(const std::string& id) : typeId(id) {}
    EntityType(const char* id) : typeId(id) {}
    static const EntityType Null;

    Symbol Id() const { return typeId.value_or(Symbol()); }
    const std::string& ToString() const { return Id().Text(); }
    std::string LocKey() const;   // the stem of its texts
    std::string GUIName() const;  // a path for the editor's menus

    explicit operator bool() const { return !Id().IsEmpty(); }
    bool operator==(const EntityType&) const = default;

    // Asserts that the catalogue has it, and a view for it. `source` says where it was named.
    void Validate(std::string_view source) const;

    std::optional<Symbol> typeId;

    FIELDS(EntityType, typeId)
    void FromText(std::string_view text) { typeId = text; }
};
inline const EntityType EntityType::Null;

using EntityTypeList = std::vector<EntityType>;

// Names a merge chain, such as "Flowerbeds". Saves hold {"value":"..."}.
struct EntityChainId {
    EntityChainId() = default;
    explicit EntityChainId(Symbol id) : value(id) {}

    Symbol Id() const { return value.value_or(Symbol()); }
    const std::string& ToString() const { return Id().Text(); }
    std::string LocKey() const;

    explicit operator bool() const { return !Id().IsEmpty(); }
    bool operator==(const EntityChainId&) const = default;

    std::optional<Symbol> value;

    FIELDS(EntityChainId, value)
};

}  // namespace Game

template <>
struct std::hash<Game::EntityType> {
    std::size_t operator()(const Game::EntityType& type) const { return type.Id().Index(); }
};
template <>
struct std::hash<Game::EntityChainId> {
    std::size_t operator()(const Game::EntityChainId& chain) const { return chain.Id().Index(); }
};

template <>
struct fmt::formatter<Game::EntityType> : fmt::formatter<Symbol> {
    auto format(const Game::EntityType& type, fmt::format_context& context) const {
        return fmt::formatter<Symbol>::format(type.Id(), context);
    }
};
template <>
struct fmt::formatter<Game::EntityChainId> : fmt::formatter<Symbol> {
    auto format(const Game::EntityChainId& chain, fmt::format_context& context) const {
        return fmt::formatter<Symbol>::format(chain.Id(), context);
    }
};
