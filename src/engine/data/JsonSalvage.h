#pragma once

#include "engine/data/Types.h"

// Reads what is left of a save that ReadJson refuses: a member that cannot be read counts as missing, at any depth, and
// costs nothing beside it. False when the text is no JSON or another kind of value; then the value is half read.
bool SalvageJson(const TypeInfo& type, void* value, std::string_view text);
