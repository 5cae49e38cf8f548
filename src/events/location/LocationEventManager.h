#pragma once

#include "app/assets/AssetType.h"
#include "framework/persistence/ModuleWithState.h"

namespace App {

class LiveEvent;

// A row of "LocationEventCommonConfigCSV". An event that has one is played on an island of its own.
struct LocationEventCommonConfig {
    std::string eventId;
    std::vector<std::string> products;  // of the market's tab there
    std::string battlePass;
    std::string currency;

    FIELDS(LocationEventCommonConfig, eventId, products, battlePass, currency)
};

struct LocationEventExchangeState {
    int owedCoins = 0;  // exchanged away from the garden

    FIELDS(LocationEventExchangeState, owedCoins)
};

// The events with an island: a stage and a currency of their own, a shop for that currency, and rewards for buying the
// shop out. What is left of the currency at the end becomes coins.
class LocationEventManager : public Orvalib::ModuleWithState<LocationEventExchangeState>, public Orvalib::TablesUser {
public:
    LocationEventManager() : ModuleWithState("LocationEventExchange") {
        UseTables(AssetType::LocationEventCommonConfigCSV, &LocationEventManager::AddTable);
    }

    bool IsSupported(std::string_view eventId) const { return configs.Contains(eventId); }
    std::vector<LiveEvent*> GetEvents() const;
    // The event on whose island the player is; null elsewhere.
    LiveEvent* CurrentEvent() const;
    // These throw std::invalid_argument for an event without an island.
    const LocationEventCommonConfig& GetConfig(std::string_view eventId) const;
    const std::string& GetEventCurrency(std::string_view eventId) const { return GetConfig(eventId).currency; }
    int CurrencyAmount(std::string_view eventId) const;
    int CurrencyWorth(std::string_view eventId) const;  // in coins

    // Exchanges the event's currency for coins, which arrive in an orb in the garden. With `useStore` the purse is
    // filled first.
    void ExchangeCurrency(std::string_view eventId, bool useStore);

    Routine Init() override;

private:
    void AddTable(std::string_view csv, std::string_view asset);
    void PayOwedCoins();
    void SetupMarket();

    OrderedMap<std::string, LocationEventCommonConfig> configs;
};

}  // namespace App
