#include "game/views/effects/Discovery.h"

#include <algorithm>

#include "app/assets/ResourcesProvider.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/Tween.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "game/core/GameEntity.h"
#include "game/data/AnimationsConfig.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/entity/GameEntityViewFactory.h"
#include "game/views/marks/GameLabels.h"

namespace Game {

COMPONENT(TraversingDiscoveredEntity)
COMPONENT(GameEffectSizeDependent)

WikiButtonPlace& WikiButtonPlace::Current() { return Frame::Current().Room<WikiButtonPlace>(); }

void TraversingDiscoveredEntity::Animate(GameEntity& entity, Vector2 destination) {
    StartRoutine(Fly(&entity, destination));
}

Routine TraversingDiscoveredEntity::Fly(Ref<GameEntity> entity, Vector2 destination) {
    const DiscoverNewEntityWikiAnimation& config = AnimationsConfig::Current().discoverNewEntityWikiAnimation;
    const EntityType type = entity->Type();
    Object().SetPosition(entity->WorldPosition());
    co_await Seconds(config.delayBeforeAnimation);

    if (const Camera* camera = Camera::Main()) {
        if (entity) Object().SetPosition(entity->WorldPosition());
        ShowPicture(type);
        screenPoint = camera->WorldToScreen(Vector2(Object().Position()));
        const auto& [x, y] = std::tie(config.xTween, config.yTween);
        Tween::Field(*this, screenPoint->y, destination.y, y.duration).SetEase(y.ease);
        Tween::Scale(Object(), targetScale, y.duration).SetEase(Ease::InQuint);
        co_await Tween::Field(*this, screenPoint->x, destination.x, x.duration).SetEase(x.ease);
        WikiButtonPlace::Current().ArrivedEvent.Raise(type);
    }
    Object().Destroy();
}

// Exactly over the entity, but held by its middle: that is what lands on the button.
void TraversingDiscoveredEntity::ShowPicture(EntityType type) {
    GameEntityView& picture = App::ResourcesProvider::EntityViewFactory->CreateView(type, Object());
    if (picture.shadow) picture.shadow->SetEnabled(false);
    const Vector3 middle((picture.bounds.min + picture.bounds.max) / 2.f, 0);
    picture.Object().localPosition = -middle;
    Object().localPosition += middle;
}

void TraversingDiscoveredEntity::OnLateUpdate() {
    const Camera* camera = Camera::Main();
    if (camera && screenPoint) Object().SetPosition({camera->ScreenToWorld(*screenPoint), 0});
}

void GameEffectSizeDependent::SetTarget(GameEntity* entity) {
    if (entity && entity != Target()) {
        const auto variant = std::ranges::find(variants, entity->description.size, &Variant::size);
        if (variant != variants.end()) Use(*variant);

        // Beside the label and not in it, for the flight outlasts it.
        const Template* flight = Template::Find(traversing);
        if (const auto& destination = WikiButtonPlace::Current().screenPoint; flight && destination)
            flight->Instantiate<TraversingDiscoveredEntity>(*Object().Parent()).Animate(*entity, *destination);
    }
    GameEffect::SetTarget(entity);
}

void GameEffectSizeDependent::Use(const Variant& variant) {
    if (!variant.clip.IsEmpty()) RequireComponent<ClipPlayer>().defaultClip = variant.clip;
    if (!variant.text) return;
    GameLabelView& label = RequireComponent<GameLabelView>();
    label.textField->SetEnabled(false);
    label.textField = variant.text;
    label.textField->SetEnabled(true);
}

}  // namespace Game
