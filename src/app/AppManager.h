#pragma once

#include "engine/core/Event.h"
#include "engine/data/Symbol.h"
#include "framework/modules/BaseAppManager.h"

namespace Orvalib {
class BackendServerStarter;
class PersistenceManager;
}  // namespace Orvalib

namespace Game {
class GameStageController;
class SoundManager;
class MergeComboManager;
struct EventLocationConfig;
struct GameLevelConfig;
enum class GameLevelType;
}  // namespace Game

namespace App {

class AnalyticsManager;
class AppConfigManager;
class AppStateTracker;
class CurrencyManager;
class DataVersionManager;
class FeaturesManager;
class FogOfWarManager;
class GameStatusTracker;
class GameTerritoryManager;
class LoadingTooltipsManager;
class NamesManager;
class NativeFeaturesManager;
class NeverAskModule;
class ProfileManager;
class PVLocalizationManager;
class ResourcesProvider;
class ScreenlockManager;
class SettingsManager;
class SpriteStorage;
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
    static inline AnalyticsManager* analytics = nullptr;
    static inline CurrencyManager* currency = nullptr;
    static inline GameStatusTracker* gameStatus = nullptr;
    static inline AppStateTracker* info = nullptr;
    static inline Game::SoundManager* soundManager = nullptr;
    static inline ProfileManager* profile = nullptr;
    static inline SummaryManager* summaryManager = nullptr;
    static inline Orvalib::PersistenceManager* persistence = nullptr;
    static inline AppConfigManager* configManager = nullptr;
    static inline NeverAskModule* neverAsk = nullptr;
    static inline DataVersionManager* versionManager = nullptr;
    static inline FogOfWarManager* fogOfWar = nullptr;
    static inline NamesManager* namesManager = nullptr;
    static inline Game::MergeComboManager* mergeComboManager = nullptr;
    static inline SpriteStorage* spriteStorage = nullptr;
    static inline NativeFeaturesManager* nativeFeatures = nullptr;
    static inline GameTerritoryManager* territories = nullptr;
    static inline ViewPoolManager* viewPoolManager = nullptr;
    static inline TimeSyncManager* timeSyncManager = nullptr;
    static inline SettingsManager* settingsManager = nullptr;
    static inline PVLocalizationManager* localization = nullptr;
    static inline FeaturesManager* features = nullptr;
    static inline LoadingTooltipsManager* loadingTooltipsManager = nullptr;

    // None between two stages.
    static Game::GameStageController* CurrentStage();

    // Each saves and leaves the current stage at once; the screen is black until the new one runs.
    void LoadGarden();
    void LoadLevel(Game::GameLevelConfig& config);
    void LoadEventLocation(Game::EventLocationConfig& config);
    // From the start until the first stage runs, and from each stage to the next.
    bool IsLoading() const { return starting || changingStage; }

    // The highest level that was won, but never the last one.
    int LevelsProgress() const;
    Game::GameLevelConfig* GetLevel(int index) const;

    // While the game starts: no further module begins until this has run.
    void RegisterInterruptAction(Routine action);

    Game::GameLevelType lastLevelType{};  // of the stage from which the player came

    // The modules still find each other while they are destroyed; they are forgotten only here.
    ~AppManager() override;

    void OnCreated() override;
    void OnDestroyed() override;

private:
    void PreparingOfInitialization() override;
    Routine Initialize() override;
    void OnNoModulesInitInProgress() override;
    Routine ExecutePendingActions();

    Routine StartUp();
    void FirstLaunchCheck();
    Symbol SelectInitialStage();

    // Both tell the coming stage what to build and listen for its end; they give its scene.
    Symbol Expect(Game::GameLevelConfig& level);
    Symbol Expect(Game::EventLocationConfig& location);
    void LoadStage(Symbol scene);
    Routine ChangeStage(Symbol scene);

    void OnLevelWon(const Game::GameLevelConfig& level);
    void OnStageExit(const std::string& stageId, const std::string& nextLevel);

    std::vector<Routine> interruptActionsPending;
    RoutineRef starting, changingStage;
    Subscription levelWon, stageExit;
};

}  // namespace App
