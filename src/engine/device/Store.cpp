#include "engine/device/Store.h"

#include <algorithm>

#include "engine/core/Frame.h"

namespace {

// Prices end in .99, as in any store.
StoreProduct OnSale(const StoreProductDefinition& definition, const std::string& storeName) {
    const std::string* ownId = definition.storeSpecificIds.Find(storeName);
    const Decimal price = std::max<Decimal>(0, definition.listPrice - Decimal::Parse("0.01"));
    return {definition.id, ownId ? *ownId : definition.id, price, "USD", '$' + price.ToString()};
}

}  // namespace

Store& Store::Current() { return Frame::Current().Room<Store>(); }

void Store::Initialize(const StoreConfiguration& configuration) {
    products.clear();
    for (const StoreProductDefinition& definition : configuration.products)
        products.push_back(OnSale(definition, configuration.storeName));
    if (!starting && !behaviour.absent) starting = routines.StartRoutine(Start());
}

Routine Store::Start() {
    co_await RealSeconds(behaviour.delay);
    if (behaviour.startFailure)
        co_return InitializeFailedEvent.Raise(*behaviour.startFailure, behaviour.startFailureMessage);
    InitializedEvent.Raise();
    OfferPending();
}

void Store::OfferPending() {
    for (const StorePurchase& purchase : std::vector(account->pending)) PurchaseEvent.Raise(purchase);
}

const StoreProduct* Store::WithId(std::string_view id) const {
    const auto found = std::ranges::find(products, id, &StoreProduct::id);
    return found == products.end() ? nullptr : &*found;
}

const StoreProduct* Store::WithStoreSpecificId(std::string_view id) const {
    const auto found = std::ranges::find(products, id, &StoreProduct::storeSpecificId);
    return found == products.end() ? nullptr : &*found;
}

void Store::InitiatePurchase(const StoreProduct& product) { routines.StartRoutine(Sell(product)); }

Routine Store::Sell(StoreProduct product) {
    co_await RealSeconds(behaviour.delay);
    if (behaviour.refusal) co_return PurchaseFailedEvent.Raise(*behaviour.refusal);
    if (question) co_return PurchaseFailedEvent.Raise(PurchaseFailureReason::ExistingPurchasePending);
    if (std::ranges::count(account->pending, product.storeSpecificId, &StorePurchase::storeSpecificId))
        co_return PurchaseFailedEvent.Raise(PurchaseFailureReason::DuplicateTransaction);
    question = std::move(product);
    QuestionEvent.Raise();
}

// The player has paid from the moment the purchase is in the store's file.
void Store::Answer(bool buy) {
    const std::optional<StoreProduct> product = std::exchange(question, {});
    if (!product) return;
    QuestionEvent.Raise();
    std::optional<StorePurchase> purchase;
    if (buy) {
        Account changed = *account;
        const std::string id = fmt::format("TEST.{}.{}", clocks.unixTime.value, ++changed.purchaseCount);
        changed.pending.push_back({product->storeSpecificId, id, "Test store: no money was taken"});
        if (account.Keep(changed)) purchase = changed.pending.back();
    }
    routines.StartRoutine(
        Report(purchase, buy ? PurchaseFailureReason::Unknown : PurchaseFailureReason::UserCancelled));
}

Routine Store::Report(std::optional<StorePurchase> purchase, PurchaseFailureReason otherwise) {
    co_await RealSeconds(behaviour.delay);
    if (!purchase) co_return PurchaseFailedEvent.Raise(otherwise);
    PurchaseEvent.Raise(*purchase);
    if (behaviour.repeating) PurchaseEvent.Raise(*purchase);
}

void Store::ConfirmPendingPurchase(const std::string& transactionId) {
    if (behaviour.repeating) return;
    Account changed = *account;
    const auto isMeant = [&](const StorePurchase& purchase) { return purchase.transactionId == transactionId; };
    if (std::erase_if(changed.pending, isMeant)) account.Keep(std::move(changed));
}

void Store::RestoreTransactions(std::function<void(bool)> callback) {
    routines.StartRoutine(Restore(std::move(callback)));
}

Routine Store::Restore(std::function<void(bool)> callback) {
    co_await RealSeconds(behaviour.delay);
    callback(true);
    OfferPending();
}
