#include "events/pass/EventExperienceManager.h"

#include <cmath>

#include "app/AppManager.h"
#include "app/assets/AssetType.h"
#include "engine/data/Text.h"
#include "events/EventSystems.h"
#include "events/EventsManager.h"
#include "framework/tables/CsvReader.h"
#include "game/player/ProfileManager.h"
#include "game/stage/GameStageController.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

class ExperienceTrackingSystem final : public GameConditionTrackingSystem {
    using GameConditionTrackingSystem::GameConditionTrackingSystem;

    std::vector<GameCondition> GetConditions() const override {
        return AppManager::eventExperience->GetGainConditions(event.GetId(), GameStageController::CurrentLevelType());
    }
    void OnTrackerUpdate(GameConditionTracker& tracker) override {
        const float gain = AppManager::eventExperience->RegisterAction(event.GetId(), tracker.Action());
        LogWarning("{}_{} Happened!", event.GetId(), tracker.Action());
        if (gain == 0) return;
        AppManager::eventExperience->GainEvent.Raise(gain, tracker.TryGetLastPosition(), event.GetId());
        StageUtils::SaveWorld();
    }
};

}  // namespace

APP_MODULE(EventExperienceManager, eventExperience, events, profile)

GameLevelType ExperienceGainConfig::AllowedStages() const {
    GameLevelType stages = GameLevelType::None;
    for (const std::string_view name : Split(location, ',')) {
        GameLevelType stage{};
        try {
            ReadText(stage, Trim(name));
        } catch (const DataError&) {
            throw DataError(fmt::format("Can't parse stage type {}", name));
        }
        stages = stages | stage;
    }
    return stages;
}

void ExperienceGainConfig::Check() const {
    AllowedStages();
    if (std::isnan(nominalExperience)) throw DataError(fmt::format("{} has no baseExperience", action));
}

float EventExperienceManager::GetRealExperience(std::string_view eventId) const {
    return OfEvent(Saved().events, eventId).realTotalExperience;
}

std::vector<std::string> EventExperienceManager::ActiveEvents() const {
    std::vector<std::string> active;
    for (const auto& event : AppManager::events->GetEventInfos())
        if (event->IsIn(EventStateId::Active) && IsEventSupported(event->GetId())) active.push_back(event->GetId());
    return active;
}

std::optional<int> EventExperienceManager::TryGetOnlyEventExperience() const {
    const std::vector<std::string> active = ActiveEvents();
    return active.empty() ? std::nullopt : std::optional(GetExperience(active.front()));
}

std::optional<std::string> EventExperienceManager::EventFor(const std::string& eventId) const {
    const std::vector<std::string> active = ActiveEvents();
    if (!active.empty()) return Contains(active, eventId) ? eventId : active.front();
    const LiveEvent* event = AppManager::events->TryGetInfo(eventId);
    return event && !event->HasFinished() ? std::optional(eventId) : std::nullopt;
}

void EventExperienceManager::SetExperience(const std::string& eventId, float experience) {
    const int previous = GetExperience(eventId);
    Change().events[eventId].realTotalExperience = experience;
    ExperienceChangeEvent.Raise(eventId, previous, GetExperience(eventId));
}

void EventExperienceManager::AddExperience(const std::string& eventId, float value) {
    SetExperience(eventId, GetExperience(eventId) + value);
}

const ExperienceGainConfig* EventExperienceManager::FindRule(const std::string& eventId,
                                                             std::string_view actionName) const {
    const std::vector<ExperienceGainConfig>& rules = OfEvent(experienceGainConfigs, eventId);
    const auto rule = std::ranges::find(rules, actionName, &ExperienceGainConfig::action);
    return rule == rules.end() ? nullptr : &*rule;
}

float EventExperienceManager::GetGain(const std::string& eventId, std::string_view actionName) const {
    const ExperienceGainConfig* rule = FindRule(eventId, actionName);
    return rule ? rule->nominalExperience : 0;
}

float EventExperienceManager::RegisterAction(const std::string& eventId, std::string_view actionName) {
    const ExperienceGainConfig* rule = FindRule(eventId, actionName);
    if (!rule) return 0;
    const std::string& target = rule->targetEventId.empty() ? eventId : rule->targetEventId;
    Change().events[target].currentDayNominalExperience += rule->nominalExperience;
    SetExperience(target, GetRealExperience(target) + rule->nominalExperience);
    LogInfo("<color=blue>[Exp]</color> +{}/{} exp.)", rule->nominalExperience, GetRealExperience(target));
    return rule->nominalExperience;
}

std::vector<GameCondition> EventExperienceManager::GetGainConditions(std::string_view eventId,
                                                                     GameLevelType stage) const {
    std::vector<GameCondition> conditions;
    for (const ExperienceGainConfig& rule : OfEvent(experienceGainConfigs, eventId))
        if (HasFlag(rule.AllowedStages(), stage)) conditions.push_back({rule.action, rule.entityFilter, 0});
    return conditions;
}

std::vector<std::string_view> EventExperienceManager::AssetTypes() const {
    return {AssetType::ExperienceGainCSV, AssetType::ExperienceFormulaCSV};
}

// A table with a bad cell gives no rule at all.
void EventExperienceManager::AddPackage(IAssetSource& package) {
    for (const Asset& table : package.ReadAll(AssetType::ExperienceGainCSV)) {
        Guard([&] {
            const auto rules = CsvReader::Read<ExperienceGainConfig>(table.bytes, table.name);
            for (const ExperienceGainConfig& rule : rules) rule.Check();
            for (const ExperienceGainConfig& rule : rules) experienceGainConfigs[rule.eventId].push_back(rule);
        });
    }
}

Routine EventExperienceManager::Init() {
    const int today = AppManager::profile->GameDay();
    for (const auto [id, record] : Saved().events) {
        if (record.gameDay == today) continue;
        ExperienceState::EventState& outdated = Change().events[id];
        outdated.currentDayNominalExperience = 0;
        outdated.gameDay = today;
    }
    for (const auto& event : AppManager::events->GetEventInfos())
        if (IsEventSupported(event->GetId()))
            event->machine.RegisterSystem(std::make_unique<ExperienceTrackingSystem>(*event), {EventStateId::Active});
    return BaseAppModule::Init();
}

}  // namespace App
