#pragma once

#include "engine/core/OwnerMap.h"
#include "engine/data/Types.h"
#include "engine/ui/Canvas.h"
#include "framework/modules/BaseComponent.h"

namespace App {

ENUM(ScreenLockType, transparent, dark, black)

// One overlay over the whole screen. It is shown, and takes every touch and the back key, for as long as anybody holds
// it. Then it clears away softly.
class ScreenLocker : public Orvalib::BaseComponent {
public:
    void OnEnabled() override;

    ScreenLockType type = ScreenLockType::transparent;
    Ref<CanvasGroup> content;
    OwnerFlag owners;

    FIELDS(ScreenLocker, type, content)

private:
    void Cover();
    void Clear();
};

// Keeps the player's fingers off while something long goes on: a stage loads, a purchase is made.
class ScreenlockManager : public Orvalib::BaseComponent {
public:
    // An owner holds an overlay once, however often it asks.
    void AddProcess(Owner process, ScreenLockType type) { Locker(type).owners.Set(process, true); }
    void RemoveProcess(Owner process);  // from every overlay
    Contribution Hold(Owner process, ScreenLockType type) { return Locker(type).owners.Hold(process, true); }
    bool IsLocked(ScreenLockType type) { return Locker(type).owners.Composed(); }

    void OnCreated() override;

private:
    ScreenLocker& Locker(ScreenLockType type);

    OrderedMap<ScreenLockType, ScreenLocker*> map;
};

}  // namespace App
