#pragma once

#include "engine/content/AssetName.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "game/data/Price.h"
#include "ui/features/ColorCodeUiView.h"

namespace UI {

// Shows the icon of a currency. The image's object is switched off for a currency without one, such as real money.
class CurrencyIcon : public Component {
public:
    static Sprite Of(std::string_view currency);

    void SetCurrency(std::string_view value);
    void OnCreated() override { SetCurrency(currency); }

    std::string currency;
    Ref<Image> image, additionalImage;
    FIELDS(CurrencyIcon, currency, image, Optional(additionalImage))
};

// Shows the picture that stands for a currency's colour, such as the fill of its counter.
class CurrencyColor : public UiElementFeature {
public:
    void SetCurrency(std::string_view value);

    std::string currency;
    Ref<Image> image;
    TemplateName config;
    FIELDS(CurrencyColor, currency, image, config)

private:
    void Init() override { SetCurrency(currency); }
};

// An icon and an amount, or the word for "free".
class PriceView : public UiElementFeature {
public:
    Ref<Image> icon;
    Ref<Label> textfield;
    Ref<ColorCodeUiView> buttonColor;  // if set, it becomes premium for gems and positive for any other price

    FIELDS(PriceView, icon, textfield, Optional(buttonColor))

    const std::optional<App::Price>& Price() const { return price; }
    void SetPrice(std::optional<App::Price> value);
    // Overrides the amount's colour until the element goes back to its pool, as with red for what the player cannot
    // pay.
    void SetColor(std::optional<Color> value);
    void SetFeatureActive(bool value) override;

    Event<> UpdateEvent;  // the price has changed

private:
    void Subscribe() override;
    void OnSendToPool() override { color.reset(); }
    void UpdateState();

    std::optional<App::Price> price;
    std::optional<Color> color;
    bool hidden = false;
};

}  // namespace UI
