#include "game/views/effects/EffectsController.h"

namespace Game {

void EffectsController::Prepare() {
    fxLayer = &Object().AddChild(ShortClassName(typeid(*this)));
    pool.container = &fxLayer->AddChild("Pool");
    pool.container->SetActive(false);
}

EffectView* EffectsController::TakeView(Symbol name, Pooled pooled) {
    if (!fxLayer || !fxLayer->IsActiveInTree() || !Template::Find(name)) return nullptr;
    EffectView& view = pool.Take<EffectView>(name, *fxLayer);
    if (pooled == Pooled::Yes) view.pool = &pool[name];
    return &view;
}

}  // namespace Game
