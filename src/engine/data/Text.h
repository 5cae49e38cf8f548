#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Cutting and comparing plain text. Letter case is that of ASCII: these are for names and keys, not for what players
// read.

std::string_view Trim(std::string_view text);

// At every separator; empty parts are kept, so there is always one.
std::vector<std::string_view> Split(std::string_view text, char separator);

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);

// A whole number with or without a sign, and nothing else but blanks.
std::optional<int> TryParseInt(std::string_view text);

std::string ToLower(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

// Every byte that is no part of a UTF-8 letter becomes a question mark.
void MendUtf8(std::string& text);
