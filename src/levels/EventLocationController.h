#pragma once

#include "game/stage/GameStageController.h"

namespace Game {

struct EventLocationConfig;

// The island of a live event. Like the garden it stays as the player left it, and follows changes of its design.
class EventLocationController : public GameStageController {
public:
    static inline Event<> LocationExitEvent;  // the application then leads the player home

    GameLevelType LevelType() const override { return GameLevelType::EventLocation; }
    void ExitEventLocation();
    void RunWorldExitCommand() override;

private:
    Plan Prepare() override;
    void StartUp() override;
    bool FollowsDesign() const override { return true; }
};

}  // namespace Game
