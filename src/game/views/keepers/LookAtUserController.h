#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/KeeperComponents.h"
#include "game/views/entity/GameEntityViewComponent.h"

class KeeperRenderer;

namespace Game {

// Turns a keeper's head to the player, on top of whatever it plays. It runs on engine time, and needs no entity.
class DragonLook : public GameEntityViewComponent {
public:
    bool lookInCamera = false;
    bool testLook = false;  // looks all the time, to try the settings
    Vector3 offset{};       // how it holds its head meanwhile: degrees of nod, turn and tilt
    FIELDS(DragonLook, lookInCamera, testLook, offset)

    void OnCreated() override;
    void OnLateUpdate() override;
    void Reset() override { lookInCamera = false; }

private:
    Ref<KeeperRenderer> model;
    float progress = 0;  // seconds of the turn
};

// Now and then a keeper that idles, or flies towards the player, looks at them. A world without views has none.
class LookAtUserController : public GameSystem<LookAtUser> {
public:
    // Makes the keeper look at the player as soon as it can, for this many seconds; 0 for the usual time.
    void ForceLook(const GameEntity& keeper, float overriddenTime = 0);
    bool CanLook(const LookAtUser& item) const;
    static void SetLook(const LookAtUser& item, bool value);

private:
    bool HasComponent(const EntityDescription& description) const override;
    void OnItemAdded(LookAtUser& item) override;
    void OnItemRemoved(LookAtUser& item) override { StopRoutine(item.routine); }

    Routine Look(LookAtUser* item);
};

}  // namespace Game
