#pragma once

#include "tests/fixtures/Board.h"
#include "tests/fixtures/Catalogue.h"
#include "tests/fixtures/RealModules.h"
#include "tests/support/FrameTest.h"

// For the rules of the board. A test changes the catalogue as it needs, and then starts the board from a drawing.
struct BoardTest : FrameTest {
    BoardTest() {
        catalogue.AddChain("As", {"a", "A", "AA"});
        catalogue.AddChain("Bs", {"b", "B", "BB"});
        catalogue.Add("c");
        catalogue.Add("house").size = {2, 2};
        catalogue.Add("rock").immovable = true;
        catalogue.Add("bird").flying = true;
    }

    RealModules modules;
    MadeUpCatalogue catalogue;
    Board board;
};
