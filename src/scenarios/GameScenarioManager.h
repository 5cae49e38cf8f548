#pragma once

#include "framework/persistence/ModuleWithState.h"
#include "scenarios/ScenarioFlags.h"

namespace Game {
struct GameStageConfig;
}

namespace App {

class GameScenario;
class StaticScenarioController;
struct GameScenarioConfig;

struct ScenariosState {
    bool mainTutorialComplete = false;  // saves have it; nothing sets it
    OrderedSet<std::string> Flags;

    FIELDS(ScenariosState, mainTutorialComplete, Flags)
};

// The module of the scenario engine: it gathers the scripts of all modules that provide some, and keeps the static
// flags. In a build whose `tutorial` switch is off there are no scripts.
class GameScenarioManager : public Orvalib::ModuleWithState<ScenariosState> {
public:
    GameScenarioManager() : ModuleWithState("TutorialManager") {}

    using Configs = std::vector<GameScenarioConfig*>;

    // The scenarios of these locations, or of this stage, that are applicable now.
    Configs GetScenarios(std::initializer_list<std::string_view> locations) const;
    Configs GetScenarios(const Game::GameStageConfig& stage) const;
    bool IsStaticScenarioComplete(std::string_view name) const;
    const GameScenario* TryGetStaticScenario(std::string_view name) const;  // of the running world
    void CompleteTutorial();

    void SetFlag(const std::string& flag);
    bool HasFlag(std::string_view flag) const { return Saved().Flags.Contains(flag); }
    // Whether a feature that waits for this tutorial flag is unlocked. Without any scripts everything is.
    bool IsUnlockedBy(std::string_view flag) const { return HasFlag(flag) || AllScenarios().empty(); }

    Event<const std::string&> FlagSetEvent;  // once for each flag
    Event<const std::string&> StaticScenarioCompleteEvent;

    Routine Init() override;

private:
    static Configs AllScenarios();

    StaticScenarioController* staticController = nullptr;
};

}  // namespace App
