#pragma once

#include "economy/market/ui/BaseMarketTabView.h"
#include "economy/market/ui/ProductCardView.h"
#include "ui/elements/ListScroller.h"

namespace App {

class IProduct;
class ProductsTabModule;

// The row of cards. While it has a focus, that card wears an arrow and all others are locked.
class ProductsListScroller : public UI::ListScrollerContextable<MarketProduct*, ProductsTabContext, ProductCardView> {
public:
    void SetFocusOn(std::string_view productId);  // an empty id ends the focus

private:
    ProductCardView& CreateRenderer(MarketProduct* const& product, int index) override;
    bool IsItemSeenCheckAllowed(MarketProduct* const& product) const override;
    void OnRenderersUpdate() override;

    std::string focusId;
};

// A tab that sells products. The templates EntitiesTabView and GemsTabView differ only in their cards.
class ProductsTabView : public BaseMarketTabView {
public:
    Ref<ProductsListScroller> listScroller;
    FIELDS(ProductsTabView, listScroller)

    void Open(BaseTabModule& module, const MarketSettings& settings) override;
    // Marks the products that were in view as seen.
    void OnSendToPool() override;

    void SetFocusOn(std::string_view productId) override { listScroller->SetFocusOn(productId); }
    void RemoveFocus() override { listScroller->SetFocusOn({}); }
    void ScrollTo(std::string_view productId, bool animate) override;

    void OnLateUpdate() override;

private:
    void ListenToCards(ProductsTabModule& module);
    void UpdateProducts();

    ProductsTabContext context;
    OrderedSet<std::string> productToUpdateIds;
    std::vector<std::string> toAnimate;  // bought; they wait while another dialog covers the market
    Subscriptions whileOpen;
};

}  // namespace App
