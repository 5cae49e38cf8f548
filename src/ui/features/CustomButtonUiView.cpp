/*
 * Hands a price to the element's PriceView, whose UpdateEvent then makes a separate feature swap
 * caption and price.
 */
#include "ui/features/CustomButtonUiView.h"

#include "engine/core/ComponentClass.h"

namespace UI {

COMPONENT(CustomButtonUiView)

void CustomButtonUiView::SetPrice(std::optional<App::Price> price) {
    if (auto* view = Feature<PriceView>()) view->SetPrice(std::move(price));
}

// Shows the element's price while it has one, and its caption otherwise.
class PriceLabelSwitchUiView : public UiElementFeature {
    void Subscribe() override {
        whileEnabled += Ref(Feature<PriceView>())->UpdateEvent.Subscribe([this] { Update(); });
        // A price set before this subscription raised its event unheard, so the current state is
        // read once here.
        Update();
    }
    void Update() {
        const bool showPrice = Feature<PriceView>()->Price().has_value();
        Ref(Feature<UiLabelView>())->SetFeatureActive(!showPrice);
        Feature<PriceView>()->SetFeatureActive(showPrice);
    }
};
COMPONENT(PriceLabelSwitchUiView)

}  // namespace UI
