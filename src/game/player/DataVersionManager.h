#pragma once

#include <functional>

#include "engine/data/Json.h"
#include "framework/modules/BaseAppModule.h"

namespace App {

// Turns the text of an older format into that of version `upTo`.
struct DataConverter {
    std::uint32_t upTo = 0;
    std::function<std::string(std::string)> job;
};

// Converts texts of older formats, for a format that changes by more than the words of FIELDS can bear. None has so
// far: no save goes through here, and there are no converters. The first one that does keeps its version beside its
// text, and is read with Parse.
class DataVersionManager : public Orvalib::BaseAppModule {
public:
    DataVersionManager() { formatVersions["GameWorldState"] = 1; }

    // The current version of the format; 0 for a format without versions.
    template <class T>
    std::uint32_t GetVersion() const {
        const std::uint32_t* version = formatVersions.Find(ShortClassName<T>());
        return version ? *version : 0;
    }

    template <class T>
    T Parse(std::string data, std::uint32_t version) {
        for (const DataConverter& converter : converters[ShortClassName<T>()]) {
            if (version >= converter.upTo) continue;
            data = converter.job(std::move(data));
            version = converter.upTo;
        }
        T value{};
        ReadJson(value, data, ShortClassName<T>());
        return value;
    }

    // Both maps are keyed by the name of the record's class; converters are sorted by rising version.
    OrderedMap<std::string, std::uint32_t> formatVersions;
    OrderedMap<std::string, std::vector<DataConverter>> converters;
};

}  // namespace App
