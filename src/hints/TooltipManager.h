#pragma once

#include <deque>

#include "framework/assets/Assets.h"
#include "framework/modules/BaseAppModule.h"
#include "hints/Tooltip.h"

namespace App {

// Reads the table of hints. The garden's TooltipController decides which one to show.
class TooltipManager : public Orvalib::BaseAppModule, public Orvalib::IAssetsUser {
public:
    // A table with a range that cannot be read adds nothing; a row with an unknown group costs only itself.
    void AddTable(std::string_view csv, std::string_view asset);

    std::deque<Tooltip> tooltips;  // of the rows that are turned on

    std::vector<BaseAppModule*> Dependencies() const override;
    std::vector<std::string_view> AssetTypes() const override;
    void AddPackage(Orvalib::IAssetSource& package) override;
};

}  // namespace App
