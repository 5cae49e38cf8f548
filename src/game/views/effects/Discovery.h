#pragma once

#include <optional>

#include "engine/content/AssetName.h"
#include "engine/ui/Label.h"
#include "game/data/EntityType.h"
#include "game/views/effects/GameEffect.h"

// A thing that is found for the first time is announced, and its picture flies into the wiki.
namespace Game {

// What the flight needs of the HUD. The wiki's button says where it is for as long as it shows, and listens.
struct WikiButtonPlace {
    static WikiButtonPlace& Current();

    std::optional<Vector2> screenPoint;  // in pixels; without one nothing flies
    Event<EntityType> ArrivedEvent;
};

// The picture on its way, used once. It keeps to the screen when the camera moves, and goes on under a time lock and
// when its entity is gone.
class TraversingDiscoveredEntity : public Component {
public:
    Vector3 targetScale{};
    FIELDS(TraversingDiscoveredEntity, targetScale)

    void Animate(GameEntity& entity, Vector2 destination);

    void OnLateUpdate() override;

private:
    Routine Fly(Ref<GameEntity> entity, Vector2 destination);
    void ShowPicture(EntityType type);

    std::optional<Vector2> screenPoint;  // none before it sets out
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
