#pragma once

#include <optional>

#include "engine/core/Object.h"
#include "engine/data/Types.h"
#include "engine/render/Texture.h"

class Image;

namespace UI {

// Replaces something that is costly to draw by a picture of the screen: a large dialog while another lies above it, or
// the stage while it is locked. Its object covers the screen.
class DialogCacher : public Component {
public:
    Ref<SceneObject> target;  // switched off while the picture shows
    bool boardOnly = false;   // no part of the interface is in the picture
    FIELDS(DialogCacher, Optional(target), boardOnly)

    // The picture is taken at the end of the frame, and anew when the screen gets another size. With `blur` it loses
    // its sharpness over a second.
    void ToBackground(bool blur);
    void ToForeground();

    void OnEnabled() override;
    void OnDisabled() override { ToForeground(); }

private:
    Routine Capture();
    Routine CaptureNewScreen();
    Image& AddPicture(Texture& texture);

    bool isOnBackground = false, blurs = false;
    RoutineRef toBackgroundCoroutine;
    std::optional<Texture> sharp, blurred;
    std::vector<Ref<SceneObject>> pictures;
};

}  // namespace UI
