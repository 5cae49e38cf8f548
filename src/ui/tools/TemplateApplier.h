#pragma once

#include "ui/elements/Palette.h"

namespace UI {

// Takes one picture, colour or font material of a style for the image or label of its object. The kinds are
// TemplateLinkSprite, TemplateLinkSpriteColor, TemplateLinkFontColor and TemplateLinkFontMaterial.
class TemplateElementLink : public Component {
public:
    std::string elementId;
    FIELDS(TemplateElementLink, elementId)

    // False if the style has nothing of this link's kind under its id.
    virtual bool ApplyTemplateElement(const Palette& style) = 0;
};

// Restyles a screen, as for another season of an event: it hands a palette to all active links below it. A link whose
// id the palette lacks keeps its look.
class TemplateApplier : public Component {
public:
    TemplateName style;
    FIELDS(TemplateApplier, Named("template", style))

    void SetTemplate(TemplateName value);
    void ApplyTemplates() const;
    std::vector<std::string> GetAllIds() const;

    void OnStart() override { ApplyTemplates(); }
};

}  // namespace UI
