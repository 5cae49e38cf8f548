#pragma once

#include <source_location>

#include "engine/core/Event.h"
#include "engine/data/Symbol.h"
#include "framework/modules/BaseAppManager.h"

namespace Orvalib {
class BackendServerStarter;
class BaseAnalyticsManager;
class BaseAppStateTracker;
class BaseSummaryManager;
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

namespace UI {
class DialogManager;
}

namespace App {

// The root of the game. Under it live the modules, for the whole run; it leads from the loading screen into the first
// stage and from each stage into the next.
class AppManager : public Orvalib::BaseAppManager {
public:
    static inline AppManager* instance = nullptr;

    // The modules, in the order of AppRoster.cpp. They are set before the first of them is prepared. Each line also
    // declares the class.
    static inline class ScreenlockManager* screenlocker = nullptr;
    static inline class TimeController* time = nullptr;
    static inline Orvalib::BackendServerStarter* connectionStarter = nullptr;
    static inline class ServerActionsManager* serverActions = nullptr;
    static inline class PaymentSystem* payment = nullptr;
    static inline class ResourcesProvider* resourceProvider = nullptr;
    static inline Game::SoundManager* soundManager = nullptr;
    static inline class MarketManager* marketManager = nullptr;
    static inline class PurchaseManager* purchaseManager = nullptr;
    static inline UI::DialogManager* dialogManager = nullptr;
    static inline class WikiManager* wikiManager = nullptr;
    static inline class DragonBookManager* dragonBookManager = nullptr;
    static inline class KnownEntitiesController* knownEntitiesController = nullptr;
    static inline Orvalib::BaseAnalyticsManager* analytics = nullptr;
    static inline class ProfileManager* profile = nullptr;
    static inline class CurrencyManager* currency = nullptr;
    static inline class GDPRManager* gdprManager = nullptr;
    static inline Orvalib::BaseSummaryManager* summaryManager = nullptr;
    static inline class GameStatusTracker* gameStatus = nullptr;
    static inline Orvalib::BaseAppStateTracker* info = nullptr;
    static inline Orvalib::PersistenceManager* persistence = nullptr;
    static inline class PresentsManager* presentsManager = nullptr;
    static inline class EnergyManager* energyManager = nullptr;
    static inline class AppConfigManager* configManager = nullptr;
    static inline class StartLevelManager* startLevelManager = nullptr;
    static inline class CheatManager* cheatManager = nullptr;
    static inline class EntityGeneratorsManager* entityGenerators = nullptr;
    static inline class DailyRewardsManager* dailyRewardsManager = nullptr;
    static inline class TimeChestManager* timeChests = nullptr;
    static inline class DoubleMergeManager* doubleMerge = nullptr;
    static inline class NeverAskModule* neverAsk = nullptr;
    static inline class NamesManager* namesManager = nullptr;
    static inline class GameQuestManager* questManager = nullptr;
    static inline class GameScenarioManager* scenarios = nullptr;
    static inline class DataVersionManager* versionManager = nullptr;
    static inline class FogOfWarManager* fogOfWar = nullptr;
    static inline class SpriteStorage* spriteStorage = nullptr;
    static inline class RewardsManager* rewards = nullptr;
    static inline class NativeFeaturesManager* nativeFeatures = nullptr;
    static inline class GameTerritoryManager* territories = nullptr;
    static inline class EconomicsManager* economics = nullptr;
    static inline Game::MergeComboManager* mergeComboManager = nullptr;
    static inline class ViewPoolManager* viewPoolManager = nullptr;
    static inline class StatsManager* stats = nullptr;
    static inline class MailManager* mail = nullptr;
    static inline class EventExperienceManager* eventExperience = nullptr;
    static inline class BattlePassManager* battlePass = nullptr;
    static inline class EventsManager* events = nullptr;
    static inline class EventDialogManager* eventDialogs = nullptr;
    static inline class GardenLoadActionManager* gardenLoadActionManager = nullptr;
    static inline class DelayedDialogManager* delayedDialogs = nullptr;
    static inline class EventConfigManager* eventConfigManager = nullptr;
    static inline class TimeSyncManager* timeSyncManager = nullptr;
    static inline class LocationEventManager* locationEventManager = nullptr;
    static inline class LocationEventShopRewardsManager* locationEventShopRewardsManager = nullptr;
    static inline class LocationEventProgressRewardsManager* locationEventProgressRewardsManager = nullptr;
    static inline class TutorialManager* tutorials = nullptr;
    static inline class NarrativeDialoguesManager* narrativeDialoguesManager = nullptr;
    static inline class IStatisticsStorageManager* statisticsStorageManager = nullptr;
    static inline class UserAveragePurchaseManager* userAveragePurchaseManager = nullptr;
    static inline class SalesManager* sales = nullptr;
    static inline class SettingsManager* settingsManager = nullptr;
    static inline class AppRaterManager* appRater = nullptr;
    static inline class NotificationManager* notificationManager = nullptr;
    static inline class TooltipManager* tooltipManager = nullptr;
    static inline class PVLocalizationManager* localization = nullptr;
    static inline class EventsNotificationSender* eventsNotificationSender = nullptr;
    static inline class ControlPanelManager* controlPanelManager = nullptr;
    static inline class SupportManager* support = nullptr;
    static inline class FeaturesManager* features = nullptr;
    static inline class LoadingTooltipsManager* loadingTooltipsManager = nullptr;
    static inline class SpeechManager* speechManager = nullptr;
    static inline class SubscriptionsManager* subscriptions = nullptr;
    static inline class MarketProductsAvailabilityManager* marketProductsAvailability = nullptr;
    static inline class StageVisitManager* stageVisit = nullptr;
    static inline class GoalsManager* goals = nullptr;

