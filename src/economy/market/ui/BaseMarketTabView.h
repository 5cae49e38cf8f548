#pragma once

#include "framework/assets/BaseAssetComponent.h"

namespace App {

class BaseTabModule;
struct MarketSettings;

// What one tab of the market shows. It is the root of a template of the asset type MarketTabsPalette, and waits in a
// pool between two uses.
class BaseMarketTabView : public Orvalib::BaseAssetComponent {
public:
    virtual void Open(BaseTabModule&, const MarketSettings&) {}
    virtual void OnSendToPool() {}

    // A tab without such a product ignores these.
    virtual void SetFocusOn(std::string_view /*productId*/) {}
    virtual void RemoveFocus() {}
    virtual void ScrollTo(std::string_view /*productId*/, bool /*animate*/) {}

    void RemoveToPool() final {
        OnSendToPool();
        BaseAssetComponent::RemoveToPool();
    }
};

}  // namespace App
