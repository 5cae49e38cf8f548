/*
 * Starts a stage from a generated configuration. LoadPlayTestLevel leaves the provider in the
 * frame's room and loads the scene, whose controller picks it up in Prepare and sets the camera in
 * StartUp.
 */
#include "devtools/playtests/PlayTestLevelController.h"

#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Frame.h"
#include "game/camera/CameraController.h"
#include "game/core/GameManager.h"

using App::AppManager;

namespace Game {
namespace {

constexpr float maxZoom = 45, openingZoom = 8;

struct NextPlayTest {
    PlayTestProvider configProvider;
    bool reset = false;
};

}  // namespace

COMPONENT(PlayTestLevelController)

void LoadPlayTestLevel(PlayTestProvider provider, bool restart) {
    Frame::Current().Room<NextPlayTest>() = {std::move(provider), restart};
    AppManager::instance->LoadStage(AppManager::resourceProvider->PlayTestScene);
}

GameStageController::Plan PlayTestLevelController::Prepare() {
    auto& next = Frame::Current().Room<NextPlayTest>();
    // Copied, so the provider stays for another Prepare, while the reset below is used up by the
    // first.
    currentConfigProvider = next.configProvider;
    // Kept in a member, because the plan holds only a pointer to it.
    config = currentConfigProvider->GetState();
    return {.config = config.get(), .reset = std::exchange(next.reset, false)};
}

void PlayTestLevelController::StartUp() {
    GameStageController::StartUp();
    cameraController->TrySetMaxZoom(maxZoom);
    // A resumed stage skips the opening zoom, but the limit above applies to it too.
    if (!resumed) cameraController->ApplyState({.zoom = openingZoom, .maxZoom = maxZoom});
    gameManager->SetControllerWhiteList(~GameControllerId::FreeBehaviour, this);
}

void PlayTestLevelController::ExitLevel() { AppManager::instance->LoadGarden(); }

}  // namespace Game
