#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "framework/GameConfig.h"
#include "game/camera/CameraController.h"
#include "game/core/GameEntity.h"
#include "game/core/GameManager.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityFilter.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestController.h"
#include "game/stage/GameStageController.h"
#include "game/views/sound/SoundManager.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/TutorialManager.h"
#include "ui/messages/GameMessagesController.h"
#include "wiki/KnownEntitiesController.h"

using App::AppManager;
using namespace Game;

namespace UI {
namespace {

// Some tutorials hide the button of the levels until their lesson on it.
bool LevelsAwaitTheirLesson() {
    constexpr char lesson[] = "UnlockLevelsTutorial";
    const GameScenarioController& scenarios = *GameManager::current->gameScenarioController;
    return AppManager::tutorials->HidesLevelsAtFirst() && !scenarios.IsScenarioComplete(lesson) &&
           !scenarios.CheckScenarioProgress(lesson, App::GameScenarioActionLabel::UnlockLevelsTutorial_md_started);
}

// A beginner whose keepers all sleep is sent to the levels, if they can pay for the next one.
bool SuggestsLevels() {
    constexpr int beginnerLevels = 10;
    const App::ProfileManager& profile = *AppManager::profile;
    if (!Orvalib::GameConfig::buildConfig.tutorial || profile.LevelsProgress() >= beginnerLevels) return false;
    if (LevelsAwaitTheirLesson()) return false;
    const GameLevelConfig* level = AppManager::instance->GetLevel(profile.LevelsProgress());
    return level && AppManager::currency->IsEnoughCurrency(profile.PriceOf(*level));
}

// What a stage announces by itself: all land is healed, all keepers sleep, or the basket that brings rarer keepers was
// found for the first time.
class Announcements : public UiElementFeature {
    void Subscribe() override {
        const GameManager& world = *GameManager::current;
        whileEnabled += world.terrainLayer->AllHealedEvent.Subscribe([this] {
            if (GameQuestController::HasEnded()) return;  // a won level heals its land by itself
            Show(GameMessage::HealedEverything);
            SoundManager::playSfx(Sfx::ui_allTerrain_healed);
        });
        whileEnabled += world.staminaController->AllFellAsleepEvent.Subscribe([this] {
            Show(GameMessage::EverybodySleeps, SuggestsLevels() ? "game_message_all_sleeping_play_levels" : "");
        });
        whileEnabled += AppManager::knownEntitiesController->NewEntityDiscoveredEvent.Subscribe(
            [this](GameEntity& entity) { StartRoutine(OnEntityDiscovered(&entity)); });
    }

    // What comes out of something is still there when it is discovered.
    Routine OnEntityDiscovered(Ref<GameEntity> entity) {
        if (!EntityFilter::EggsBasketSecondGrade().CheckEntity(*entity)) co_return;
        co_await NextFrame();
        if (entity) GameStageController::CurrentCamera()->Show(entity->GetCell());
        Show(GameMessage::KeeperNewGradeReached);
    }

    void Show(GameMessage message, std::string textKey = {}) {
        Feature<GameMessagesController>()->ShowMessage(message, std::move(textKey));
    }
};

COMPONENT(Announcements)

}  // namespace
}  // namespace UI
