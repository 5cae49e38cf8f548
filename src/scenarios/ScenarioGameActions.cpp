// The game actions that count the flags, triggers and completions of scenarios.
#include <algorithm>

#include "app/AppManager.h"
#include "engine/data/Text.h"
#include "game/actions/GameEventHandler.h"
#include "game/stage/GameStageController.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/GameScenarioManager.h"

using App::AppManager;

namespace Game {
namespace {

using Handler = GameEventHandler;

GameScenarioController& Scenarios(const Handler& handler) { return *handler.World().gameScenarioController; }

void FollowFlags(Handler& handler) {
    handler.On(AppManager::scenarios->FlagSetEvent, [&handler](const std::string& flag) {
        handler.CountIf(std::ranges::count(Split(handler.filter, ','), flag) > 0);
    });
}

void CountFlags(Handler& handler) {
    for (const std::string_view flag : Split(handler.filter, ','))
        handler.CountIf(AppManager::scenarios->HasFlag(flag));
}

void FollowCompletions(Handler& handler) {
    const auto count = [&handler](const std::string& name) { handler.CountIf(name == handler.filter); };
    handler.On(AppManager::scenarios->StaticScenarioCompleteEvent, count);
    handler.On(Scenarios(handler).ScenarioCompleteEvent, count);
    // Who begins to count while the world is built, as its quests do, finds no static scenario yet.
    if (!GameStageController::IsWorldActive())
        handler.On(GameStageController::WorldEnterEvent, [&handler](auto&) {
            handler.CountIf(AppManager::scenarios->IsStaticScenarioComplete(handler.filter));
        });
}

void CheckCompletion(Handler& handler) {
    handler.CountIf(AppManager::scenarios->IsStaticScenarioComplete(handler.filter) ||
                    Scenarios(handler).IsScenarioComplete(handler.filter));
}

const GameActionSources sources{
    {GameEvent::has_static_flags, FollowFlags, CountFlags},
    {GameEvent::tutorial_complete, FollowCompletions, CheckCompletion},
    {GameEvent::trigger, [](Handler& handler) { handler.CountEach(Scenarios(handler).TriggerEvent(handler.filter)); }},
};

}  // namespace
}  // namespace Game
