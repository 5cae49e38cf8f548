// A keeper of a kind that the garden lacks. The catalogue has two products for each kind: the one with a discount is
// sold and holds the keeper, the other one gives the crossed-out price.

#include "app/AppManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "framework/collections/ListExtender.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "sales/offers/Offers.h"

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
    void ChooseMissingChain(const GameContentLayer& layer) {
        std::vector<EntityChainId> chains;
        for (const auto [chain, products] : ProductsByChain(AppManager::purchaseManager->GetAllProducts()))
            chains.push_back(chain);
        LogInfo("[U] Check chains ({})", fmt::join(chains, ", "));
        std::erase_if(chains, [&](EntityChainId chain) { return layer.HasEntities(chain); });
        targetChainId = Orvalib::GetRandomElement(chains);
        if (chains.empty()) return LogInfo("[U] The player have all chains, can't activate the sale");
        LogInfo("[U] The player doesn't have chains: {}", fmt::join(chains, ", "));
        LogInfo("[U] Target chain is selected: {}", targetChainId);
    }

    EntityChainId targetChainId;  // none when the garden has all

private:
    SaleProducts GenerateProducts() override {
        LogInfo("[U] Searching for products which contain chain {}", targetChainId);
        const auto chains = ProductsByChain(AppManager::purchaseManager->GetAllProducts());
        const MarketProducts* products = chains.Find(targetChainId);
        if (!products) {
            LogError("Can't find products for chain {}", targetChainId);
            return {};
        }
        const SaleProduct product = PairOf(*products);
        LogInfo("[U] Found products {} and {}", product.actualProductId, product.originalProductId);
        return {product};
    }

    void OnDeactivated(DeactivateCause) override { targetChainId = {}; }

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
    void OnStart() override { Owner().ChooseMissingChain(*context.Manager->contentLayer); }
    bool TriggerCondition() override { return static_cast<bool>(Owner().targetChainId); }
};

}  // namespace

std::unique_ptr<Sale> Offers::NewKeeper(const SaleForm& form) { return std::make_unique<UniqueKeeperSale>(form); }

SaleCondition When::KeeperIsMissing() {
    return std::make_unique<SaleTriggerUniqueKeeperCondition>("the garden lacks a kind of keeper");
}

}  // namespace App
