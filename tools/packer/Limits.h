#pragma once

#include <string_view>

#include "engine/data/Types.h"

namespace Pack {

// Throws DataError for a number that the field of this record must not have; Limits.cpp lists what is allowed. Whatever
// reads written values into records asks it, and other texts pass.
void CheckLimit(const RecordInfo& record, std::string_view field, std::string_view text);

}  // namespace Pack
