#pragma once

#include "engine/data/Text.h"
#include "engine/data/Types.h"

namespace App {

// The settings of a step from a text such as "count: 3, type: Grass_1". Blanks do not count.
class GameScenarioActionData {
public:
    // Throws DataError for a part without a colon, and for a key that comes twice.
    explicit GameScenarioActionData(std::string_view text) {
        const std::string pairs = ReplaceAll(text, " ", "");
        for (const std::string_view pair : Split(pairs, ',')) {
            const std::vector<std::string_view> pieces = Split(pair, ':');
            if (pieces.size() < 2 || properties.Contains(pieces[0]))
                throw DataError("'" + std::string(text) + "' is no list of key:value pairs");
            properties[pieces[0]] = pieces[1];
        }
    }

    // Both throw DataError for a value that is no T.
    template <class T>
    std::optional<T> TryGetValue(std::string_view property) const {
        const std::string* text = properties.Find(property);
        if (!text) return std::nullopt;
        T value{};
        ReadText(value, *text);
        return value;
    }
    template <class T>
    T GetValue(std::string_view property) const {
        return TryGetValue<T>(property).value_or(T{});
    }

    OrderedMap<std::string, std::string> properties;
};

}  // namespace App
