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

class AppConfigManager;
class AppRaterManager;
class BattlePassManager;
class CheatManager;
class ControlPanelManager;
class CurrencyManager;
class DailyRewardsManager;
class DataVersionManager;
class DelayedDialogManager;
class DoubleMergeManager;
class DragonBookManager;
class EconomicsManager;
class EnergyManager;
class EntityGeneratorsManager;
class EventConfigManager;
class EventDialogManager;
class EventExperienceManager;
class EventsManager;
class EventsNotificationSender;
class FeaturesManager;
class FogOfWarManager;
class GDPRManager;
class GameQuestManager;
class GameScenarioManager;
class GameStatusTracker;
class GameTerritoryManager;
class GardenLoadActionManager;
class GoalsManager;
class IStatisticsStorageManager;
class KnownEntitiesController;
class LoadingTooltipsManager;
class LocationEventManager;
class LocationEventProgressRewardsManager;
class LocationEventShopRewardsManager;
class MailManager;
class MarketManager;
class MarketProductsAvailabilityManager;
class NamesManager;
class NarrativeDialoguesManager;
class NativeFeaturesManager;
class NeverAskModule;
class NotificationManager;
class PVLocalizationManager;
class PaymentSystem;
class PresentsManager;
class ProfileManager;
class PurchaseManager;
class ResourcesProvider;
class RewardsManager;
class SalesManager;
class ScreenlockManager;
class ServerActionsManager;
class SettingsManager;
class SpeechManager;
class SpriteStorage;
class StageVisitManager;
class StartLevelManager;
class StatsManager;
class SubscriptionsManager;
class SupportManager;
class TimeChestManager;
class TimeController;
class TimeSyncManager;
class TooltipManager;
class TutorialManager;
class UserAveragePurchaseManager;
class ViewPoolManager;
class WikiManager;

// The root of the game. Under it live the modules, for the whole run; it leads from the loading screen into the first
// stage and from each stage into the next.
class AppManager : public Orvalib::BaseAppManager {
public:
    static inline AppManager* instance = nullptr;

