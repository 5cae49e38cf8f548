#include "app/GameTime.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "framework/utils/TimeTools.h"

using namespace Orvalib;

namespace App {
namespace {

struct TimeLocks {
    OwnerFlag owners;
    Subscription stopsClock = owners.ChangedEvent.Subscribe([](bool locked) { clocks.gameLocked = locked; });
};

OwnerFlag& Locks() { return Frame::Current().Room<TimeLocks>().owners; }

}  // namespace

void GameTime::AddTimeLock(Owner owner) { Locks().Set(owner, true); }
void GameTime::RemoveTimeLock(Owner owner) { Locks().Remove(owner); }
Contribution GameTime::HoldTimeLock(Owner owner) { return Locks().Hold(owner, true); }

std::vector<Owner> GameTime::GetLocks() {
    std::vector<Owner> owners;
    for (const auto& entry : Locks().Entries()) owners.push_back(entry.owner);
    return owners;
}

COMPONENT(TimeController)
APP_MODULE(TimeController, time)

void TimeController::OnCreated() { globalTime = TimeTools::Now(); }

void TimeController::OnLateUpdate() {
    globalDeltaTime = TimeTools::Now() - std::exchange(globalTime, TimeTools::Now());
}

}  // namespace App
