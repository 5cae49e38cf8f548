#pragma once

#include "game/core/BaseGameController.h"

namespace Game {

// In levels with a helping hand, points at what a player who rests or has not merged for a while can do next: for a
// star if there is a way to one, and else for the goal, which ends the level. (The garden has a TooltipController.)
class LevelHintsController : public BaseGameController {
public:
    void Activate() override;
    void OnWorldUpdate() override;

private:
    bool MayNeedHelp() const;

    GameMoment lastMerge, nextLook;
};

}  // namespace Game
