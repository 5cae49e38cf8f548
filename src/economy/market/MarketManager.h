#pragma once

#include "app/assets/AssetType.h"
#include "economy/market/TabModule.h"
#include "engine/core/OwnerMap.h"
#include "framework/modules/BaseAppModule.h"

namespace App {

class MarketProduct;

// The products of one tab, those that ask for fewer quests first.
struct ProductSet {
    static constexpr std::string_view MAIN = "main", EGGS = "eggs", GEMS = "gems";
    // Ids of two product sets that their stages fill on entering and clear on leaving.
    static constexpr std::string_view TIME_LEVEL = "time_levels", EVENT_LOCATION = "event_location";

    std::vector<MarketProduct*> AvailableProducts() const;

    std::vector<std::string> productIds;  // those that the catalogue lacks come last
    std::vector<MarketProduct*> products;
};

// The shop: which tabs it has, what they sell, and on which of them it opens.
//
//     AppManager::marketManager->ShowMarket({.tabs = MarketTabId::All, .tab = MarketTabId::Eggs});
class MarketManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    MarketManager() { UseTables(AssetType::MarketTabsCSV, &MarketManager::AddTable); }

    // Opens the market with the tutorial's settings if there are any, else on the eggs.
    void ShowMarket();
    // A market that is open already follows the new settings. A tab that a lesson hides opens only for whoever asks for
    // no other: gems are always for sale.
    void ShowMarket(MarketSettings settings);
    void HideMarket() { HideEvent.Raise(); }
    // Asks the market's dialog to open with these settings.
    Event<const MarketSettings&> ShowEvent;
    Event<> HideEvent;

    // Overrides that tutorials set. The latest settings hold, but while a lesson waits for a purchase, one that points
    // at no product leaves it its arrow.
    struct PurchaseFirst {
        using Settings = std::optional<MarketSettings>;
        Settings operator()(const Settings& held, const Settings& next) const {
            return held && !held->focusOnProduct.empty() && next->focusOnProduct.empty() ? held : next;
        }
    };
    OwnerMap<std::optional<MarketSettings>, PurchaseFirst> tutorialSettings;
    OwnerMap<MarketTabId, std::bit_and<>> filters{MarketTabId::All};  // the tabs that each tutorial allows

    // ---- Tabs ----

    // Replaces a tab of the same id.
    void RegisterTab(std::unique_ptr<BaseTabModule> module);
    // A tab for a set of products. Throws when there is no such set.
    void RegisterTab(std::string_view setId, MarketTabId tabId, int priority);
    void UnregisterTab(MarketTabId tabId) { tabModules.Remove(tabId); }
    // In the order of their buttons.
    std::vector<BaseTabModule*> GetTabModules() const;

    // ---- Products ----

    const ProductSet* TryGetProductSet(std::string_view setId) const { return store.Find(setId); }
    void FillProductSet(std::string_view setId, const std::vector<std::string>& productIds);
    void ClearProductSet(std::string_view setId);
    // The products of all sets, each once.
    std::vector<MarketProduct*> GetAllProducts() const;
    // Those of them that the player finds on the tabs, locked ones too.
    std::vector<MarketProduct*> GetShownProducts() const;
    // Whether one of these holds such a thing.
    bool IsAvailable(Game::EntityType type) const;

    // Replaces all sets that were read before.
    void AddTable(std::string_view csv, std::string_view asset);

    Routine Init() override;

private:
    MarketSettings UsualSettings() const;
    ProductSet* ExistingSet(std::string_view setId);

    OrderedMap<std::string, ProductSet> store;
    OrderedMap<MarketTabId, std::unique_ptr<BaseTabModule>> tabModules;
};

}  // namespace App
