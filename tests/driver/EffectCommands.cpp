#include "game/views/effects/FxController.h"
#include "game/views/marks/GameLabels.h"
#include "tests/driver/Driver.h"

using namespace Game;

namespace {

GameManager& ShownWorld() {
    if (!GameManager::current || !GameManager::current->fxController) throw DataError("no world is shown");
    return *GameManager::current;
}

Cell Place(const Arguments& arguments) { return {arguments.Get<int>(1), arguments.Get<int>(2), 0}; }

void ShowEffect(Driver&, const Arguments& arguments) {
    ShownWorld().fxController->ShowFx(Template::Get(Symbol(arguments.Get(0))).name, Place(arguments));
}

void ShowLabel(Driver&, const Arguments& arguments) {
    ShownWorld().cellLabelsController->ShowLabel(arguments.Get<GameLabel>(0), Place(arguments));
}

const DriverCommands commands{
    {"effect TEMPLATE X Y", "plays an effect on a cell, such as Fx_fireworks", ShowEffect},
    {"say LABEL X Y", "shows a label over a cell, such as noPlace", ShowLabel},
};

}  // namespace
