#include "ui/tools/ClickOutsideObjectHandler.h"

#include "engine/core/ComponentClass.h"
#include "engine/ui/PointerRouter.h"

namespace UI {

COMPONENT(ClickOutsideObjectHandler)

void ClickOutsideObjectHandler::AddTarget(SceneObject& target) {
    RemoveTarget(target);
    targets.push_back(&target);
}

void ClickOutsideObjectHandler::Subscribe() {
    whileEnabled += PointerRouter::Current().PressEvent.Subscribe([this](SceneObject* hit) {
        const auto holdsHit = [&](const Ref<SceneObject>& target) { return target && IsWithin(*hit, *target); };
        if (!hit || std::ranges::none_of(targets, holdsHit)) ClickOutsideEvent.Raise();
    });
}

}  // namespace UI
