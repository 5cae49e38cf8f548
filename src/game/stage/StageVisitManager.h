#pragma once

#include "framework/modules/BaseAppModule.h"
#include "game/designs/GameStageConfig.h"

namespace App {

enum class TiggerReason { WorldEnter, FocusOn };

// Something that may want to happen when the player arrives on a stage, such as the window of an event.
class StageVisitActionBase {
public:
    explicit StageVisitActionBase(Game::StageType stageType) : stageType(stageType) {}
    virtual ~StageVisitActionBase() = default;

    // Called on every kind of stage; the action decides whether it applies. Returns true when it acted.
    virtual bool TryTrigger(TiggerReason reason) = 0;

    const Game::StageType stageType;  // the kind that it is meant for
};

// Asks its actions, in the order of their registration, at the end of every frame in which a world was entered or the
// game got the focus back.
class StageVisitManager : public Orvalib::BaseAppModule {
public:
    // The action stays registered until the program ends.
    void RegisterAction(std::unique_ptr<StageVisitActionBase> action) {
        registeredActions.push_back(std::move(action));
    }
    void FocusTrigger() { StartRoutine(TriggerAtEndOfFrame(TiggerReason::FocusOn)); }
    // Does nothing between two stages.
    void TriggerActions(TiggerReason reason);

    void Prepare() override;

private:
    Routine TriggerAtEndOfFrame(TiggerReason reason);

    std::vector<std::unique_ptr<StageVisitActionBase>> registeredActions;
};

}  // namespace App
