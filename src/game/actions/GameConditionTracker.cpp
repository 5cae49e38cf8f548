#include "game/actions/GameConditionTracker.h"

#include "game/actions/GameEventHandler.h"

namespace Game {

GameConditionTracker::GameConditionTracker(GameCondition given)
    : target(given.count),
      condition(std::move(given)),
      handler(GameEvent::CreateHandler(condition.action, condition.filter)) {}

GameConditionTracker::~GameConditionTracker() = default;

void GameConditionTracker::Start(int savedProgress) {
    if (handler && handler->action.changesElsewhere && savedProgress < target) savedProgress = 0;
    progress = savedProgress;
    isStartPhase = true;
    if (handler) {
        counting = handler->IncrementEvent.Subscribe([this](int amount) { Add(amount); });
        handler->StartTracking();
    }
    StartEvent.Raise(*this);
    if (savedProgress != 0) CheckCompletion();
    else if (handler) handler->InitialCheck();
    isStartPhase = false;
}

void GameConditionTracker::ForceComplete() {
    progress = target;
    UpdateEvent.Raise(*this);
    CheckCompletion();
}

void GameConditionTracker::Dispose() {
    if (handler) handler->StopTracking();
}

void GameConditionTracker::Add(int amount) {
    if (IsComplete() && target != 0) return;
    progress += amount;
    UpdateEvent.Raise(*this);
    CheckCompletion();
}

void GameConditionTracker::CheckCompletion() {
    if (IsComplete()) CompleteEvent.Raise(*this, isStartPhase);
}

std::optional<Cell> GameConditionTracker::TryGetLastPosition() const {
    if (!handler || !handler->action.hasPosition) return std::nullopt;
    return handler->lastHandledPosition;
}

std::string GameConditionTracker::ToString() const {
    return fmt::format("[GameAction] {} {}: {}/{}", condition.action, condition.filter, progress, target);
}

}  // namespace Game
