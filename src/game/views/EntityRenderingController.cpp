#include "game/views/EntityRenderingController.h"

#include "app/assets/ResourcesProvider.h"
#include "engine/render/SortingHandler.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/entity/GameEntityViewFactory.h"

namespace Game {

WORLD_CONTROLLER(EntityRenderingController)

static GameEntityViewFactory* Factory() { return App::ResourcesProvider::EntityViewFactory; }

bool EntityRenderingController::HasComponent(const EntityDescription& description) const {
    return !description.view.empty() && Factory();
}

void EntityRenderingController::UpdateProperties(ViewComponent& component, const EntityDescription&) {
    component.entity->view = &component;
}

void EntityRenderingController::SetInitialState(ViewComponent& component, const EntityDescription&) {
    component.bornAnimationRequired = manager->GameStarted();
}

void EntityRenderingController::OnItemAdded(ViewComponent& component) {
    GameEntity& entity = *component.entity;
    GameEntityView& view = Factory()->CreateView(entity.description, entity.Object());
    for (const EntityType& type : entity.description.preloading)
        if (const EntityDescription* coming = EntityFactory::Current().GetEntityDescription(type))
            Factory()->Preload(coming->view);

    const auto update = [this, &component] { updating.push_back(&component); };
    if (view.WantsUpdates()) update();
    else component.whileAttached += view.UpdatesWantedEvent.Subscribe(update);
    if (view.HasWatchers()) watching.push_back(&component);
    component.Attach(view);
    if (component.bornAnimationRequired) component.PlayBornAnimation();
    ApplySorting(component);
}

void EntityRenderingController::OnItemRemoved(ViewComponent& component) {
    if (component.view) component.view->OnRemove();
}

void EntityRenderingController::OnWorldUpdate() {
    std::erase_if(updating, [](const Ref<ViewComponent>& each) { return !each || each->entity->destroyed; });
    for (std::size_t i = 0; i < updating.size(); ++i)
        if (updating[i] && updating[i]->view) updating[i]->view->OnWorldUpdate();
    WatchSome();
}

void EntityRenderingController::WatchSome() {
    constexpr std::size_t mostPerFrame = 48;
    for (auto left = std::min(watching.size(), mostPerFrame); left > 0; --left) {
        if (nextWatching >= watching.size()) nextWatching = 0;
        const Ref<ViewComponent> each = watching[nextWatching];
        if (!each || each->entity->destroyed) {
            watching.erase(watching.begin() + static_cast<long>(nextWatching));
            continue;
        }
        ++nextWatching;
        if (each->view) each->view->Watch();
    }
}

void EntityRenderingController::OnWorldLateUpdate() {
    for (std::size_t i = 0; i < updating.size(); ++i)
        if (updating[i] && updating[i]->view) updating[i]->view->OnWorldLateUpdate();
}

// Runs in the engine's late update, because tweens move entities after the world loop and while it is paused.
void EntityRenderingController::OnLateUpdate() {
    for (const Ref<ViewComponent>& component : toBeSorted)
        if (component) ApplySorting(*component);
    toBeSorted.clear();
}

void EntityRenderingController::SetSorting(GameEntity& entity, int order) {
    if (entity.view && std::exchange(entity.view->sortingOrder, order) != order) Mark(*entity.view);
}

void EntityRenderingController::SetSortingOffset(GameEntity& entity, int offset) {
    if (entity.view && std::exchange(entity.view->sortingOffset, offset) != offset) Mark(*entity.view);
}

void EntityRenderingController::Mark(ViewComponent& component) {
    if (!std::exchange(component.toBeSorted, true)) toBeSorted.push_back(&component);
}

void EntityRenderingController::ApplySorting(ViewComponent& component) {
    component.toBeSorted = false;
    if (!component.view) return;
    component.sorting->SetSortingLayer(EngineLayer(component.SortLayer()));
    component.sorting->SetSortingOrder(component.sortingOrder + component.sortingOffset);
}

}  // namespace Game
