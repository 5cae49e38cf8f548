#pragma once

#include "engine/scene/Pool.h"
#include "game/core/BaseGameController.h"
#include "game/views/effects/GameEffect.h"

namespace Game {

// The base of the controllers that show effects, highlights, bars and labels. It makes them from templates, which
// content/templates/effects/README.md names, and keeps those that have played for the next time. A world without views
// has none of these controllers.
class EffectsController : public BaseGameController {
public:
    void Prepare() override;

protected:
    enum class Pooled { Yes, No };

    // An effect from the pool, or a new one; null if there is no such template with a T.
    template <class T>
    T* Take(Symbol name, Pooled pooled = Pooled::Yes) {
        EffectView* view = TakeView(name, pooled);
        T* wanted = dynamic_cast<T*>(view);
        if (view && !wanted) view->RemoveToPool();
        return wanted;
    }

    Ref<SceneObject> fxLayer;

private:
    EffectView* TakeView(Symbol name, Pooled pooled);

    PoolsMap pool;
};

}  // namespace Game
