/*
 * Encodes byte by byte, so a letter of two UTF-8 bytes becomes two escapes: "é" gives %C3%A9, and
 * a space gives %20 unless `kept` holds it.
 */
#include "engine/device/Url.h"

#include <fmt/format.h>

#include <cctype>

std::string EscapeForUrl(std::string_view text, std::string_view kept) {
    std::string escaped;
    for (const unsigned char letter : text) {
        const bool unreserved =
            (letter < 128 && std::isalnum(letter)) || std::string_view("-._~").find(letter) != text.npos;
        if (unreserved || kept.find(letter) != kept.npos) escaped += static_cast<char>(letter);
        else escaped += fmt::format("%{:02X}", letter);
    }
    return escaped;
}
