#pragma once

class SceneObject;

// How dialogs come and go on the screen. Neither holds the game up: a dialog can be used from its first frame on, and
// what fades away is only a picture of it.
namespace UI {

class BaseDialog;

void PlayEntrance(BaseDialog& dialog);
void PlayExit(BaseDialog& dialog, SceneObject& pictureParent);

}  // namespace UI
