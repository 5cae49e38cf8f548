#pragma once

#include "game/data/Product.h"
#include "ui/elements/DataViews.h"

namespace App {

// Shows any product outside the market: on a reward card, on the map, in an alert. Below it stand ProductAmountView,
// ProductAvailabilityView and ProductEntityPreview; each is blank for a product that lacks what it shows.
class ProductView : public UI::UiCompositeView<IProduct> {};

}  // namespace App
