#pragma once

#include <string_view>

#include "engine/data/Json.h"

// Tries an asset of a download before the game depends on it. Most assets are read only when they are first needed, so
// each reader has a check in its source file, which throws or logs an error for bytes that it could not use:
//
//     const AssetCheck check("KeeperClip", [](std::string_view bytes) { KeeperClip{bytes}; });
struct AssetCheck {
    using Check = void (*)(std::string_view bytes);
    AssetCheck(std::string_view type, Check check);

    // The check for this type of asset; null if it has none.
    static Check Find(std::string_view type);

    // The check of an asset that is the JSON text of a record.
    template <class T>
    static void IsJsonOf(std::string_view bytes) {
        T record;
        ReadJson(record, bytes, "the asset");
    }
};
