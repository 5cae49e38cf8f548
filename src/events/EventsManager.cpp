#include "events/EventsManager.h"

#include "app/AppManager.h"
#include "app/TimeSyncManager.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/FeaturesManager.h"
#include "events/EventSystems.h"
#include "framework/GameConfig.h"
#include "framework/server/BackendServer.h"
#include "game/actions/GameEventHandler.h"
#include "game/stage/GameStageController.h"
#include "scenarios/GameScenarioManager.h"

using namespace Game;

namespace App {
namespace {

void FollowEventState(GameEventHandler& handler) {
    LiveEvent* event = AppManager::events->TryGetInfo(handler.filter);
    if (!event) return LogInfo("event with id: {} wasn't found", handler.filter);
    handler.On(event->machine.StateEnterEvent,
               [&handler](int state) { handler.CountIf(state == EventStateId::Active); });
}

void CheckEventState(GameEventHandler& handler) {
    const LiveEvent* event = AppManager::events->TryGetInfo(handler.filter);
    handler.CountIf(event && event->IsIn(EventStateId::Active));
}

struct EarlierClock {
    std::int64_t leaps = 0;
    FIELDS(EarlierClock, leaps)
};

const GameActionSources sources{{GameEvent::is_event_active, FollowEventState, CheckEventState}};

}  // namespace

APP_MODULE(EventsManager, events, scenarios, resourceProvider, eventConfigManager, timeSyncManager, features)

LiveEvent* EventsManager::TryGetInfo(std::string_view id) const {
    for (const auto& event : events)
        if (event->GetId() == id) return event.get();
    return nullptr;
}

LiveEvent& EventsManager::GetInfo(std::string_view id) const {
    if (LiveEvent* event = TryGetInfo(id)) return *event;
    throw std::invalid_argument(fmt::format("Event {} not found", id));
}

std::optional<std::string> EventsManager::GetCurrencyEventId(std::string_view currencyType) const {
    if (!currencyType.starts_with(CURRENCY_PREFIX)) return {};
    const LiveEvent* event = TryGetInfo(currencyType.substr(CURRENCY_PREFIX.size()));
    return event ? std::optional(event->GetId()) : std::nullopt;
}

std::vector<std::string> EventsManager::GetRemovedEvents() const {
    constexpr std::int64_t timeForSlips = 2 * Orvalib::TimeTools::DAY;
    std::vector<std::string> removed;
    for (const auto [id, since] : Saved().missingSince)
        if (!AppManager::eventConfigManager->Configs().Contains(id) &&
            Orvalib::TimeTools::Now() - since >= timeForSlips)
            removed.push_back(id);
    return removed;
}

bool EventsManager::IsEventPassed(std::string_view eventId) const {
    const LiveEvent* event = TryGetInfo(eventId);
    if (!event || !event->TryGetEndTime()) return false;
    return event->HasFinished() || event->TimeUntil(*event->TryGetEndTime()) < 0;
}

// An earlier release left the leaps of the server's clock out of all dates.
void EventsManager::Prepare() {
    ModuleWithState::Prepare();
    const Orvalib::PKey key = Orvalib::PKey::Create("ServerClock", Orvalib::PKey::Type::Game);
    EarlierClock clock;
    if (!Orvalib::PersistenceManager::TryLoad(clock, key)) return;
    for (auto [id, event] : Change().events)
        if (event.startTime.IsSet()) event.startTime += clock.leaps;
    Orvalib::PersistenceManager::Clear(key);
}

Routine EventsManager::Init() {
    untilDestroyed += GameStageController::WorldEnterEvent.Subscribe([this](auto&) {
        wasWorldEntered = true;
        CheckTutorial();
    });
    untilDestroyed += AppManager::scenarios->FlagSetEvent.Subscribe([this](auto&) { CheckTutorial(); });
    NoteMissingEvents();
    if (AppManager::features->IsFeatureEnabled(Features::Events)) CreateEvents();
    if (!events.empty()) AppManager::timeSyncManager->SetEnabled(this, true);
    return BaseAppModule::Init();
}

void EventsManager::NoteMissingEvents() {
    const auto& configs = AppManager::eventConfigManager->Configs();
    for (const auto [id, event] : Saved().events)
        if (!configs.Contains(id) && !Saved().missingSince.Contains(id))
            Change().missingSince[id] = Orvalib::TimeTools::Now();
}

// Whether the tables lacked the event for longer than it lasts. It then begins anew; one that only a few starts have
// lacked goes on.
bool EventsManager::WasGone(const EventCommonConfig& event) const {
    const UnixMoment* since = Saved().missingSince.Find(event.eventId);
    return since && Orvalib::TimeTools::Now() - *since >= event.duration;
}

void EventsManager::CreateEvents() {
    const bool onlyAnnouncement = AppManager::features->IsFeatureEnabled(Features::EventOnlyAnnouncement);
    const IServerTimeProvider& time = AppManager::timeSyncManager->Provider();
    for (const auto [id, config] : AppManager::eventConfigManager->Configs()) {
        if (config.common.eventId.empty()) continue;
        EventSaveState& saved = Change().events[id];
        if (WasGone(config.common)) saved = {};
        Change().missingSince.Remove(id);
        LiveEvent& event = *events.emplace_back(std::make_unique<LiveEvent>(config, saved, time, onlyAnnouncement));
        untilDestroyed += event.SaveChangeEvent.Subscribe([this] { Change(); });
        RegisterCommonSystems(event);
    }
}

void EventsManager::CheckTutorial() {
    isTutorialOver = !Orvalib::GameConfig::buildConfig.tutorial ||
                     AppManager::scenarios->IsUnlockedBy(GameStaticFlag::DragonBookTutorialComplete);
}

void EventsManager::OnUpdate() {
    if (played) {
        for (const auto& event : events) event->Update();
    } else if (wasWorldEntered && isTutorialOver && !events.empty()) {
        played = events.front()->IsTimeKnown() || !AppManager::timeSyncManager->Provider().IsActive() ||
                 !AppManager::connection->IsOnline();
        if (!played) return;
        for (const auto& event : events) event->Play();
    }
}

void EventsManager::OnDestroyed() {
    for (const auto& event : events) event->machine.Destroy();
    ModuleWithState::OnDestroyed();
}

}  // namespace App
