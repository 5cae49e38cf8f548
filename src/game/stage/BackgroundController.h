#pragma once

#include "engine/content/AssetName.h"
#include "framework/modules/BaseComponent.h"
#include "game/data/GameLevelType.h"

namespace Game {

using BackgroundPalette = OrderedMap<GameLevelType, TemplateName>;

// Shows the sea or sky that belongs to the kind of stage, as a child of its own object.
class BackgroundController : public Orvalib::BaseComponent {
public:
    BackgroundPalette palette;
    FIELDS(BackgroundController, palette)

    void SetPalette(BackgroundPalette newPalette) { palette = std::move(newPalette); }
    // A kind that the palette lacks changes nothing.
    void SetBackground(GameLevelType levelType);
    void SetBackground(TemplateName backdrop);

private:
    TemplateName shown;
    Ref<SceneObject> currentBackground;
};

// Scales the picture on its object so that it covers all that the camera above it sees.
class BackgroundSync : public Orvalib::BaseComponent {
public:
    void OnLateUpdate() override;
};

}  // namespace Game
