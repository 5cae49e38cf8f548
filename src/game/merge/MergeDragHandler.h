#pragma once

#include "game/merge/MergeCombination.h"

namespace Game {

class GameManager;
class MergeCombinationHandler;

// Keeps the group around the entity that the player carries, and shows when it would merge.
class MergeDragHandler {
public:
    MergeDragHandler(GameManager& manager, MergeCombinationHandler& handler) : manager(manager), handler(handler) {}

    // None outside a drag.
    const MergeCombination* Combination() const { return combination ? &*combination : nullptr; }
    // Ends the group as the end of its drag would.
    void FinishDrag(bool complete);

    void Activate();
    void Update();
    void Deactivate();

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
    void UpdateHighlight();

    GameManager& manager;
    MergeCombinationHandler& handler;
    std::optional<MergeCombination> combination;
    Entities before;  // the members before the latest rebuild
    Subscriptions whileActive;
};

}  // namespace Game
