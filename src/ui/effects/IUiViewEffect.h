#pragma once

#include "engine/core/OwnerMap.h"
#include "engine/data/Types.h"
#include "game/data/EntityType.h"

class SceneObject;

namespace App {
enum class ArrowType;
}

namespace UI {

ENUM(UiCustomTooltipView, none, dailyReward)

// What a bubble beside a button shows: the thing that waits behind it.
struct UiCustomTooltipData {
    using View = UiCustomTooltipView;

    Game::EntityType EntityType;
    View viewType = View::none;

    bool operator==(const UiCustomTooltipData&) const = default;
    FIELDS(UiCustomTooltipData, EntityType, viewType)
};

// How an element of the interface draws the player's eye: it moves, glows, wears an arrow or shows a bubble.
class IUiViewEffect {
public:
    virtual void PlayAppear() {}
    virtual void PlayHide() {}
    virtual void PlaySplash() {}  // something has landed on it
    virtual void PlayAttention() {}
    virtual void PlayIdle() {}

    // Of several requests, the one whose owner came last shows.
    virtual void ShowTooltip(const UiCustomTooltipData&, Owner) {}
    virtual void HideTooltip(Owner) {}
    virtual bool HasTooltip() const { return false; }

    // An arrow that is shown stays, whatever its type. Only SetArrowPointer raises the event.
    virtual void ShowArrow(App::ArrowType) {}
    virtual void HideArrow() {}
    virtual bool ArrowPointer() const = 0;
    virtual void SetArrowPointer(bool shown) = 0;

    virtual bool Locked() const = 0;
    virtual void SetLocked(bool locked) = 0;
    virtual bool Highlighted() const = 0;
    virtual void SetHighlighted(bool highlighted) = 0;
    // Whether arrow and tooltip may be seen. They keep their requests meanwhile.
    virtual bool Visible() const = 0;
    virtual void SetVisible(bool visible) = 0;

    virtual SceneObject* EffectObject() const { return nullptr; }

    Event<> TooltipChangeEvent, ArrowChangeEvent;

protected:
    ~IUiViewEffect() = default;
};

// The UiViewEffect of the object. All objects without one share an effect that shows nothing.
IUiViewEffect& EffectOf(const SceneObject& object);

}  // namespace UI
