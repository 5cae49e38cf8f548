#include "game/views/entity/GameEntityView.h"

#include "app/assets/ResourcesProvider.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/ComponentClass.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "game/tools/LayerUtils.h"
#include "game/touch/Collider2D.h"
#include "game/views/entity/EntityAnimators.h"
#include "game/views/entity/EntityMaterialProxy.h"
#include "game/views/entity/GameEntityViewFactory.h"

namespace Game {

COMPONENT(GameEntityView)
COMPONENT(GameEntityDecorationView)

template <class T>
static std::vector<T*> AllOn(const SceneObject& object) {
    std::vector<T*> found;
    for (const auto& component : object.Components())
        if (T* match = component->As<T>()) found.push_back(match);
    return found;
}

void GameEntityView::OnCreated() {
    animator = Object().Get<IGameEntityAnimator>();
    if (!animator) animator = &Object().Add<GameEntityAnimator>();
    shaderProxy = &RequireComponent<EntityMaterialProxy>();
    carryContainer = Object().Get<ICarryContainer>();
    if (!carryContainer) carryContainer = &dummyCarryContainer.emplace(Object());

    extenders = AllOn<GameEntityViewComponent>(Object());
    for (GameEntityViewComponent* extender : extenders) {
        if (auto* updatable = extender->As<IUpdatable>()) updatableExtenders.push_back(updatable);
        if (auto* late = extender->As<ILateUpdatable>()) lateUpdatableExtenders.push_back(late);
        if (auto* watcher = extender->As<IWatcher>()) watchers.push_back(watcher);
    }
    // A GameEntityAnimator needs no updates until its first running bool, and then asks for them itself.
    const std::size_t idleAnimators = dynamic_cast<GameEntityAnimator*>(animator) ? 1 : 0;
    wantsUpdates = !updatableExtenders.empty() || lateUpdatableExtenders.size() > idleAnimators;
    if (body) UpdateBounds();
}

void GameEntityView::Init(GameEntity& entity) {
    Unsubscribe();
    initialized = true;
    for (GameEntityViewComponent* extender : extenders) Guard([&] { extender->Init(entity, *animator); });
    mediator.SetEntity(&entity);
    Subscribe();
}

void GameEntityView::OnEnabled() {
    mediator.StartWaiting();
    if (initialized) Subscribe();
}

void GameEntityView::OnDisabled() {
    mediator.Finish();
    Unsubscribe();
}

void GameEntityView::Subscribe() {
    if (std::exchange(subscribed, true)) return;
    for (GameEntityViewComponent* extender : extenders) Guard([&] { extender->Subscribe(); });
}

void GameEntityView::Unsubscribe() {
    if (!std::exchange(subscribed, false)) return;
    for (GameEntityViewComponent* extender : extenders) Guard([&] { extender->Unsubscribe(); });
}

void GameEntityView::OnRemove() {
    for (GameEntityViewComponent* extender : extenders) Guard([&] { extender->OnRemove(); });
}

void GameEntityView::RemoveToPool() {
    initialized = false;
    mediator.SetEntity(nullptr);
    mediator.Abort();
    for (GameEntityViewComponent* extender : extenders) Guard([&] { extender->Reset(); });
    if (pool) {
        SetLayerId(preferredLayerId);
        shaderProxy->SetColorOffset({0, 0, 0, 0});
        if (shadow) shadow->SetEnabled(true);
        if (shadow) shadow->color.a = 1;
    }
    BaseAssetComponent::RemoveToPool();
}

void GameEntityView::OnDestroyed() {
    mediator.SetEntity(nullptr);
    mediator.Abort();
    if (!entityType) LogError("No entity type of gameEntityView {}", Object().name);
    else if (const auto* factory = App::ResourcesProvider::EntityViewFactory) factory->Unload(assetKey.name);
}

void GameEntityView::AskForUpdates() {
    if (!std::exchange(wantsUpdates, true)) UpdatesWantedEvent.Raise();
}

void GameEntityView::OnWorldUpdate() {
    for (IUpdatable* extender : updatableExtenders) Guard([&] { extender->OnWorldUpdate(); });
}

void GameEntityView::OnWorldLateUpdate() {
    for (ILateUpdatable* extender : lateUpdatableExtenders) Guard([&] { extender->OnWorldLateUpdate(); });
}

void GameEntityView::Watch() {
    for (IWatcher* watcher : watchers) Guard([&] { watcher->Watch(); });
}

Vector3 GameEntityView::GetAimPoint() const {
    const IAimPivot* pivot = Object().Get<IAimPivot>();
    return pivot ? pivot->GetAimPoint() : Object().Position();
}

void GameEntityView::SetLayerId(int layer) { LayerUtils::SetLayerRecursively(Object(), layer); }

void GameEntityView::SetPreferredLayerId(int layer) {
    if (LayerId() == std::exchange(preferredLayerId, layer) && LayerId() != layer) SetLayerId(layer);
}

void GameEntityView::SetInnerAnimations(bool playing) {
    for (ClipPlayer* player : Object().GetInTree<ClipPlayer>(SceneObject::Inactive::Include))
        if (&player->Object() != &Object()) player->SetEnabled(playing);
}

void GameEntityView::SetInnerParticles(bool playing) {
    for (ParticleSystem* particles : Object().GetInTree<ParticleSystem>(SceneObject::Inactive::Include)) {
        if (&particles->Object() == &Object()) continue;
        particles->Object().SetActive(playing);
        if (!playing) particles->Stop();
        else if (particles->playOnAwake) particles->Play();  // the others wait for their extender
    }
}

static std::optional<Rect> DrawnBy(const Renderer* renderer) {
    const auto* picture = dynamic_cast<const SpriteRenderer*>(renderer);
    if (picture && picture->sprite)
        return Rect{picture->sprite.Ink().min / artPerUnit, picture->sprite.Ink().max / artPerUnit};
    return renderer ? renderer->LocalBounds() : std::nullopt;
}

// A picture that holds things, such as a basket, is cut in two: the body, and its child "front".
void GameEntityView::UpdateBounds() {
    std::optional<Rect> drawn = DrawnBy(body.Get());
    if (!drawn) return;
    const SceneObject* front = body->Object().FindChild("front");
    if (const std::optional<Rect> more = DrawnBy(front ? front->Get<Renderer>() : nullptr))
        drawn = Union(*drawn, Transformed(*more, front->LocalToParent()));
    bounds = Union({}, Transformed(*drawn, body->Object().LocalToParent()));
}

// Such a thing has a box for fingers over its picture.
std::optional<Rect> GameEntityView::AirborneBounds() const {
    constexpr float room = 1.35f, settle = 0.09f;  // pictures are wider at their lower half
    const Collider2D* seen = body ? body->Object().Get<Collider2D>() : nullptr;
    if (!seen || !seen->box) return {};
    const Vector2 middle = seen->box->Center() - Vector2(0, settle);
    return Rect::Around(body->Object().LocalToWorld().Point(Vector3(middle, 0)), Vector2(seen->box->Size().y * room));
}

std::string GameEntityView::ValidateAssetConfiguration() const {
    std::string problems;
    for (const GameEntityViewComponent* extender : AllOn<GameEntityViewComponent>(Object())) {
        try {
            extender->CheckAssertions();
        } catch (const std::exception& failure) {
            problems += fmt::format("{}Error in component {}: \n {}", problems.empty() ? "" : "\n",
                                    ShortClassName(typeid(*extender)), failure.what());
        }
    }
    return problems;
}

}  // namespace Game
