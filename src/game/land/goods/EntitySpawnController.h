#pragma once

#include "game/core/BaseGameController.h"

namespace Game {

// Brings onto the board what the player has bought or was given. It is there, and saved, at once; then the camera
// jumps to it, and one thing after another shows itself.
class EntitySpawnController : public BaseGameController {
public:
    // Spawns on the free cells nearest to the origin. What finds no room goes into an orb, which is the last of the
    // result.
    Entities Spawn(const EntityTypeList& types);
    Entities Spawn(EntityType type) { return Spawn(EntityTypeList{type}); }
    // Spawns all in one orb near the middle of the screen, and not always on the same spot, so that two orbs do not
    // hide each other. False, and nothing comes, without things or if such an orb cannot hold them.
    bool SpawnInOrb(const EntityTypeList& types, EntityType orbType);
    // Only plays the appearance of entities that exist already.
    void Spawn(const Entities& entities);

    // Creates the entity without any animation.
    Entities SpawnSingle(EntityType type, Vector3 position) const;

    // Spawns around the position if there is room for all, and otherwise in one orb.
    void SpawnAtPosition(const EntityTypeList& types, Vector3 position);

    // Whether things fall from the sky. The market's dialogs set it.
    bool shouldAnimateProductSpawn = false;

    Event<GameEntity&> FallEvent;  // it shows itself, and should fall from the sky
    Event<GameEntity&> GlowEvent;  // a moment after it has shown itself

private:
    Routine Reveal(std::vector<Ref<GameEntity>> entities);
    Routine Glow(Ref<GameEntity> entity);
    void Show(GameEntity& entity);
};

}  // namespace Game
