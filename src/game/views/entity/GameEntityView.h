#pragma once

#include "engine/render/SpriteRenderer.h"
#include "framework/assets/BaseAssetComponent.h"
#include "game/data/EntityType.h"
#include "game/views/entity/EntityViewAnimationMediator.h"
#include "game/views/entity/GameEntityViewComponent.h"

namespace Game {

class EntityMaterialProxy;

// What is seen of one entity: the root of a template with its picture or model, its shadow, and the extenders that
// show more. The interface makes views too, and gives them no entity.
class GameEntityView : public Orvalib::BaseAssetComponent {
public:
    Rect bounds{{-0.8f, -0.28f}, {0.8f, 1.7f}};  // in its own space
    Ref<Renderer> body;                          // if there is one, the bounds are taken from it
    Ref<SpriteMeshRenderer> shadow;
    FIELDS(GameEntityView, bounds, Optional(body), Optional(shadow))

    EntityType entityType;  // the factory sets it

    void Init(GameEntity& entity);
    void OnRemove();
    void RemoveToPool() override;

    EntityViewAnimationMediator& EntityTweenAnimator() { return mediator; }
    IGameEntityAnimator& EntityAnimator() const { return *animator; }
    EntityMaterialProxy& ShaderProxy() const { return *shaderProxy; }
    ICarryContainer& CarryContainer() const { return *carryContainer; }
    Vector3 GetAimPoint() const;

    template <class T>
    T* GetExtender() const {
        return Object().Get<T>();
    }

    float Scale() const { return std::abs(Object().localScale.x); }
    void SetScale(float scale) { Object().localScale = Vector3(scale); }

    // Object layers. A view that is on its preferred layer follows to a new one.
    int LayerId() const { return Object().layer; }
    void SetLayerId(int layer);
    int PreferredLayerId() const { return preferredLayerId; }
    void SetPreferredLayerId(int layer);

    // These stop or start the clip players and the particles below its root.
    void StopInnerAnimations() { SetInnerAnimations(false); }
    void PlayInnerAnimations() { SetInnerAnimations(true); }
    void StopInnerParticles() { SetInnerParticles(false); }
    void PlayInnerParticles() { SetInnerParticles(true); }

    void UpdateBounds();
    // Around the picture of what is in the air, in the world. The bounds of a keeper have room for all that it may do.
    std::optional<Rect> AirborneBounds() const;
    std::string ValidateAssetConfiguration() const override;

    // Most views need no update. One that does calls this once, and is updated every frame from then on.
    void AskForUpdates();
    bool WantsUpdates() const { return wantsUpdates; }
    Event<> UpdatesWantedEvent;
    void OnWorldUpdate();
    void OnWorldLateUpdate();
    bool HasWatchers() const { return !watchers.empty(); }
    void Watch();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void Subscribe();
    void Unsubscribe();
    void SetInnerAnimations(bool playing);
    void SetInnerParticles(bool playing);

    EntityViewAnimationMediator mediator{*this};
    std::vector<GameEntityViewComponent*> extenders;
    std::vector<IUpdatable*> updatableExtenders;
    std::vector<ILateUpdatable*> lateUpdatableExtenders;
    std::vector<IWatcher*> watchers;
    IGameEntityAnimator* animator = nullptr;
    EntityMaterialProxy* shaderProxy = nullptr;
    ICarryContainer* carryContainer = nullptr;
    std::optional<DummyCarryContainer> dummyCarryContainer;
    int preferredLayerId = 0;
    bool initialized = false;
    bool subscribed = false;
    bool wantsUpdates = false;
};

// The same for templates of the asset type "Decoration".
class GameEntityDecorationView : public GameEntityView {};

}  // namespace Game
