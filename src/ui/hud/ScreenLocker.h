#pragma once

#include "engine/core/OwnerMap.h"
#include "ui/dialogs/DialogCacher.h"
#include "ui/hud/HudViewId.h"

namespace UI {

// Freezes the stage while a lesson wants the player to press one button: the board becomes a still picture that takes
// no touch, and the HUD shows only what some owner allows. It steps aside while a dialog is open. (App::ScreenLocker is
// the overlay of the loading.)
class ScreenLocker : public Component {
public:
    // An owner holds one mask. On a stage without an interface both do nothing.
    static void Require(Owner responsibleObject, HudViewId hudFilter);
    static void Cancel(Owner responsibleObject);

    bool NeedLockScreen() const;

    Ref<DialogCacher> dialogCacher;
    Ref<SceneObject> view;
    FIELDS(ScreenLocker, dialogCacher, view)

    void OnEnabled() override;

private:
    static ScreenLocker* Current();
    void UpdateView();

    OwnerMap<HudViewId, std::bit_or<>> responsibleObjects;
};

}  // namespace UI
