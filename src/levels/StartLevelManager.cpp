#include "levels/StartLevelManager.h"

#include "app/AppManager.h"
#include "app/ILevelStartBreaker.h"
#include "app/ScreenlockManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/energy/EnergyManager.h"
#include "game/designs/GameLevelConfig.h"
#include "game/notifications/NotificationManager.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "levels/GameLevelControllers.h"

using namespace Game;

namespace App {

APP_MODULE(StartLevelManager, startLevelManager, resourceProvider)

bool StartLevelManager::NeedToSpendEnergy(std::string_view levelId) const {
    return !AppManager::profile->GetLevelIsInProgress(levelId);
}

void StartLevelManager::OnPlay(GameLevelConfig* level, CurrencySpendContext context) {
    if (!level) return;
    if (NeedToSpendEnergy(level->id)) PlayForEnergy(*level, std::move(context));
    else PlayLevel(*level);
}

void StartLevelManager::PlayForEnergy(GameLevelConfig& level, CurrencySpendContext context, ResultCallback callback) {
    StartRoutine(PlayRoutine(&level, std::move(context), std::move(callback)));
}

void StartLevelManager::RestartLevel(CurrencySpendContext context, ResultCallback callback) {
    if (GameLevelControllerBase* level = GameLevelControllerBase::CurrentLevel())
        return PlayForEnergy(level->Config(), std::move(context), std::move(callback));
    LogWarning("Can't restart the garden");
    if (callback) callback(false);
}

void StartLevelManager::PlayLevel(GameLevelConfig& level) { AppManager::instance->LoadLevel(level); }

Routine StartLevelManager::PlayRoutine(GameLevelConfig* level, CurrencySpendContext context, ResultCallback callback) {
    const bool started = co_await AskBreakers(level) && co_await Pay(level, std::move(context));
    if (callback) callback(started);
    if (!started) co_return;
    AppManager::notificationManager->TryScheduleNotification(NotificationType::LevelEnergyRestored,
                                                             AppManager::energyManager->GetTimeToReplenishAllEnergy());
    PlayLevel(*level);
}

RoutineOf<bool> StartLevelManager::AskBreakers(const GameLevelConfig* level) {
    for (ILevelStartBreaker* breaker : levelStartBreakers) {
        const auto answer = std::make_shared<std::optional<bool>>();
        breaker->TryStartLevel(*level, [answer](bool mayStart) { *answer = mayStart; });
        if (!*answer) co_await Until([&] { return answer->has_value(); });
        if (!**answer) co_return false;
    }
    co_return true;
}

// The price is taken in the frame in which its animation starts, so it is saved together with the new run. A level that
// was won while the player was asked does not begin anew, for its rewards would be lost.
RoutineOf<bool> StartLevelManager::Pay(const GameLevelConfig* level, CurrencySpendContext context) {
    if (const auto* running = GameLevelControllerBase::CurrentLevel(); running && running->IsComplete())
        co_return false;
    const Price price = AppManager::profile->PriceOf(*level);
    if (!AppManager::currency->IsEnoughCurrency(price)) co_return false;
    GameLevelControllerBase::BeginNewRun(*level);
    if (!context.animationTarget) co_return AppManager::currency->TrySpend(price, context.product);

    const Contribution screen = AppManager::screenlocker->Hold(this, ScreenLockType::transparent);
    co_return co_await CurrencyController::TrySpendWithAnimationCoroutine(price, std::move(context));
}

Routine StartLevelManager::Init() {
    for (BaseAppModule* module : AppManager::modules)
        if (auto* breaker = dynamic_cast<ILevelStartBreaker*>(module)) levelStartBreakers.push_back(breaker);
    return BaseAppModule::Init();
}

}  // namespace App