    template <class T>
    static T* FindOrAddModule(SceneObject& root, std::vector<Orvalib::BaseAppModule*> (*dependencies)()) {
        T* found = root.FirstInTree<T>();
        T& module = found ? *found : AddModule<T>(root);
        if constexpr (std::is_base_of_v<Orvalib::BaseAppModule, T>) module.Dependencies = dependencies;
        return &module;
    }

    // The running stage, or none between two stages.
    static Game::GameStageController* CurrentStage();

    // These save and leave the current stage at once; the screen is black until the new one runs.
    void LoadGarden();
    void LoadLevel(Game::GameLevelConfig& config);
    void LoadEventLocation(Game::EventLocationConfig& config);
    void LoadEditor();
    void LoadEditorLevel(std::shared_ptr<Game::GameLevelConfig> config);  // leaving it leads back to the editor
    void LoadStage(Symbol scene);  // for a stage that knows by itself what to build
    // True from the start until the first stage runs, and during each change of stage.
    bool IsLoading() const { return starting || changingStage; }

    // The highest level that was won, but never the last one.
    int LevelsProgress() const;
    Game::GameLevelConfig* GetLevel(int index) const;

    // Pauses the start of the game: no further module begins until this action has run.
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

    // These tell the coming stage what to build, subscribe to its end, and return the name of its scene.
    Symbol Expect(Game::GameLevelConfig& level);
    Symbol Expect(Game::EventLocationConfig& location);
    Routine ChangeStage(Symbol scene);

    void OnLevelWon(const Game::GameLevelConfig& level);
    void OnStageExit(const std::string& stageId, const std::string& nextLevel);

    std::vector<Routine> interruptActionsPending;
    RoutineRef starting, changingStage;
    Subscription levelWon, stageExit;
};

// Puts a module into the application, names the property of AppManager that leads to it, and then those of the modules
// that must be ready before its Init. The line stands in the module's source file, inside its namespace. A module that
// needs settings stands in the start scene; any other is created at its place in AppRoster.cpp.
//
//     APP_MODULE(EnergyManager, energyManager, profile, currency)
//
// It derives a class from AppManager only so that the properties need no prefix.
#define APP_MODULE(Type, property, ...)                                                        \
    struct ProgramWith##Type : ::App::AppManager {                                             \
        static std::vector<::Orvalib::BaseAppModule*> Dependencies() { return {__VA_ARGS__}; } \
        static void Obtain(SceneObject* root) {                                                \
            property = root ? FindOrAddModule<Type>(*root, Dependencies) : nullptr;            \
        }                                                                                      \
    };                                                                                         \
    static const ::App::AppModule appModuleOf##Type(#property, ProgramWith##Type::Obtain);

struct AppModule {
    // Sets the module's property, or empties it when there is no root.
    using Obtain = void (*)(SceneObject* root);
    AppModule(std::string_view property, Obtain obtain, std::source_location place = std::source_location::current());
};

}  // namespace App
