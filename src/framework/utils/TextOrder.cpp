#include "framework/utils/TextOrder.h"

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

}  // namespace Orvalib
