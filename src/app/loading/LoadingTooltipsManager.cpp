#include "app/loading/LoadingTooltipsManager.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/device/Preferences.h"
#include "framework/localization/Loc.h"
#include "framework/persistence/SavedNumbers.h"

namespace App {

COMPONENT(LoadingTooltipsManager)
APP_MODULE(LoadingTooltipsManager, loadingTooltipsManager)

Routine LoadingTooltipsManager::Init() {
    const int shown =
        std::clamp(Preferences::Current().GetInt(loadingTooltipsSaveKey), 0, Orvalib::SavedNumbers::largestCount);
    AppManager::instance->RegisterInterruptAction(ShowTooltip(GenerateLocKey(shown)));
    Preferences::Current().SetInt(loadingTooltipsSaveKey, shown + 1);
    isInitialized = true;
    co_await NextFrame();
}

std::string LoadingTooltipsManager::GenerateLocKey(int shownAmount) const {
    const bool inOrder = shownAmount <= guaranteedShowAmount;
    return fmt::format("loading_tooltip_{}", inOrder ? shownAmount : Random::Cosmetic().Range(0, localizationsAmount));
}

Routine LoadingTooltipsManager::ShowTooltip(std::string locKey) {
    co_await EndOfFrame();
    if (tooltipText) tooltipText->SetText(Orvalib::Loc::Str(locKey));
    co_await Seconds(showSeconds);
}

}  // namespace App
