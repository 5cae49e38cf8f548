/*
 * Delivers messages to entities and lets rules turn one message into another. SendMessage asks the
 * listeners to that message type, then, if none reacted, the general ones, among them the
 * controllers that Prepare has found. The transmit controller is such a handler: it looks up the
 * entity's rule and calls SendMessage again, so chains of rules run as nested calls. The depth
 * counter ends chains that would never stop.
 */
#include "game/core/messages/EntityMessageController.h"

#include "game/core/board/EntityZoneController.h"

namespace Game {
namespace {

constexpr int maxDepth = 32;

// Turns a listener's answer into the flag that the listeners of one event share. The flag is only
// ever set, so a listener that does not react cannot undo the answer of another.
auto Answering(EntityMessageController::EntityMessageListener listener) {
    return [listener = std::move(listener)](const Message& message, GameEntity& target, bool& reacted) {
        if (listener(message, target)) reacted = true;
    };
}

}  // namespace

WORLD_CONTROLLER(EntityMessageController, messages)
WORLD_CONTROLLER(EntityMessageTransmitController)

void EntityMessageController::Prepare() {
    // The cast finds the handlers by their type, so a controller needs no registration of its own.
    for (BaseGameController* controller : manager->Controllers())
        if (auto* handler = dynamic_cast<IEntityMessageHandler*>(controller))
            untilDisposed += Subscribe(std::bind_front(&IEntityMessageHandler::OnMessage, handler));
}

Subscription EntityMessageController::Subscribe(EntityMessageListener listener) {
    return globalListeners.Subscribe(Answering(std::move(listener)));
}

Subscription EntityMessageController::Subscribe(EntityMessage message, EntityMessageListener listener) {
    std::unique_ptr<Listeners>& listeners = listenerMap[message];
    // The list is made for the first subscriber. It is held by pointer, so its address stays the
    // same even if the map moves its entries.
    if (!listeners) listeners = std::make_unique<Listeners>();
    return listeners->Subscribe(Answering(std::move(listener)));
}

bool EntityMessageController::SendMessage(const Message& message, GameEntity& target) {
    // With 32 calls still running, the next one is refused. The exchange lets the error be logged
    // once per runaway, not for each message refused while the calls return.
    if (depth == maxDepth && !std::exchange(runaway, true))
        LogError("The messages of {} call each other without end", target.Type());
    // This leaves before depth is raised, so the count stays balanced.
    if (runaway) return false;

    ++depth;
    bool reacted = false;
    if (const auto* listeners = listenerMap.Find(message.type)) (*listeners)->Raise(message, target, reacted);
    if (!reacted) globalListeners.Raise(message, target, reacted);
    // The outermost call has returned, so messages are delivered again.
    if (--depth == 0) runaway = false;
    return reacted;
}

bool EntityMessageTransmitController::HasComponent(const EntityDescription& description) const {
    return !description.messageTransmitterRules.empty();
}

void EntityMessageTransmitController::UpdateProperties(EntityMessageTransmitter& transmitter,
                                                       const EntityDescription& description) {
    // The first rule for a message stands; a later one is logged and ignored.
    for (const EntityMessageTransmitRule& rule : description.messageTransmitterRules)
        if (transmitter.rules.Contains(rule.source))
            LogError("{} has two rules for one message", description.entityType);
        else transmitter.rules[rule.source] = rule;
}

bool EntityMessageTransmitController::OnMessage(const Message& message, GameEntity& entity) {
    const EntityMessageTransmitter* transmitter = GetItem(entity);
    const EntityMessageTransmitRule* rule = transmitter ? transmitter->rules.Find(message.type) : nullptr;
    if (!rule) return false;

    bool reacted = false;
    // An earlier hearer's reaction may destroy a later one, hence the test for each. The |= does
    // not cut the loop short, so the others still hear the message after one has reacted.
    for (GameEntity* hearer :
         rule->hasZone ? manager->Get<EntityZoneController>()->GetEntities(entity, rule->zoneHash) : Entities{&entity})
        if (!hearer->destroyed) reacted |= manager->messages->SendMessage(rule->transmit, *hearer);
    return reacted;
}

}  // namespace Game
