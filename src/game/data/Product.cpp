/*
 * Numbers products for their ids and turns a product into its analytics value.
 */
#include "game/data/Product.h"

#include "analytics/AnalyticsValue.h"
#include "engine/core/Frame.h"

namespace App {
namespace {

struct ProductNumbers {
    int uidCounter = 0;
};

}  // namespace

Orvalib::AnalyticsValue ToAnalytics(const IProduct& product) { return product.GetDescription(); }

std::string NextProductId(std::string_view idBase) {
    // One counter in the current Frame serves all bases, starting at 0: the first id may be "A_0"
    // and the next "B_1".
    return fmt::format("{}_{}", idBase, Frame::Current().Room<ProductNumbers>().uidCounter++);
}

}  // namespace App
