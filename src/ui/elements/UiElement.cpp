#include "ui/elements/UiElement.h"

#include "engine/core/ComponentClass.h"

namespace UI {

COMPONENT(UiElement)

void UiElementFeature::ToPool() {
    // By index, because a hook may add components.
    for (std::size_t i = 0; i < Object().Components().size(); ++i)
        if (auto* feature = dynamic_cast<UiElementFeature*>(Object().Components()[i].get())) feature->OnSendToPool();
}

void UiElementFeature::OnCreated() {
    initialized = true;
    Init();
}

void UiElementFeature::OnStart() {
    started = true;
    OnEnabled();
}

void UiElementFeature::OnEnabled() {
    if (!started) return;
    subscribed = true;
    CatchUp();
    if (subscribed) Subscribe();  // what it has just shown may have switched it off
}

void UiElementFeature::OnDisabled() {
    if (std::exchange(subscribed, false)) Unsubscribe();
}

}  // namespace UI
