/*
 * Gives the driver two commands that show an effect or a label on a cell of the running world. In
 * both, the first word says what to show, and Place reads the cell from the two words after it.
 */
#include "game/views/effects/FxController.h"
#include "game/views/marks/GameLabels.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"

using namespace Game;

namespace {

Cell Place(const Arguments& arguments) { return {arguments.Get<int>(1), arguments.Get<int>(2), 0}; }

void ShowEffect(Driver&, const Arguments& arguments) {
    World().fxController->ShowFx(Template::Get(Symbol(arguments.Get(0))).name, Place(arguments));
}

void ShowLabel(Driver&, const Arguments& arguments) {
    World().cellLabelsController->ShowLabel(arguments.Get<GameLabel>(0), Place(arguments));
}

const DriverCommands commands{
    {"effect TEMPLATE X Y", "plays an effect on a cell, such as Fx_fireworks", ShowEffect},
    {"say LABEL X Y", "shows a label over a cell, such as noPlace", ShowLabel},
};

}  // namespace
