#pragma once

#include "engine/animation/Curve.h"
#include "scenarios/Steps.h"

// Steps that show the player something. One whose target is missing ends at once and leaves the camera alone.
namespace App {

// How the camera gets there. The player cannot move it meanwhile, but a touch of the board brings it there at once.
struct CameraMove {
    float zoom = -1;     // up to 0: as it is
    float duration = 0;  // 0: a jump
    Ease zoomEase = Ease::Linear, moveEase = Ease::Linear;
    Vector3 offset{};
    FIELDS(CameraMove, zoom, duration, zoomEase, moveEase, offset)
    Routine To(std::optional<Vector3> target, GameScenarioContext* context) const;
};

// Begins its steps and lets the lesson go on: who sees things come nearer may touch them at once.
struct Meanwhile {
    Steps actions;
    void Execute(GameScenarioContext* context) const;
};

// To a fixed view. Scripts give its place and zoom in units of their own, which are scaled to the world's.
// On an upright screen the view is widened, so that it shows as much to the sides as a square screen would.
struct MoveCameraAction {
    Vector2 position{};
    CameraMove move;
    FIELDS(MoveCameraAction, position, move)
    Routine Execute(GameScenarioContext* context) const;
};

// A little above the first of this type, or above the middle of all.
struct LookAtEntitiesAction {
    static constexpr float CAMERA_Y_OFFSET = 2;

    Game::EntityType entityType;
    CameraMove move;
    bool multiple = false;
    bool excludeMisted = true, excludeDraught = true;
    FIELDS(LookAtEntitiesAction, entityType, move, multiple, excludeMisted, excludeDraught)
    Routine Execute(GameScenarioContext* context) const;
};

struct LookAtMistAction {
    std::string mistName;
    CameraMove move;
    FIELDS(LookAtMistAction, mistName, move)
    Routine Execute(GameScenarioContext* context) const;
};

struct LookAtTerritoryKeyAction {
    std::string territory;
    CameraMove move;
    FIELDS(LookAtTerritoryKeyAction, territory, move)
    Routine Execute(GameScenarioContext* context) const;
};

// The keeper says its line while the camera comes.
struct ShowBubbleAndMoveCameraAction {
    Game::EntityType entityType;
    CameraMove move;
    std::string speakerFilter = "Keeper_2_1";
    Orvalib::LocalizationKey message = "keeper_speech_strong_enough";
    FIELDS(ShowBubbleAndMoveCameraAction, entityType, move, speakerFilter, message)
    Routine Execute(GameScenarioContext* context) const;
};

// A jump that takes one frame.
struct TranslateCameraAction {
    Vector2 position{};
    float zoom = 0;
    FIELDS(TranslateCameraAction, position, zoom)
    Routine Execute(GameScenarioContext* context) const;
};

// The flight over the island, along the curves of the tuning. It may leave the camera's bounds.
struct ShowIntroCameraMoveAction {
    Routine Execute(GameScenarioContext* context) const;
};

}  // namespace App
