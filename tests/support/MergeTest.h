#pragma once

#include "game/core/components/PlacementComponents.h"
#include "game/merge/MergeController.h"
#include "game/touch/DragController.h"
#include "tests/support/BoardTest.h"

// A drawn board and a finger that carries things over it.
struct MergeTest : BoardTest {
    Game::DragController& Drags() const { return *board.Manager().dragController; }
    Game::MergeController& Merges() const { return *board.Manager().mergeController; }

    // The finger stays down on the last cell.
    void Carry(Game::GameEntity& entity, std::initializer_list<Vector2> way) {
        ASSERT_TRUE(Drags().StartDragging(entity, entity.Position()));
        for (const Vector2 point : way) Drags().DragTo({point, 0});
    }
    // Until all has come to rest.
    void Drag(Vector2Int from, Vector2 to) {
        Carry(board.At(from), {to});
        Drags().StopDragging(false);
        Wait(1);
    }

    Lines heard;
    Subscriptions subscriptions;
};
