#pragma once

#include "engine/data/Types.h"
#include "engine/ui/Label.h"
#include "framework/modules/BaseAppModule.h"

namespace App {

// The hint on the loading screen. The first starts teach the rules in their order, later ones show any. Loading waits
// while it is read.
class LoadingTooltipsManager : public Orvalib::BaseAppModule {
public:
    Routine Init() override;

    Ref<Label> tooltipText;
    std::string loadingTooltipsSaveKey = "loadingTooltips";  // how many were shown
    int localizationsAmount = 11;
    int guaranteedShowAmount = 4;  // the last one, from 0, that comes in order; later ones come by chance
    float showSeconds = 3;

    FIELDS(LoadingTooltipsManager, tooltipText, loadingTooltipsSaveKey, localizationsAmount, guaranteedShowAmount,
           showSeconds)

private:
    std::string GenerateLocKey(int shownAmount) const;
    Routine ShowTooltip(std::string locKey);
};

}  // namespace App
