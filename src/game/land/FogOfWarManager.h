#pragma once

#include "app/assets/AssetType.h"
#include "engine/core/Event.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/utils/ReactionEvent.h"
#include "game/data/Product.h"

namespace App {

// A row of content/tables/mists.yaml.
struct FogConfig {
    std::string Name;
    std::string Territory;
    int ForceRequired = 0;
    bool Premium = false;
    std::string KeyRequired;  // the type of the gate that alone opens it

    FIELDS(FogConfig, Name, Territory, ForceRequired, Premium, KeyRequired)
};

// The table of mists: what each asks for, and which of them are for sale.
class FogOfWarManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    FogOfWarManager() { UseTables(AssetType::FogOFWarCSV, &FogOfWarManager::AddTable); }

    // A premium mist whose sale is not running is offered by its own dialog.
    struct PremiumOffer {
        const FogConfig& fog;
        const IProduct& product;
        std::string_view dialog;
    };

    const FogConfig* TryGetTerritory(std::string_view mistName) const { return map.Find(mistName); }
    std::vector<std::string> GetMistNames() const;

    // Only a product that opens a single mist is that mist's own; the last one counts.
    void AddProduct(const std::vector<std::string>& mistNames, std::shared_ptr<IProduct> product);
    bool HasProductFor(std::string_view mistName) const { return productsMap.Contains(mistName); }

    // The player has tapped a mist that is ready. Offers it for money if it is a premium one; false for any other,
    // which opens at once.
    bool RequireOpenTerritory(std::string_view mistName);

    // Nothing happens when the mist has no product.
    void BuyOpenTerritory(std::string_view mistName) const;

    Event<const PremiumOffer&> PremiumOfferEvent;
    // Opens the sale with this id instead, if it is running.
    Orvalib::FIFOReactionEvent<std::string_view> ShowSaleEvent;

    // A later row of the same name replaces the earlier one.
    void AddTable(std::string_view csv, std::string_view asset);

private:
    void Offer(const FogConfig& fog);

    OrderedMap<std::string, FogConfig> map;
    OrderedMap<std::string, std::shared_ptr<IProduct>> productsMap;
};

}  // namespace App
