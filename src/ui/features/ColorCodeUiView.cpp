/*
 * Spreads one colour code from an element to the pictures and letters in its tree. ColorCodeUiView
 * stores the code and passes it to each handler it finds; a handler that does not have that code
 * yet fetches its palette and lets its subclass apply the entry. The enumerator's name is the
 * palette key, so renaming a code means renaming keys too.
 */
#include "ui/features/ColorCodeUiView.h"

#include "engine/core/ComponentClass.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "framework/utils/EnumTools.h"

namespace UI {

COMPONENT(ColorCodeUiView)

void ColorCodeUiView::SetColor(UiColorCode value) {
    color = value;
    for (auto* handler : Object().GetInTree<BaseButtonColorHandler>(SceneObject::Inactive::Include))
        handler->SetColor(value);
}

void BaseButtonColorHandler::SetColor(UiColorCode value) {
    // `color` starts empty, so even the first `positive` is applied. A repeated code stops here,
    // before the palette lookup.
    if (std::exchange(color, value) != value) ApplyColor(Palette::Get(palette), Orvalib::EnumTools::NameOf(value));
}

// A code that the palette lacks shows its first picture. "CODE-down" is the picture of the pressed button.
class ImageButtonColorHandler : public BaseButtonColorHandler {
public:
    ImageButtonColorHandler() { palette = "ButtonColorPalette"; }

private:
    void ApplyColor(const Palette& looks, const std::string& code) override {
        const bool takeFirst = !looks.sprites.Contains(code) && !looks.sprites.IsEmpty();
        // Both lookups share this key, so a code that falls back to "grey" also gets "grey-down"
        // and the two pictures match.
        const std::string key = takeFirst ? (*looks.sprites.begin()).key : code;
        Ref(Object().Get<Image>())->sprite = looks.GetSprite(key);
        if (auto* button = Object().Get<Button>()) button->pressedSprite = looks.GetSprite(key + "-down");
    }
};
COMPONENT(ImageButtonColorHandler)

// A code that the palette lacks shows the letters as the template has them.
class TextButtonColorHandler : public BaseButtonColorHandler {
public:
    TextButtonColorHandler() { palette = "ButtonColorFontPalette"; }

private:
    void ApplyColor(const Palette& looks, const std::string& code) override {
        TextStyle& style = Ref(Object().Get<Label>())->style;
        // Kept before the first overwrite; read later, it would hold a palette's colour.
        if (!defaultMaterial) defaultMaterial = {style.outlineColor};
        const FontMaterial* material = looks.materials.Find(code);
        style.outlineColor = (material ? *material : *defaultMaterial).outlineColor;
    }

    std::optional<FontMaterial> defaultMaterial;
};
COMPONENT(TextButtonColorHandler)

}  // namespace UI
