#pragma once

#include <functional>
#include <optional>

#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/data/Decimal.h"
#include "engine/device/DeviceRecord.h"

ENUM(InitializationFailureReason, PurchasingUnavailable, NoProductsAvailable, AppNotKnown)
ENUM(PurchaseFailureReason, PurchasingUnavailable, ExistingPurchasePending, ProductUnavailable, UserCancelled,
     PaymentDeclined, DuplicateTransaction, Unknown)

// A consumable product, as the game registers it.
struct StoreProductDefinition {
    std::string id;
    OrderedMap<std::string, std::string> storeSpecificIds;  // by the name of the store
    Decimal listPrice;                                      // in dollars
};

struct StoreConfiguration {
    std::string storeName;  // whose ids count on this device
    std::vector<StoreProductDefinition> products;
};

// A product as the store sells it.
struct StoreProduct {
    std::string id, storeSpecificId;
    Decimal localizedPrice;
    std::string isoCurrencyCode, localizedPriceString;
    bool availableToPurchase = true;
};

// What the player has paid for.
struct StorePurchase {
    std::string storeSpecificId, transactionId, receipt;
    FIELDS(StorePurchase, storeSpecificId, transactionId, receipt)
};

// The device's store. This one is a test store: it asks the player in a sheet of its own and takes no money. In all
// else it acts as a real one. It answers later and never inside a call; it keeps a paid purchase in its own file,
// store.json, until the game confirms it, and offers it again at every start; and meanwhile it does not sell the same
// product again.
class Store {
public:
    static Store& Current();

    // Ends in InitializedEvent or InitializeFailedEvent. Unconfirmed purchases follow.
    void Initialize(const StoreConfiguration& configuration);
    const StoreProduct* WithId(std::string_view id) const;
    const StoreProduct* WithStoreSpecificId(std::string_view id) const;

    // Ends in PurchaseEvent or PurchaseFailedEvent.
    void InitiatePurchase(const StoreProduct& product);
    // Tells the store that the goods are saved, so that it stops reporting the purchase.
    void ConfirmPendingPurchase(const std::string& transactionId);
    void RestoreTransactions(std::function<void(bool success)> callback);

    Event<> InitializedEvent;
    // The text is the store's own message, which may be empty.
    Event<InitializationFailureReason, const std::string&> InitializeFailedEvent;
    Event<const StorePurchase&> PurchaseEvent;
    Event<PurchaseFailureReason> PurchaseFailedEvent;

    // ---- The sheet in which the player is asked ----

    const std::optional<StoreProduct>& Question() const { return question; }
    void Answer(bool buy);
    Event<> QuestionEvent;  // it has come or gone

    // ---- For tests ----

    struct Behaviour {
        double delay = 0;     // real seconds before each answer
        bool absent = false;  // it never answers a start
        std::optional<InitializationFailureReason> startFailure;
        std::string startFailureMessage;
        std::optional<PurchaseFailureReason> refusal;  // of every purchase, without asking the player
        bool repeating = false;                        // it reports each purchase twice, and ignores confirmations
    } behaviour;

    struct Account {
        int purchaseCount = 0;  // of all time
        std::vector<StorePurchase> pending;
        FIELDS(Account, purchaseCount, pending)
    };
    const Account& GetAccount() const { return *account; }

private:
    Routine Start();
    Routine Sell(StoreProduct product);
    Routine Report(std::optional<StorePurchase> purchase, PurchaseFailureReason otherwise);
    Routine Restore(std::function<void(bool)> callback);
    void OfferPending();

    std::vector<StoreProduct> products;
    std::optional<StoreProduct> question;
    DeviceRecord<Account> account{"store.json"};
    RoutineRef starting;
    RoutineHolder routines;
};
