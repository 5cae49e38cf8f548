// A premium mist at a discount. The catalogue product opens the mist; the sale only chooses how large the discount is.

#include "app/AppManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "economy/rewards/Delivery.h"
#include "engine/data/StableSort.h"
#include "game/data/TechEntities.h"
#include "sales/UserAveragePurchaseManager.h"
#include "sales/offers/Offers.h"

namespace App {
namespace {

struct Terms {
    std::string_view productIdPrefix;
    const char* originalProductId;
    std::array<int, 3> firstProductDiscounts;
    std::array<int, 19> discountSequence;  // after those, round and round
};

constexpr Terms firstTerritory{"premium_territory_1_",
                               "premium_territory_1_10",
                               {20, 40, 60},
                               {40, 60, 20, 40, 80, 60, 40, 20, 90, 40, 20, 60, 20, 90, 40, 20, 80, 60, 90}};
constexpr Terms secondTerritory{"premium_territory_2_",
                                "starter_pack_7",  // only its price is shown
                                {28, 43, 57},
                                {28, 43, 57, 14, 72, 57, 28, 14, 28, 28, 14, 57, 14, 28, 43, 28, 72, 43, 14}};

class PremiumTerritorySale final : public Sale {
public:
    PremiumTerritorySale(const SaleForm& form, const Terms& terms) : Sale(form), terms(terms) {}

private:
    // The smallest discount first.
    MarketProducts SortedProducts(MarketProducts catalogue) const {
        std::erase_if(catalogue, [this](const MarketProduct* product) {
            return !product->Id().starts_with(terms.productIdPrefix) || product->discount <= 0;
        });
        StableSortBy(catalogue, &MarketProduct::discount);
        return catalogue;
    }

    std::size_t IndexByDiscount(const MarketProducts& sorted, int discount) const {
        const auto found = std::ranges::find(sorted, discount, &MarketProduct::discount);
        if (found != sorted.end()) return found - sorted.begin();
        throw std::invalid_argument(fmt::format("Product for {} with discount {}% not found", Id(), discount));
    }

    SaleProducts GenerateProducts() override {
        Log(fmt::format("Generate product for {}:", Id()));
        const MarketProducts sorted = SortedProducts(AppManager::purchaseManager->GetAllProducts());
        const std::size_t count = std::max(State().totalCount, 1), firstCount = terms.firstProductDiscounts.size();
        if (count <= firstCount) {
            const std::string& id = sorted[IndexByDiscount(sorted, terms.firstProductDiscounts[count - 1])]->Id();
            Log(fmt::format("    total count - {}, choose product {}", count, id));
            return {{id, terms.originalProductId}};
        }
        const std::size_t place = (count - firstCount - 1) % terms.discountSequence.size();
        const int discount = terms.discountSequence[place];
        Log(fmt::format("    total count - {}. Now is {}th discount in the sequence, {}%", count, place + 1, discount));
        return {{NotBelowAverageCheck(sorted, IndexByDiscount(sorted, discount)), terms.originalProductId}};
    }

    // The average check is made of the table's prices, so it is compared with those, not with the store's.
    static std::string NotBelowAverageCheck(const MarketProducts& sorted, std::size_t index) {
        const Decimal average = AppManager::userAveragePurchaseManager->GetAverageUserChequeCost();
        const auto price = [&] { return sorted[index]->configPrice.value; };
        Log(fmt::format("    check product {}: price - {}, avg check - {}", sorted[index]->Id(), price().ToString(),
                        average.ToString()));
        while (index > 0 && price() < average) {
            --index;
            Log(fmt::format("    price is too low, check product {} ({} vs {})", sorted[index]->Id(),
                            price().ToString(), average.ToString()));
        }
        if (price() < average) Log("    avg check is greater than all possible products");
        Log("    finally choose " + sorted[index]->Id());
        return sorted[index]->Id();
    }

    void ApplyReward(const SaleOrder& order) override {
        DeliverThings(order.product.entities.ToPlainList(), Game::OrbType::Standard);
    }

    void CheckProducts(SaleCheck& check) const override {
        const MarketProducts sorted = SortedProducts(check.catalogue);
        for (const MarketProduct* product : sorted) {
            check.Offer(product->Id(), terms.originalProductId);
            check.HoldsNoThings(product->Id());
        }
        try {
            for (const int discount : terms.firstProductDiscounts) IndexByDiscount(sorted, discount);
            for (const int discount : terms.discountSequence) IndexByDiscount(sorted, discount);
        } catch (const std::invalid_argument& missing) {
            check.problems.Add(missing.what());
        }
    }

    const Terms& terms;
};

}  // namespace

std::unique_ptr<Sale> Offers::FirstTerritory(const SaleForm& form) {
    return std::make_unique<PremiumTerritorySale>(form, firstTerritory);
}

std::unique_ptr<Sale> Offers::SecondTerritory(const SaleForm& form) {
    return std::make_unique<PremiumTerritorySale>(form, secondTerritory);
}

}  // namespace App
