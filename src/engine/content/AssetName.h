#pragma once

#include "engine/data/Symbol.h"

// A field that names something in the content. Wherever the packer reads one, it checks that the thing exists; the
// empty name is none. Any other type with ToText and FromText gets the same check by having a `nameKind`.
template <const char* Kind>
struct AssetName : Symbol {
    static constexpr const char* nameKind = Kind;

    using Symbol::Symbol;
    AssetName(Symbol name) : Symbol(name) {}
};

namespace NameKind {
inline constexpr char picture[] = "picture";
inline constexpr char sound[] = "sound";
inline constexpr char text[] = "text";
inline constexpr char objectTemplate[] = "template";
inline constexpr char entityType[] = "entity type";
}  // namespace NameKind

using SoundName = AssetName<NameKind::sound>;
using TemplateName = AssetName<NameKind::objectTemplate>;

template <const char* Kind>
struct fmt::formatter<AssetName<Kind>> : fmt::formatter<Symbol> {};

template <const char* Kind>
struct std::hash<AssetName<Kind>> : std::hash<Symbol> {};
