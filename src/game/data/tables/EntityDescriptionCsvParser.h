#pragma once

#include "game/data/tables/EntityDescriptionCsvRow.h"
#include "game/data/tables/TableRows.h"

namespace Game::EntityDescriptionCsvParser {

// A description for each entity of the table, in its order. A row with a bad cell is left out; when it is the first of
// its entity, so are those that go on with it. A missing row may have been a first one, and is taken for that.
std::vector<EntityDescription> Read(const std::vector<std::optional<EntityDescriptionCsvRow>>& rows,
                                    const RowFailure& failed);

}  // namespace Game::EntityDescriptionCsvParser
