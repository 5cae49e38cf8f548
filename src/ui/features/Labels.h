#pragma once

#include <functional>

#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "framework/localization/LocSync.h"
#include "ui/elements/UiElement.h"

// The features that show a text.
namespace UI {

// The caption of an element, for features that must know when it changes.
class UiLabelView : public UiElementFeature {
public:
    Ref<Label> label;
    bool KeepPreferredValues = true;  // the rectangle takes the size of the text, unless the text shrinks to fit

    FIELDS(UiLabelView, label, KeepPreferredValues)

    const std::string& Text() const { return label->Text(); }
    void SetLabel(std::string_view text);
    void SetFeatureActive(bool value) override;

    Event<> UpdateEvent;
};

// Keeps something of its element in the player's language while the element is enabled.
class BaseUiLocSync : public UiElementFeature, public Orvalib::ILocSync {
public:
    void UpdateValue() override;

    Orvalib::StylesMap tagsData;  // what the style tags in the text stand for
    FIELDS(BaseUiLocSync, key, tagsData)

protected:
    virtual void OnUpdateValue(const std::string& text) = 0;
    void Subscribe() override;
};

// A countdown: while it is enabled it asks for a time and writes it, at once and then after every gap.
class TimerView : public UiElementFeature {
public:
    Ref<Label> textField;
    float timeGap = 1;

    FIELDS(TimerView, textField, timeGap)

    void SetValueProvider(std::function<std::int64_t()> milliseconds);
    std::int64_t CurrentValue() const { return currentValue; }

    Event<> TimerEvent;  // after each tick

private:
    void Subscribe() override { ticking = StartRoutine(Tick()); }
    void Unsubscribe() override { StopRoutine(ticking); }
    Routine Tick();
    void ShowValue();

    std::function<std::int64_t()> valueProvider;
    std::int64_t currentValue = 0;
    RoutineRef ticking;
};

// A bar with "3/10" on it.
class UiProgressBarView : public UiElementFeature {
public:
    Ref<Slider> slider;
    Ref<Label> label;

    FIELDS(UiProgressBarView, slider, label)

    float Progress() const { return slider->NormalizedValue(); }
    void SetProgress(float share) { slider->SetNormalizedValue(share); }
    // Without a maximum the bar is empty.
    void SetProgress(int current, int max, std::string_view format = "{0}/{1}");
};

}  // namespace UI
