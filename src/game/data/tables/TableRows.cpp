/*
 * Logs failed table rows, counting from 1: index 0 appears as row 1.
 */
#include "game/data/tables/TableRows.h"

#include "engine/core/Log.h"

namespace Game {

// The handler keeps only a view, so the characters of `asset` must outlive it.
RowFailure LogRowFailure(std::string_view asset) {
    return
        [asset](std::size_t row, const CellError& error) { LogError("{}: row {}, {}", asset, row + 1, error.what()); };
}

}  // namespace Game
