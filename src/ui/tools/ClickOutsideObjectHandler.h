#pragma once

#include "ui/elements/UiElement.h"

namespace UI {

// Tells of every press that hits none of its targets: the moment for a tooltip or a menu to close.
class ClickOutsideObjectHandler : public UiElementFeature {
public:
    std::vector<Ref<SceneObject>> targets;  // each with all that lies below it
    FIELDS(ClickOutsideObjectHandler, targets)

    void AddTarget(SceneObject& target);
    void RemoveTarget(SceneObject& target) { std::erase(targets, Ref(&target)); }

    Event<> ClickOutsideEvent;

private:
    void Subscribe() override;
};

}  // namespace UI
