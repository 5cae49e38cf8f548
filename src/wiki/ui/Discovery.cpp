#include "wiki/ui/Discovery.h"

#include <algorithm>

#include "app/AppManager.h"
#include "app/localization/PVLoc.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/Tween.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "framework/localization/Loc.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityDescription.h"
#include "game/touch/InputTools.h"
#include "game/views/entity/GameEntityView.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/sound/SoundManager.h"
#include "wiki/KnownEntitiesController.h"

namespace Game {

class DiscoveryFeedback : public BaseGameController {
public:
    void Prepare() override {
        untilDisposed += App::AppManager::knownEntitiesController->AnnounceEvent.Subscribe(
            [this](GameEntity& entity) { StartRoutine(Announce(&entity)); });
    }

private:
    // What an opening mist reveals is known at once, but is announced only when its cloud has gone.
    Routine Announce(Ref<GameEntity> entity) {
        const auto isHidden = [&entity] { return entity && entity->view && !entity->view->Visible(); };
        while (isHidden()) co_await NextFrame();
        if (!entity || entity->destroyed) co_return;
        const std::string name = App::PVLoc::EntityName(entity->Type().ToString());
        manager->Get<GameEntityLabelsController>()->ShowLabel(GameLabel::discovered, *entity,
                                                              Orvalib::Loc::Str("hud_discovered", name));
        SoundManager::PlayNews(Sfx::sfx_new_item_alert, Sfx::sfx_new_item_tick);
    }
};

WORLD_CONTROLLER(DiscoveryFeedback)
COMPONENT(TraversingDiscoveredEntity)
COMPONENT(GameEffectSizeDependent)

WikiButtonPlace& WikiButtonPlace::Current() { return Frame::Current().Room<WikiButtonPlace>(); }

Routine TraversingDiscoveredEntity::Fly(Ref<GameEntity> entity) {
    const DiscoverNewEntityWikiAnimation& config = AnimationsConfig::Current().discoverNewEntityWikiAnimation;
    const EntityType type = entity->Type();
    const Vector3 foundAt = entity->WorldPosition();
    co_await Seconds(config.delayBeforeAnimation);

    if (const Ref<RectTransform> button = WikiButtonPlace::Current().button; button && button->IsActiveInTree()) {
        discoveredIconView->SetEntity(type);
        Cover(entity ? entity->WorldPosition() : foundAt);
        for (Component* trail : Object().GetInTree<ParticleSystem>(SceneObject::Inactive::Include))
            trail->Object().SetActive(true);

        Vector3& position = Object().localPosition;
        const Vector3 destination = button->Object().localPosition;
        const auto& [x, y] = std::tie(config.xTween, config.yTween);
        Tween::Field(*this, position.y, destination.y, y.duration).SetEase(y.ease);
        // It shrinks at once, or it would be taken for one more of the things on the board, and believed lost.
        Tween::Scale(discoveredIconView->Object(), targetScale, y.duration).SetEase(Ease::OutCubic);
        co_await Tween::Field(*this, position.x, destination.x, x.duration).SetEase(x.ease);
        WikiButtonPlace::Current().ArrivedEvent.Raise(type);
    }
    Object().Destroy();
}

// The picture begins where the entity is seen, and as large. It is held by its middle: that lands on the button.
void TraversingDiscoveredEntity::Cover(Vector3 boardPosition) {
    const Canvas& canvas = *Canvas::Around(Object());
    const auto onCanvas = [&](Vector2 offset) {
        return canvas.ScreenToWorld(InputTools::WorldToScreen(boardPosition + Vector3(offset, 0)));
    };
    const float boardUnit = onCanvas({1, 0}).x - onCanvas({}).x;
    discoveredIconView->Object().localScale = Vector3(boardUnit / artPerUnit);
    const GameEntityView* picture = discoveredIconView->View();
    Object().SetPosition({onCanvas(picture ? picture->bounds.Center() : Vector2()), 0});
}

void GameEffectSizeDependent::SetTarget(GameEntity* entity) {
    if (entity && entity != Target()) {
        const auto variant = std::ranges::find(variants, entity->description.size, &Variant::size);
        if (variant != variants.end()) Use(*variant);

        const Template* flight = Template::Find(traversing);
        if (const auto& button = WikiButtonPlace::Current().button; flight && button && button->IsActiveInTree())
            flight->Instantiate<TraversingDiscoveredEntity>(*button->Object().Parent()).Animate(*entity);
    }
    GameEffect::SetTarget(entity);
}

void GameEffectSizeDependent::Use(const Variant& variant) {
    if (!variant.clip.IsEmpty()) {
        RequireComponent<ClipPlayer>().defaultClip = variant.clip;
        LogInfo("Discovered with size of ({}, {})", variant.size.x, variant.size.y);
    }
    if (!variant.text) return;
    GameLabelView& label = RequireComponent<GameLabelView>();
    label.textField->SetEnabled(false);
    label.textField = variant.text;
    label.textField->SetEnabled(true);
}

}  // namespace Game
