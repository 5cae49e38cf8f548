#pragma once

#include "engine/core/OwnerMap.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/utils/ReactionEvent.h"

namespace App {

// The back key of the phone, Escape on a keyboard. Who came last is asked first: a dialog before its stage.
class BackButtonFeature {
public:
    void Init(RoutineHolder& holder) { holder.StartRoutine(WatchKey()); }

    Orvalib::LIFOReactionEvent<> PressEvent;

    // The back button is ignored while any owner holds a lock.
    void LockBackButton(Owner owner) { backButtonLock.Set(owner, true); }
    void UnlockBackButton(Owner owner) { backButtonLock.Remove(owner); }

private:
    Routine WatchKey();

    OwnerFlag backButtonLock;
};

// What the device offers beside the screen.
class NativeFeaturesManager : public Orvalib::BaseAppModule {
public:
    BackButtonFeature& BackButton() { return backButton; }

    Routine Init() override;

private:
    BackButtonFeature backButton;
};

}  // namespace App
