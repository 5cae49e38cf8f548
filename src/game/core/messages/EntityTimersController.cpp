#include "framework/utils/TimeTools.h"
#include "game/core/GameSystem.h"
#include "game/core/components/MergeComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Runs the clocks of entities, which say "timer" and "timerSleep" to them in turn. They stand still while the player
// is away.
class EntityTimersController : public GameSystem<EntityTimers> {
public:
    void OnFastForward(float seconds) override {
        ForEach([seconds](EntityTimers& timers) {
            for (auto [name, timer] : timers.timersMap)
                if (timer.nextTimestamp.IsSet()) timer.nextTimestamp += static_cast<std::int64_t>(seconds * 1000);
        });
    }

    void OnWorldUpdate() override {
        // If a message removes an entity, the next one is skipped here and ticks in the next frame.
        ForEach([this](EntityTimers& timers) {
            for (auto [name, timer] : timers.timersMap)
                if (!timers.entity->destroyed) Tick(timer, *timers.entity);
        });
    }

private:
    bool HasComponent(const EntityDescription& description) const override { return description.timers.has_value(); }
    void UpdateProperties(EntityTimers& timers, const EntityDescription& description) override {
        timers.UpdateTimersProperties(*description.timers);
    }

    // After a pause a timer catches up, one period a frame.
    void Tick(EntityTimer& timer, GameEntity& entity) const {
        const UnixMoment now = Orvalib::TimeTools::Now();
        if (now < timer.nextTimestamp) return;
        if (!timer.nextTimestamp.IsSet()) timer.nextTimestamp = now;

        timer.isActive = !timer.isActive || timer.sleepInterval <= 0;
        timer.nextTimestamp += timer.isActive ? timer.interval : timer.sleepInterval;
        const EntityMessage message = timer.isActive ? EntityMessage::timer : EntityMessage::timerSleep;
        manager->messages->SendMessage({message, TimerMessageData{timer.nameHash}}, entity);
    }
};

WORLD_CONTROLLER(EntityTimersController)

}  // namespace Game
