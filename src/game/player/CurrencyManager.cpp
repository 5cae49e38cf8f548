#include "game/player/CurrencyManager.h"

#include <algorithm>
#include <limits>

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "framework/logs/BaseLogHandler.h"
#include "framework/tables/ParseUtils.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "game/player/ProfileManager.h"

using namespace Orvalib;

namespace App {
namespace {

int Saturated(std::int64_t value) {
    return static_cast<int>(
        std::clamp<std::int64_t>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

void ReportGot(const std::string& currency, int count, StorageUpdateReason reason, const Game::GameEntity* from) {
    OAEventParameters got{{"type", currency}, {"count", count}, {"context", reason}};
    if (from) {
        got["item"] = from->Type();
        got["itemChain"] = from->ChainType();
    }
    PVAnalyticsEvent(AEvent::resourceGot, std::move(got)).Send();
}

void ReportSpent(const Price& price, std::string_view product) {
    PVAnalyticsEvent(AEvent::resourceSpent, {{"type", price.currency},
                                             {"count", price.value},
                                             {"context", StorageUpdateReason::purchase},
                                             {"item", product}})
        .Send();
}

void ReportConverted(const Price& from, const Price& to, int stored) {
    PVAnalyticsEvent(AEvent::resourceConvert, {{"sourceCurrency", from.currency},
                                               {"sourceAmount", from.IntValue()},
                                               {"resultCurrency", to.currency},
                                               {"resultAmount", to.IntValue()},
                                               {"context", AppManager::info->State()}})
        .Send();
    PVAnalyticsEvent(AEvent::resourceSpent,
                     {{"type", from.currency}, {"count", from.IntValue()}, {"context", StorageUpdateReason::convert}})
        .Send();
    ReportGot(to.currency, stored, StorageUpdateReason::convert, nullptr);
}

}  // namespace

APP_MODULE(CurrencyManager, currency, resourceProvider, profile)

CurrencyManager::Storage& CurrencyManager::GetStorage(const std::string& type) const {
    if (Storage* storage = TryGetStorage(type)) return *storage;
    throw CurrencyStorageNotFoundException(type);
}

CurrencyManager::Storage* CurrencyManager::TryGetStorage(const std::string& type) const {
    const Storages::Entry* entry = stateMap && configs.Contains(type) ? stateMap->Find(type) : nullptr;
    return entry ? entry->get() : nullptr;
}

int CurrencyManager::GetRemains(const std::string& currency, int amount) const {
    return std::max(0, Saturated(std::int64_t{amount} - GetStorage(currency).Read().AmountToFillUp()));
}

int CurrencyManager::Store(const std::string& currency, int amount) {
    const int remains = GetRemains(currency, amount);
    ModifyBy(currency, std::int64_t{amount} - remains);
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

void CurrencyManager::AddResources(const Game::ResourcesPack& pack, std::string_view source,
                                   StorageUpdateReason reason) {
    for (const auto [currency, amount] : pack) AddResources(amount, currency, source, reason);
}

void CurrencyManager::AddResources(int amount, const std::string& currency, std::string_view source,
                                   StorageUpdateReason reason) {
    if (amount == 0) return;
    ModifyBy(currency, amount);
    PVAnalyticsEvent(AEvent::resourceGot,
                     {{"type", currency}, {"count", amount}, {"context", reason}, {"item", source}})
        .Send();
}

void CurrencyManager::CollectWikiReward(int amount, Game::EntityType entity) {
    ModifyBy(CurrencyType::Gem, amount);
    const Game::EntityDescription* description = Game::EntityFactory::Current().GetEntityDescription(entity);
    PVAnalyticsEvent(AEvent::resourceGot, {{"type", CurrencyType::Gem},
                                           {"count", amount},
                                           {"context", StorageUpdateReason::wiki},
                                           {"item", entity},
                                           {"itemChain", description ? description->chainType : Game::EntityChainId()}})
        .Send();
}

void CurrencyManager::ModifyBy(const std::string& currency, std::int64_t amount) {
    GetStorage(currency).Write()->SetAmount(Saturated(GetAmount(currency) + amount));
}

bool CurrencyManager::TrySpend(const Price& price, std::string_view product) {
    Price shortfall;
    return TrySpend(price, shortfall, product);
}

bool CurrencyManager::TrySpend(const Price& price, Price& shortfall, std::string_view product) {
    shortfall = {price.currency, 0};
    if (price.IsZero()) return true;
    shortfall.value = std::max<std::int64_t>(0, price.value.Truncate() - GetAmount(price.currency));
    if (!shortfall.IsZero()) return false;
    ModifyBy(price.currency, -price.value.Truncate());
    ReportSpent(price, product);
    return true;
}

bool CurrencyManager::TryConvert(const Price& from, const Price& to) {
    if (!IsEnoughCurrency(from)) return false;
    if (!HasStorage(to.currency)) throw CurrencyStorageNotFoundException(to.currency);
    ModifyBy(from.currency, -from.value.Truncate());
    ModifyBy(to.currency, to.value.Truncate());
    ReportConverted(from, to, to.IntValue());
    return true;
}

int CurrencyManager::CalculateExchange(const std::string& currencyFrom, const std::string& currencyTo) const {
    const CurrencyConfig* config = configs.Find(currencyFrom);
    if (!config || config->exchangeCurrency != currencyTo) return 0;
    return Saturated((GetAmount(currencyFrom) * config->exchangePrice).Truncate());
}

int CurrencyManager::Exchange(const std::string& currencyFrom, const std::string& currencyTo, bool useStore) {
    const int amount = CalculateExchange(currencyFrom, currencyTo);
    if (amount == 0) return 0;
    const Price from{currencyFrom, GetAmount(currencyFrom)};
    const int remains = useStore ? Store(currencyTo, amount) : amount;
    EmptyStorage(currencyFrom);
    ReportConverted(from, {currencyTo, amount}, amount - remains);
    return remains;
}

bool CurrencyManager::AddStorageExpander(std::string_view expander, const std::string& currency, int amount) {
    Storage& storage = GetStorage(currency);
    const int before = storage.Read().MaxAmount();
    storage.Write()->AddExpander(expander, amount);
    return storage.Read().MaxAmount() > before;
}

void CurrencyManager::RemoveStorageExpander(std::string_view expander) {
    for (const auto [currency, storage] : *stateMap)
        if (storage->Read().expanders.Contains(expander)) storage->Write()->RemoveExpander(expander);
}

void CurrencyManager::Populate(Storages& storages) {
    stateMap = &storages;
    for (const auto [id, config] : configs) {
        const bool isNew = !HasStorage(id);
        Storage::Contract storage = storages.Require(id)->ReadWrite();
        storage.written = isNew || storage->baseSize != config.maxValue;
        storage->type = id;
        storage->SetBaseSize(config.maxValue);
        if (isNew) storage->SetAmount(config.startValue);
    }
}

void CurrencyManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const CurrencyConfig& row : ParseUtils::ToList<CurrencyConfig>(CsvModel(csv, asset)))
        if (!row.id.empty()) configs[row.id] = row;
}

Routine CurrencyManager::Init() {
    Populate(AppManager::profile->CurrenciesState());
    untilDestroyed +=
        AppManager::profile->ResetEvent.Subscribe([this] { Populate(AppManager::profile->CurrenciesState()); });
    return BaseAppModule::Init();
}

}  // namespace App
