#pragma once

#include "game/core/components/ProductionComponents.h"
#include "game/data/WorkConfigs.h"

namespace Game {

class ProductionController;

// The names of the states of a line in saves.
namespace ProducingStateIds {

inline constexpr std::string_view EXPECTATION_STATE = "ExpectationState";
inline constexpr std::string_view PREPARING_STATE = "PreparingState";
inline constexpr std::string_view PRODUCING_STATE = "ProducingState";

}  // namespace ProducingStateIds

// One row of a producer at work. It waits for a resource in its zone, claims it, prepares, produces, and waits again.
// A line whose resource is taken away goes on for a grace time, and then gives up.
class ProductionLine {
public:
    enum class State { Expectation, Preparing, Producing };

    ProductionLine(ProductionController& controller, GameEntity& producer, const ProductionConfig& config,
                   StateControllerState& record)
        : controller(&controller), producer(&producer), config(&config), record(&record) {}

    State CurrentState() const { return state; }
    const ProductionConfig& Config() const { return *config; }
    GameEntity& Producer() const { return *producer; }
    GameEntity* TryGetResourceEntity() const;
    float GetProgress() const;  // 0 unless it is producing

    // Whether the line waits, and has already searched this version of the board in vain.
    bool IsIdleAt(std::uint64_t boardVersion) const {
        return state == State::Expectation && searchedAt == boardVersion && !found;
    }

    // Enters the state of its record, with the times that were saved.
    void Start();
    // Runs the line for one frame. This may remove the producer.
    void Run(bool mayBegin);
    // Lets go of its resource and waits again.
    void Stop() { ChangeState(State::Expectation); }

private:
    // How many engine seconds a working line goes on although one of its conditions fails.
    struct Grace {
        float noneFound = 0, resourceLost = 0;
    };

    void ChangeState(State next, bool isLoading = false);
    void TryBegin();
    bool GivesUp(Grace& grace);
    void Finish();

    GameEntity* FindResource();
    bool IsResourceLost();
    bool IsResourceAway() const;
    void ReleaseResource();

    State state = State::Expectation;
    std::uint64_t searchedAt = 0;  // the version of the board for which `found` holds
    GameEntity* found = nullptr;
    std::uint64_t checkedAt = 0;  // the version of the board for which `resourceLost` holds
    bool resourceLost = false;
    bool finished = false;
    Grace preparingGrace, producingGrace;

    ProductionController* controller;
    GameEntity* producer;
    const ProductionConfig* config;
    StateControllerState* record;
};

}  // namespace Game
