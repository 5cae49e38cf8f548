#pragma once

#include "game/stage/GardenLoadActionManager.h"

// What the end of a level leaves for the garden to do.
namespace Game {

// After a win, the sleeper whose kind has most stamina gets up.
class AwakeTheMostPowerfulKeeperAfterLoadAction final : public App::GardenLoadActionBase {
    void Execute() override;
};

// After a lost race, the map invites to another try.
class OpenLevelsDialogAfterLoadLoadAction final : public App::GardenLoadActionBase {
    void Execute() override;
};

}  // namespace Game
