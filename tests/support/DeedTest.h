#pragma once

#include <functional>

#include "tests/support/GameTest.h"

// Something that moves value: buying, selling, claiming, opening, refunding. Whenever the power fails, the player must
// come back to either all of it or none of it. Each deed is a row:
//
//     const Deed deeds[] = {
//         {.name = "Sell", .prepare = "spawn Shell_2 0 0", .act = "sell 0 0", .watched = {"Coin", "Shell_2"}},
//     };
//     INSTANTIATE_TEST_SUITE_P(Board, DeedTest, testing::ValuesIn(deeds), Deed::Name);
struct Deed {
    // A script of the driver, or a function that does what no command can.
    struct Step : std::function<void(GameTest&)> {
        using function::function;
        Step(const char* script) : function([script](GameTest& game) { game.Play(script); }) {}
    };

    static std::string Name(const testing::TestParamInfo<Deed>& row) { return row.param.name; }
    friend void PrintTo(const Deed& deed, std::ostream* out) { *out << deed.name; }

    std::string name;
    Step prepare;  // begins in the garden; what it leaves is saved before the deed
    Step act;

    // What the deed changes: currencies and entity filters, which are counted, and whatever else `look` tells.
    Lines watched;
    std::function<std::string()> look;

    double seconds = 0.5;               // from the end of `act` until all of the deed is over
    double secondsAfterRestart = 0.05;  // for a deed that a new start has to finish
};

struct DeedTest : GameTest, testing::WithParamInterface<Deed> {};

// Does the deed once and copies the store after every frame that wrote to it. Then starts the game from each copy, and
// expects the state before the deed up to some frame and the state after it from there on.
void ExpectSavedWhole(GameTest& game, const Deed& deed);
