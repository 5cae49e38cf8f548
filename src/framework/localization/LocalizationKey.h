#pragma once

#include <string>

#include "engine/content/AssetName.h"
#include "engine/data/Types.h"

namespace Orvalib {

// Names a text or a picture that differs from language to language. Templates and tables may write it as a plain text.
struct LocalizationKey {
    static constexpr const char* nameKind = NameKind::text;

    LocalizationKey() = default;
    LocalizationKey(std::string id) : id(std::move(id)) {}
    LocalizationKey(const char* id) : id(id) {}

    bool operator==(const LocalizationKey&) const = default;
    void FromText(std::string_view text) { id = text; }

    std::string id;

    FIELDS(LocalizationKey, id)
};

}  // namespace Orvalib
