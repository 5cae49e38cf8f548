#pragma once

#include <string_view>

namespace Pack {

// Throws DataError for a number that the column of a table must not have. Limits.cpp tells what is allowed; all columns
// that it does not name take 0 and more. Other texts pass.
void CheckLimit(std::string_view record, std::string_view column, std::string_view text);

}  // namespace Pack
