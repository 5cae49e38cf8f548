#pragma once

#include "economy/wallet/CurrencyStorage.h"
#include "framework/assets/Assets.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/persistence/ContractState.h"
#include "game/data/Price.h"

namespace Game {
class GameEntity;
}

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

// As analytics names them. 5 is "auto", the refill of energy, which no enumerator can be called.
ENUM(StorageUpdateReason, purchase, collect, entitySold, convert, tutorial, present = 6, refund, wiki)

struct CurrencyStorageNotFoundException : std::runtime_error {
    explicit CurrencyStorageNotFoundException(const std::string& type)
        : std::runtime_error("Currency storage of type " + type + " not found") {}
};

// The player's purse: one storage for each currency of the table, kept in the profile. Whatever names a currency
// without a storage throws CurrencyStorageNotFoundException.
class CurrencyManager : public Orvalib::BaseAppModule, public Orvalib::IAssetsUser {
public:
    using Storage = Orvalib::ContractState<CurrencyStorage>;
    using Storages = Orvalib::ContractStateMap<std::string, CurrencyStorage>;

    Storage& GetStorage(const std::string& type) const;
    Storage* TryGetStorage(const std::string& type) const;
    bool HasStorage(const std::string& type) const { return TryGetStorage(type); }

    int GetAmount(const std::string& currency) const { return GetStorage(currency).Read().amount; }
    // What would not fit, and with it what the purse holds beyond its limit already.
    int GetRemains(const std::string& currency, int amount) const;

    // Takes what fits, and gives the remains, which belong back on the board.
    int Collect(const std::string& currency, int amount, const Game::GameEntity* fromEntity = nullptr);
    // The same for the price of something that is being sold. None, and no change, when the purse is full.
    std::optional<int> TrySellEntity(const Price& price, const Game::GameEntity& entity);

    // Init does this with those of the profile: currencies that the table lacks go, its new ones come.
    void Populate(Storages& storages);

    std::vector<BaseAppModule*> Dependencies() const override;
    std::vector<std::string_view> AssetTypes() const override;
    void AddPackage(Orvalib::IAssetSource& package) override;
    Routine Init() override;

    OrderedMap<std::string, CurrencyConfig> configs;

private:
    int Store(const std::string& currency, int amount);

    Storages* stateMap = nullptr;
};

}  // namespace App
