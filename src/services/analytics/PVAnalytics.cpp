#include "services/analytics/PVAnalytics.h"

#include "analytics/game/AEvent.h"
#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/ScopeExit.h"
#include "engine/device/Preferences.h"
#include "framework/GameConfig.h"
#include "framework/server/Summary.h"
#include "game/designs/GameLevelConfig.h"
#include "game/stage/GameStageController.h"
#include "services/analytics/Trackers.h"

using namespace Orvalib;
using Game::GameStageController;

namespace App {
namespace {

AnalyticsValue LevelInfo(const GameStageController& stage) {
    const Game::GameStageConfig* config = stage.StageConfig();
    if (!config) return {};
    const auto* level = dynamic_cast<const Game::GameLevelConfig*>(config);
    return AnalyticsValue::Record{"LevelInfo",
                                  {{"id", config->id},
                                   {"name", config->title.id},
                                   {"index", level ? level->index : 0},
                                   {"complete", stage.IsComplete()}}};
}

}  // namespace

COMPONENT(PVAnalyticsOld)

std::optional<OAEventParameters> PVAnalyticsOld::TransformEventData(const OrvaneAnalyticsEvent& event) const {
    const OAEventHandler* handler = eventHandlers.Find(event.name);
    if (!handler) return {};
    return handler->FilterParams(event.map);
}

COMPONENT(PVAnalytics)

Routine PVAnalytics::Init(OrvaneAnalyticsAdapterConfig config, OACategoryFilter categoryFilter) {
    sendImmediate = GameConfig::buildConfig.tutorial && !Preferences::Current().HasKey(TutorialCompleteKey);
    co_await OrvaneBackendAnalyticsAdapter::Init(config, categoryFilter);
}

void PVAnalytics::Send(const OrvaneAnalyticsEvent& event) {
    if (currentRawEvent)
        LogError("Multiple PvAnalytics.Send calls in parallel! Current = {}, New = {}", currentRawEvent->name,
                 event.name);
    const ScopeExit restore([this, outer = std::exchange(currentRawEvent, &event)] { currentRawEvent = outer; });
    OrvaneBackendAnalyticsAdapter::Send(event);
}

void PVAnalytics::Deliver(const std::string& category, const std::string& name, OAEventParameters parameters) {
    if (name == AEvent::tutorialComplete) CompleteTutorial();
    AnalyticsEventData record = AnalyticsEventData::OfThisMoment(category, name);
    if (oldAnalyticsListener)
        record.eventData = oldAnalyticsListener->TransformEventData(*currentRawEvent).value_or(OAEventParameters());
    FillEventData(record);
    FillColumns(record, parameters);
    QueueEventToSend(std::move(record));
}

void PVAnalytics::CompleteTutorial() {
    Preferences::Current().SetInt(TutorialCompleteKey, 1);
    sendImmediate = false;
}

void PVAnalytics::FillEventData(AnalyticsEventData& record) const {
    record.gameStatus = AppManager::gameStatus->GetStatus();
    if (const GameStageController* stage = GameStageController::current) {
        record.levelSessionId = stage->SessionId();
        record.currentLevel = LevelInfo(*stage);
    }
    const BaseSummary* summary = AppManager::summaryManager->GetSummary();
    if (summary && !summary->GetAbTests().IsEmpty()) record.abTestGroups = summary->GetAbTests();
}

}  // namespace App
