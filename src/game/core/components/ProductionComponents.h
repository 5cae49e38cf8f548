#pragma once

#include "game/core/EntityLocks.h"

// What turns its neighbours into goods, and what has to be discovered first.
namespace Game {

// Where one line of a producer stands.
struct StateControllerState {
    std::string stateId;
    float preparingTimeLeft = 0;  // seconds
    float producingTimeLeft = 0;
    std::optional<std::string> resourceEntityId;  // the neighbour that it has claimed

    FIELDS(StateControllerState, stateId, preparingTimeLeft, producingTimeLeft, resourceEntityId)
};

// One line of a producer.
struct ProductionProcess {
    std::optional<StateControllerState> controllerState;

    FIELDS(ProductionProcess, Named("ControllerState", controllerState))
};

struct ProductionItem : GameEntityComponent {
    OrderedMap<int, ProductionProcess> productionProcessMap;  // by the TextHash of the line's name

    FIELDS(ProductionItem, productionProcessMap)
};

// A trace that gives nothing until it has been discovered.
struct CrypticTrace : GameEntityComponent {
    enum class State { NotDiscovered, Discovering, Spawning };

    State state = State::NotDiscovered;
    float timeLeft = 0;  // seconds
    float delay = 0;

    FIELDS(CrypticTrace, state, timeLeft)
};

}  // namespace Game
