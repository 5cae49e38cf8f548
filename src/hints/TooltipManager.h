#pragma once

#include <deque>

#include "app/assets/AssetType.h"
#include "framework/modules/BaseAppModule.h"
#include "hints/Tooltip.h"

namespace App {

// Reads the table of hints. The garden's TooltipController decides which one to show.
class TooltipManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    TooltipManager() { UseTables(AssetType::TooltipConfig, &TooltipManager::AddTable); }

    // A table with a range that cannot be read adds nothing; a row with an unknown group costs only itself.
    void AddTable(std::string_view csv, std::string_view asset);

    std::deque<Tooltip> tooltips;  // of the rows that are turned on
};

}  // namespace App
