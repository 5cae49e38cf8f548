/*
 * Writes captions, localized texts, countdowns and progress into the interface. A BaseUiLocSync
 * fetches its text on Subscribe and at each language change, and its subclass passes it on to the
 * caption. TimerView runs a coroutine between Subscribe and Unsubscribe that asks its provider for
 * the time.
 */
#include "ui/features/Labels.h"

#include "app/localization/TimeFormat.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Image.h"
#include "framework/utils/OStringUtils.h"
#include "ui/elements/Palette.h"
#include "ui/features/CustomButtonUiView.h"

using namespace Orvalib;

namespace UI {

COMPONENT(UiLabelView)
COMPONENT(TimerView)
COMPONENT(UiProgressBarView)

void UiLabelView::SetLabel(std::string_view text) {
    label->SetText(text);
    if (KeepPreferredValues && label->style.minSize == 0)
        for (const int axis : {0, 1}) label->Rectangle().SetSize(axis, label->PreferredSize(axis));
    // Raised last, so that listeners find the new text and size in place.
    UpdateEvent.Raise();
}

void UiLabelView::SetFeatureActive(bool value) {
    UiElementFeature::SetFeatureActive(value);
    label->Object().SetActive(value);
}

void BaseUiLocSync::Subscribe() {
    // Until Loc is ready the element keeps what it shows; the subscription is made regardless, so
    // a later LangChangeEvent still updates it.
    if (Loc::IsReady()) UpdateValue();
    whileEnabled += Loc::LangChangeEvent().Subscribe([this] { UpdateValue(); });
}

void BaseUiLocSync::UpdateValue() {
    // An empty key leaves the present text alone.
    if (!key.id.empty()) OnUpdateValue(Loc::Str(key, tagsData));
}

class UiLabelLocSync : public BaseUiLocSync {
    void OnUpdateValue(const std::string& text) override { Ref(Feature<UiLabelView>())->SetLabel(text); }
};
COMPONENT(UiLabelLocSync)

class UiButtonLocSync : public BaseUiLocSync {
    void OnUpdateValue(const std::string& text) override { Ref(Feature<CustomButtonUiView>())->SetLabel(text); }
};
COMPONENT(UiButtonLocSync)

// Shows the palette's picture for the player's language, else that for the default one.
class LocalizedSpriteLocSync : public BaseUiLocSync {
public:
    TemplateName palette;
    Locale defaultLocale = Locale::en;
    FIELDS(LocalizedSpriteLocSync, palette, defaultLocale)

    void UpdateValue() override {
        // The first match ends the search. If the palette has neither language, the image keeps
        // its picture.
        for (const Locale locale : {Loc::CurrentLang(), defaultLocale})
            if (const Sprite* picture = Palette::Get(palette).sprites.Find(EnumTools::NameOf(locale)))
                return Ref(Object().Get<Image>())->SetSprite(*picture);
    }

private:
    // The base declares this pure, but the UpdateValue above replaces its caller.
    void OnUpdateValue(const std::string&) override {}
};
COMPONENT(LocalizedSpriteLocSync)

void TimerView::SetValueProvider(std::function<std::int64_t()> milliseconds) {
    valueProvider = std::move(milliseconds);
    // Shows a new provider's time without waiting for the next tick, and without a TimerEvent.
    // While disabled, the first tick after Subscribe does it.
    if (IsSubscribed()) ShowValue();
}

void TimerView::ShowValue() {
    currentValue = valueProvider ? valueProvider() : 0;
    textField->SetText(App::TimeFormat::Timer(currentValue));
}

Routine TimerView::Tick() {
    while (true) {
        // Comes before the event, so that handlers read the fresh CurrentValue.
        ShowValue();
        TimerEvent.Raise();
        co_await Seconds(timeGap);
    }
}

void UiProgressBarView::SetProgress(int current, int max, std::string_view format) {
    // 3 of 10 gives 0.3; the cast prevents an integer division, which would give 0. A max of 0
    // skips the division, yet the label still gets both numbers.
    SetProgress(max > 0 ? static_cast<float>(current) / max : 0);
    label->SetText(OStringUtils::Substitute(format, current, max));
}

}  // namespace UI
