#pragma once

#include "ui/features/ButtonUiView.h"
#include "ui/features/Labels.h"
#include "ui/features/PriceView.h"

namespace UI {

// A button whose caption, price and colour come from code. The template CustomButton has all that it needs.
class CustomButtonUiView : public UiElementFeature {
public:
    ButtonUiView& Btn() const { return *Ref(Feature<ButtonUiView>()); }

    const std::string& Text() const { return Ref(Feature<UiLabelView>())->Text(); }
    void SetLabel(std::string_view text) { Ref(Feature<UiLabelView>())->SetLabel(text); }
    void SetPrice(std::optional<App::Price> price);  // ignored by a button without a PriceView
    UiColorCode Color() const { return Ref(Feature<ColorCodeUiView>())->Color(); }
    void SetColor(UiColorCode code) { Ref(Feature<ColorCodeUiView>())->SetColor(code); }
    void SetAnalyticsName(std::string name) { Btn().customAnalyticsName = std::move(name); }
    void SetLocked(bool locked) { Btn().SetInteractable(!locked); }
};

}  // namespace UI
