#include "game/views/storage/EntityStorageView.h"

#include <algorithm>

#include "app/assets/ResourcesProvider.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "game/core/GameYield.h"
#include "game/core/components/StorageComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityFactory.h"
#include "game/views/entity/EntityMaterialProxy.h"
#include "game/views/entity/Figure.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/entity/GameEntityViewFactory.h"

namespace Game {
namespace {

EntityStorage* StorageOf(const GameEntity& entity) {
    Storehouse* storehouse = entity.Get<Storehouse>();
    return storehouse ? storehouse->First() : nullptr;
}

}  // namespace

COMPONENT(EntityStorageView)

void EntityStorageView::CheckAssertions() const {
    if (!container) throw DataError("it has no container");
}

void EntityStorageView::Subscribe() {
    EntityStorage* storage = gameEntity ? StorageOf(*gameEntity) : nullptr;
    if (!storage) return;
    whileShown += storage->UpdateEvent.Subscribe([this] { UpdateContent(); });
    whileShown += gameEntity->view->OnMaterialChange.Subscribe([this] { UpdateMaterial(); });
    UpdateContent();
}

void EntityStorageView::Unsubscribe() {
    GameEntityViewComponent::Unsubscribe();
    Clear(false);
}

void EntityStorageView::Reset() {
    whileShown.Clear();
    Clear(true);
}

Vector3 EntityStorageView::GetPosition(const SceneObject& space) const {
    return DummyCarryContainer(shown ? shown->Object() : *container).GetPosition(space);
}

Vector3 EntityStorageView::GetScale(const SceneObject& space) const {
    return DummyCarryContainer(shown ? shown->Object() : *container).GetScale(space);
}

void EntityStorageView::Clear(bool removePool) {
    StopRoutines();
    content.clear();
    if (!removePool) return;
    for (auto [type, view] : std::exchange(pool, {}))
        if (view) view->RemoveToPool();
}

// The goods also pop up anew when the next thing is of the same type, so that the player sees that one has gone or
// come.
void EntityStorageView::UpdateContent() {
    Clear(false);
    for (const EntityType type : StorageOf(*gameEntity)->FirstPackPreview())
        if (!std::ranges::count(content, type)) content.push_back(type);
    container->SetActive(!content.empty());
    if (content.empty()) return;
    ShowView(content.front());
    if (content.size() > 1) StartRoutine(Cycle(content));
    const AppearInContainer& config = AnimationsConfig::Current().appearInContainer;
    appearance.Kill();
    const auto grow = [this](float scale) {
        appeared = scale;
        RestoreContainerTransform();
    };
    grow(0);
    appearance = Tween::Value(*this, 0.f, 1.f, config.duration, grow).SetEase(config.ease);
}

void EntityStorageView::OnEnabled() {
    if (!staysLevel) return;
    whileEnabled += Frame::Current().AnimatedEvent.Subscribe([this] {
        if (!content.empty()) RestoreContainerTransform();
    });
}

void EntityStorageView::RestoreContainerTransform() const {
    container->localScale = Vector3(directionMultiplier, 1, 1) * appeared;
    if (!staysLevel) return;
    const Affine holder = container->Parent()->LocalToWorld();
    const float area = holder.right.x * holder.up.y - holder.right.y * holder.up.x;
    if (std::abs(area) < 1e-6f) return;
    const float mirror = std::copysign(1.f, area);
    container->localScale /= Vector3(glm::length(holder.right), glm::length(holder.up) * mirror, 1);
    container->localRotation = -mirror * glm::degrees(std::atan2(holder.right.y, holder.right.x));
}

Routine EntityStorageView::Cycle(EntityTypeList types) {
    for (std::size_t turn = 1;; ++turn) {
        co_await GameYield::WaitFor(1.f);
        ShowView(types[turn % types.size()]);
    }
}

void EntityStorageView::ShowView(EntityType type) {
    if (shown) shown->Object().SetActive(false);
    Ref<GameEntityView>& kept = pool[type];
    if (!kept) kept = &MakeView(type);
    shown = kept;
    currentType = type;
    shown->Object().SetActive(true);
    UpdateMaterial();
}

GameEntityView& EntityStorageView::MakeView(EntityType type) const {
    GameEntityView& view = App::ResourcesProvider::EntityViewFactory->CreateView(type, *container);
    if (view.shadow) view.shadow->SetEnabled(false);
    if (naturalTransform && !EntityFactory::Current().IsKeeper(type)) return view;
    const Rect figure = FigureOf(view);
    const Vector2 fits = size / figure.Size();
    view.SetScale(std::min(fits.x, fits.y));
    view.Object().localPosition = {additionalShift - figure.Center() * view.Scale(), 0};
    return view;
}

void EntityStorageView::UpdateMaterial() const {
    if (!shown) return;
    if (gameEntity->view->IsSuperDry()) shown->ShaderProxy().IsSuperDry(true);
    else shown->ShaderProxy().IsLocked(gameEntity->view->IsLocked());
}

}  // namespace Game
