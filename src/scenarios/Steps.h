#pragma once

#include "engine/data/MathFields.h"
#include "scenarios/GameScenarioConfig.h"
#include "scenarios/GameScenarioContext.h"

// A step is written as a plain record with FIELDS and an Execute, which is a routine or ends at once:
//
//     struct SetFlagAction {
//         std::string flagName;
//         FIELDS(SetFlagAction, flagName)
//         void Execute(GameScenarioContext* context) const { context->SetFlag(flagName); }
//     };
//
// The packer checks the names in its fields, and the driver prints them. Whatever a step holds while it runs is a local
// of its routine, so a step that is stopped leaves nothing locked.
namespace App {

template <class T>
concept StepRecord = requires(const T& step, GameScenarioContext* context) { step.Execute(context); };

// Runs a step as a part of another.
template <StepRecord T>
Routine Run(T step, GameScenarioContext* context) {
    if constexpr (std::is_void_v<decltype(step.Execute(context))>) step.Execute(context);
    else co_await step.Execute(context);
    co_return;
}

template <StepRecord T>
class RecordAction final : public GameScenarioAction {
public:
    explicit RecordAction(T step) : step(std::move(step)) {}

    Routine Execute(GameScenarioContext* context) override { return Run(step, context); }
    Description Describe() const override {
        Description description{.name = ShortClassName<T>(), .fields = &step};
        if constexpr (requires { step.DescribeFields(); }) description.record = &RecordOf<T>();
        if constexpr (requires { step.actions; }) description.children = &step.actions;
        return description;
    }

private:
    const T step;
};

// The steps of a script, or a block of them:  Steps{WaitAction{2}, MeetTheKeeper(), If(talks, Say("hello"))}
struct Steps : GameScenarioActions {
    Steps() = default;
    template <StepRecord T>
    Steps(T step) {
        Add(std::unique_ptr<GameScenarioAction>(new RecordAction<T>(std::move(step))));
    }
    template <std::derived_from<GameScenarioCompositeAction> T>
    Steps(T composite) {
        Add(std::unique_ptr<GameScenarioAction>(new T(std::move(composite))));
    }
    Steps(std::initializer_list<Steps> blocks);

private:
    void Add(std::unique_ptr<GameScenarioAction> action);  // a shared pointer to each kind of step would compile long
};

inline Steps If(bool wanted, Steps steps) { return wanted ? steps : Steps(); }
Steps Labelled(std::string label, Steps step);

// The script as text: its head, and a line for each step with the fields that differ from their defaults.
std::vector<std::string> DescribeScript(const GameScenarioConfig& script);

}  // namespace App
