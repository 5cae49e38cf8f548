#pragma once

#include <vector>

#include "engine/core/OwnerMap.h"
#include "framework/modules/BaseComponent.h"

namespace App {

// The time of the world. It stands still while anyone holds a lock: a dialog that pauses, a level that ends.
class GameTime {
public:
    // Seconds of this frame; 0 from the moment a lock is taken.
    static float DeltaTime() { return Pause() ? 0 : static_cast<float>(clocks.engineDelta); }
    static bool Pause() { return clocks.gameLocked; }

    // An owner holds one lock, however often it asks.
    static void AddTimeLock(Owner owner);
    static void RemoveTimeLock(Owner owner);
    static Contribution HoldTimeLock(Owner owner);
    static std::vector<Owner> GetLocks();
};

// Measures the device's time between the last two frames, whatever stood still in them.
class TimeController : public Orvalib::BaseComponent {
public:
    std::int64_t GlobalDeltaTimeMs() const { return globalDeltaTime; }
    float GlobalDeltaTime() const { return static_cast<float>(globalDeltaTime) / 1000; }

    void OnCreated() override;
    void OnLateUpdate() override;

private:
    UnixMoment globalTime;
    std::int64_t globalDeltaTime = 0;
};

}  // namespace App
