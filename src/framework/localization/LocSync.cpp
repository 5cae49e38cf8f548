/*
 * Redraws localized texts and pictures whenever the language event is raised. OnStart subscribes
 * the component, the event calls the UpdateValue of the concrete class, and that hands its result
 * to one of the two Show methods, which look up the target on the object anew.
 */
#include "framework/localization/LocSync.h"

#include "engine/core/ComponentClass.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/text/TextRenderer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace Orvalib {

COMPONENT(RichTextLocSync)
COMPONENT(RichTextLocMapSync)
COMPONENT(SpriteLocSync)
COMPONENT(SpriteLocalizationComponent)

void BaseLocSync::OnStart() {
    untilDestroyed += Loc::LangChangeEvent().Subscribe([this] { UpdateValue(); });
    // A component that starts before the manager is ready gets its first text from the event that
    // LocalizationManager::Init raises.
    if (Loc::IsReady()) UpdateValue();
}

void BaseLocSync::Show(std::string text) const {
    if (auto* label = Object().Get<Label>()) label->SetText(text);
    else if (auto* renderer = Object().Get<TextRenderer>()) renderer->text = std::move(text);
}

void BaseLocSync::Show(Sprite picture) const {
    if (auto* image = Object().Get<Image>()) image->SetSprite(picture);
    else if (auto* renderer = Object().Get<SpriteRenderer>()) renderer->sprite = picture;
}

void RichTextLocSync::UpdateValue() {
    if (key.id.empty()) return Show(fallback);
    // With a fallback, a missing text is only a warning; without one it is an error. An empty text
    // in the tables also gives way to the fallback.
    const std::string text = fallback.empty() ? Loc::Str(key, styleOptions) : Loc::Optional(key, styleOptions);
    Show(text.empty() ? fallback : text);
}

void RichTextLocMapSync::SetLocMap(LocalizationMap texts) {
    locMap = std::move(texts);
    UpdateValue();
}

Sprite SpriteLocalizationComponent::GetSprite() const {
    if (const Sprite* picture = localizationSpriteMap.Find(Loc::CurrentLang())) return *picture;
    throw std::out_of_range(
        fmt::format("localization: {} wasn't in dictionary", EnumTools::NameOf(Loc::CurrentLang())));
}

void SpriteLocalizationComponent::UpdateValue() {
    if (localizationSpriteMap.Contains(Loc::CurrentLang())) Show(GetSprite());
}

}  // namespace Orvalib
