/*
 * Takes a real-money purchase from the order through the store's answer to delivery. BuyProduct
 * locks the screen, notes the order and the process, and starts the transaction; the answer comes
 * back through the payment event to OnPurchaseResponse. An answer that cannot be handled yet is
 * kept and goes through the same method again when a world is entered.
 */
#include "economy/purchases/InAppPurchaseController.h"

#include "app/AppManager.h"
#include "app/ScreenlockManager.h"
#include "economy/payments/PaymentSystem.h"
#include "economy/purchases/InAppPurchaseProcess.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseHandlers.h"
#include "economy/purchases/PurchaseManager.h"
#include "game/stage/GameStageController.h"

using namespace Orvalib;
using Game::GameStageController;

namespace App {

void InAppPurchaseController::Prepare() {
    subscriptions += AppManager::payment->PaymentResponceEvent.Subscribe(
        [this](const TransactionPtr& transaction, bool success) { OnPurchaseResponse({transaction, success}); });
    subscriptions += GameStageController::WorldEnterEvent.Subscribe([this](auto&) { OnWorldEnter(); });
}

// The process is kept before the store is asked, for the store may refuse inside the call.
void InAppPurchaseController::BuyProduct(std::shared_ptr<PurchaseProcess> process) {
    const auto* product = dynamic_cast<const MarketProduct*>(process->product.get());
    if (!product) return;
    AppManager::screenlocker->AddProcess(this, ScreenLockType::dark);
    const TransactionPtr transaction = product->CreateTransaction();
    AppManager::purchaseManager->AddOrder(*product);
    transactionProcessMap.emplace_back(transaction, std::move(process));
    AppManager::payment->StartTransaction(transaction);
}

void InAppPurchaseController::OnPurchaseResponse(const Response& response) {
    const Transaction& transaction = *response.transaction;
    PurchaseManager& purchases = *AppManager::purchaseManager;
    std::shared_ptr<PurchaseProcess> process = FindProcess(response.transaction);
    // A transaction without a process was not started in this run, so its product is looked up by
    // the id it carries.
    const auto product = process ? std::dynamic_pointer_cast<MarketProduct>(process->product)
                                 : purchases.FindSold(transaction.productGameId);
    if (!product) return LogError("Unknown transaction: {}", transaction.productGameId);
    AppManager::screenlocker->RemoveProcess(this);
    // A success waits until the product can be applied, a failure only until a world is active.
    // The map entry is left alone, so the later attempt finds the same process. An equal response
    // is not queued twice.
    if (response.success ? !PurchaseHandlers::CanApply(*product) : !GameStageController::IsWorldActive()) {
        if (!std::ranges::count(pendingResponses, response)) pendingResponses.push_back(response);
        return;
    }

    std::erase_if(transactionProcessMap, [&](const auto& entry) { return entry.first == response.transaction; });
    if (response.success) purchases.CloseOrders(product->Id());
    else if (process) purchases.CancelOrder(product->Id());
    // This stays below the order handling: there, a null process keeps a failure that this run did
    // not start from cancelling an order.
    if (!process) {
        LogInfo("$<color=green>[InApp]</color> Restoring purchase {}", product->Id());
        process = std::make_shared<PurchaseProcess>(product, PurchaseContext());
    }
    if (response.success) ReportTransactionComplete(transaction, *product, process->context);
    else ReportTransactionFailed(transaction, process->context);
    (response.success ? SuccessTransactionEvent : FailedTransactionEvent).Raise(transaction);
    process->Finish(response.success);
    // Comes last, so that the payment system hears of a delivery only once Finish has returned.
    if (response.success) AppManager::payment->OnDelivered(transaction);
}

void InAppPurchaseController::OnWorldEnter() {
    // The list is emptied before the loop because OnPurchaseResponse may push a response back into
    // it, which would invalidate the iteration.
    for (const Response& response : std::exchange(pendingResponses, {})) Guard([&] { OnPurchaseResponse(response); });
}

std::shared_ptr<PurchaseProcess> InAppPurchaseController::FindProcess(const TransactionPtr& transaction) const {
    const auto started =
        std::ranges::find(transactionProcessMap, transaction, [](const auto& entry) { return entry.first; });
    return started == transactionProcessMap.end() ? nullptr : started->second;
}

}  // namespace App
