// Which modules the game has. A new one gets a property in AppManager.h and a row here.

#include "analytics/game/AnalyticsManager.h"
#include "analytics/game/Trackers.h"
#include "app/AppManager.h"
#include "app/GameTime.h"
#include "app/NativeFeaturesManager.h"
#include "app/ScreenlockManager.h"
#include "app/SettingsManager.h"
#include "app/TimeSyncManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/assets/SpriteStorage.h"
#include "app/assets/ViewPoolManager.h"
#include "app/config/AppConfigManager.h"
#include "app/config/FeaturesManager.h"
#include "app/loading/LoadingTooltipsManager.h"
#include "app/localization/PVLocalizationManager.h"
#include "app/profile/DataVersionManager.h"
#include "app/profile/NeverAskModule.h"
#include "app/profile/ProfileManager.h"
#include "economy/wallet/CurrencyManager.h"
#include "framework/server/BackendServer.h"
#include "game/land/FogOfWarManager.h"
#include "game/land/GameTerritoryManager.h"
#include "game/merge/MergeComboManager.h"
#include "game/views/sound/SoundManager.h"
#include "services/summary/SummaryManager.h"
#include "wiki/NamesManager.h"

namespace App {
namespace {

struct RosterRow {
    void (*obtain)(SceneObject& root);
    void (*forget)();
};

template <auto& property>
using ModuleOf = std::remove_reference_t<decltype(*property)>;

// It stands in the start scene, where it may have settings. Without it the property stays empty.
template <auto& property>
constexpr RosterRow found{[](SceneObject& root) { property = root.FirstInTree<ModuleOf<property>>(); },
                          [] { property = nullptr; }};

// It is made here, behind all that stand in the scene.
template <auto& property>
constexpr RosterRow created{[](SceneObject& root) { property = &AppManager::AddModule<ModuleOf<property>>(root); },
                            [] { property = nullptr; }};

// The created modules are prepared in the order of their rows.
constexpr RosterRow roster[] = {
    found<AppManager::connection>,
    found<AppManager::screenlocker>,
    found<AppManager::time>,
    found<AppManager::connectionStarter>,
    found<AppManager::resourceProvider>,
    found<AppManager::analytics>,
    found<AppManager::soundManager>,
    found<AppManager::profile>,
    found<AppManager::summaryManager>,
    created<AppManager::currency>,
    found<AppManager::gameStatus>,
    found<AppManager::info>,
    found<AppManager::session>,
    found<AppManager::persistence>,
    found<AppManager::configManager>,
    created<AppManager::neverAsk>,
    created<AppManager::versionManager>,
    created<AppManager::fogOfWar>,
    created<AppManager::namesManager>,
    created<AppManager::mergeComboManager>,
    created<AppManager::spriteStorage>,
    created<AppManager::nativeFeatures>,
    created<AppManager::territories>,
    created<AppManager::viewPoolManager>,
    created<AppManager::timeSyncManager>,
    created<AppManager::settingsManager>,
    found<AppManager::localization>,
    created<AppManager::features>,
    found<AppManager::loadingTooltipsManager>,
};

}  // namespace

void AppManager::PreparingOfInitialization() {
    for (const RosterRow& row : roster) row.obtain(Object());
}

AppManager::~AppManager() {
    if (instance != this) return;
    for (const RosterRow& row : roster) row.forget();
    instance = nullptr;
}

}  // namespace App
