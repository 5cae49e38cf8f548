#include "game/views/effects/FxController.h"

#include "app/assets/Factories.h"
#include "app/assets/ResourcesProvider.h"

using Orvalib::EnumTools::NameOf;

namespace Game {

WORLD_CONTROLLER(FxController, fxController)
WORLD_CONTROLLER(CustomFxController)
WORLD_CONTROLLER(VisualEffectController)

SimpleFx* FxController::TakeFx(GameFxType type) {
    // Fireworks are too large and too rare to keep.
    SimpleFx* fx =
        Take<SimpleFx>(Symbol("Fx_" + NameOf(type)), type == GameFxType::fireworks ? Pooled::No : Pooled::Yes);
    if (!fx) return nullptr;
    fx->OnComplete([this, fx, type] {
        GameEntity* target = fx->TargetEntity();
        if (target && !target->destroyed) EntityFxEndEvent.Raise(*target, type);
        else PointFxEndEvent.Raise(fx->Root().Position(), type);
        fx->RemoveToPool();
    });
    return fx;
}

void FxController::ShowFx(GameFxType type, GameEntity& entity) {
    SimpleFx* fx = TakeFx(type);
    if (!fx) return;
    fx->Play(entity);
    EntityFxStartEvent.Raise(entity, type);
}

void FxController::ShowFx(GameFxType type, const Entities& entities) {
    for (GameEntity* entity : entities)
        if (entity) ShowFx(type, *entity);
}

void FxController::ShowFx(GameFxType type, Vector3 position) {
    SimpleFx* fx = TakeFx(type);
    if (!fx) return;
    fx->Play(position);
    PointFxStartEvent.Raise(position, type);
}

void FxController::ShowFx(Symbol templateName, Vector3 position) {
    SimpleFx* fx = Take<SimpleFx>(templateName);
    if (!fx) return;
    fx->OnComplete([fx] { fx->RemoveToPool(); });
    fx->Play(position);
}

// The event's factory creates a view; the effect is another component on the same object.
BaseFx* CustomFxController::CreateEventFx(std::string_view name, std::string_view eventId) {
    const Orvalib::AssetKey key{std::string(name), std::string(eventId)};
    const auto* view = App::ResourcesProvider::EventFxFactory->Create<Orvalib::BaseAssetComponent>(key, *fxLayer);
    BaseFx* fx = view ? view->Object().Get<BaseFx>() : nullptr;
    if (view && !fx) view->Object().Destroy();
    return fx;
}

SceneObject* VisualEffectController::TryCreateEffect(VisualEffectTypes type, SceneObject& parent) const {
    const Template* effect = Template::Find(Symbol("Ornament_" + NameOf(type)));
    return effect ? &effect->Instantiate(parent) : nullptr;
}

}  // namespace Game
