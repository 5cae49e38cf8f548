#include "engine/core/ComponentClass.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"

namespace UI {

// Writes the value of the slider on its object into a label.
class SliderValueView : public Component {
public:
    Ref<Label> text;
    FIELDS(SliderValueView, text)

    void OnCreated() override {
        Slider* slider = Object().Get<Slider>();
        if (!slider) return LogError("{} has no slider", Object().Path());
        Show(slider->Value());
        untilDestroyed += slider->ValueChangedEvent.Subscribe([this](float value) { Show(value); });
    }

private:
    void Show(float value) const {
        if (text) text->SetText(fmt::format("{:.7g}", value));
    }
};
COMPONENT(SliderValueView)

}  // namespace UI
