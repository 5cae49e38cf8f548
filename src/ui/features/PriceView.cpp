/*
 * Shows currencies and prices with sprites looked up by currency name in palettes. In PriceView
 * each setter stores its value and calls UpdateState, which rebuilds icon, text, button flag and
 * colour from the stored price, colour and visibility. SetPrice refreshes the display before it
 * tells the button and the listeners, so they find the new price already in place.
 */
#include "ui/features/PriceView.h"

#include "engine/core/ComponentClass.h"
#include "framework/localization/Loc.h"
#include "ui/features/ButtonUiView.h"

using Orvalib::Loc;

namespace UI {

COMPONENT(CurrencyIcon)
COMPONENT(CurrencyColor)
COMPONENT(PriceView)

Sprite CurrencyIcon::Of(std::string_view currency) { return Palette::Get("CurrencyIconConfig").GetSprite(currency); }

void CurrencyIcon::SetCurrency(std::string_view value) {
    currency = std::string(value);
    image->sprite = Of(currency);
    if (additionalImage) additionalImage->sprite = image->sprite;
    image->Object().SetActive(!image->sprite.IsEmpty());
}

void CurrencyColor::SetCurrency(std::string_view value) {
    currency = std::string(value);
    image->sprite = Palette::Get(config).GetSprite(currency);
    image->SetEnabled(!image->sprite.IsEmpty());
}

void PriceView::SetPrice(std::optional<App::Price> value) {
    const bool changed = value != price;
    price = std::move(value);  // also an equal one: the store's spelling of it may have arrived
    UpdateState();
    if (!changed) return;
    // Nobody pays a price that they have not seen.
    if (auto* button = Feature<ButtonUiView>()) button->GetButton().HasChanged();
    UpdateEvent.Raise();
}

void PriceView::SetColor(std::optional<Color> value) {
    color = value;
    UpdateState();
}

void PriceView::SetFeatureActive(bool value) {
    UiElementFeature::SetFeatureActive(value);
    // UpdateState switches the icon and text objects itself, so it needs this flag to keep a later
    // refresh from showing them again.
    hidden = !value;
    UpdateState();
}

void PriceView::Subscribe() {
    UpdateState();
    whileEnabled += Loc::LangChangeEvent().Subscribe([this] { UpdateState(); });
}

void PriceView::UpdateState() {
    // A missing price and a price of 0 are treated alike: no icon, and the text for free.
    const bool costs = price && price->value > 0;
    icon->sprite = costs ? CurrencyIcon::Of(price->currency) : Sprite();
    icon->Object().SetActive(!hidden && !icon->sprite.IsEmpty());
    textfield->Object().SetActive(!hidden);
    if (auto* button = Feature<ButtonUiView>()) button->GetButton().costs = costs && !hidden;
    if (costs && buttonColor)
        buttonColor->SetColor(price->currency == App::CurrencyType::Gem ? UiColorCode::premium : UiColorCode::positive);

    const std::string text = costs ? price->GetLocalizedString() : Loc::Str("price_free");
    if (!color) return textfield->SetText(text);
    // Clamping keeps each channel to two hex digits: red 1, green 0.2 and blue 0 become 255, 51
    // and 0, written FF3300.
    const auto byte = [](float share) { return RoundToInt(Clamp01(share) * 255); };
    textfield->SetText(
        fmt::format("<color=#{:02X}{:02X}{:02X}>{}</color>", byte(color->r), byte(color->g), byte(color->b), text));
}

}  // namespace UI
