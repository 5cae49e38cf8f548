#include "services/analytics/AnalyticsManager.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/core/ComponentClass.h"
#include "framework/server/BackendServer.h"
#include "framework/server/Summary.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"

using Game::GameStageController;

namespace App {

COMPONENT(AnalyticsManager)
APP_MODULE(AnalyticsManager, analytics, connectionStarter, profile, resourceProvider, summaryManager)

void AnalyticsManager::LogProgressReset(std::string_view reason) {
    progressResetEvent = PVAnalyticsEvent(AEvent::progressReset, {{"reason", reason}});
}

Routine AnalyticsManager::Init() {
    co_await BaseAnalyticsManager::Init();
    ProfileManager& profile = *AppManager::profile;
    if (profile.UserId().value_or("") != "") service->SetUserId(*profile.UserId());
    untilDestroyed += profile.UserIdUpdateEvent.Subscribe([this](const std::string& id) { service->SetUserId(id); });

    untilDestroyed += GameStageController::WorldEnterEvent.Subscribe([this](GameStageController& stage) {
        if (const auto held = std::exchange(progressResetEvent, {})) Send(*held);
        Send(PVAnalyticsEvent(AEvent::stageEnter, {{"item", stage.StageConfig()}}));
    });
    untilDestroyed += GameStageController::WorldExitEvent.Subscribe([this](GameStageController& stage) {
        Send(PVAnalyticsEvent(AEvent::stageExit, {{"item", stage.StageConfig()}}));
    });
}

}  // namespace App
