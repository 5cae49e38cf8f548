#pragma once

#include "game/core/BaseGameController.h"

namespace Game {

// The player's points in this world: for what merges give, for healed cells, and for heal that is left over. The stage
// sets the total before play, and keeps every new one.
class ScoreController : public BaseGameController {
public:
    int TotalScore() const { return totalScore; }
    void SetTotalScore(int score) { totalScore = score; }

    void Activate() override;

    Event<int, Vector3> PointsEarnedEvent;  // how many, and where on the grid
    Event<int> ScoreUpdateEvent;            // the new total

private:
    void AddScore(int points, Vector3 position);

    int totalScore = 0;
};

}  // namespace Game
