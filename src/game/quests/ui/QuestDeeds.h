#pragma once

#include "game/core/GameEntity.h"
#include "game/data/ArrowTask.h"

namespace Game {

class GameQuest;
struct EntityDescription;

// What the player can do now with things of the board to bring a quest on: merge them, tap the only one, or send a
// keeper there.
struct QuestDeed {
    GameArrowType gesture = GameArrowType::tap;
    Entities things;  // all of one type
};

// Whether only merges bring it on, of things that it names or of their parts.
bool AsksForMerges(const GameQuest& quest);
// In a level it does not end that while the quest is a star.
std::optional<QuestDeed> FindDeed(const GameQuest& quest);
// What the quest needs and dew can wake, and what brings the dew.
GameEntity* FindAsleep(const GameQuest& quest);
std::optional<QuestDeed> FindWaking(const GameQuest& quest);

// What the quest is about: a mist, a landmark, the thing itself or the largest that merges into it.
GameEntity* FindThing(const GameQuest& quest);
// A plant, a chest, a basket or whatever else gives one of these.
GameEntity* FindSourceOf(const EntityTypeList& wanted);

// Whether keepers, a tap or time get one of these out of such a thing.
bool Brings(const EntityDescription& source, const EntityTypeList& wanted);
// What merges into this type, step by step, the largest first.
EntityTypeList PartsOf(EntityType whole);
// What merges into anything that the quest counts: a grown keeper may be of any kind.
EntityTypeList PartsFor(const GameQuest& quest);

struct Spread {
    Vector2 middle{};  // in the world
    float reach = 0;   // from there to the farthest
};
Spread SpreadOf(const Entities& things);

}  // namespace Game
