#pragma once

#include "engine/ui/Label.h"
#include "game/data/EntityType.h"
#include "ui/elements/UiElement.h"

namespace Game {
class GameEntityView;
struct EntityViewAnimation;
}  // namespace Game

namespace UI {

// How large a thing is drawn in its frame: as large as fits, the same but at most `scale`, or always `scale`.
ENUM(EntityScaler, FitInScaler, LimitScaler, StaticScaler)

// Shows a thing or a keeper of the board in its rectangle, with the same view that the board uses.
class UiEntityView : public UiElementFeature {
public:
    EntityScaler scaleMethod = EntityScaler::FitInScaler;
    float scale = 1;                  // 1 is the size at which its picture was drawn
    bool keepPositionInZero = false;  // its foot stands on the pivot, instead of its middle on the rectangle's
    bool lookAtCamera = false;        // for keepers
    float alpha = 1;                  // a clip may move it
    Color silhouette{0, 0, 0, 0};     // unless it is clear, only the outline is shown, filled with this

    FIELDS(UiEntityView, entity, scaleMethod, scale, keepPositionInZero, lookAtCamera, alpha, silhouette)

    Game::EntityType Entity() const { return entity; }
    void SetEntity(Game::EntityType type);  // no type shows nothing
    void Clear() { SetEntity({}); }
    Game::GameEntityView* View() const;

    void SetGrayscale(bool value);    // locked; it holds over the other
    void SetTranslucent(bool value);  // only hinted at

    // An animation asked for before the element's first frame is played then; only the last one is kept.
    void PlayAnimation(const Game::EntityViewAnimation& animation);

    float GetScale(const Rect& frame, const Rect& entityBounds) const;

protected:
    void Subscribe() override;
    void OnSendToPool() override { Clear(); }

private:
    void UpdateView();
    void CreateView();
    void Fit();
    void ApplyStyle();

    Game::EntityType entity;
    bool grayscale = false, translucent = false;
    Ref<Component> view;
    Ref<SceneObject> stand;  // between the rectangle and the view, whose own scale belongs to its animations
    std::shared_ptr<Game::EntityViewAnimation> waitingAnimation;
};

// The same for a keeper who faces the player.
class LookAtCameraUiEntityView : public UiEntityView {
public:
    LookAtCameraUiEntityView() { lookAtCamera = true; }
};

using UIGameEntityContainer = UiEntityView;

// A thing with its name, level and description, and with its rarity on all rarity views below. Each part is optional.
class UiEntityInfoView : public UiElementFeature {
public:
    enum class StyleType { Gray, Translucent };

    Ref<UiEntityView> entityView;
    Ref<Label> title, level, description;

    FIELDS(UiEntityInfoView, Optional(entityView), Optional(title), Optional(level), Optional(description))

    Game::EntityType Entity() const { return entityType; }
    void SetEntity(Game::EntityType type);  // without a type the texts stay
    void SetDescriptionAllowed(bool value);
    void SetLocked(bool value, StyleType type);
    void Clear();

private:
    void OnSendToPool() override;

    Game::EntityType entityType;
    bool descriptionAllowed = true;
};

}  // namespace UI
