#pragma once

#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "game/views/effects/EffectsController.h"

namespace Game {

ENUM(HighLightType, Mergeable, ReadyToMerge, NonMergeable, JobAvailable, WrongLocation, RainAvailable)
ENUM(HighLightShape, Air, Ground)

// The coloured outline under or around an entity. It fades in and out, and one that is shown again while it fades just
// stays: a drag takes the marks of a group away and puts them back at every step.
class GameEntityHighlight : public EffectView {
public:
    using Palette = OrderedMap<HighLightType, Sprite>;

    Ref<SpriteRenderer> spriteRenderer;
    Ref<SpriteRenderer> cross;  // of a wrong location, over whatever stands there
    Palette sprites;
    Palette largeSprites;     // drawn for two by two cells; without them the highlight has one size
    bool aroundBody = false;  // stays around the picture, which bobs and rises as its view moves it
    FIELDS(GameEntityHighlight, spriteRenderer, Optional(cross), sprites, largeSprites, aroundBody)

    std::optional<HighLightType> Type() const { return type; }  // none while it fades out
    void Show(HighLightType type, Vector2Int footprint);
    void Hide() { type.reset(); }  // it goes to its pool when it has faded
    void Reset() override;

    void OnLateUpdate() override;

private:
    void SetPresence(float value);

    std::optional<HighLightType> type;
    float presence = 0;
};

// Tells the player what a selection or a drag means. An entity has one highlight at most, and loses it when it goes.
class EntityHighlightController : public EffectsController {
public:
    void HighLightEntity(GameEntity& entity, HighLightType type);
    void HighLightEntity(const Entities& entities, HighLightType type);
    void Select(GameEntity& entity);  // as mergeable or not
    void RemoveHighLight(const GameEntity& entity);
    void RemoveHighLight(HighLightType type);
    std::optional<HighLightType> HighLightOf(const GameEntity& entity) const;

    // The caller gives it back with RemoveToPool.
    GameEntityHighlight* HighLightCell(Cell cell);

private:
    GameEntityHighlight* Find(const GameEntity& entity) const;

    // An entry is left behind when its highlight has faded, and counts only while that still stands at the entity.
    OrderedMap<const GameEntity*, Ref<GameEntityHighlight>> entityHighLights;
};

}  // namespace Game
