#include "game/stage/GameStageController.h"

#include "app/AppManager.h"
#include "app/NativeFeaturesManager.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/core/ErrorWatch.h"
#include "engine/core/Frame.h"
#include "engine/core/Random.h"
#include "engine/render/Screen.h"
#include "framework/assets/ContentTrial.h"
#include "framework/utils/TimeTools.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/core/IGameWorldSubController.h"
#include "game/core/board/CellConflictSolver.h"
#include "game/data/PVAssert.h"
#include "game/designs/GameStageConfig.h"
#include "game/designs/GameWorldConfig.h"
#include "game/quests/GameQuestController.h"
#include "game/quests/InteractiveController.h"
#include "game/stage/BackgroundController.h"
#include "game/stage/EnvironmentView.h"
#include "game/stage/StageFraming.h"
#include "game/stage/StageMergeTool.h"

using App::AppManager;
using namespace Orvalib;

namespace Game {
namespace {

// The world starts without them, and what they would have saved stays as it was loaded.
void DropThoseThatFail(std::vector<IGameWorldSubController*>& controllers, const auto& step) {
    std::erase_if(controllers, [&](IGameWorldSubController* controller) {
        try {
            step(*controller);
            return false;
        } catch (...) {
            LogException();
            return true;
        }
    });
}

}  // namespace

bool StageUtils::IsWorldActive() { return GameStageController::current && GameStageController::current->worldIsActive; }

GameLevelType StageUtils::CurrentLevelType() {
    return GameStageController::current ? GameStageController::current->LevelType() : GameLevelType::None;
}

const GameStageConfig* StageUtils::CurrentConfig() {
    return GameStageController::current ? GameStageController::current->StageConfig() : nullptr;
}

std::string_view StageUtils::CurrentId() { return CurrentConfig() ? std::string_view(CurrentConfig()->id) : ""; }

CameraController* StageUtils::CurrentCamera() {
    return GameStageController::current ? GameStageController::current->cameraController : nullptr;
}

void StageUtils::SaveWorld(SaveRequestType type) {
    if (GameStageController::current) GameStageController::current->Save(type);
}

void GameStageController::OnCreated() {
    current = this;
    gameManager = Object().FirstInTree<GameManager>();
    cameraController = Object().FirstInTree<CameraController>();
    backgroundController = Object().FirstInTree<BackgroundController>();
    environment = Object().FirstInTree<EnvironmentView>();
    persistence = &RequireComponent<WorldPersistenceController>();
    persistence->Init(*this);
    if (!IsPersistenceSavingEnabled()) persistence->SetEnabled(false);
    interactives = &RequireComponent<InteractiveController>();
    quests = Object().Get<GameQuestController>();
    controllers = Object().GetInTree<IGameWorldSubController>();
}

void GameStageController::OnStart() { StartRoutine(Init()); }

void GameStageController::OnDestroyed() {
    whileActive.Clear();
    if (current == this) current = nullptr;
}

Routine GameStageController::Init() {
    while (!AppManager::instance->IsInitialized()) co_await NextFrame();
    sessionId = Random::Cosmetic().Guid();
    creationTimestamp = TimeTools::Now();
    try {
        if (!gameManager || !cameraController || !backgroundController || !environment)
            throw DataError("The scene of the stage lacks a part");
        const ErrorWatch errors;
        gameManager->Init();
        if (quests)
            untilDestroyed +=
                quests->QuestCompleteEvent.Subscribe([this](GameQuest& quest) { OnQuestComplete(quest); });
        const Plan plan = Prepare();
        stageConfig = plan.config;
        if (Playable()) BuildWorld(plan);
        if (resumed) gameManager->Get<CellConflictSolver>()->SolveAll();
        if (resumed && errors.first) persistence->KeepSaveAside();
        StartUp();
    } catch (const std::exception& error) {
        ContentTrial::Current().Refuse(error.what());
        throw;
    }
    worldIsActive = true;
    WorldEnterEvent.Raise(*this);
}

void GameStageController::BuildWorld(const Plan& plan) {
    if (!stageConfig->World()) throw DataError(fmt::format("The stage {} has no world", stageConfig->id));
    const GameWorldConfig& design = *stageConfig->World();
    DropThoseThatFail(controllers, [this](IGameWorldSubController& controller) { controller.Init(*stageConfig); });

    // Were the old save kept, a kill before the first new one would bring back the run before.
    if (plan.reset && IsPersistenceSavingEnabled()) persistence->RemoveSave();
    GameWorldState saved;
    resumed = !plan.reset && !plan.updateState && persistence->TryLoad(saved);
    if (!resumed) {
        GameWorldState fresh = design.initialState.Copy();
        if (plan.updateState) UpdateState(fresh);
        return LoadWorld(std::move(fresh), design);
    }
    if (!FollowsDesign()) {
        StageMergeTool::AddHidden(saved, design.initialState);
        return LoadWorld(std::move(saved), design);
    }

    StageMergeTool::Merged merged = StageMergeTool::Merge(saved, design.initialState);
    if (merged.losesLand) persistence->KeepSaveAside();
    LoadWorld(std::move(merged.state), design);
}

void GameStageController::LoadWorld(GameWorldState loaded, const GameWorldConfig& design) {
    environment->ApplyState(design.environment);
    gameManager->contentLayer->loadsEverything = LevelType() == GameLevelType::Editor;
    gameManager->LoadFrom(std::move(loaded));
    const GameWorldState& state = gameManager->LoadedState();
    DropThoseThatFail(controllers, [&](IGameWorldSubController& controller) { controller.LoadFrom(state); });

    const CameraState opening = OpeningView(design, LevelType());
    cameraController->SetBounds(design.bounds);
    cameraController->TrySetMaxZoom(design.initialState.camera.maxZoom);
    cameraController->WidenLimitsFor(FarthestView(design, LevelType()));
    AppManager::resourceProvider->SetGarbageCollectionOn(IsGarbageCollectionOn());

    gameManager->Activate();
    for (IGameWorldSubController* controller : controllers) Guard([&] { controller->Play(); });
    WorldStartEvent.Raise(*this);
    gameManager->Play(state.timestamp.IsSet() ? TimeTools::Now() - state.timestamp : 0);

    const bool keepsView = resumed && !cameraController->ResetOnLoad;
    cameraController->ApplyState(keepsView ? state.camera : opening);
    screenFit = keepsView && state.screenFit ? *state.screenFit : ScreenFit{opening};
    FitScreen();
    whileActive += Screen::Current().ResizedEvent.Subscribe([this] { FitScreen(); });
    backgroundController->SetBackground(LevelType());
    gameManager->contentLayer->HandOutHomeless();
}

// Who turns the phone, also between two visits, sees as much of the stage as before, as far as the limits allow, and
// all of it after turning back.
void GameStageController::FitScreen() {
    ScreenFit& fit = screenFit;
    const CameraState previous = std::exchange(fit.opening, OpeningView(*stageConfig->World(), LevelType()));
    CameraState view = cameraController->GetState();
    const bool isUntouched = std::abs(view.zoom - fit.allowedZoom) < 0.001f;
    if (isUntouched) view.zoom = fit.wantedZoom;
    view.position += fit.opening.position - previous.position;
    view.zoom *= fit.opening.zoom / previous.zoom;
    cameraController->WidenLimitsFor(FarthestView(*stageConfig->World(), LevelType()));
    fit.wantedZoom = view.zoom;
    fit.allowedZoom = view.zoom = std::min(view.zoom, cameraController->FarthestZoom());
    cameraController->ApplyState(view);
}

void GameStageController::HardcodeQuestsReward(GameStageConfig& config, std::string_view rewardRule) {
    if (!config.World()) return;
    GameWorldConfig world;
    Copy(world, *config.World());
    for (GameQuestChain& chain : world.quests)
        for (GameQuestData& quest : chain.quests) quest.reward = rewardRule;
    config.SetWorld(std::move(world));
}

void GameStageController::StartUp() {
    whileActive += AppManager::nativeFeatures->BackButton().PressEvent.Subscribe([this] {
        if (backButtonEnabled) RunWorldExitCommand();
        return true;
    });
    if (!IsPersistenceSavingEnabled()) return;
    // A phone may end a game in the background without another word.
    whileActive += Frame::Current().PauseEvent.Subscribe([this](bool paused) {
        if (paused) Save(SaveRequestType::Game);
    });
    whileActive += Frame::Current().QuitEvent.Subscribe([this] {
        Save(SaveRequestType::Game);
        persistence->DoSave(true);
    });
    persistence->StartSaving();
}

void GameStageController::ExitWorld() {
    OnExitWorld();
    AppManager::resourceProvider->SetGarbageCollectionOn(false);
    if (!worldIsActive) return LogWarning("Double world exit");

    whileActive.Clear();
    WorldExitEvent.Raise(*this);
    persistence->StopSaving();
    if (Playable()) gameManager->Dispose();
    worldIsActive = false;
}

void GameStageController::OnExitWorld() {
    if (IsPersistenceSavingEnabled()) Save(SaveRequestType::Game);
}

GameWorldState GameStageController::GetState() {
    GameWorldState state;
    state.timestamp = TimeTools::Now();
    state.camera = cameraController->GetState();
    state.screenFit = screenFit;
    gameManager->SaveInto(state);
    for (IGameWorldSubController* controller : controllers) controller->SaveInto(state);
    return state;
}

void GameStageController::Validate() const {
    const GameWorldState& state = gameManager->LoadedState();
    for (const auto [id, place] : state.entities.layerInteraction.map) {
        const Cell cell = place.SnapTarget();
        if (!place.LayerChild() || cell.z == 0 || cell == GameContentLayer::buffer) continue;
        if (const EntityType* type = state.layer.map.Find(id))
            PVAssert::IsTrue(false, fmt::format("Not zero snap target Z for layer child {}:position ({}, {}, {})",
                                                type->ToString(), cell.x, cell.y, cell.z));
    }
}

std::int64_t GameStageController::Lifetime() const { return TimeTools::Now() - creationTimestamp; }

const std::string& GameStageController::PersistenceKey() const { return stageConfig->id; }

}  // namespace Game
