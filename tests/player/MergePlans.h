#pragma once

#include "game/core/GameEntity.h"

class Player;

// How things of one type can be brought together on the ground of the running world.
struct MergePlan {
    struct Move {
        Ref<Game::GameEntity> thing;
        Game::Cell to;
    };
    // False when a move cannot be made. After each move it waits for the whole board to rest, or else for the pause.
    bool CarryOut(Player& player, std::optional<double> pause = {}) const;

    // None merges before the last.
    std::vector<Move> moves;
    Game::Entities members;
    int wakes = 0;      // members on dry ground, which the merge heals
    int deadWakes = 0;  // those of them on ground that nothing else heals
    int pushes = 0;     // moves onto a cell where something else stands
};

// One plan for each place where `things`, which are all of one type, can merge with at least `size` members.
std::vector<MergePlan> PlanMerges(const Game::Entities& things, int size);
// The same for a large world: only with the things nearest to a cell, and only for the places around it. The
// `hidden` ones stay where they are.
std::vector<MergePlan> PlanMergesNear(Game::Entities things, int size, Game::Cell middle, const Game::Entities& hidden);

// How many of its kind a thing would be joined with on that cell, itself included.
int GroupSizeAt(const Game::GameEntity& thing, Game::Cell cell);
