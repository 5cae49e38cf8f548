#include "ui/tools/SliderValueView.h"

#include "engine/core/ComponentClass.h"
#include "engine/ui/Slider.h"

namespace UI {

COMPONENT(SliderValueView)

void SliderValueView::OnCreated() {
    Slider* slider = Object().Get<Slider>();
    if (!slider) return LogError("{} has no slider", Object().Path());
    Show(slider->Value());
    untilDestroyed += slider->ValueChangedEvent.Subscribe([this](float value) { Show(value); });
}

void SliderValueView::Show(float value) const {
    if (text) text->SetText(fmt::format("{:.7g}", value));
}

}  // namespace UI
