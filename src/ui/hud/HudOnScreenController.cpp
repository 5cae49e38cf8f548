/*
 * Turns masks of wanted views into slides, with one behaviour for each view. Play first prepares
 * the views that have to change and then starts them together. Force sets the starting state
 * without a visible slide, and PlayReset waits for the last slide before it tidies up.
 */
#include "ui/hud/HudOnScreenController.h"

namespace UI {

void HudOnScreenController::Init(const std::vector<Ref<BaseHudView>>& views) {
    for (const Ref<BaseHudView>& view : views) behaviors.emplace_back(*view);
}

SlideVisibilityBehavior* HudOnScreenController::GetBehavior(const BaseHudView& view) {
    const auto found = std::ranges::find(behaviors, &view, [](const auto& behavior) { return &behavior.View(); });
    return found == behaviors.end() ? nullptr : &*found;
}

void HudOnScreenController::Play(HudViewId visibleItems, HudViewId itemsToChangeVisible, bool instantly) {
    std::vector<SlideVisibilityBehavior*> selected;
    bool onlyAppear = true;
    for (SlideVisibilityBehavior& behavior : behaviors) {
        const HudViewId id = behavior.View().Id();
        const bool appear = Includes(visibleItems, id);
        // A view whose state already matches is left alone, even in the middle of a slide; only an
        // instant play takes up a sliding one again.
        if (behavior.IsAppeared() == appear && !(instantly && behavior.sliding)) continue;
        StopRoutine(behavior.sliding);
        behavior.PreparePlay(appear, Includes(itemsToChangeVisible, id));
        selected.push_back(&behavior);
        onlyAppear &= appear;
    }
    // A second loop, because each slide is told whether any view of the whole selection
    // disappears.
    for (SlideVisibilityBehavior* behavior : selected)
        behavior->sliding = StartRoutine(behavior->Play(instantly, !onlyAppear));
}

void HudOnScreenController::Force(HudViewId visibleItems) {
    for (SlideVisibilityBehavior& behavior : behaviors) {
        if (behavior.sliding) continue;
        behavior.PreparePlay(Includes(visibleItems, behavior.View().Id()), true);
        StartRoutine(behavior.Play(true, false));
    }
}

Routine HudOnScreenController::PlayReset(HudViewId visibleItems, bool instantly) {
    Play(visibleItems, HudViewId::Any, instantly);
    if (IsSliding()) co_await Until([this] { return !IsSliding(); });
    // Any counts all views as appeared, while None leaves their objects switched as they are, so
    // hidden ones go back unseen.
    Play(HudViewId::Any, HudViewId::None, true);
}

bool HudOnScreenController::IsSliding() const {
    return std::ranges::any_of(behaviors, [](const auto& behavior) { return static_cast<bool>(behavior.sliding); });
}

}  // namespace UI
