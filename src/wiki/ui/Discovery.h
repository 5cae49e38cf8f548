#pragma once

#include "engine/content/AssetName.h"
#include "engine/ui/Label.h"
#include "game/data/EntityType.h"
#include "game/views/effects/GameEffect.h"
#include "ui/features/UiEntityView.h"

// A thing that is found for the first time is announced, and its picture flies into the wiki.
namespace Game {

// What the flight needs of the HUD. The wiki's button enters itself here, and listens.
struct WikiButtonPlace {
    static WikiButtonPlace& Current();

    Ref<RectTransform> button;  // nothing flies unless it shows
    Event<EntityType> ArrivedEvent;
};

// The picture on its way across the HUD, used once. It goes on under a time lock and when its entity is gone.
class TraversingDiscoveredEntity : public Component {
public:
    Ref<UI::UiEntityView> discoveredIconView;
    Vector3 targetScale{};
    FIELDS(TraversingDiscoveredEntity, discoveredIconView, targetScale)

    void Animate(GameEntity& entity) { StartRoutine(Fly(&entity)); }

    void OnDisabled() override { Object().Destroy(); }

private:
    Routine Fly(Ref<GameEntity> entity);
    void Cover(Vector3 boardPosition);
};

// Stands in for the GameEffect of a label. It picks the clip and the text that suit the cells of its entity, and starts
// the flight. For a size that it does not know they stay as they are.
class GameEffectSizeDependent : public GameEffect {
public:
    struct Variant {
        Vector2Int size{1};
        Symbol clip;
        Ref<Label> text;
        FIELDS(Variant, size, clip, text)
    };

    std::vector<Variant> variants;
    TemplateName traversing;
    FIELDS(GameEffectSizeDependent, Inherited<GameEffect>(*this), variants, traversing)

    void SetTarget(GameEntity* entity) override;

private:
    void Use(const Variant& variant);
};

}  // namespace Game
