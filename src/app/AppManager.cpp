#include "app/AppManager.h"

#include "app/EditorLaunch.h"
#include "app/ScreenlockManager.h"
#include "app/Validator.h"
#include "app/assets/ResourcesProvider.h"
#include "app/config/AppConfigManager.h"
#include "editor/stage/StageTestController.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/ErrorWatch.h"
#include "engine/scene/Scenes.h"
#include "events/EventsManager.h"
#include "events/location/LocationEventManager.h"
#include "framework/GameConfig.h"
#include "framework/assets/ContentTrial.h"
#include "framework/persistence/PersistenceIOManager.h"
#include "framework/persistence/SaveTools.h"
#include "framework/utils/YieldTools.h"
#include "game/designs/LevelFactory.h"
#include "game/player/ProfileManager.h"
#include "game/views/entity/GameEntityViewFactory.h"
#include "levels/EventLocationController.h"
#include "levels/GameLevelControllers.h"
#include "ui/Preloader.h"

using namespace Game;
using namespace Orvalib;

namespace App {
namespace {

LevelFactory& Levels() { return *ResourcesProvider::LevelFactory; }

// The level factory keeps its stages for the whole run; only the editor's level has no other owner.
std::shared_ptr<GameStageConfig> NotOwned(GameStageConfig& stage) { return {std::shared_ptr<void>(), &stage}; }

// A time level whose three races are won is played without the clock.
Symbol SceneOf(const GameLevelConfig& level) {
    const ResourcesProvider& scenes = *AppManager::resourceProvider;
    if (level.IsTutorialLevel()) return scenes.TutorialLevelScene;
    return AppManager::profile->IsRace(level) ? scenes.TimeLevelScene : scenes.LevelScene;
}

// Content that has run before gets only the essential checks: the player may own its things, so a missing text must not
// cause a fallback to other content.
void RefuseUnsoundContent(ContentTrial& trial) {
    const ErrorWatch errors;
    Validator::ValidateEssentials();
    if (trial.IsOfNewList()) Validator::ValidateConfigs();
    if (errors.first) trial.Refuse("it cannot carry the game");
}

}  // namespace

COMPONENT(AppManager)

// Saves are restored or wiped before the modules are prepared, for that is when profile and settings read theirs.
void AppManager::OnCreated() {
    if (instance) return Object().Destroy();
    instance = this;
    Scenes::DontDestroyOnLoad(Object());
    PersistenceIOManager::LoadAutoPersistenceArchive();
    if (!GameConfig::buildConfig.savingEnabled) SaveTools::RemoveSaves();
    BaseAppManager::OnCreated();
}

void AppManager::OnDestroyed() {
    if (instance == this) BaseAppManager::OnDestroyed();
}

Routine AppManager::Initialize() {
    starting = StartRoutine(StartUp());
    co_return;
}

Routine AppManager::StartUp() {
    auto& preloader = *Object().FirstInTree<UI::Preloader>(SceneObject::Inactive::Include);
    preloader.Show(*loadingTracker);
    co_await BaseAppManager::Initialize();
    ContentTrial& trial = ContentTrial::Current();
    if (trial.IsRunning()) RefuseUnsoundContent(trial);
    if (trial.IsRefused()) co_await YieldTools::Infinite();  // the program starts the game again
    FirstLaunchCheck();
    isInitialized = true;

    // Subscribed before the first stage loads: a level that is resumed with its goal reached is won in its second
    // frame.
    levelWon = GameLevelControllerBase::LevelWonEvent.Subscribe([this](auto& level) { OnLevelWon(level); });
    preloader.CoverAll();
    Scenes::Current().LoadAsync(SelectInitialStage());
    co_await Until(GameStageController::IsWorldActive);
    if (!trial.IsOfNewList()) Guard(Validator::ValidateConfigs);
    Guard(Validator::ValidateStage);
    // The views of a world start, update and draw for the first time in the frames after it was built.
    for (int frames = 0; trial.IsRunning() && frames < 2; ++frames) co_await NextFrame();
    trial.Pass();
    preloader.Hide();
    profile->SetFirstLaunch(false);
}

void AppManager::RegisterInterruptAction(Routine action) {
    interruptActionsPending.push_back(std::move(action));
    forcePause = true;
}

void AppManager::OnNoModulesInitInProgress() { StartRoutine(ExecutePendingActions()); }

Routine AppManager::ExecutePendingActions() {
    while (!interruptActionsPending.empty())
        co_await YieldTools::Parallel(this, std::exchange(interruptActionsPending, {}));
    forcePause = false;
}

void AppManager::FirstLaunchCheck() {
    if (!profile->FirstLaunch()) return;
    for (BaseAppModule* module : modules)
        if (auto* observer = dynamic_cast<IFirstLaunchObserver*>(module)) Guard([&] { observer->OnFirstLaunch(); });
}

// A stage that was running when the game ended is resumed. One that can no longer be played gives way to the next.
Symbol AppManager::SelectInitialStage() {
    if (EditorLaunch::Current().isFirstStage) return resourceProvider->EditorScene;
    while (const std::optional<std::string> id = profile->TryGetLevelInProgress()) {
        EventLocationConfig* location = Levels().TryGetLocation(*id);
        if (location && locationEventManager->IsSupported(location->eventId) && events->TryGetInfo(location->eventId) &&
            !events->IsEventPassed(location->eventId))
            return Expect(*location);
        if (GameLevelConfig* level = Levels().TryGetLevel(*id)) return Expect(*level);
        profile->UpdateLevelIsInProgress(*id, false);
    }
    if (GameLevelConfig* first = Levels().TryGetLevel(configManager->appConfig.startLevel);
        first && profile->FirstLaunch()) {
        Expect(*first);
        return resourceProvider->TutorialLevelScene;
    }
    return resourceProvider->GardenScene;
}

GameStageController* AppManager::CurrentStage() { return GameStageController::current; }

int AppManager::LevelsProgress() const { return std::min(profile->LevelsProgress(), Levels().NumLevels() - 1); }

GameLevelConfig* AppManager::GetLevel(int index) const { return Levels().GetLevel(index); }

void AppManager::LoadGarden() { LoadStage(resourceProvider->GardenScene); }

void AppManager::LoadLevel(GameLevelConfig& config) {
    profile->IncreaseLevelAttempt(config.id);
    LoadStage(Expect(config));
}

void AppManager::LoadEventLocation(EventLocationConfig& config) { LoadStage(Expect(config)); }

void AppManager::LoadEditor() {
    stageExit.End();
    LoadStage(resourceProvider->EditorScene);
}

void AppManager::LoadEditorLevel(std::shared_ptr<GameLevelConfig> config) {
    GameStageController::ConfigToLoad = std::move(config);
    stageExit = Editor::StageTestController::ExitEvent.Subscribe([this] { LoadEditor(); });
    LoadStage(resourceProvider->TestScene);
}

Symbol AppManager::Expect(GameLevelConfig& level) {
    GameStageController::ConfigToLoad = NotOwned(level);
    stageExit =
        GameLevelControllerBase::LevelExitEvent.Subscribe([this, &level] { OnStageExit(level.id, level.nextLevel); });
    return SceneOf(level);
}

Symbol AppManager::Expect(EventLocationConfig& location) {
    GameStageController::ConfigToLoad = NotOwned(location);
    stageExit =
        EventLocationController::LocationExitEvent.Subscribe([this, &location] { OnStageExit(location.id, ""); });
    return resourceProvider->EventLocationScene;
}

void AppManager::LoadStage(Symbol scene) {
    StopRoutine(changingStage);
    changingStage = StartRoutine(ChangeStage(scene));
}

Routine AppManager::ChangeStage(Symbol scene) {
    lastLevelType = GameStageController::CurrentLevelType();
    const Contribution black = screenlocker->Hold(this, ScreenLockType::black);
    if (GameStageController::IsWorldActive()) {
        CurrentStage()->ExitWorld();
        ResourcesProvider::EntityViewFactory->ClearPool();
    }
    Scenes::Current().LoadAsync(scene);
    co_await Until(GameStageController::IsWorldActive);
    Validator::ValidateStage();
}

void AppManager::OnLevelWon(const GameLevelConfig& level) { GameLevelControllerBase::RecordWin(level); }

void AppManager::OnStageExit(const std::string& stageId, const std::string& nextLevel) {
    profile->UpdateLevelIsInProgress(stageId, false);
    stageExit.End();
    if (GameLevelConfig* next = Levels().TryGetLevel(nextLevel)) LoadLevel(*next);
    else LoadGarden();
}

}  // namespace App
