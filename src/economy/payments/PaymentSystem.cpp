#include "economy/payments/PaymentSystem.h"

#include <charconv>

#include "analytics/BaseAnalyticsManager.h"
#include "analytics/SessionTracker.h"
#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "economy/payments/BaseMobilePaymentHandler.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/device/Preferences.h"
#include "framework/GameConfig.h"
#include "framework/persistence/PersistenceManager.h"

using namespace Orvalib;

namespace App {
namespace {

PKey TotalSpendSlot() { return PKey::Create("TotalSpendUSD", PKey::Type::Tech); }
PKey DeliveredSlot() { return PKey::Create("deliveredTransactions", PKey::Type::Game); }

}  // namespace

APP_MODULE(PaymentSystem, payment, resourceProvider, session)

Routine PaymentSystem::Init() {
    const std::string lastPayment = Preferences::Current().GetString(LastPaymentTimestampKey);
    std::from_chars(lastPayment.data(), lastPayment.data() + lastPayment.size(), lastPaymentTimestamp.value);
    PersistenceManager::TryLoad(deliveredTransactions, DeliveredSlot());

    CreateHandler();
    subscriptions += handler->ProductsUpdatedEvent.Subscribe([this] { OnProductsUpdated(); });
    subscriptions += handler->SuccessEvent.Subscribe([this](const TransactionPtr& paid) { OnPaymentSuccess(paid); });
    subscriptions += handler->FailEvent.Subscribe(
        [this](const TransactionPtr& transaction) { PaymentResponceEvent.Raise(transaction, false); });
    subscriptions += handler->PaymentsSuccessfulInitEvent.Subscribe([this] { StartRoutine(ReportStart()); });
    co_await handler->Init();
    isInitialized = true;
}

void PaymentSystem::CreateHandler() {
    if (GameConfig::buildConfig.realPayments) {
        LogInfo("Init mobile payment system");
        const ProductsContainer products(AppManager::purchaseManager->GetAllForStore());
        handler =
            std::make_unique<BaseMobilePaymentHandler>(*this, products, *AppManager::connection, deliveredTransactions);
    } else {
        LogInfo("Init dummy payments: real payments are disabled");
        handler = std::make_unique<DummyPaymentHandler>(*this);
    }
}

void PaymentSystem::OnProductsUpdated() {
    LogInfo("OnProductsUpdated");
    for (const MarketProduct* product : AppManager::purchaseManager->GetAllProducts()) {
        const Price& price = product->price;
        if (!price.IsRealMoney()) continue;
        LogInfo("{}:{} {} [{}]", product->StoreId(), price.value.ToString(), price.currencyString,
                price.GetLocalizedString());
    }
}

Routine PaymentSystem::ReportStart() {
    while (!AppManager::analytics->IsInitialized()) co_await NextFrame();
    PVAnalyticsEvent(AEvent::statusGot, {{"message", "Payments initialization success"}}).Send();
}

void PaymentSystem::OnPaymentSuccess(const TransactionPtr& transaction) {
    transaction->localRevenue = transaction->localPrice;
    if (transaction->currency == "USD") transaction->usdPrice = transaction->usdRevenue = transaction->localPrice;
    PaymentResponceEvent.Raise(transaction, true);
}

void PaymentSystem::OnDelivered(const Transaction& transaction) {
    lastPaymentTimestamp = clocks.unixTime;
    Preferences::Current().SetString(LastPaymentTimestampKey, std::to_string(lastPaymentTimestamp.value));
    PersistenceManager::Save(GetTotalSpendUsd() + transaction.usdPrice.ToFloat(), TotalSpendSlot(), true);
    DeliveredEvent.Raise();
    if (transaction.transactionId.empty()) return;
    deliveredTransactions.Add(transaction.transactionId);
    PersistenceManager::Save(deliveredTransactions, DeliveredSlot(), true);
    StartRoutine(ConfirmOnceWritten(transaction.transactionId));
}

Routine PaymentSystem::ConfirmOnceWritten(std::string transactionId) {
    co_await PersistenceManager::UntilOnDisk();
    handler->Confirm(transactionId);
}

float PaymentSystem::GetTotalSpendUsd() const { return PersistenceManager::Load<float>(TotalSpendSlot()); }

}  // namespace App
