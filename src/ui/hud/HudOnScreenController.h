#pragma once

#include <deque>

#include "ui/hud/SlideVisibilityBehavior.h"

namespace UI {

// Plays the slides of all views of a HUD together. A new play turns round the slides that it concerns, where they are,
// and lets the others run on.
class HudOnScreenController : public Component {
public:
    void Init(const std::vector<Ref<BaseHudView>>& views);
    SlideVisibilityBehavior* GetBehavior(const BaseHudView& view);

    // Starts the slides. Only `itemsToChangeVisible` are also switched on or off.
    void Play(HudViewId visibleItems, HudViewId itemsToChangeVisible, bool instantly);
    // Puts every view that is not sliding into this state at once, whatever state was recorded for it.
    void Force(HudViewId visibleItems);
    // Slides to these views, and then puts the hidden ones back at their places, switched off.
    Routine PlayReset(HudViewId visibleItems, bool instantly);

    bool IsSliding() const;

private:
    std::deque<SlideVisibilityBehavior> behaviors;
};

}  // namespace UI
