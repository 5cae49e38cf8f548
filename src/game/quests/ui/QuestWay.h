#pragma once

#include "game/core/GameEntity.h"
#include "game/data/ArrowTask.h"

namespace Game {

class GameQuest;

// What the player can do now with things of the board to bring a quest on: merge them, or tap the only one.
struct QuestDeed {
    GameArrowType gesture = GameArrowType::tap;
    Entities things;  // all of one type
};

// For a star, nothing that ends the level.
std::optional<QuestDeed> FindDeed(const GameQuest& quest);
// Brings dew to what the quest needs and what is still asleep.
std::optional<QuestDeed> FindWaking(const GameQuest& quest);

}  // namespace Game
