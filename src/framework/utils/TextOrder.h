#pragma once

#include <string>
#include <string_view>

namespace Orvalib {

// Sort ids by this to list them as a person would, in every language alike: signs before digits before letters, and
// the case of a letter only where nothing else differs, lower before upper.
std::string InvariantSortKey(std::string_view text);

// The same for names with numbers of up to four digits, so that level_9 comes before level_10.
std::string NaturalSortKey(std::string_view text);

}  // namespace Orvalib
