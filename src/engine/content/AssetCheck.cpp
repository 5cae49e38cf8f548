/*
 * Keeps one table of checks by asset type, filled by the constructors of AssetCheck objects.
 */
#include "engine/content/AssetCheck.h"

#include <map>

static std::map<std::string_view, AssetCheck::Check>& Checks() {
    // Made at first use, because global checks in other source files may register before this
    // file's globals exist.
    static std::map<std::string_view, AssetCheck::Check> checks;
    return checks;
}

AssetCheck::AssetCheck(std::string_view type, Check check) { Checks()[type] = check; }

AssetCheck::Check AssetCheck::Find(std::string_view type) {
    const auto found = Checks().find(type);
    return found == Checks().end() ? nullptr : found->second;
}
