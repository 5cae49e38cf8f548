// A keeper of a kind that the garden lacks. The catalogue has two products for each kind: the one with a discount is
// sold and holds the keeper, the other one gives the crossed-out price.

#include "app/AppManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/sales/offers/Offers.h"
#include "framework/collections/ListExtender.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"

using namespace Game;

namespace App {
namespace {

constexpr std::string_view PRODUCT_PREFIX = "unique_keeper_sale_";

OrderedMap<EntityChainId, MarketProducts> ProductsByChain(const MarketProducts& catalogue) {
    OrderedMap<EntityChainId, MarketProducts> chains;
    for (MarketProduct* product : catalogue)
        if (product->Id().starts_with(PRODUCT_PREFIX))
            if (const GameEntityChain* chain = EntityFactory::Current().TryGetChain(product->PreviewEntityType()))
                chains[chain->type].push_back(product);
    return chains;
}

SaleProduct PairOf(const MarketProducts& products) {
    const auto discounted = std::ranges::find_if(products, &MarketProduct::discount);
    const auto full = std::ranges::find(products, 0, &MarketProduct::discount);
    if (discounted == products.end() || full == products.end())
        throw DataError("You need to define both products for the sale with and w/o discount");
    return {(*discounted)->Id(), (*full)->Id()};
}

class UniqueKeeperSale final : public Sale {
public:
    using Sale::Sale;

    // The garden is searched once a visit, and the offer comes at most once for each search.
    void FindMissingChains(const GameContentLayer& layer) {
        std::vector<EntityChainId> all;
        for (const auto [chain, products] : ProductsByChain(AppManager::purchaseManager->GetAllProducts()))
            all.push_back(chain);
        LogInfo("[U] Check chains ({})", fmt::join(all, ", "));
        missingChains = all;
        std::erase_if(missingChains, [&](EntityChainId chain) { return layer.HasEntities(chain); });
        if (missingChains.empty()) LogInfo("[U] The player have all chains, can't activate the sale");
        else LogInfo("[U] The player doesn't have chains: {}", fmt::join(missingChains, ", "));
    }

    std::vector<EntityChainId> missingChains;

private:
    SaleProducts GenerateProducts() override {
        const EntityChainId chain = Orvalib::GetRandomElement(missingChains);
        LogInfo("[U] Target chain is selected: {}", chain);
        LogInfo("[U] Searching for products which contain chain {}", chain);
        const auto chains = ProductsByChain(AppManager::purchaseManager->GetAllProducts());
        if (!chains.Contains(chain)) {
            LogError("Can't find products for chain {}", chain);
            return {};
        }
        const SaleProduct product = PairOf(*chains.Find(chain));
        LogInfo("[U] Found products {} and {}", product.actualProductId, product.originalProductId);
        return {product};
    }

    void OnDeactivated(DeactivateCause) override { missingChains.clear(); }

    void CheckProducts(SaleCheck& check) const override {
        const auto chains = ProductsByChain(check.catalogue);
        if (chains.IsEmpty()) check.problems.Add(fmt::format("No product begins with {}", PRODUCT_PREFIX));
        for (const auto [chain, products] : chains) {
            try {
                const SaleProduct pair = PairOf(products);
                check.Offer(pair.actualProductId, pair.originalProductId);
            } catch (const DataError& error) {
                check.problems.Add(fmt::format("{}: {}", chain, error.what()));
            }
        }
    }
};

class SaleTriggerUniqueKeeperCondition final : public SaleTriggerCondition {
public:
    using SaleTriggerCondition::SaleTriggerCondition;

private:
    UniqueKeeperSale& Owner() const { return dynamic_cast<UniqueKeeperSale&>(*context.sale); }
    void OnStart() override { Owner().FindMissingChains(*context.Manager->contentLayer); }
    bool TriggerCondition() override { return !Owner().missingChains.empty(); }
};

}  // namespace

std::unique_ptr<Sale> Offers::NewKeeper(const SaleForm& form) { return std::make_unique<UniqueKeeperSale>(form); }

SaleCondition When::KeeperIsMissing() {
    return std::make_unique<SaleTriggerUniqueKeeperCondition>("the garden lacks a kind of keeper");
}

}  // namespace App
