/*
 * Puts special goods into the world that take more than creating an entity: a cloud that is set
 * down, and a twin under a glass dome. Both create a plain entity on the given cell first and hand
 * it to the controller that does the rest.
 */
#include "game/core/GameContentLayer.h"
#include "game/merge/twins/DoubleMergeContainerController.h"
#include "game/touch/DragController.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"

using namespace Game;

namespace {

void DropCloud(Driver&, const Arguments& arguments) {
    const Cell cell{arguments.Get<int>(1), arguments.Get<int>(2), 0};
    GameEntity* cloud = World().contentLayer->Create(arguments.Get(0), cell);
    // The cloud is picked up and let go through the drag controller, the way a carried thing is,
    // instead of just standing on its cell.
    if (!cloud || !World().dragController->StartDragging(*cloud, cell)) throw DataError("that cannot be carried");
    World().dragController->StopDragging(false);
}

// The dome takes the place of a thing that is there only for the moment.
void PlaceTwin(Driver&, const Arguments& arguments) {
    GameEntity* model =
        World().contentLayer->Create(arguments.Get(0), {arguments.Get<int>(1), arguments.Get<int>(2), 0});
    if (!model) throw DataError("there is no such type");
    model->layerInteraction->SetLayerChild(false);
    // Any fourth word counts as "free", whatever it says.
    const bool placed = World().Get<DoubleMergeContainerController>()->CreateBy(*model, arguments.words.size() > 3);
    // Comes before the check, so the temporary thing is gone whether or not the dome found room.
    model->Remove();
    if (!placed) throw DataError("there is no room");
}

const DriverCommands commands{
    {"twin TYPE X Y [free]", "puts a thing under a glass dome, on the nearest free place", PlaceTwin},
    {"rain CLOUD X Y", "puts a new cloud down over a cell", DropCloud},
};

}  // namespace
