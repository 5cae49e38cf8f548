#include "scenarios/GameScenarioAction.h"

namespace App {
namespace {

Routine RunChild(GameScenarioAction* child, GameScenarioContext* context, std::size_t* ended) {
    co_await child->ExecuteForAtLeastAFrame(context);
    ++*ended;
}

}  // namespace

Routine GameScenarioAction::ExecuteForAtLeastAFrame(GameScenarioContext* context) {
    const std::int64_t firstFrame = clocks.frameCount;
    co_await Execute(context);
    if (clocks.frameCount == firstFrame) co_await NextFrame();
}

Routine GameScenarioCompositeAction::Execute(GameScenarioContext* context) {
    std::size_t ended = 0;
    RoutineHolder children;
    for (const auto& child : actions) children.StartRoutine(RunChild(child.get(), context, &ended));
    if (!CompleteCondition(ended)) co_await Until([&] { return CompleteCondition(ended); });
    children.StopRoutines();
    Dispose(*context);
}

void GameScenarioCompositeAction::Dispose(GameScenarioContext& context) {
    for (const auto& child : actions) child->Dispose(context);
}

}  // namespace App
