#pragma once

#include "app/assets/AssetType.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/persistence/ContractState.h"
#include "game/data/Price.h"
#include "game/player/CurrencyStorage.h"

namespace Game {
class GameEntity;
struct EntityType;
}  // namespace Game

namespace App {

// A row of content/tables/currencies.yaml.
struct CurrencyConfig {
    std::string id;
    int startValue = 0;
    int maxValue = 0;              // 0: unlimited
    std::string exchangeCurrency;  // into which what is left is turned when its event ends
    Decimal exchangePrice;
    FIELDS(CurrencyConfig, id, startValue, maxValue, exchangeCurrency, exchangePrice)
};

// Analytics knows the refill of energy as "auto", which no enumerator can be called.
enum class StorageUpdateReason { purchase, collect, entitySold, convert, tutorial, automatic, present, refund, wiki };
constexpr const char* EnumText(StorageUpdateReason) {
    return "purchase, collect, entitySold, convert, tutorial, auto, present, refund, wiki";
}

struct CurrencyStorageNotFoundException : std::runtime_error {
    explicit CurrencyStorageNotFoundException(const std::string& type)
        : std::runtime_error("Currency storage of type " + type + " not found") {}
};

// The player's purse: one storage for each currency of the table, kept in the profile. Whatever names a currency
// without a storage throws CurrencyStorageNotFoundException.
class CurrencyManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    CurrencyManager() { UseTables(AssetType::CurrenciesConfig, &CurrencyManager::AddTable); }

    using Storage = Orvalib::ContractState<CurrencyStorage>;
    using Storages = Orvalib::ContractStateMap<std::string, CurrencyStorage>;

    Storage& GetStorage(const std::string& type) const;
    Storage* TryGetStorage(const std::string& type) const;
    bool HasStorage(const std::string& type) const { return TryGetStorage(type); }

    int GetAmount(const std::string& currency) const { return GetStorage(currency).Read().amount; }
    // The part of `amount` that would not fit, plus whatever the purse already holds beyond its limit.
    int GetRemains(const std::string& currency, int amount) const;

    // Adds what fits and returns the rest, which the caller puts back on the board.
    int Collect(const std::string& currency, int amount, const Game::GameEntity* fromEntity = nullptr);
    // Like Collect, for the price of a sold entity. Returns none, and changes nothing, when the purse is full.
    std::optional<int> TrySellEntity(const Price& price, const Game::GameEntity& entity);

    // Gifts and goods go in whatever the limit. `source` tells analytics where they came from.
    void AddResources(const Game::ResourcesPack& pack, std::string_view source, StorageUpdateReason reason);
    void AddResources(int amount, const std::string& currency, std::string_view source, StorageUpdateReason reason);
    void CollectWikiReward(int amount, Game::EntityType entity);
    // Changes the amount directly: without limit, floor or analytics event.
    void ModifyBy(const std::string& currency, std::int64_t amount);
    void EmptyStorage(const std::string& currency) { ModifyBy(currency, -std::int64_t{GetAmount(currency)}); }

    // Purchases go through PurchaseManager, which calls these. Whatever answers false has changed nothing.
    bool IsEnoughCurrency(const Price& price) const { return GetAmount(price.currency) >= price.value; }
    bool TrySpend(const Price& price, std::string_view product);
    // Also reports the shortfall. A price of 0 succeeds without any event.
    bool TrySpend(const Price& price, Price& shortfall, std::string_view product);
    bool TryConvert(const Price& from, const Price& to);

    // What all the player's `currencyFrom` is worth in `currencyTo`; 0 unless the table has that exchange.
    int CalculateExchange(const std::string& currencyFrom, const std::string& currencyTo) const;
    // Returns the amount that the caller still owes the player: what did not fit or, without `useStore`, all of it.
    int Exchange(const std::string& currencyFrom, const std::string& currencyTo, bool useStore);

    // Buildings raise limits, each under an id of its own. True when the limit has grown.
    bool AddStorageExpander(std::string_view expander, const std::string& currency, int amount);
    void RemoveStorageExpander(std::string_view expander);

    // Matches saved storages to the table. Those that it lacks stay as they are, for a table that has them again.
    void Populate(Storages& storages);

    Routine Init() override;

    OrderedMap<std::string, CurrencyConfig> configs;

private:
    void AddTable(std::string_view csv, std::string_view asset);
    int Store(const std::string& currency, int amount);

    Storages* stateMap = nullptr;
};

}  // namespace App
