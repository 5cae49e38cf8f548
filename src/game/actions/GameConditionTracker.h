#pragma once

#include <algorithm>

#include "engine/core/Event.h"
#include "game/actions/GameEvent.h"
#include "game/data/Cell.h"
#include "game/data/GameCondition.h"

namespace Game {

// Counts how often the player did something, for quests, tutorials, sales and events alike. Its events come inside the
// merge or purchase that it counted, and it costs nothing in between. One with an unknown action never counts.
//
// A listener of its events may Dispose it or Retire it, but must not delete it. Most actions need a running world, and
// their trackers are disposed before that world is.
class GameConditionTracker : public Referable {
public:
    explicit GameConditionTracker(GameCondition condition);
    ~GameConditionTracker() override;

    // With progress 0 it first counts what is true already, such as things on the board. A saved progress already
    // includes that.
    void Start(int savedProgress = 0);
    virtual void ForceComplete();
    // Stops counting for good. The progress can still be read.
    void Dispose();

    int Progress() const { return std::min(progress, target); }
    int ActualProgress() const { return progress; }  // may be above the target, or negative
    bool IsComplete() const { return progress >= target; }
    const GameCondition& Condition() const { return condition; }
    const std::string& Action() const { return condition.action; }
    // The cell of what was counted last, for the actions that have one.
    std::optional<Cell> TryGetLastPosition() const;
    virtual std::string ToString() const;

    // Counting stops at this value. With 0 it counts without end, and completes after every amount.
    int target;

    Event<GameConditionTracker&> StartEvent;
    Event<GameConditionTracker&> UpdateEvent;
    Event<GameConditionTracker&, bool> CompleteEvent;  // true when it was complete as it started

protected:
    const GameEventHandler* Handler() const { return handler.get(); }

private:
    void Add(int amount);
    void CheckCompletion();

    const GameCondition condition;
    std::unique_ptr<GameEventHandler> handler;
    Subscription counting;
    int progress = 0;
    bool isStartPhase = false;
};

}  // namespace Game
