#include "framework/utils/TextOrder.h"

#include <algorithm>
#include <cctype>

namespace Orvalib {

std::string InvariantSortKey(std::string_view text) {
    std::string letters, cases;
    for (const unsigned char character : text) {
        if (character < 128 && !std::isalnum(character)) letters += '\1';
        letters += static_cast<char>(std::tolower(character));
        cases += std::isupper(character) ? '1' : '0';
    }
    return letters + '\0' + cases;
}

std::string NaturalSortKey(std::string_view text) {
    std::string padded;
    while (!text.empty()) {
        const std::size_t digits = std::min(text.find_first_not_of("0123456789"), text.size());
        if (digits > 0 && digits < 4) padded.append(4 - digits, '0');
        padded += text.substr(0, digits + 1);
        text.remove_prefix(std::min(digits + 1, text.size()));
    }
    return InvariantSortKey(padded);
}

}  // namespace Orvalib
