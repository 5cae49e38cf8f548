#pragma once

#include "engine/content/AssetName.h"
#include "ui/elements/Palette.h"
#include "ui/elements/UiElement.h"

namespace UI {

// Green, coral, gold, blue and grey.
ENUM(UiColorCode, positive, negative, premium, navigate, inactive)

// Shows a colour code on one picture or text, from a palette that has the names of the codes as keys.
class BaseButtonColorHandler : public Component {
public:
    void SetColor(UiColorCode value);

    TemplateName palette;
    FIELDS(BaseButtonColorHandler, palette)

protected:
    virtual void ApplyColor(const Palette& looks, const std::string& code) = 0;

private:
    std::optional<UiColorCode> color;
};

// Gives all colour handlers on its object and below it one code.
class ColorCodeUiView : public UiElementFeature {
public:
    UiColorCode Color() const { return color; }
    void SetColor(UiColorCode value);

    FIELDS(ColorCodeUiView, color)

private:
    UiColorCode color = UiColorCode::positive;
};

}  // namespace UI
