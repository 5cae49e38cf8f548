#pragma once

#include "engine/data/Types.h"

// ReadJson for what a person has just written: it also throws for a member that is no field, which is a misspelt one.
void ReadStrictJson(const TypeInfo& type, void* value, std::string_view text, std::string_view asset);
