#pragma once

#include "game/views/effects/BaseFx.h"
#include "game/views/effects/EffectsController.h"

namespace Game {

ENUM(GameFxType, merge_drop, appearance_epic, market_drop, cell_heal, tap, doubleTap, experience,
     butterfly_harvesting_fx, fireworks)

// Shows the effects that need nothing but a place. They clear themselves away.
class FxController : public EffectsController {
public:
    void ShowFx(GameFxType type, GameEntity& entity);
    void ShowFx(GameFxType type, const Entities& entities);
    void ShowFx(GameFxType type, Vector3 position);
    // Plays any template with a SimpleFx as decoration; it raises no event.
    void ShowFx(Symbol templateName, Vector3 position);

    Event<GameEntity&, GameFxType> EntityFxStartEvent, EntityFxEndEvent;
    Event<Vector3, GameFxType> PointFxStartEvent, PointFxEndEvent;  // also the end of one whose entity is gone

private:
    SimpleFx* TakeFx(GameFxType type);
};

// Hands out the effects of CustomFx.h. The caller fills one in, plays it, and gives it back:
//
//     fx->OnComplete([=] { controller->Remove(*fx); });
class CustomFxController : public EffectsController {
public:
    // Creates the effect from the template named after its class; none if there is no such template.
    template <class T>
    T* Create() {
        return Take<T>(Symbol(ShortClassName<T>()));
    }
    // Creates the effect from the bundle of a live event. Remove destroys it.
    template <class T>
    T* CreateEventFx(std::string_view eventId) {
        return dynamic_cast<T*>(CreateEventFx(ShortClassName<T>(), eventId));
    }
    void Remove(BaseFx& fx) { fx.RemoveToPool(); }

private:
    BaseFx* CreateEventFx(std::string_view name, std::string_view eventId);
};

ENUM(VisualEffectTypes, recyclingPost, reedsDry, reedsWet, hiveEffect)

// Makes the ornaments that producing things wear.
class VisualEffectController : public BaseGameController {
public:
    SceneObject* TryCreateEffect(VisualEffectTypes type, SceneObject& parent) const;
};

}  // namespace Game
