// A bag of coins, bricks or keepers. Its price follows the price table, and its contents the full price.

#include "app/AppManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/rewards/Delivery.h"
#include "game/data/TechEntities.h"
#include "sales/SalesManager.h"
#include "sales/UserAveragePurchaseManager.h"
#include "sales/offers/Offers.h"

namespace App {
namespace {

class BundleSale final : public Sale {
public:
    BundleSale(const SaleForm& form, std::string_view productPrefix) : Sale(form), productPrefix(productPrefix) {}

private:
    std::string ProductId(int price) const { return fmt::format("{}_{}", productPrefix, price); }

    BundleSalePriceConfig::Value GetPriceData() const {
        LogWarning("[SALE PRICE] Get price data for {}", Id());
        return AppManager::sales->tables.bundlePrices.GetData(
            AppManager::userAveragePurchaseManager->GetAverageUserChequeCost(),
            AppManager::sales->GetBundleSaleCounter(Id()));
    }

    void OnBeforeActivate() override { AppManager::sales->IncreaseBundleSaleCounter(Id()); }

    // Without a product at the full price, the dialog works that price out from the discount.
    SaleProducts GenerateProducts() override {
        const BundleSalePriceConfig::Value prices = GetPriceData();
        const std::string original = ProductId(prices.originalPrice);
        return {{ProductId(prices.actualPrice), AppManager::purchaseManager->TryGetProduct(original) ? original : "",
                 AppManager::sales->tables.bundleContents.GetEntities(Id(), prices.originalPrice), prices.discount}};
    }

    // The bag and the discount are fixed together with the price, and stay over a restart.
    void SetupActualProductContent(SaleProduct& product) override { RequireGoods(product); }

    void ApplyReward(const SaleOrder& order) override {
        DeliverThings(order.product.entities.ToPlainList(), Game::OrbType::BundleSale);
    }

    void CheckProducts(SaleCheck& check) const override {
        check.source = "bundles prices config";
        const auto* contents = check.tables.bundleContents.configMap.Find(Id());
        for (const auto [actual, original, discount] : check.tables.bundlePrices.AllValues()) {
            check.Offer(ProductId(actual), ProductId(original), discount);
            for (const int price : {actual, original}) check.HoldsNoThings(ProductId(price));
            const auto* bag = contents ? contents->Find(original) : nullptr;
            if (!bag || bag->FullCount() < 1)
                check.problems.Add(fmt::format("{} has no contents for the price {}", Id(), original));
        }
        const BundleSalePriceConfig& prices = check.tables.bundlePrices;
        if (prices.MaxShowNumber() < prices.ShowNumberStartCount ||
            std::ranges::any_of(prices.rows, [&](auto& row) { return row.second.size() < prices.lastRow.size(); }))
            check.problems.Add("The last row of bundle prices needs 6 values or more, and every other row as many");
    }

    const std::string_view productPrefix;
};

}  // namespace

std::unique_ptr<Sale> Offers::Coins(const SaleForm& form) { return std::make_unique<BundleSale>(form, "bundle_coins"); }
std::unique_ptr<Sale> Offers::Stone(const SaleForm& form) { return std::make_unique<BundleSale>(form, "bundle_stone"); }
std::unique_ptr<Sale> Offers::Keepers(const SaleForm& form) {
    return std::make_unique<BundleSale>(form, "bundle_keepers");
}

}  // namespace App
