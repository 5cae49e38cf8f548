// The order of the application's modules. Each enrols itself with APP_MODULE.

#include "app/AppManager.h"
#include "framework/modules/Roster.h"
#include "framework/persistence/PersistenceManager.h"
#include "framework/server/BackendServer.h"

namespace App {
namespace {

// Those of the start scene are prepared first, in the order of the scene; then the others, in this order.
constexpr std::string_view roster[] = {
    "screenlocker",
    "time",
    "connectionStarter",
    "serverActions",
    "payment",
    "resourceProvider",
    "soundManager",
    "marketManager",
    "purchaseManager",
    "dialogManager",
    "wikiManager",
    "dragonBookManager",
    "knownEntitiesController",
    "analytics",
    "profile",
    "currency",
    "gdprManager",
    "summaryManager",
    "session",
    "gameStatus",
    "info",
    "persistence",
    "presentsManager",
    "energyManager",
    "configManager",
    "startLevelManager",
    "cheatManager",
    "entityGenerators",
    "dailyRewardsManager",
    "timeChests",
    "doubleMerge",
    "neverAsk",
    "namesManager",
    "questManager",
    "scenarios",
    "versionManager",
    "fogOfWar",
    "spriteStorage",
    "rewards",
    "nativeFeatures",
    "territories",
    "economics",
    "mergeComboManager",
    "viewPoolManager",
    "stats",
    "mail",
    "eventExperience",
    "battlePass",
    "events",
    "eventDialogs",
    "gardenLoadActionManager",
    "delayedDialogs",
    "eventConfigManager",
    "timeSyncManager",
    "locationEventManager",
    "locationEventShopRewardsManager",
    "locationEventProgressRewardsManager",
    "tutorials",
    "narrativeDialoguesManager",
    "statisticsStorageManager",
    "userAveragePurchaseManager",
    "sales",
    "settingsManager",
    "appRater",
    "notificationManager",
    "tooltipManager",
    "localization",
    "eventsNotificationSender",
    "controlPanelManager",
    "support",
    "features",
    "loadingTooltipsManager",
    "speechManager",
    "subscriptions",
    "marketProductsAvailability",
    "stageVisit",
    "goals",
};

Orvalib::Roster<AppModule::Obtain>& Known() {
    static Orvalib::Roster<AppModule::Obtain> known{"AppRoster.cpp", "APP_MODULE"};
    return known;
}

// The framework knows nothing of AppManager, so its modules cannot enrol themselves.
using Orvalib::BackendServerStarter, Orvalib::PersistenceManager;
APP_MODULE(BackendServerStarter, connectionStarter)
APP_MODULE(PersistenceManager, persistence)

}  // namespace

AppModule::AppModule(std::string_view property, Obtain obtain, std::source_location place) {
    Known().enrolled[property] = {obtain, place};
}

void AppManager::PreparingOfInitialization() {
    connection = Object().FirstInTree<Orvalib::BackendServer>();
    Known().ForEachIn(roster, [this](std::string_view, AppModule::Obtain obtain) { obtain(&Object()); });
}

AppManager::~AppManager() {
    if (instance != this) return;
    for (auto [property, module] : Known().enrolled) module.entry(nullptr);
    connection = nullptr;
    instance = nullptr;
}

}  // namespace App
