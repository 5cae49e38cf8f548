#pragma once

#include "engine/ui/Label.h"

namespace UI {

// Writes the value of the slider on its object into a label.
class SliderValueView : public Component {
public:
    Ref<Label> text;
    FIELDS(SliderValueView, text)

    void OnCreated() override;

private:
    void Show(float value) const;
};

}  // namespace UI
