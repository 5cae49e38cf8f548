// The first offer that a player meets, with another product each time. The catalogue product holds all of its goods.

#include "sales/offers/Offers.h"

namespace App {
namespace {

struct ProductSet {
    std::array<const char*, 4> products;  // by show; the last one stays
    const char* original;
};

class StarterPackSale final : public Sale {
public:
    StarterPackSale(const SaleForm& form, std::vector<ProductSet> sets) : Sale(form), sets(std::move(sets)) {}

private:
    SaleProducts GenerateProducts() override {
        SaleProducts products;
        for (const ProductSet& set : sets) {
            const char* id = set.products[std::clamp<int>(State().totalCount, 1, set.products.size()) - 1];
            Log(fmt::format("Generate product for {}: total count - {}, choose {}", Id(), State().totalCount, id));
            products.push_back({id, set.original});
        }
        return products;
    }

    void CheckProducts(SaleCheck& check) const override {
        for (const ProductSet& set : sets)
            for (const char* id : set.products) check.Offer(id, set.original);
    }

    const std::vector<ProductSet> sets;
};

}  // namespace

std::unique_ptr<Sale> Offers::OneStarterPack(const SaleForm& form) {
    const ProductSet only{{"starter_pack_3", "starter_pack_2", "starter_pack_4", "starter_pack_1"}, "starter_pack_7"};
    return std::make_unique<StarterPackSale>(form, std::vector{only});
}

std::unique_ptr<Sale> Offers::PairOfStarterPacks(const SaleForm& form) {
    const ProductSet regular{{"starter_pack_7", "starter_pack_5", "starter_pack_6", "starter_pack_4"},
                             "starter_pack_7"};
    const ProductSet cheap{
        {"starter_pack_cheap_5", "starter_pack_cheap_4", "starter_pack_cheap_5", "starter_pack_cheap_3"},
        "starter_pack_cheap_5"};
    return std::make_unique<StarterPackSale>(form, std::vector{regular, cheap});
}

}  // namespace App
