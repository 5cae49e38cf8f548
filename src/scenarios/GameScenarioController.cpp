#include "scenarios/GameScenarioController.h"

#include "app/AppManager.h"
#include "engine/data/Json.h"
#include "engine/data/JsonSalvage.h"
#include "framework/GameConfig.h"
#include "game/camera/CameraController.h"
#include "game/core/GameWorldState.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/MistController.h"
#include "game/merge/MergeController.h"
#include "game/quests/GameQuestController.h"
#include "game/stage/GameStageController.h"
#include "scenarios/GameScenario.h"
#include "scenarios/GameScenarioManager.h"

using namespace App;

namespace Game {

namespace {

// A lesson whose record is damaged must not bring all the others back.
ScenarioControllerState ReadScenarios(const std::string& json) {
    ScenarioControllerState saved;
    Guard([&] {
        try {
            ReadJson(saved, json, "the scenarios of the world");
        } catch (const DataError&) {
            saved = {};
            SalvageJson(typeOf<ScenarioControllerState>, &saved, json);
            throw;
        }
    });
    return saved;
}

}  // namespace

WORLD_CONTROLLER(GameScenarioController, gameScenarioController)

GameScenarioController::GameScenarioController() : saved(std::make_unique<ScenarioControllerState>()) {}
GameScenarioController::~GameScenarioController() = default;

// ---- Flags ----

bool GameScenarioController::HasFlag(std::string_view name) const {
    const SmartFlag* flag = flags.Find(name);
    return flag && flag->GetValue();
}

void GameScenarioController::SetFlag(Owner source, std::string_view name) { GetFlag(name).SetValue(true, source); }

void GameScenarioController::RemoveFlag(Owner source, std::string_view name) { GetFlag(name).ClearValue(source); }

void GameScenarioController::ClearFlags(Owner source) {
    for (auto [name, flag] : flags) flag.ClearValue(source);
}

Subscription GameScenarioController::SubscribeFlag(std::string_view name, std::function<void(bool)> handler) {
    Subscription subscription = GetFlag(name).UpdateEvent().Subscribe(handler);
    handler(HasFlag(name));
    return subscription;
}

void GameScenarioController::Prepare() {
    if (GameStageController::CurrentLevelType() == GameLevelType::Editor) return;
    const auto follow = [this](std::string_view flag, auto handler) { untilDisposed += SubscribeFlag(flag, handler); };
    follow(WorldFlag::CameraLock, [](bool on) {
        if (CameraController* camera = GameStageController::CurrentCamera()) camera->SetCameraLock(on);
    });
    follow(WorldFlag::MistPause, [this](bool on) { manager->mistController->pauseAnimations = on; });
    follow(WorldFlag::AllowBookMerge, [this](bool on) { manager->mergeController->allowBookMerge = on; });
    follow(WorldFlag::HarvestSpeedUp,
           [this](bool on) { manager->harvestController->harvestTimeMultiplier = on ? 3 : 1; });
    follow(WorldFlag::CreaturesStayInViewport,
           [this](bool on) { manager->Get<FreeBehaviourController>()->SetClampToCameraBounds(on); });
    follow(WorldFlag::QuestsDisabled, [](bool on) {
        if (GameQuestController* quests = GameQuestController::Current()) quests->disabled = on;
    });
    untilDisposed += manager->mistController->IsDialogForbiddenEvent.Subscribe(
        [] { return !AppManager::scenarios->IsUnlockedBy(GameStaticFlag::CanShowMistDialog); });
}

// ---- Scenarios ----

GameScenario* GameScenarioController::TryGetScenario(std::string_view name) const {
    for (const auto& scenario : scenarios)
        if (scenario->Name() == name) return scenario.get();
    return nullptr;
}

bool GameScenarioController::IsScenarioComplete(std::string_view name) const {
    const GameScenario* scenario = TryGetScenario(name);
    return !Orvalib::GameConfig::buildConfig.tutorial || (scenario && scenario->IsComplete());
}

bool GameScenarioController::CheckScenarioProgress(std::string_view name, std::string_view actionLabel) const {
    const GameScenario* scenario = TryGetScenario(name);
    return scenario && scenario->IsLabelComplete(actionLabel);
}

void GameScenarioController::LoadFrom(const GameWorldState& state) {
    GameStageController* stage = GameStageController::current;
    if (!stage || !stage->SupportsScenarios()) return;

    *saved = ReadScenarios(state.scenarios.ToJson());
    for (const GameScenarioConfig* config : AppManager::scenarios->GetScenarios(*stage->StageConfig())) {
        GameScenario& scenario = *scenarios.emplace_back(std::make_unique<GameScenario>(*config, *manager));
        scenario.Load(*saved);
        untilDisposed +=
            scenario.UpdateEvent.Subscribe([](auto&) { StageUtils::SaveWorld(SaveRequestType::Scenario); });
        untilDisposed +=
            scenario.CompleteEvent.Subscribe([this](GameScenario& done) { ScenarioCompleteEvent.Raise(done.Name()); });
    }
}

void GameScenarioController::Activate() {
    BaseGameController::Activate();
    for (const auto& scenario : scenarios)
        if (!scenario->IsComplete()) StartRoutine(scenario->Play());
}

void GameScenarioController::OnWorldUpdate() {
    const bool full = !fieldController->HasEmptyCells();
    if (std::exchange(boardIsFull, full) == full) return;
    for (const auto& scenario : scenarios)
        if (!scenario->IsComplete()) scenario->context.SetBoardFull(full);
}

void GameScenarioController::SaveTo(GameWorldState& state) {
    for (const auto& scenario : scenarios) saved->map[scenario->Name()] = scenario->GetState();
    state.scenarios.text = WriteJson(*saved);
}

void GameScenarioController::Deactivate() {
    StopRoutines();
    BaseGameController::Deactivate();
}

// The scenarios stay in memory as long as this does, for one of their steps may be what is leaving the world.
void GameScenarioController::Dispose() {
    BaseGameController::Dispose();
    for (const auto& scenario : scenarios) scenario->Dispose();
}

}  // namespace Game
