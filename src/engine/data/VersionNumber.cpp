#include "engine/data/VersionNumber.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/core/Version.h"
#include "engine/data/Text.h"
#include "engine/data/Types.h"

VersionNumber VersionNumber::Parse(std::string_view text) {
    VersionNumber version;
    for (const std::string_view part : Split(text, '.')) version.parts.push_back(TryParseInt(part).value_or(-1));
    if (version.parts.size() < 2 || version.parts.size() > 4 || std::ranges::min(version.parts) < 0)
        throw DataError(fmt::format("'{:.40}' is no version", text));
    return version;
}

const VersionNumber& VersionNumber::OfApplication() {
    static const VersionNumber version = Parse(applicationVersion);
    return version;
}

std::string VersionNumber::ToText() const { return fmt::to_string(fmt::join(parts, ".")); }
