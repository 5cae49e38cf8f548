#pragma once

#include "engine/ui/RectTransform.h"
#include "framework/assets/BaseAssetComponent.h"

namespace UI {

// Points at the rectangle of its parent: from above, or from below where the screen has no room above.
class UiArrow : public Orvalib::BaseAssetComponent {
public:
    Ref<RectTransform> words;  // optional: they stay upright and on the screen
    FIELDS(UiArrow, Optional(words))

    void OnLateUpdate() override;
};

}  // namespace UI
