#pragma once

#include "game/merge/MergeCombination.h"

namespace Game {

class GameManager;
class MergeCombinationHandler;

// Keeps the group around the entity that the player carries.
class MergeDragHandler {
public:
    MergeDragHandler(GameManager& manager, MergeCombinationHandler& handler) : manager(manager), handler(handler) {}

    // The group around the carried entity, or none outside a drag.
    const MergeCombination* Combination() const { return combination ? &*combination : nullptr; }
    // Ends the group as the end of its drag would.
    void FinishDrag(bool complete);

    void Activate();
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

    GameManager& manager;
    MergeCombinationHandler& handler;
    std::optional<MergeCombination> combination;
    Subscriptions whileActive;
};

}  // namespace Game
