#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"

namespace UI {

// A bar that fills, with a few words on it.
class ProgressBar : public Component {
public:
    float Progress() const { return slider->Value(); }
    void SetProgress(float progress) { slider->SetValue(progress); }
    void SetLabel(std::string_view text) { label->SetText(text); }

    Ref<Slider> slider;
    Ref<Label> label;

    FIELDS(ProgressBar, slider, label)
};

}  // namespace UI
