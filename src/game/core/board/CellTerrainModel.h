#pragma once

#include "engine/data/MathFields.h"
#include "engine/data/Symbol.h"
#include "engine/data/UnknownMembers.h"
#include "game/data/Cell.h"

namespace Game {

// One cell of ground. It is dry until enough heal has been spent on it.
struct CellTerrainModel {
    int healRequired = 0;
    int healSpent = 0;
    int healLent = 0;  // the part of it that came from land which the design lacks; it goes back with that
    Cell position{};
    int colorId = 0;            // 0 is the tile's own colour
    bool isDecorative = false;  // drawn, but never of use
    bool superDry = false;      // only a merge on it heals it
    Symbol tileType;            // empty for the default kind
    bool wasSuperDry = false;   // the player has healed it, so the design does not make it super-dry again
    UnknownMembers unknown;

    bool IsHealed() const { return healSpent >= healRequired && !superDry; }
    bool IsLocked() const { return !IsHealed() || isDecorative; }
    int HealLeft() const { return std::max(healRequired - healSpent, 0); }

    FIELDS(CellTerrainModel, healRequired, healSpent, position, colorId, isDecorative, superDry, tileType,
           WriteOnly(Named("SuperDry", superDry)), UnlessDefault(healLent), UnlessDefault(wasSuperDry), unknown)
};

struct TerrainState {
    std::vector<CellTerrainModel> models;
    Cells unlocking;  // healed, but their bars were still filling
    // Spent on cells that the design lacks, and more than the others need. Below zero when such cells have come back
    // after their heal had healed others.
    std::int64_t spareHeal = 0;
    // The ground that an earlier design had and this one lacks, as the player left it.
    std::vector<CellTerrainModel> formerGround;
    Cells wanted;          // the ground of what the player tapped last of all that sleeps
    Cells knownElsewhere;  // all that earlier builds read and write of it: which cells had been explored

    FIELDS(TerrainState, models, UnlessDefault(unlocking), UnlessDefault(spareHeal), UnlessDefault(formerGround),
           UnlessDefault(wanted), UnlessDefault(knownElsewhere))
};

}  // namespace Game
