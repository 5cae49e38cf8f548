#pragma once

#include <optional>

#include "game/core/LazyEntity.h"
#include "game/core/view/EntityViewAnimation.h"
#include "game/data/EntityLists.h"
#include "game/data/TechEntities.h"

namespace Game {

// Who asked for a batch, and so over whom "no place" is shown.
struct CauseParams {
    GameEntity* entity = nullptr;
    bool isPlayerTap = false;
};

struct SpawnResult {
    Cell source{};                             // around which they have landed
    Entities result;                           // in the order in which they were placed, and the orb last
    EntitiesListDescription abstractResult;    // the placed ones and the heal, by type
    std::vector<LazyEntity> lefts;             // they found no place and are in no orb
    std::vector<EntityAnimationAwaiter> ways;  // of ground entities to their places
};

// Drops a batch onto the running world's board, around its source: ground entities fly to the nearest free places,
// flying ones appear nearby, heal and money go their own ways.
//
//     const SpawnResult spawned = EntityCreator{.position = chest.Position(), .useOrbForLefts = true}.Spawn(types);
struct EntityCreator {
    static constexpr float DEFAULT_POSITION_NOISE = 1.5f;

    // The last item is placed first.
    SpawnResult Spawn(std::vector<LazyEntity> items) const;
    SpawnResult Spawn(const EntityTypeList& types) const;
    SpawnResult Spawn(std::initializer_list<EntityType> types) const { return Spawn(EntityTypeList(types)); }
    SpawnResult SpawnSingle(EntityType type) const { return Spawn({type}); }
    // Packs all items into one orb, which floats over the position.
    SpawnResult SpawnOrb(const std::vector<LazyEntity>& items) const;

    // Without one, ground entities appear on their places: together, on one piece of land, and as near to the middle of
    // the screen as there is room for all.
    std::optional<Vector3> position;
    float altitude = 0;             // from which ground entities start
    std::optional<Cells> dropArea;  // the only cells on which they may land
    float airDropPositionNoise = DEFAULT_POSITION_NOISE;
    bool useOrbForLefts = false;
    EntityType useOrbType = OrbType::Standard;
    bool useSpecialCreationAnimation = false;  // they grow out of their places instead of flying there
    CauseParams causeParams;
};

}  // namespace Game
