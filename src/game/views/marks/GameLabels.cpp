#include "game/views/marks/GameLabels.h"

#include <algorithm>

#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "framework/localization/Loc.h"
#include "framework/utils/EnumTools.h"
#include "game/core/GameYield.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityDescription.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/marks/GameBubbleController.h"

using Orvalib::EnumTools::NameOf;

namespace Game {
namespace {

Symbol TemplateOf(GameLabel type) { return Symbol("Label_" + NameOf(type)); }

// From the entity to the point that its view keeps for labels.
std::optional<Vector3> LabelOffset(const GameEntity& entity) {
    const GameEntityView* view = entity.view ? entity.view->View() : nullptr;
    if (!view) return {};
    if (const auto* root = view->GetExtender<GameEntityLabelRoot>(); root && root->targetTransform)
        return view->Object().LocalToWorld().Inverse().Point(root->targetTransform->Position());
    const auto* storage = view->GetExtender<ICarryContainer>();
    if (!storage || entity.description.category != EntityCategory::Creature) return {};
    return storage->GetPosition(view->Object());
}

}  // namespace

COMPONENT(GameLabelView)
COMPONENT(GameEntityLabelRoot)
WORLD_CONTROLLER(GameEntityLabelsController)
WORLD_CONTROLLER(GameCellLabelsController)

void GameLabelView::OnCreated() {
    EffectView::OnCreated();
    absoluteCorrectionBuffered = Root().absoluteCorrection;
}

void GameLabelView::SetTarget(GameEntity& entity) {
    Root().follow = true;
    Root().SetTarget(&entity);
    OnLateUpdate();
}

// The entity's view may move the point for its labels, as that of a newborn keeper does while this leaps.
void GameLabelView::OnLateUpdate() {
    const GameEntity* entity = Root().Target();
    const std::optional<Vector3> offset = entity ? LabelOffset(*entity) : std::nullopt;
    if (!offset) return;
    Root().absoluteCorrection = *offset;
    Root().SetPosition(entity->Position());
}

void GameLabelView::Play(GameLabel type, std::string_view text) {
    textField->SetText(text.empty() ? Orvalib::Loc::Str("game_label_" + NameOf(type)) : std::string(text));
    StopRoutines();
    StartRoutine(Animate());
}

Routine GameLabelView::Animate() {
    ClipPlayer& animation = RequireComponent<ClipPlayer>();
    animation.Play();
    co_await Until([&animation] { return !animation.IsPlaying() && !App::GameTime::Pause(); });
    CompleteEvent.Raise();
}

void GameLabelView::Reset() {
    EffectView::Reset();
    Root().absoluteCorrection = absoluteCorrectionBuffered;
}

void GameEntityLabelsController::Prepare() {
    EffectsController::Prepare();
    dependencies.AddDependency(manager->Get<GameBubbleController>());
}

void GameEntityLabelsController::ShowLabel(GameLabel type, GameEntity& entity, std::string text) {
    if (!manager->GameStarted() || entity.destroyed || dependencies.IsLocked(entity)) return;
    std::deque<Task>& tasks = labelQueues[&entity].tasks;
    const Task task{type, std::move(text)};
    if (std::ranges::find(tasks, task) != tasks.end()) return;
    tasks.push_back(task);
    if (tasks.size() == 1) ShowFirst(entity);
}

void GameEntityLabelsController::ShowFirst(GameEntity& entity) {
    Queue& queue = labelQueues[&entity];
    const Task task = queue.tasks.front();
    queue.view = Take<GameLabelView>(TemplateOf(task.type));
    if (!queue.view) return Advance(entity);
    queue.completion = queue.view->CompleteEvent.Subscribe([this, &entity] { HideFirst(entity); });
    queue.view->SetTarget(entity);
    queue.view->Play(task.type, task.customText);
    ShowEvent.Raise(entity, task.type);
}

void GameEntityLabelsController::HideFirst(GameEntity& entity) {
    Queue& queue = labelQueues[&entity];
    queue.completion.End();
    std::exchange(queue.view, {})->RemoveToPool();
    HideEvent.Raise(entity, queue.tasks.front().type);
    Advance(entity);
}

void GameEntityLabelsController::Advance(GameEntity& entity) {
    std::deque<Task>& tasks = labelQueues[&entity].tasks;
    tasks.pop_front();
    if (tasks.empty() || entity.destroyed) labelQueues.Remove(&entity);
    else ShowFirst(entity);
}

void GameCellLabelsController::ShowLabel(GameLabel type, Cell cell, std::string text) {
    for (auto [view, label] : shown)
        if (label.cell == cell && label.type == type && label.text == text) return;
    GameLabelView* view = Take<GameLabelView>(TemplateOf(type));
    if (!view) return;
    shown[view] = {cell, type, text, view->CompleteEvent.Subscribe([this, view] {
                       shown.Remove(view);
                       view->RemoveToPool();
                   })};
    view->Root().SetPosition(cell);
    view->Play(type, text);
}

void GameCellLabelsController::ShowLabel(GameLabel type, const Cells& cells) {
    for (const Cell cell : cells) ShowLabel(type, cell);
}

bool GameCellLabelsController::IsShownNear(Cell cell, GameLabel type) const {
    constexpr int reach = 4;  // a label is that many cells wide
    for (auto [view, label] : shown)
        if (label.type == type && std::max(std::abs(label.cell.x - cell.x), std::abs(label.cell.y - cell.y)) <= reach)
            return true;
    return false;
}

}  // namespace Game
