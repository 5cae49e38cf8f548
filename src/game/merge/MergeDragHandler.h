#pragma once

#include "game/merge/MergeCombination.h"

namespace Game {

class GameManager;
class MergeCombinationHandler;

// Keeps the group around the entity that the player carries. Its members pulse while it would merge.
class MergeDragHandler {
public:
    MergeDragHandler(GameManager& manager, MergeCombinationHandler& handler) : manager(manager), handler(handler) {}

    // The group around the carried entity, or none outside a drag.
    const MergeCombination* Combination() const { return combination ? &*combination : nullptr; }
    // Ends the group as the end of its drag would.
    void FinishDrag(bool complete);

    void Activate();
    void Update();
    void Deactivate();

    Event<> GroupChangedEvent;                     // it has begun, was built anew or has ended
    Event<const MergeCombination&> CompleteEvent;  // as it is where the entity lands

private:
    void OnDragStart(GameEntity& entity);
    void OnDrag(GameEntity& entity);
    void OnDragEnd(GameEntity& entity, bool complete);
    void OnEntityRemoved(GameEntity& entity);

    void Rebuild();
    void Hold();
    void Release();
    static void StopPulses(const Entities& members);

    GameManager& manager;
    MergeCombinationHandler& handler;
    std::optional<MergeCombination> combination;
    Entities before;  // the members before the latest rebuild
    Subscriptions whileActive;
};

}  // namespace Game
