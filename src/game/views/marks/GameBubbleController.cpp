#include "game/views/marks/GameBubbleController.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "game/core/GameContentLayer.h"

namespace Game {

COMPONENT(GameBubbleView)
WORLD_CONTROLLER(GameBubbleController)

void GameBubbleView::Show(GameEntity& entity, const Orvalib::LocalizationKey& message) {
    Root().SetTarget(&entity);
    label->ShowKey(message);
    RequireComponent<ClipPlayer>().Play("Show");
}

void GameBubbleView::Disappear() {
    Root().SetTarget(nullptr);
    StartRoutine(Hide());
}

Routine GameBubbleView::Hide() {
    ClipPlayer& clips = RequireComponent<ClipPlayer>();
    clips.Play("Hide");
    co_await Until([&clips] { return !clips.IsPlaying(); });
    RemoveToPool();
}

void GameBubbleController::ShowBubble(const GameBubbleData& bubble, Owner responsibleObject) {
    HideBubble(responsibleObject);
    Task& task = map[responsibleObject];
    task.data = bubble;
    FindTarget(task);
}

void GameBubbleController::HideBubble(Owner responsibleObject) {
    if (Task* task = map.Find(responsibleObject)) Release(*task);
    map.Remove(responsibleObject);
}

void GameBubbleController::FindTarget(Task& task) {
    if (GameEntity* entity = layer->TryFindGameEntity(task.data.filter)) return SetTarget(task, *entity);
    task.waiting = layer->EntityCreatedLateEvent.Subscribe([this, &task](GameEntity& created) {
        if (task.data.filter.CheckEntity(created)) SetTarget(task, created);
    });
}

void GameBubbleController::SetTarget(Task& task, GameEntity& entity) {
    task.target = &entity;
    // Subscribe before the view does, so that the bubble fades out instead of vanishing with its entity.
    task.waiting = entity.RemoveEvent.Subscribe([this, &task](GameEntity&) {
        Release(task);
        FindTarget(task);
    });
    task.view = Take<GameBubbleView>("GameBubble");
    if (task.view) task.view->Show(entity, task.data.message);
    MakeBusy(entity);
    ShowEvent.Raise(entity);
}

void GameBubbleController::Release(Task& task) {
    task.waiting.End();
    if (const Ref<GameBubbleView> view = std::exchange(task.view, {})) view->Disappear();
    GameEntity* entity = std::exchange(task.target, nullptr);
    for (auto [responsible, other] : map)
        if (other.target == entity) return;
    if (entity) MakeFree(*entity);
}

void GameBubbleController::Dispose() {
    map.Clear();
    EffectsController::Dispose();
}

}  // namespace Game
