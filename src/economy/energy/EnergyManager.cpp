#include "economy/energy/EnergyManager.h"

#include "analytics/AnalyticsValue.h"
#include "app/AppManager.h"
#include "app/config/AppConfigManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "framework/utils/TimeTools.h"
#include "game/notifications/NotificationManager.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"

using namespace Orvalib;

namespace App {
namespace {

class EnergyRefillProduct final : public InGameProduct {
public:
    EnergyRefillProduct(int amount, Price price) : InGameProduct("RefillEnergy", std::move(price)), amount(amount) {}

    void Apply() override {
        AppManager::currency->AddResources(amount, CurrencyType::Energy, Id(), StorageUpdateReason::purchase);
        AppManager::notificationManager->CancelNotificationsGroup(NotificationType::LevelEnergyRestored);
    }
    std::string_view Action() const override { return "RefillEnergy"; }
    OAEventParameters GetDescription() const override { return {{"amount", amount}}; }

private:
    int amount;
};

}  // namespace

APP_MODULE(EnergyManager, energyManager, profile, currency, configManager)

const CurrencyStorage& EnergyManager::Storage() {
    return AppManager::currency->GetStorage(CurrencyType::Energy).Read();
}

int EnergyManager::Missing() {
    return AppManager::currency->HasStorage(CurrencyType::Energy) ? std::max(0, Storage().AmountToFillUp()) : 0;
}

int EnergyManager::EnergyAmount() const { return Storage().amount; }

std::int64_t EnergyManager::TimeToReplenish() const {
    return Missing() == 0 ? -1 : AppManager::profile->NextEnergyUpdateTimestamp() - TimeTools::Now();
}

std::int64_t EnergyManager::GetTimeToReplenishAllEnergy() const {
    return Missing() == 0 ? 0 : updateTime * (Missing() - 1) + TimeToReplenish();
}

Price EnergyManager::GetBuyEnergyPrice(int energyRequired) {
    return {CurrencyType::Gem, std::int64_t{energyRequired} * AppManager::configManager->appConfig.energyInGems};
}

void EnergyManager::BuyEnergy() {
    const int required = Storage().MaxAmount() - EnergyAmount();
    if (required <= 0) return;
    AppManager::purchaseManager->BuyProduct(
        std::make_shared<EnergyRefillProduct>(required, GetBuyEnergyPrice(required)));
}

void EnergyManager::RequireEnergy(int energy, Callback callback) {
    if (EnergyAmount() >= energy) callback(true);
    else DialogEvent.Raise(callback);
}

void EnergyManager::TryStartLevel(const Game::GameLevelConfig& level, Callback callback) {
    const Price price = AppManager::profile->PriceOf(level);
    if (price.currency == CurrencyType::Energy) RequireEnergy(price.IntValue(), std::move(callback));
    else callback(true);
}

Routine EnergyManager::Init() {
    ProfileManager& profile = *AppManager::profile;
    updateTime = AppManager::configManager->appConfig.energyReplenishSS * TimeTools::SECOND;
    if (!profile.NextEnergyUpdateTimestamp().IsSet()) RestartWait();
    wasFull = Storage().AmountToFillUp() < 1;
    purseChange = profile.CurrenciesState().ChangeEvent.Subscribe([this] { OnPurseChanged(); });
    co_await NextFrame();
    StartRoutine(Refill());
    isInitialized = true;
}

// The wait starts anew in the frame in which energy leaves a full storage, so that both are saved together.
void EnergyManager::OnPurseChanged() {
    const bool isFull = Missing() == 0;
    if (std::exchange(wasFull, isFull) && !isFull) RestartWait();
}

void EnergyManager::RestartWait() { AppManager::profile->SetNextEnergyUpdateTimestamp(TimeTools::Now() + updateTime); }

Routine EnergyManager::Refill() {
    co_await Until([] { return AppManager::instance->IsInitialized(); });
    for (std::optional<std::int64_t> announced;; co_await NextFrame()) {
        CreditDueUnits();
        const std::int64_t time = TimeToReplenish();
        const std::int64_t seconds = time < 0 ? -1 : time / TimeTools::SECOND;
        if (std::exchange(announced, seconds) != seconds) ReplenishTimerEvent.Raise(time);
    }
}

// The due time moves by whole intervals, so what has passed of the next one is kept.
void EnergyManager::CreditDueUnits() {
    // A clock that was ahead when energy was spent, and is set right, must not lengthen the wait.
    if (TimeToReplenish() > updateTime) RestartWait();
    if (Missing() == 0 || TimeToReplenish() > 0) return;
    const std::int64_t due = updateTime > 0 ? 1 - TimeToReplenish() / updateTime : Missing();
    const int units = static_cast<int>(std::min<std::int64_t>(due, Missing()));
    ProfileManager& profile = *AppManager::profile;
    profile.SetNextEnergyUpdateTimestamp(profile.NextEnergyUpdateTimestamp() + units * updateTime);
    AppManager::currency->AddResources(units, CurrencyType::Energy, "mainGenerator", StorageUpdateReason::automatic);
    ReplenishEvent.Raise();
}

}  // namespace App
