#include "services/analytics/Trackers.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "events/LiveEvent.h"
#include "events/location/LocationEventManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/pass/EventExperienceManager.h"
#include "framework/persistence/PersistenceManager.h"
#include "game/data/Price.h"
#include "game/designs/GameStageConfig.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"
#include "services/analytics/AnalyticsManager.h"
#include "ui/dialogs/DialogManager.h"

using namespace Orvalib;
using Game::GameLevelType;
using Game::GameStageController;

namespace App {
namespace {

std::string LocationOf(const GameStageController& stage) {
    switch (stage.LevelType()) {
    case GameLevelType::Garden: return "Garden";
    case GameLevelType::Level:
    case GameLevelType::TimeLevel:
    case GameLevelType::TutorialLevel: return "Levels";
    default: return "Other";
    }
}

}  // namespace

COMPONENT(PVSessionTracker)
APP_MODULE(PVSessionTracker, session, persistence)

Routine PVSessionTracker::Init() {
    const auto enter = [this](const GameStageController& stage) { SetCurrentLocation(LocationOf(stage)); };
    if (GameStageController::current) enter(*GameStageController::current);
    untilDestroyed += GameStageController::WorldEnterEvent.Subscribe(enter);
    co_await SessionTracker::Init();
}

BaseAnalyticsManager& PVSessionTracker::Analytics() const { return *AppManager::analytics; }

COMPONENT(AppStateTracker)
APP_MODULE(AppStateTracker, info)

std::optional<std::string> AppStateTracker::UserId() const { return AppManager::profile->UserId(); }

Routine AppStateTracker::Init() {
    untilDestroyed += GameStageController::WorldEnterEvent.Subscribe(
        [this](const GameStageController& stage) { state.stage = stage.StageConfig()->id; });
    untilDestroyed += UI::DialogManager::DialogShownEvent.Subscribe([this](UI::BaseDialog& dialog) {
        currentDialog = &dialog;
        state.dialog = dialog.Object().name;
        state.dialogTab = dialog.CurrentTabName();
        tabs = dialog.TabOpenEvent.Subscribe([this](const std::string& tab) { state.dialogTab = tab; });
    });
    untilDestroyed += UI::DialogManager::DialogHiddenEvent.Subscribe([this](UI::BaseDialog& dialog) {
        if (currentDialog.Get() == &dialog) state.dialog = state.dialogTab = std::nullopt;
    });
    co_await BaseAppModule::Init();
}

COMPONENT(GameStatusTracker)
APP_MODULE(GameStatusTracker, gameStatus, profile, currency)

OAEventParameters GameStatusTracker::GetStatus() const {
    const auto amountOf = [](const std::string& currency) {
        const auto* storage = AppManager::profile->CurrenciesState().Find(currency);
        return static_cast<float>(storage && *storage ? (*storage)->Read().amount : 0);
    };
    OAEventParameters status;
    for (const std::string& currency : CurrencyType::BuiltInCurrencies) status[currency] = amountOf(currency);
    status["score"] = static_cast<float>(AppManager::profile->Score());
    if (const std::optional<int> experience = AppManager::eventExperience->TryGetOnlyEventExperience())
        status["exp"] = static_cast<float>(*experience);
    if (const std::vector<LiveEvent*> islands = AppManager::locationEventManager->GetEvents(); !islands.empty()) {
        const std::string& id = islands.front()->GetId();
        status["progress"] = AppManager::locationEventShopRewardsManager->GetProgress(id);
        status["eventCurrency"] = amountOf(AppManager::locationEventManager->GetEventCurrency(id));
    }
    return status;
}

}  // namespace App
