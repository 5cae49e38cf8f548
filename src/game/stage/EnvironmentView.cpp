#include "game/stage/EnvironmentView.h"

#include "app/assets/AssetType.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/core/ComponentClass.h"
#include "engine/render/Renderer.h"

namespace Game {

COMPONENT(EnvironmentPartView)
COMPONENT(EnvironmentView)

static EnvironmentPartViewFactory& Factory() { return *App::ResourcesProvider::EnvironmentPartViewFactory; }

void EnvironmentPartView::OnCreated() { RequireComponent<SortingGroup>(); }
int EnvironmentPartView::Layer() const { return Object().Get<SortingGroup>()->sortingLayer.Id(); }
void EnvironmentPartView::SetLayer(int layerId) {
    Object().Get<SortingGroup>()->sortingLayer = SortingLayer::WithId(layerId);
}
int EnvironmentPartView::Order() const { return Object().Get<SortingGroup>()->sortingOrder; }
void EnvironmentPartView::SetOrder(int order) { Object().Get<SortingGroup>()->sortingOrder = order; }
Rect EnvironmentPartView::GetBounds() const { return BoundsOfTree(Object()).value_or(Rect()); }

EnvironmentPartViewFactory::EnvironmentPartViewFactory()
    : BaseViewFactory({.assetTypes = {App::AssetType::EnvironmentPartView}}) {}

EnvironmentPartView& EnvironmentPartViewFactory::CreateView(std::string_view name, SceneObject& parent,
                                                            PoolsMap* pool) {
    EnvironmentPartView& part = *BaseViewFactory::CreateView<EnvironmentPartView>(name, parent, pool);
    part.id = name;
    return part;
}

void EnvironmentView::ApplyState(const State& state) {
    Clear();
    unknown = state.unknown;
    for (const auto& part : state.parts) {
        if (!Factory().HasView(part.id)) continue;
        EnvironmentPartView& view = Add(part.id, part.layer, part.order);
        view.Object().SetPosition(part.position);
        view.unknown = part.unknown;
    }
}

EnvironmentView::State EnvironmentView::GetState() const {
    State state{.unknown = unknown};
    for (const EnvironmentPartView* part : GetParts())
        state.parts.push_back({part->id, part->Layer(), part->Order(), part->Object().Position(), part->unknown});
    return state;
}

bool EnvironmentView::TryFixState(State& state) {
    return std::erase_if(state.parts, [](const auto& part) { return !Factory().HasView(part.id); }) > 0;
}

EnvironmentPartView& EnvironmentView::Add(std::string_view id, int layer, int order) {
    EnvironmentPartView& part = Factory().CreateView(id, Object());
    part.SetLayer(layer);
    part.SetOrder(order);
    return part;
}

void EnvironmentView::Clear() {
    for (EnvironmentPartView* part : GetParts()) Remove(*part);
    ClearEvent.Raise();
}

}  // namespace Game
