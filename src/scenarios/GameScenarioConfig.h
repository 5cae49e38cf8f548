#pragma once

#include <functional>

#include "game/data/GameCondition.h"
#include "scenarios/GameScenarioAction.h"
#include "scenarios/GameScenarioState.h"

namespace App {

// Any other location is the id of a stage.
namespace ScenarioLocation {
inline constexpr char STATIC[] = "static";                // every world but the editor
inline constexpr char GARDEN_GLOBAL[] = "garden_global";  // waits and holds its effects everywhere, plays in the garden
inline constexpr char GARDEN[] = "garden";
}  // namespace ScenarioLocation

// The script of a scenario: a tutorial, a hint or a dialogue of keepers. It lives for the whole run.
struct GameScenarioConfig {
    // Checked whenever the scenarios of a place are gathered; one that is not applicable is left out.
    bool IsApplicable() const { return !appliesWhile || appliesWhile(); }

    // With 0 the number of finished steps is saved. Above 0 it is the actionId of the last finished one, so that steps
    // can be added later; every step then needs an id of its own.
    int version = 0;
    std::string name;  // the key of its saved state, which variants of one script share
    std::string location;
    std::vector<Game::GameCondition> startConditions;  // all of them
    std::vector<Game::GameCondition> latestStart;      // or these, where the world may lack what the others wait for
    GameScenarioState initialState;
    bool isContinuous = false;  // it never completes, but begins again after its last step
    std::function<bool()> appliesWhile;
    GameScenarioActions actions;
};

// A module that has scripts.
class ITutorialsProvider {
public:
    virtual std::vector<GameScenarioConfig*> GetTutorialsList() = 0;

protected:
    ~ITutorialsProvider() = default;
};

}  // namespace App
