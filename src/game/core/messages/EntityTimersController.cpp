#include "game/core/messages/EntityTimersController.h"

#include "framework/utils/TimeTools.h"
#include "game/core/messages/EntityMessageController.h"

namespace Game {

WORLD_CONTROLLER(EntityTimersController)

void EntityTimersController::UpdateProperties(EntityTimers& timers, const EntityDescription& description) {
    timers.UpdateTimersProperties(*description.timers);
}

void EntityTimersController::OnFastForward(float seconds) {
    ForEach([seconds](EntityTimers& timers) {
        for (auto [name, timer] : timers.timersMap)
            if (timer.nextTimestamp.IsSet()) timer.nextTimestamp += static_cast<std::int64_t>(seconds * 1000);
    });
}

void EntityTimersController::OnWorldUpdate() {
    // If a message removes an entity, the next one is skipped here and ticks in the next frame.
    ForEach([this](EntityTimers& timers) {
        for (auto [name, timer] : timers.timersMap)
            if (!timers.entity->destroyed) Tick(timer, *timers.entity);
    });
}

// After a pause a timer catches up, one period a frame.
void EntityTimersController::Tick(EntityTimer& timer, GameEntity& entity) {
    const UnixMoment now = Orvalib::TimeTools::Now();
    if (now < timer.nextTimestamp) return;
    if (!timer.nextTimestamp.IsSet()) timer.nextTimestamp = now;

    timer.isActive = !timer.isActive || timer.sleepInterval <= 0;
    timer.nextTimestamp += timer.isActive ? timer.interval : timer.sleepInterval;
    const EntityMessage message = timer.isActive ? EntityMessage::timer : EntityMessage::timerSleep;
    manager->messages->SendMessage({message, TimerMessageData{timer.nameHash}}, entity);
}

}  // namespace Game
