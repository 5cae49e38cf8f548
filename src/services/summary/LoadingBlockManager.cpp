#include "services/summary/LoadingBlockManager.h"

#include "app/AppManager.h"
#include "app/localization/PVLocalizationManager.h"
#include "engine/core/ComponentClass.h"
#include "framework/localization/Loc.h"
#include "framework/server/Summary.h"
#include "framework/utils/YieldTools.h"
#include "ui/dialogs/AlertDialog.h"
#include "ui/dialogs/DialogManager.h"

using namespace Orvalib;

namespace App {

COMPONENT(LoadingBlockManager)

LoadingBlockManager::LoadingBlockManager() {
    Dependencies = [] {
        return std::vector<BaseAppModule*>{AppManager::summaryManager, AppManager::dialogManager,
                                           AppManager::localization};
    };
}

Routine LoadingBlockManager::Init() {
    if (!AppManager::summaryManager->SummaryReceived()) {
        ShowAlert();
        co_await YieldTools::Infinite();
    }
    isInitialized = true;
}

void LoadingBlockManager::ShowAlert() {
    AppManager::dialogManager->ShowDialog<UI::AlertDialog>({.title = Loc::Str("no_connect_loading_title"),
                                                            .text = Loc::Str("no_connect_loading_message"),
                                                            .hideCloseButton = true,
                                                            .hideOkButton = true},
                                                           UI::Above);
}

}  // namespace App
