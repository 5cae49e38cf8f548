#pragma once

#include <string>
#include <string_view>

// Percent-encodes every byte that may not stand as it is in a part of a web address, except those in `kept`.
std::string EscapeForUrl(std::string_view text, std::string_view kept = {});
