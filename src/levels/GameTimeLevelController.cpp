#include "levels/GameTimeLevelController.h"

#include "analytics/AnalyticsValue.h"
#include "app/AppManager.h"
#include "app/GameTime.h"
#include "economy/market/MarketManager.h"
#include "engine/core/ComponentClass.h"
#include "game/core/GameManager.h"
#include "game/designs/GameLevelConfig.h"
#include "game/merge/MergeController.h"
#include "game/player/ProfileManager.h"
#include "game/touch/DragController.h"
#include "levels/GardenLoadActions.h"

using namespace App;
using namespace Orvalib;

namespace Game {
namespace {

constexpr int gemsForMoreTime = 15;

PKey TimerSlot() { return PKey::Create("LevelTimer", PKey::Type::Game); }

bool HasFreeTime(const GameLevelConfig& level) {
    const ProfileManager& profile = *AppManager::profile;
    return !profile.WasFreeTimeTaken(level) && profile.IsFirstTimeLevel(level) &&
           profile.GetLevelStageWinsCount(level.id) == 0;
}

}  // namespace

COMPONENT(TimerController)
COMPONENT(GameTimeLevelController)

// ---- The timer ----

float TimerController::CurrentValueInPercents() const {
    return LevelDuration() == 0 ? 0 : std::nearbyint(CurrentTimer() / LevelDuration() * 100);
}

bool TimerController::LoadTimer() {
    levelTimer = {};
    return PersistenceManager::TryLoad(levelTimer, TimerSlot());
}

void TimerController::ResetTimer(const GameLevelConfig& config) {
    levelTimer.levelDuration = levelTimer.currentTimer = AppManager::profile->GetTimeLevelTimer(config.id);
    Save();
}

void TimerController::IncreaseTimer(float seconds) {
    isTimerDepleted = false;
    levelTimer.currentTimer = std::min(seconds, LevelDuration());
    Save();
}

void TimerController::SetTimerActive(bool value) {
    isTimerActive = value;
    if (value && !saving) saving = StartRoutine(SaveNowAndThen());
}

void TimerController::Save() const { PersistenceManager::Save(levelTimer, TimerSlot(), true); }

Routine TimerController::SaveNowAndThen() {
    while (true) {
        co_await Seconds(timerSaveInterval);
        Save();
    }
}

void TimerController::OnUpdate() {
    if (!isTimerActive) return;
    levelTimer.currentTimer -= GameTime::DeltaTime();
    if (CurrentTimer() <= 0) isTimerDepleted = true;
}

// ---- The level ----

GameStageController::Plan GameTimeLevelController::Prepare() {
    timerController = &RequireComponent<TimerController>();
    return GameLevelControllerBase::Prepare();
}

// The market sells the level's own products on a tab of their own, unless nothing would help there.
void GameTimeLevelController::StartUp() {
    GameLevelControllerBase::StartUp();
    if (Reset() || !timerController->LoadTimer()) timerController->ResetTimer(*gameLevelConfig);
    if (gameLevelConfig->timeLevelConfig.productIds.empty()) return;
    AppManager::marketManager->FillProductSet(ProductSet::TIME_LEVEL, gameLevelConfig->timeLevelConfig.productIds);
    AppManager::marketManager->RegisterTab(ProductSet::TIME_LEVEL, MarketTabId::TimeLevel, 3);
}

void GameTimeLevelController::OnExitWorld() {
    DisableLevel();
    AppManager::marketManager->UnregisterTab(MarketTabId::TimeLevel);
    AppManager::marketManager->ClearProductSet(ProductSet::TIME_LEVEL);
    GameLevelControllerBase::OnExitWorld();
}

void GameTimeLevelController::EnableLevel() {
    timerController->SetTimerActive(true);
    GameLevelControllerBase::EnableLevel();
}

void GameTimeLevelController::DisableLevel() {
    timerController->SetTimerActive(false);
    GameLevelControllerBase::DisableLevel();
}

void GameTimeLevelController::OnUpdate() {
    if (IsLevelActive() && timerController->IsTimerDepleted() && !ending) ending = StartRoutine(EndRace());
}

// From now on the world stands still, unless more time is bought. What was dropped or sent in time still lands, and may
// win. What is still in the hand goes back to its place.
Routine GameTimeLevelController::EndRace() {
    const Contribution stillness = GameTime::HoldTimeLock(this);
    co_await Until([this] {
        const int moving = gameManager->dragController->NumBusyItems() + gameManager->mergeController->NumBusyItems();
        return IsComplete() || moving == 0;
    });
    if (IsComplete()) co_return;
    DisableLevel();
    TimeIsUpEvent.Raise();
    co_await Until([this] { return !timerController->IsTimerDepleted(); });
}

void GameTimeLevelController::IncreaseLevelTimer(float seconds) {
    timerController->IncreaseTimer(seconds);
    EnableLevel();
}

void GameTimeLevelController::GiveUp() {
    AppManager::gardenLoadActionManager->AddGardenLoadActions(std::make_unique<OpenLevelsDialogAfterLoadLoadAction>());
    ExitLevel();
}

// The reward is asked for before the win is counted, which moves on to the next race.
void GameTimeLevelController::Win() {
    if (const std::optional<Reward> reward = AppManager::profile->GetTimeLevelReward(gameLevelConfig->id)) {
        stageReward = std::make_shared<Reward>(*reward);
        const auto single = std::make_shared<Reward>(*reward);
        single->SetPrice(Price::Zero());  // its price is that of taking two
        AppManager::rewards->Owe({single});
    }
    keepingScore.End();  // what merges later adds nothing to the next race, nor to the level that follows the last
    LevelWonGameInvoke();
    AppManager::gardenLoadActionManager->AddGardenLoadActions(
        std::make_unique<AwakeTheMostPowerfulKeeperAfterLoadAction>());
    AppManager::profile->UpdateLevelStars(gameLevelConfig->id, LevelStars::NoStars);
}

// ---- More time ----

IncreaseTimeProduct::IncreaseTimeProduct(const GameLevelConfig* level)
    : InGameProduct("BuyTime", {CurrencyType::Gem, level && HasFreeTime(*level) ? 0 : gemsForMoreTime}) {}

void IncreaseTimeProduct::Apply() {
    GameTimeLevelController* level = GameTimeLevelController::Current();
    if (!level) return;
    if (ForFree()) AppManager::profile->ToggleFreeTimeOnLevel(level->Config());
    level->IncreaseLevelTimer(HARDCODED_TIMER_VALUE);
}

OAEventParameters IncreaseTimeProduct::GetDescription() const { return {}; }

}  // namespace Game
