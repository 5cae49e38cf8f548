#pragma once

#include "game/core/GameSystem.h"
#include "game/core/components/ProductionComponents.h"
#include "game/core/messages/EntityMessageController.h"
#include "game/data/EntityDescription.h"

namespace Game {

// Strange traces. A clicked one vanishes and frees its cell; after a delay it moves unseen to a free cell, where its
// manufacture makes what the player finds there.
class CrypticTraceController : public GameSystem<CrypticTrace>, public IEntityMessageHandler {
public:
    // A final trace leads nowhere else. Every trace that comes from a save in mid search is final.
    static bool IsTraceFinal(const CrypticTrace& trace) { return trace.delay == 0; }

    bool OnMessage(const Message& message, GameEntity& entity) override;
    void OnWorldUpdate() override;

    Event<GameEntity&> DiscoveredEvent;  // it was clicked
    Event<GameEntity&> ArrivedEvent;     // its goods come out where it is now

private:
    bool HasComponent(const EntityDescription& description) const override { return description.crypticTrace; }
    void SetInitialState(CrypticTrace& trace, const EntityDescription& description) override;
    void OnItemAdded(CrypticTrace& trace) override;
    void OnItemRemoved(CrypticTrace& trace) override { std::erase(discoveringTraces, &trace); }

    void Discover(CrypticTrace& trace);
    bool TrySpawn(const CrypticTrace& trace);
    bool IsManufactureOn(const GameEntity& entity) const;

    std::vector<CrypticTrace*> discoveringTraces;
};

}  // namespace Game
