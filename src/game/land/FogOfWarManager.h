#pragma once

#include "engine/core/Event.h"
#include "framework/assets/Assets.h"
#include "framework/modules/BaseAppModule.h"
#include "game/data/Price.h"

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
class FogOfWarManager : public Orvalib::BaseAppModule, public Orvalib::IAssetsUser {
public:
    struct UnlockProduct {
        std::string id;
        Price price;
    };
    // A premium mist whose sale is not running is offered by its own dialog.
    struct PremiumOffer {
        const FogConfig& fog;
        const UnlockProduct& product;
        std::string_view dialog;
    };

    const FogConfig* TryGetTerritory(std::string_view mistName) const { return map.Find(mistName); }
    std::vector<std::string> GetMistNames() const;

    // Only a product that opens a single mist is that mist's own; the last one counts.
    void AddProduct(const std::vector<std::string>& mistNames, UnlockProduct product);
    bool HasProductFor(std::string_view mistName) const { return productsMap.Contains(mistName); }

    // The player has tapped a mist that is ready: an ordinary one opens, a premium one is offered.
    void RequireOpenTerritory(std::string_view mistName);

    // Nothing happens when the mist has no product.
    void BuyOpenTerritory(std::string_view mistName) const;

    Event<const PremiumOffer&> PremiumOfferEvent;

    // A later row of the same name replaces the earlier one.
    void AddTable(std::string_view csv, std::string_view asset);

    std::vector<BaseAppModule*> Dependencies() const override;
    std::vector<std::string_view> AssetTypes() const override;
    void AddPackage(Orvalib::IAssetSource& package) override;
    Routine Init() override;

private:
    void Offer(const FogConfig& fog);

    OrderedMap<std::string, FogConfig> map;
    OrderedMap<std::string, UnlockProduct> productsMap;
};

}  // namespace App
