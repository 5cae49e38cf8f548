#include "game/land/goods/CrypticTraceController.h"

#include "app/GameTime.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/land/storage/ManufactureController.h"
#include "game/touch/SelectionController.h"

namespace Game {
namespace {

using State = CrypticTrace::State;

// With no more empty cells than these, a trace waits.
constexpr int crowdedBoard = 3;

float DrawDelay(const EntityDescription& description) {
    return description.crypticTraceDelay ? description.crypticTraceDelay->GetRandomValue() : 0;
}

}  // namespace

WORLD_CONTROLLER(CrypticTraceController)

void CrypticTraceController::SetInitialState(CrypticTrace& trace, const EntityDescription& description) {
    trace.delay = trace.timeLeft = DrawDelay(description);
}

// A trace that was saved while it waited for room is in the state Spawning, with its manufacture still off.
void CrypticTraceController::OnItemAdded(CrypticTrace& trace) {
    if (trace.state == State::NotDiscovered) return;
    if (trace.entity->view) trace.entity->view->SetVisible(false);
    if (trace.state == State::Discovering || !IsManufactureOn(*trace.entity)) discoveringTraces.push_back(&trace);
}

bool CrypticTraceController::IsManufactureOn(const GameEntity& entity) const {
    const auto processes = manager->Get<ManufactureController>()->GetProcesses(entity);
    return !processes.empty() && !processes.front()->isDisabled;
}

// A trace that left dry ground would stay locked, and could never give its goods.
bool CrypticTraceController::OnMessage(const Message& message, GameEntity& entity) {
    CrypticTrace* trace = message == EntityMessage::click ? GetItem(entity) : nullptr;
    if (!trace || trace->state != State::NotDiscovered || fieldController->IsEntityLocked(entity)) return false;
    DiscoveredEvent.Raise(entity);
    Discover(*trace);
    return true;
}

void CrypticTraceController::Discover(CrypticTrace& trace) {
    GameEntity& entity = *trace.entity;
    trace.state = State::Discovering;
    if (trace.delay == 0) trace.delay = DrawDelay(entity.description);
    else trace.timeLeft = trace.delay;
    discoveringTraces.push_back(&trace);
    entity.layerInteraction->SetLayerChild(false);
    manager->selectionController->Deselect();
}

void CrypticTraceController::OnWorldUpdate() {
    for (std::size_t left = discoveringTraces.size(); left > 0; left = std::min(left - 1, discoveringTraces.size())) {
        CrypticTrace& trace = *discoveringTraces[left - 1];
        trace.timeLeft -= App::GameTime::DeltaTime();
        if (trace.timeLeft > 0) continue;
        trace.state = State::Spawning;
        if (TrySpawn(trace)) std::erase(discoveringTraces, &trace);
    }
}

bool CrypticTraceController::TrySpawn(const CrypticTrace& trace) {
    GameEntity& entity = *trace.entity;
    ManufactureController& manufactures = *manager->Get<ManufactureController>();
    const std::optional<int> process = manufactures.TryGetFirstProcessId(entity);
    if (!process || (!IsTraceFinal(trace) && fieldController->EmptyCellCount() <= crowdedBoard)) return false;

    if (const auto cell = IsTraceFinal(trace) ? std::nullopt : fieldController->TryGetRandomEmptyCell()) {
        entity.layerInteraction->SetSnapTarget(*cell);
        entity.SetCell(*cell);
    }
    manufactures.EnableProcess(entity, *process);
    ArrivedEvent.Raise(entity);
    return true;
}

}  // namespace Game
