/*
 * Draws a rarity as a picture, a tint or a coloured word, with the picture or colour looked up in
 * a palette under the name of the enum value. The base class calls UpdateView on creation and when
 * SetRarity brings a different value, so these classes hold no state beyond the palette's name. A
 * rarity that the palette lacks leaves the picture or colour as it was.
 */
#include "ui/features/RarityViews.h"

#include "app/localization/PVLoc.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "framework/utils/EnumTools.h"
#include "ui/elements/Palette.h"

using Orvalib::EnumTools::NameOf;

namespace UI {

class UIImageRarityView : public BaseRarityView {
public:
    TemplateName config = "RarityViewConfig";
    FIELDS(UIImageRarityView, config)

private:
    void UpdateView() override {
        const Sprite* picture = Palette::Get(config).sprites.Find(NameOf(Rarity()));
        if (auto* image = Object().Get<Image>(); image && picture) image->sprite = *picture;
    }
};
COMPONENT(UIImageRarityView)

// Tints the image of its object.
class RarityTintView : public BaseRarityView {
public:
    TemplateName colors;
    FIELDS(RarityTintView, colors)

private:
    void UpdateView() override {
        // The Image is required as soon as a colour is found, while the picture view above
        // tolerates its absence.
        if (const Color* color = Palette::Get(colors).colors.Find(NameOf(Rarity())))
            Ref(Object().Get<Image>())->color = *color;
    }
};
COMPONENT(RarityTintView)

class RichTextRarityView : public BaseRarityView {
public:
    TemplateName colors = "RarityViewConfig";  // none: the label keeps its colour
    FIELDS(RichTextRarityView, colors)

    // A card that comes back from its pool may find another language.
    void OnEnabled() override { UpdateView(); }

private:
    void UpdateView() override {
        Label& label = *Ref(Object().Get<Label>());
        const std::string name = NameOf(Rarity());
        label.SetText(App::PVLoc::EntityRarity(name));
        // The word is already set by now, so an empty palette name gives up just the colour.
        if (colors.IsEmpty()) return;
        if (const Color* color = Palette::Get(colors).colors.Find(name)) label.style.color = *color;
    }
};
COMPONENT(RichTextRarityView)

}  // namespace UI
