#pragma once

#include <variant>

#include "game/core/GameSystem.h"
#include "game/core/components/MergeComponents.h"
#include "game/data/EntityMessage.h"

namespace Game {

struct TimerMessageData {
    int senderHash = 0;  // of the timer's name
};

// A message as it is sent: "unlockMist" carries the gate's type, "timer" and "timerSleep" their timer.
struct Message {
    using Data = std::variant<std::monostate, EntityType, TimerMessageData>;

    Message(EntityMessage type, Data data = {}) : type(type), data(std::move(data)) {}

    bool operator==(EntityMessage other) const { return type == other; }
    // The message's data if it is the wanted message; null also for one that a rule of the entity table has forwarded.
    template <class T>
    const T* TryGetData(EntityMessage wanted) const {
        return type == wanted ? std::get_if<T>(&data) : nullptr;
    }

    EntityMessage type;
    Data data;
};

// A world controller that derives from this, publicly, hears every message to every entity, also after another has
// reacted and perhaps removed the entity. It answers whether it reacted.
class IEntityMessageHandler {
public:
    virtual bool OnMessage(const Message& message, GameEntity& entity) = 0;

protected:
    ~IEntityMessageHandler() = default;
};

// Carries what the player and other entities say to an entity: "click", "bought", "timer".
class EntityMessageController : public BaseGameController {
public:
    using EntityMessageListener = std::function<bool(const Message& message, GameEntity& target)>;

    // Returns whether anybody reacted. Handlers may send messages in turn.
    bool SendMessage(const Message& message, GameEntity& target);

    Subscription Subscribe(EntityMessageListener listener);
    // Listeners to one message hear it first. When one of them reacts, the listeners to all messages do not hear it.
    Subscription Subscribe(EntityMessage message, EntityMessageListener listener);

    void Prepare() override;

private:
    using Listeners = Event<const Message&, GameEntity&, bool&>;

    OrderedMap<EntityMessage, std::unique_ptr<Listeners>> listenerMap;
    Listeners globalListeners;
    int depth = 0;         // of messages sent by handlers
    bool runaway = false;  // rules that call each other: nothing more is delivered until the first message returns
};

// Lets the entity table wire messages together: an entity that hears one says another, to itself or to a zone.
class EntityMessageTransmitController : public GameSystem<EntityMessageTransmitter>, public IEntityMessageHandler {
public:
    bool OnMessage(const Message& message, GameEntity& entity) override;

private:
    bool HasComponent(const EntityDescription& description) const override;
    void UpdateProperties(EntityMessageTransmitter& transmitter, const EntityDescription& description) override;
};

}  // namespace Game
