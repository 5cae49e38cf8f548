#include "economy/wallet/CurrencyManager.h"

#include <algorithm>
#include <limits>

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/assets/AssetType.h"
#include "app/assets/ResourcesProvider.h"
#include "app/profile/ProfileManager.h"
#include "framework/tables/ParseUtils.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"

using namespace Orvalib;

namespace App {
namespace {

int Saturated(std::int64_t value) {
    return static_cast<int>(std::min<std::int64_t>(value, std::numeric_limits<int>::max()));
}

void ReportGot(const std::string& currency, int count, StorageUpdateReason reason, const Game::GameEntity* from) {
    OAEventParameters got{{"type", currency}, {"count", count}, {"context", reason}};
    if (from) {
        got["item"] = from->Type();
        got["itemChain"] = from->ChainType();
    }
    PVAnalyticsEvent(AEvent::resourceGot, std::move(got)).Send();
}

}  // namespace

APP_MODULE(CurrencyManager, currency)

CurrencyManager::Storage& CurrencyManager::GetStorage(const std::string& type) const {
    if (Storage* storage = TryGetStorage(type)) return *storage;
    throw CurrencyStorageNotFoundException(type);
}

CurrencyManager::Storage* CurrencyManager::TryGetStorage(const std::string& type) const {
    const Storages::Entry* entry = stateMap ? stateMap->Find(type) : nullptr;
    return entry ? entry->get() : nullptr;
}

int CurrencyManager::GetRemains(const std::string& currency, int amount) const {
    return std::max(0, Saturated(std::int64_t{amount} - GetStorage(currency).Read().AmountToFillUp()));
}

int CurrencyManager::Store(const std::string& currency, int amount) {
    const int remains = GetRemains(currency, amount);
    GetStorage(currency).Write()->SetAmount(Saturated(std::int64_t{GetAmount(currency)} + amount - remains));
    return remains;
}

int CurrencyManager::Collect(const std::string& currency, int amount, const Game::GameEntity* fromEntity) {
    const int remains = Store(currency, amount);
    ReportGot(currency, amount, StorageUpdateReason::collect, fromEntity);
    return remains;
}

std::optional<int> CurrencyManager::TrySellEntity(const Price& price, const Game::GameEntity& entity) {
    if (GetStorage(price.currency).Read().AmountToFillUp() < 1) return {};
    const int remains = Store(price.currency, price.IntValue());
    const int onField = Game::GameManager::current->contentLayer->EntitiesCount(entity.Type());
    PVAnalyticsEvent(AEvent::sale, {{"item", entity.Type()}, {"price", price.IntValue()}, {"onFieldCount", onField}})
        .Send();
    ReportGot(price.currency, price.IntValue(), StorageUpdateReason::entitySold, &entity);
    return remains;
}

void CurrencyManager::Populate(Storages& storages) {
    stateMap = &storages;
    std::vector<std::string> gone;
    for (const auto [id, storage] : storages)
        if (!configs.Contains(id)) gone.push_back(id);
    for (const std::string& id : gone) storages.Remove(id);

    for (const auto [id, config] : configs) {
        const bool isNew = !HasStorage(id);
        Storage::Contract storage = storages.Require(id)->ReadWrite();
        storage.written = isNew || storage->baseSize != config.maxValue;
        storage->type = id;
        storage->SetBaseSize(config.maxValue);
        if (isNew) storage->SetAmount(config.startValue);
    }
}

std::vector<BaseAppModule*> CurrencyManager::Dependencies() const {
    return {AppManager::resourceProvider, AppManager::profile};
}

std::vector<std::string_view> CurrencyManager::AssetTypes() const { return {AssetType::CurrenciesConfig}; }

void CurrencyManager::AddPackage(IAssetSource& package) {
    for (const Asset& table : package.ReadAll(AssetType::CurrenciesConfig))
        for (const CurrencyConfig& row : ParseUtils::ToList<CurrencyConfig>(CsvModel(table.bytes, table.name)))
            if (!row.id.empty()) configs[row.id] = row;
}

Routine CurrencyManager::Init() {
    Populate(AppManager::profile->CurrenciesState());
    return BaseAppModule::Init();
}

}  // namespace App
