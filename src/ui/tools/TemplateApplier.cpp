#include "ui/tools/TemplateApplier.h"

#include "engine/core/ComponentClass.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace UI {
namespace {

template <class Target, auto elements, auto apply>
struct Link : TemplateElementLink {
    bool ApplyTemplateElement(const Palette& style) override {
        const auto* element = (style.*elements).Find(elementId);
        if (Target* target = Object().template Get<Target>(); target && element) apply(*target, *element);
        return element;
    }
};

void SetSprite(Image& image, const Sprite& sprite) { image.sprite = sprite; }
void SetTint(Image& image, const Color& color) { image.color = color; }
void SetFontColor(Label& label, const Color& color) { label.style.color = color; }
void SetFontMaterial(Label& label, const FontMaterial& material) { label.style.outlineColor = material.outlineColor; }

struct TemplateLinkSprite : Link<Image, &Palette::sprites, SetSprite> {};
struct TemplateLinkSpriteColor : Link<Image, &Palette::colors, SetTint> {};
struct TemplateLinkFontColor : Link<Label, &Palette::colors, SetFontColor> {};
struct TemplateLinkFontMaterial : Link<Label, &Palette::materials, SetFontMaterial> {};

}  // namespace

COMPONENT(TemplateApplier)
COMPONENT(TemplateLinkSprite)
COMPONENT(TemplateLinkSpriteColor)
COMPONENT(TemplateLinkFontColor)
COMPONENT(TemplateLinkFontMaterial)

void TemplateApplier::SetTemplate(TemplateName value) {
    style = value;
    ApplyTemplates();
}

void TemplateApplier::ApplyTemplates() const {
    if (style.IsEmpty()) return;
    const std::vector<std::string> ids = GetAllIds();
    for (TemplateElementLink* link : Object().GetInTree<TemplateElementLink>())
        if (std::ranges::count(ids, link->elementId) && !link->ApplyTemplateElement(Palette::Get(style)))
            LogError("\"{}\" wrong element for template link selected!", link->Object().name);
}

std::vector<std::string> TemplateApplier::GetAllIds() const {
    const Palette& palette = Palette::Get(style);
    std::vector<std::string> ids;
    for (const auto [id, sprite] : palette.sprites) ids.push_back(id);
    for (const auto [id, color] : palette.colors) ids.push_back(id);
    for (const auto [id, material] : palette.materials) ids.push_back(id);
    return ids;
}

}  // namespace UI
