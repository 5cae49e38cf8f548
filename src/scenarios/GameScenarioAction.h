#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Routine.h"

struct RecordInfo;

namespace App {

class GameScenarioAction;
class GameScenarioContext;

using GameScenarioActions = std::vector<std::shared_ptr<GameScenarioAction>>;

// One step of a scenario. It is made once with its script and executed again in every world and every pass, so it
// keeps what belongs to one execution in the locals of its routine. Lasting effects go through the context, which
// saves them and takes them back; whatever a step places by itself, it holds as a local too.
class GameScenarioAction {
public:
    virtual ~GameScenarioAction() = default;

    // The step is done when the routine ends. The routine is stopped when the player leaves the world.
    virtual Routine Execute(GameScenarioContext* context) = 0;
    // Called when its scenario ends while this step runs, and by a composite on all its children when that ends.
    virtual void Dispose(GameScenarioContext&) {}

    // Runs Execute, and waits one frame if that ended at once.
    Routine ExecuteForAtLeastAFrame(GameScenarioContext* context);

    // What the script says, for tools that print or check it.
    struct Description {
        std::string_view name;
        const RecordInfo* record = nullptr;  // of `fields`, if it has any
        const void* fields = nullptr;
        const GameScenarioActions* children = nullptr;
    };
    virtual Description Describe() const { return {}; }

    std::string actionId;  // what is saved as the progress of a scenario whose version is above 0
    std::string Label;     // by which others ask whether the scenario has passed this step
};

// Labels that are asked for from outside their script.
namespace GameScenarioActionLabel {
inline constexpr char CanShowGems[] = "CanShowGems";
inline constexpr char CanShowIntro[] = "CanShowIntro";
inline constexpr char UnlockLevelsTutorial_md_started[] = "UnlockLevelsTutorial_md_started";
inline constexpr char GardenSecondKeeperMerge[] = "SecondKeeperMerge";
}  // namespace GameScenarioActionLabel

// Runs its children side by side. It ends in the frame after enough of them have, and stops the others.
class GameScenarioCompositeAction : public GameScenarioAction {
public:
    explicit GameScenarioCompositeAction(GameScenarioActions actions) : actions(std::move(actions)) {}

    Routine Execute(GameScenarioContext* context) override;
    void Dispose(GameScenarioContext& context) override;

    const GameScenarioActions actions;

private:
    virtual bool CompleteCondition(std::size_t endedChildren) const = 0;
};

class ParallelActions final : public GameScenarioCompositeAction {
    using GameScenarioCompositeAction::GameScenarioCompositeAction;
    Description Describe() const override { return {.name = "ParallelActions", .children = &actions}; }
    bool CompleteCondition(std::size_t endedChildren) const override { return endedChildren == actions.size(); }
};

class WaitForAnyAction final : public GameScenarioCompositeAction {
    using GameScenarioCompositeAction::GameScenarioCompositeAction;
    Description Describe() const override { return {.name = "WaitForAnyAction", .children = &actions}; }
    bool CompleteCondition(std::size_t endedChildren) const override { return endedChildren > 0; }
};

}  // namespace App
