#include "game/merge/MergeController.h"
#include "game/merge/ScoreController.h"
#include "game/touch/SelectionController.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"

using namespace Game;

namespace {

void PrintHand(Driver& driver, const Arguments&) {
    const GameEntity* selected = World().selectionController->CurrentTarget();
    if (!selected) return driver.Print("nothing is selected");
    driver.Print("{} {} {}", selected->Type(), selected->GetCell().x, selected->GetCell().y);
    if (const MergeCombination* group = World().mergeController->DragHandler().Combination())
        driver.Print("group of {}{}", group->Count(), group->mergeAllowed ? ", ready to merge" : "");
}

const DriverCommands commands{
    {"hand", "prints what is selected, and the group that it would merge with", PrintHand},
    {"score", "prints the score of the world",
     [](Driver& driver, const Arguments&) { driver.Print("{}", World().Get<ScoreController>()->TotalScore()); }},
};

}  // namespace