    // The modules, in the order of AppRoster.cpp. They are set before the first of them is prepared.
    static inline ScreenlockManager* screenlocker = nullptr;
    static inline TimeController* time = nullptr;
    static inline Orvalib::BackendServerStarter* connectionStarter = nullptr;
    static inline ServerActionsManager* serverActions = nullptr;
    static inline PaymentSystem* payment = nullptr;
    static inline ResourcesProvider* resourceProvider = nullptr;
    static inline Game::SoundManager* soundManager = nullptr;
    static inline MarketManager* marketManager = nullptr;
    static inline PurchaseManager* purchaseManager = nullptr;
    static inline UI::DialogManager* dialogManager = nullptr;
    static inline WikiManager* wikiManager = nullptr;
    static inline DragonBookManager* dragonBookManager = nullptr;
    static inline KnownEntitiesController* knownEntitiesController = nullptr;
    static inline Orvalib::BaseAnalyticsManager* analytics = nullptr;
    static inline ProfileManager* profile = nullptr;
    static inline CurrencyManager* currency = nullptr;
    static inline GDPRManager* gdprManager = nullptr;
    static inline Orvalib::BaseSummaryManager* summaryManager = nullptr;
    static inline GameStatusTracker* gameStatus = nullptr;
    static inline Orvalib::BaseAppStateTracker* info = nullptr;
    static inline Orvalib::PersistenceManager* persistence = nullptr;
    static inline PresentsManager* presentsManager = nullptr;
    static inline EnergyManager* energyManager = nullptr;
    static inline AppConfigManager* configManager = nullptr;
    static inline StartLevelManager* startLevelManager = nullptr;
    static inline CheatManager* cheatManager = nullptr;
    static inline EntityGeneratorsManager* entityGenerators = nullptr;
    static inline DailyRewardsManager* dailyRewardsManager = nullptr;
    static inline TimeChestManager* timeChests = nullptr;
    static inline DoubleMergeManager* doubleMerge = nullptr;
    static inline NeverAskModule* neverAsk = nullptr;
    static inline NamesManager* namesManager = nullptr;
    static inline GameQuestManager* questManager = nullptr;
    static inline GameScenarioManager* scenarios = nullptr;
    static inline DataVersionManager* versionManager = nullptr;
    static inline FogOfWarManager* fogOfWar = nullptr;
    static inline SpriteStorage* spriteStorage = nullptr;
    static inline RewardsManager* rewards = nullptr;
    static inline NativeFeaturesManager* nativeFeatures = nullptr;
    static inline GameTerritoryManager* territories = nullptr;
    static inline EconomicsManager* economics = nullptr;
    static inline Game::MergeComboManager* mergeComboManager = nullptr;
    static inline ViewPoolManager* viewPoolManager = nullptr;
    static inline StatsManager* stats = nullptr;
    static inline MailManager* mail = nullptr;
    static inline EventExperienceManager* eventExperience = nullptr;
    static inline BattlePassManager* battlePass = nullptr;
    static inline EventsManager* events = nullptr;
    static inline EventDialogManager* eventDialogs = nullptr;
    static inline GardenLoadActionManager* gardenLoadActionManager = nullptr;
    static inline DelayedDialogManager* delayedDialogs = nullptr;
    static inline EventConfigManager* eventConfigManager = nullptr;
    static inline TimeSyncManager* timeSyncManager = nullptr;
    static inline LocationEventManager* locationEventManager = nullptr;
    static inline LocationEventShopRewardsManager* locationEventShopRewardsManager = nullptr;
    static inline LocationEventProgressRewardsManager* locationEventProgressRewardsManager = nullptr;
    static inline TutorialManager* tutorials = nullptr;
    static inline NarrativeDialoguesManager* narrativeDialoguesManager = nullptr;
    static inline IStatisticsStorageManager* statisticsStorageManager = nullptr;
    static inline UserAveragePurchaseManager* userAveragePurchaseManager = nullptr;
    static inline SalesManager* sales = nullptr;
    static inline SettingsManager* settingsManager = nullptr;
    static inline AppRaterManager* appRater = nullptr;
    static inline NotificationManager* notificationManager = nullptr;
    static inline TooltipManager* tooltipManager = nullptr;
    static inline PVLocalizationManager* localization = nullptr;
    static inline EventsNotificationSender* eventsNotificationSender = nullptr;
    static inline ControlPanelManager* controlPanelManager = nullptr;
    static inline SupportManager* support = nullptr;
    static inline FeaturesManager* features = nullptr;
    static inline LoadingTooltipsManager* loadingTooltipsManager = nullptr;
    static inline SpeechManager* speechManager = nullptr;
    static inline SubscriptionsManager* subscriptions = nullptr;
    static inline MarketProductsAvailabilityManager* marketProductsAvailability = nullptr;
    static inline StageVisitManager* stageVisit = nullptr;
    static inline GoalsManager* goals = nullptr;

    template <class T>
    static T& FindOrAddModule(SceneObject& root, std::vector<Orvalib::BaseAppModule*> (*needs)()) {
        T* found = root.FirstInTree<T>();
        T& module = found ? *found : AddModule<T>(root);
        if constexpr (std::is_base_of_v<Orvalib::BaseAppModule, T>) module.needs = needs;
        return module;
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
#define APP_MODULE(Type, property, ...)                                                                     \
    static const ::App::AppModule appModuleOf##Type(#property, [](SceneObject* root) {                      \
        struct Known : ::App::AppManager {                                                                  \
            static std::vector<::Orvalib::BaseAppModule*> Needed() { return {__VA_ARGS__}; }                \
        };                                                                                                  \
        ::App::AppManager::property = root ? &Known::FindOrAddModule<Type>(*root, Known::Needed) : nullptr; \
    });

struct AppModule {
    // Sets the module's property, or empties it when there is no root.
    using Obtain = void (*)(SceneObject* root);
    AppModule(std::string_view property, Obtain obtain, std::source_location place = std::source_location::current());
};

}  // namespace App
