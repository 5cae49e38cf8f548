#include "scenarios/actions/CameraActions.h"

#include "engine/core/ScopeExit.h"
#include "engine/input/TouchInput.h"
#include "engine/render/Screen.h"
#include "game/camera/CameraController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/IsometricWorld.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/StageUtils.h"
#include "game/land/MistController.h"
#include "game/land/TerrainController.h"
#include "game/land/TerritoryKeyController.h"
#include "scenarios/GameScenarioController.h"

using namespace Game;

namespace App {
namespace {

// From the scripts' units to the world's. The garden's views lie closer together, around its small first meadow. Its
// widest ones stay after their scripts, so the limit keeps its things and their bubbles easy to see.
struct ViewScale {
    float width, height, mostZoom;
};
constexpr ViewScale gardenScale{0.6f, 0.33f, 5.2f}, levelScale{0.65f, 0.65f, FLT_MAX};

// In the world's units. Any higher, and the box of a dialogue would cover what the camera shows. On an upright screen
// the speaker stands in the middle, so the target goes above that.
float HeightAboveTarget() {
    constexpr float wide = LookAtEntitiesAction::CAMERA_Y_OFFSET * gardenScale.height, upright = -wide / 2;
    return Screen::Current().Aspect() < 1 ? upright : wide;
}

Contribution LockCamera(const GameScenarioContext& context, Owner owner) {
    return context.manager.gameScenarioController->GetFlag(WorldFlag::CameraLock).Hold(true, owner);
}

std::optional<Vector3> Above(std::optional<Cell> cell, float height, const GameManager& world) {
    if (!cell) return std::nullopt;
    return world.isometricWorld->GridToGlobal(Vector3(*cell)) + Vector3(0, height, 0);
}

// Calls `approach` with the share of the way that is done, until all of it is. Who touches the board meanwhile wants to
// begin, and need not wait for the rest.
Routine Fly(float duration, std::function<void(float share)> approach) {
    constexpr float haste = 10;
    const TouchInput& input = TouchInput::Current();
    bool wasTouched = false;
    for (float time = 0; time < duration;) {
        approach(time / duration);
        co_await NextFrame();
        wasTouched |= input.IsFingerDown();
        const bool hurries = wasTouched && !input.IsFingerDown();
        time += static_cast<float>(clocks.engineDelta) * (hurries ? haste : 1);
    }
    approach(1);
    if (GameTime::Pause()) co_await GameYield::Next();
}

}  // namespace

Routine CameraMove::To(std::optional<Vector3> target, GameScenarioContext* context) const {
    if (!target) co_return;
    CameraController& camera = context->Camera();
    const CameraState from = camera.GetState();
    const auto approach = [&camera, from, to = *target + offset, *this](float share) {
        if (zoom > 0) camera.SetZoom(Lerp(from.zoom, zoom, Eased(zoomEase, share)));
        camera.SetPosition(Lerp(from.position, to, Eased(moveEase, share)));
    };
    if (duration <= 0) co_return approach(1);

    const Contribution lock = LockCamera(*context, this);
    camera.StopAll();
    co_await Fly(duration, approach);
}

void Meanwhile::Execute(GameScenarioContext* context) const {
    for (const auto& step : actions) context->manager.gameScenarioController->StartRoutine(step->Execute(context));
}

Routine MoveCameraAction::Execute(GameScenarioContext* context) const {
    CameraMove scaled = move;
    const ViewScale scale = StageUtils::IsGarden() ? gardenScale : levelScale;
    scaled.zoom = context->Camera().WidenForUpright(std::min(scaled.zoom * scale.width, scale.mostZoom));
    co_await scaled.To(Vector3(position.x * scale.width, position.y * scale.height, 0), context);
}

Routine LookAtEntitiesAction::Execute(GameScenarioContext* context) const {
    const GameManager& world = context->manager;
    Vector2 sum{};
    float count = 0;
    for (const GameEntity* entity : world.contentLayer->GetEntities(entityType)) {
        if (excludeMisted && world.mistController->IsEntityBusy(*entity)) continue;
        if (excludeDraught && world.Get<TerrainController>()->IsEntityBusy(*entity)) continue;
        sum += Vector2(entity->WorldPosition());
        ++count;
        if (!multiple) break;
    }
    if (count == 0) return move.To(std::nullopt, context);
    return move.To(Vector3(sum / count + Vector2(0, HeightAboveTarget()), 0), context);
}

Routine LookAtMistAction::Execute(GameScenarioContext* context) const {
    const GameManager& world = context->manager;
    return move.To(Above(world.mistController->TryGetMistCell(mistName), 0, world), context);
}

Routine LookAtTerritoryKeyAction::Execute(GameScenarioContext* context) const {
    const GameManager& world = context->manager;
    const std::optional<Cell> cell = world.Get<TerritoryKeyController>()->TryGetTerritoryKeyCell(territory);
    return move.To(Above(cell, HeightAboveTarget(), world), context);
}

Routine ShowBubbleAndMoveCameraAction::Execute(GameScenarioContext* context) const {
    context->ShowBubble(EntityFilter::Create(speakerFilter), message);
    return Run(LookAtEntitiesAction{entityType, move}, context);
}

Routine TranslateCameraAction::Execute(GameScenarioContext* context) const {
    context->Camera().SetPosition({position, 0});
    context->Camera().SetZoom(zoom);
    co_await NextFrame();
}

Routine ShowIntroCameraMoveAction::Execute(GameScenarioContext* context) const {
    {
        const Ref camera = &context->Camera();
        const Contribution lock = LockCamera(*context, this);
        camera->StopAll();
        camera->SetBoundsEnabled(false);
        const ScopeExit bound([&] {
            if (camera) camera->SetBoundsEnabled(true);
        });
        const MovementAnimation& flight = AnimationsConfig::Current().introCameraMovementAnimation;
        co_await Fly(flight.duration, [&](float share) {
            camera->SetPosition({flight.xCurve.Evaluate(share), flight.yCurve.Evaluate(share), 0});
            camera->SetZoom(flight.zoomCurve.Evaluate(share));
        });
    }
    co_await NextFrame();
}

}  // namespace App
