#pragma once

#include "engine/render/Texture.h"
#include "engine/ui/Button.h"

namespace UI {

// Lies just under the top dialog and takes every touch beside it. It dims all that is below, and blurs the board.
class DialogShadow : public Component {
public:
    Ref<Button> button;  // covers the screen
    Ref<Image> image;    // the dimming, which goes on fading when the button is gone
    Ref<Image> blur;     // on a canvas of its own, under the HUD

    FIELDS(DialogShadow, button, image, blur)

    void MoveUnder(SceneObject& dialog);  // both become the last of their siblings
    void SetLook(bool visible, bool transparent, bool blurred);

    Event<> ClickEvent;

    void OnCreated() override;

private:
    void CaptureBoard();

    bool dims = false;
    std::optional<Texture> board;
    Tween fading;
};

}  // namespace UI
