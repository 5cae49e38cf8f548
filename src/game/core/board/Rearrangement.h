#pragma once

#include "game/core/GameEntity.h"
#include "game/data/FieldArea.h"

namespace Game {

class GameManager;

// A plan for things that have to leave their cells; nothing moves yet.
//
// What lies side by side to be merged stays together: a thing that leaves goes to a place beside its like, or both
// move. What lies there makes way by the same rule, unless it is larger than the first that leaves. A thing that has
// none of its like beside it goes to the first free place in the field's order.
class Rearrangement {
public:
    struct Move {
        GameEntity* entity = nullptr;
        Cell place{};
    };

    explicit Rearrangement(const GameManager& manager) : manager(manager) {}

    // The entity makes way for nobody.
    void Keep(const GameEntity& entity) { staying.push_back(&entity); }
    // Each plans moves, or returns false.
    bool MoveWithItsLike(GameEntity& entity);
    bool MoveToFreePlace(GameEntity& entity, bool othersMakeWay = false);

    const std::vector<Move>& Moves() const { return moves; }
    bool Moves(const GameEntity& entity) const { return MoveOf(entity) != nullptr; }

private:
    bool GiveWay(GameEntity& entity, int pushes);
    bool TakePlaceBeside(const Entities& likes, GameEntity& entity, int pushes);
    bool MoveBoth(GameEntity& entity, GameEntity& like);
    bool Take(GameEntity& entity, Cell place, int pushes);
    bool MayBePushed(const GameEntity& entity) const;
    Cells PlacesBeside(const Entities& likes, const GameEntity& entity) const;
    Cells FreeCells(const GameEntity& entity) const;

    // The board as it will be after the moves.
    const Move* MoveOf(const GameEntity& entity) const;
    FieldArea AreaOf(const GameEntity& entity) const;
    Entities StandingOn(Cell cell) const;
    Entities LikesBeside(const GameEntity& entity, const FieldArea& area) const;

    const GameManager& manager;
    std::vector<Move> moves;
    std::vector<const GameEntity*> staying;
};

}  // namespace Game
