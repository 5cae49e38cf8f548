#pragma once

#include "framework/modules/BaseAppManager.h"

namespace Orvalib {
class BackendServerStarter;
class PersistenceManager;
}  // namespace Orvalib

namespace Game {
class GameStageController;
struct EventLocationConfig;
struct GameLevelConfig;
enum class GameLevelType;
}  // namespace Game

namespace UI {
class Preloader;
}

namespace App {

class AppConfigManager;
class DataVersionManager;
class FeaturesManager;
class GardenLoadActionManager;
class LoadingTooltipsManager;
class NativeFeaturesManager;
class NeverAskModule;
class ProfileManager;
class PVLocalizationManager;
class ResourcesProvider;
class ScreenlockManager;
class SettingsManager;
class SpriteStorage;
class StageVisitManager;
class SummaryManager;
class TimeController;
class TimeSyncManager;
class ViewPoolManager;

// The root of the game. Under it live the modules, for the whole run; it leads from the loading screen into the first
// stage and from each stage into the next.
class AppManager : public Orvalib::BaseAppManager {
public:
    static inline AppManager* instance = nullptr;

    // The modules, in the order of AppRoster.cpp. They are set before the first of them is prepared.
    static inline ScreenlockManager* screenlocker = nullptr;
    static inline TimeController* time = nullptr;
    static inline Orvalib::BackendServerStarter* connectionStarter = nullptr;
    static inline ResourcesProvider* resourceProvider = nullptr;
    static inline ProfileManager* profile = nullptr;
    static inline SummaryManager* summaryManager = nullptr;
    static inline Orvalib::PersistenceManager* persistence = nullptr;
    static inline AppConfigManager* configManager = nullptr;
    static inline NeverAskModule* neverAsk = nullptr;
    static inline DataVersionManager* versionManager = nullptr;
    static inline SpriteStorage* spriteStorage = nullptr;
    static inline NativeFeaturesManager* nativeFeatures = nullptr;
    static inline ViewPoolManager* viewPoolManager = nullptr;
    static inline GardenLoadActionManager* gardenLoadActionManager = nullptr;
    static inline TimeSyncManager* timeSyncManager = nullptr;
    static inline SettingsManager* settingsManager = nullptr;
    static inline PVLocalizationManager* localization = nullptr;
    static inline FeaturesManager* features = nullptr;
    static inline LoadingTooltipsManager* loadingTooltipsManager = nullptr;
    static inline StageVisitManager* stageVisit = nullptr;

    // The modules still find each other while they are destroyed; they are forgotten only here.
    ~AppManager() override;

    void OnCreated() override;
    void OnDestroyed() override;

private:
    void PreparingOfInitialization() override;
};

}  // namespace App
