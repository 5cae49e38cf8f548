#pragma once

#include "engine/data/MathFields.h"

namespace Game {

class GameEntity;

// One ability of an entity: a plain record that the entity owns and one GameSystem looks after. A component that has a
// place in EntitiesState is saved by its FIELDS; everything else about it comes from the entity's description.
struct GameEntityComponent {
    virtual ~GameEntityComponent() = default;

    // Runs on the copy that goes into a save, for members that a save has but that must not outlive the session.
    virtual void OnSaved() {}

    GameEntity* entity = nullptr;
};

}  // namespace Game
