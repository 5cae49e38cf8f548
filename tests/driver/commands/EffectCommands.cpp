/*
 * Shows marks and effects on the running world without playing up to them: effects, labels,
 * progress bars, merge ghosts and arrows. Most handlers read a name from the first word and a cell
 * from the next two, and pass both to the controller in charge.
 */
#include "engine/scene/Template.h"
#include "framework/utils/EnumTools.h"
#include "game/views/effects/FxController.h"
#include "game/views/marks/ArrowPointersController.h"
#include "game/views/marks/GameLabels.h"
#include "game/views/marks/MergePhantomAnimator.h"
#include "game/views/marks/ProgressBars.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"

using namespace Game;

namespace {

// The cell starts at word 1, because word 0 names what to show.
Cell Place(const Arguments& arguments) { return {arguments.Get<int>(1), arguments.Get<int>(2), 0}; }

void ShowEffect(Driver&, const Arguments& arguments) {
    World().fxController->ShowFx(Template::Get(Symbol(arguments.Get(0))).name, Place(arguments));
}

void ShowLabel(Driver&, const Arguments& arguments) {
    World().Get<GameCellLabelsController>()->ShowLabel(arguments.Get<GameLabel>(0), Place(arguments));
}

void ShowPhantoms(Driver& driver, const Arguments& arguments) {
    // The animator is a local, so it lives through the wait and the still that run below, and ends
    // with the handler.
    const MergePhantomAnimator phantoms(World(), arguments.Get(0));
    driver.Run(fmt::format("wait {}; still phantoms", arguments.Get<float>(1)));
}

void ShowBar(Driver&, const Arguments& arguments) {
    GameProgressBar* bar =
        World().Get<ProgressBarsController>()->ShowBar(arguments.Get<ProgressBarTypes>(0), Place(arguments));
    // A sample value, so that both the filled and the empty part of the bar can be seen. The title
    // is simply the kind that was typed.
    bar->SetProgress(0.6f);
    bar->SetTitle(arguments.Get(0));
}

void ShowArrows(Driver& driver, const Arguments& arguments) {
    // The driver's address is given both here and when arrows are shown, so hiding names the same
    // owner as showing.
    if (arguments.words.empty()) return World().arrowsController->HideArrows(&driver);
    const auto kind = Orvalib::EnumTools::Named<GameArrowType>(arguments.Get(0));
    if (!kind) throw DataError("there is no such arrow");
    World().arrowsController->ShowArrows(arguments.Get(1), *kind, &driver);
}

const DriverCommands commands{
    {"effect TEMPLATE X Y", "plays an effect on a cell, such as Fx_fireworks", ShowEffect},
    {"say LABEL X Y", "shows a label over a cell, such as noPlace", ShowLabel},
    {"bar KIND X Y", "shows a bar over a cell, such as sleep", ShowBar},
    {"phantoms TYPE SECONDS", "shows the ghosts of a merge lesson for a time, and takes a still", ShowPhantoms},
    {"arrows [KIND TYPE]", "points at things of a type, as with merge3; without words it stops", ShowArrows},
};

}  // namespace
