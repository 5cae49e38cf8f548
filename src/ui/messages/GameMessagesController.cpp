#include "ui/messages/GameMessagesController.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/ScopeExit.h"
#include "engine/scene/Template.h"
#include "framework/GameConfig.h"
#include "framework/utils/EnumTools.h"
#include "game/camera/CameraController.h"
#include "game/core/GameEntity.h"
#include "game/core/GameManager.h"
#include "game/core/GameYield.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityFilter.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/views/sound/SoundManager.h"
#include "game/worlds/GameStageController.h"
#include "levels/StartLevelManager.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/TutorialManager.h"
#include "ui/messages/GameMessageView.h"
#include "wiki/KnownEntitiesController.h"

using App::AppManager;
using namespace Game;

namespace UI {

namespace {

// These sets of tutorials hide the button of the levels until their lesson on it.
bool LevelsAwaitTheirLesson() {
    constexpr std::string_view sets[] = {"balance_md",
                                         "no_basket_just_eggs",
                                         "tutorial_accents",
                                         "no_basket_just_eggs_accents",
                                         "tutorial_accents_camera_fly",
                                         "no_basket_just_eggs_v2",
                                         "levels_before_garden",
                                         "goals"};
    constexpr char lesson[] = "UnlockLevelsTutorial";
    const GameScenarioController& scenarios = *GameManager::current->gameScenarioController;
    return std::ranges::any_of(sets,
                               [](std::string_view set) { return AppManager::tutorials->IsIndicatedBalance(set); }) &&
           !scenarios.IsScenarioComplete(lesson) &&
           !scenarios.CheckScenarioProgress(lesson, App::GameScenarioActionLabel::UnlockLevelsTutorial_md_started);
}

// A beginner whose keepers all sleep is sent to the levels, if they can pay for the next one.
bool SuggestsLevels() {
    constexpr int beginnerLevels = 10;
    const int progress = AppManager::profile->LevelsProgress();
    if (!Orvalib::GameConfig::buildConfig.tutorial || progress >= beginnerLevels) return false;
    if (LevelsAwaitTheirLesson()) return false;
    const GameLevelConfig* level = AppManager::instance->GetLevel(progress);
    return level && AppManager::currency->IsEnoughCurrency(App::StartLevelManager::PriceOf(*level));
}

}  // namespace

COMPONENT(GameMessagesController)

void GameMessagesController::Subscribe() {
    whileEnabled += GameManager::current->terrainLayer->AllHealedEvent.Subscribe([this] {
        ShowMessage(Message::HealedEverything);
        SoundManager::playSfx(Sfx::ui_allTerrain_healed);
    });
    whileEnabled += GameManager::current->staminaController->AllFellAsleepEvent.Subscribe(
        [this] { ShowMessage(Message::EverybodySleeps, SuggestsLevels() ? SLEEP_PLAY_LEVELS : ""); });
    whileEnabled += AppManager::knownEntitiesController->NewEntityDiscoveredEvent.Subscribe(
        [this](GameEntity& entity) { OnEntityDiscovered(entity); });
    PlayQueueIfIdle();
}

void GameMessagesController::OnEntityDiscovered(const GameEntity& entity) {
    if (!EntityFilter::EggsBasketSecondGrade().CheckEntity(entity)) return;
    GameStageController::CurrentCamera()->MoveTo(entity.WorldPosition());
    ShowMessage(Message::KeeperNewGradeReached);
}

void GameMessagesController::ShowMessage(Message type, std::string localizationId) {
    queue.push_back({type, std::move(localizationId)});
    PlayQueueIfIdle();
}

void GameMessagesController::PlayQueueIfIdle() {
    if (!playing && IsActiveInTree()) playing = StartRoutine(PlayQueue());
}

Routine GameMessagesController::PlayQueue() {
    while (!queue.empty()) {
        MessageTask task = std::move(queue.front());
        queue.pop_front();
        if (factory.Contains(task.message)) co_await Play(std::move(task));
        else LogError("There is no view for the game message {}", Orvalib::EnumTools::NameOf(task.message));
    }
}

Routine GameMessagesController::Play(MessageTask task) {
    const Ref<GameMessageView> view =
        &Template::Get(factory[task.message].Text()).Instantiate<GameMessageView>(Object());
    const ScopeExit remove([view] {
        if (view) view->Object().Destroy();
    });
    if (!task.customLabel.empty()) view->SetCustomLabel(task.customLabel);
    co_await GameYield::WaitFor([view] { return view->IsComplete(); });
    MessageShownEvent.Raise(task.message);
}

}  // namespace UI
