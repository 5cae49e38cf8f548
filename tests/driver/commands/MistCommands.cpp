#include "framework/utils/EnumTools.h"
#include "game/land/LifeForceController.h"
#include "game/land/MistController.h"
#include "game/land/TerritoriesController.h"
#include "game/land/TerritoryKeyController.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"

using namespace Game;

namespace {

MistGenerator& MistOf(const Arguments& arguments) {
    MistGenerator* mist = World().mistController->TryGetMist(arguments.Get(0));
    if (!mist) throw DataError("there is no such mist");
    return *mist;
}

std::string_view StateOf(const MistGenerator& mist) {
    if (mist.opened) return "opened";
    if (mist.HasGate()) return "gated";
    if (mist.ReadyToRemove()) return "ready";
    return mist.isVisible ? "offered" : "closed";
}

void PrintMists(Driver& driver, const Arguments& arguments) {
    for (const MistGenerator* mist :
         arguments.words.empty() ? World().mistController->GetItems() : std::vector{&MistOf(arguments)}) {
        const Cell heart = mist->entity->GetCell();
        driver.Print("{} {} {}/{}{} at {} {}; {} is {}", mist->name, StateOf(*mist), mist->removeForce, mist->power,
                     mist->premium ? " premium" : "", heart.x, heart.y, mist->territory,
                     Orvalib::EnumTools::NameOf(World().Get<TerritoriesController>()->GetState(mist->territory)));
    }
}

void Lift(Driver&, const Arguments& arguments) {
    World().mistController->OpenTerritory(MistOf(arguments).name, {.useKeepers = true});
}

void Unmist(Driver&, const Arguments& arguments) {
    MistController& mists = *World().mistController;
    if (arguments.words.empty()) mists.ForEach([&](MistGenerator& mist) { mists.OpenAtOnce(mist); });
    else mists.OpenAtOnce(MistOf(arguments));
}

void Revive(Driver&, const Arguments& arguments) {
    TerritoryKeyController& keys = *World().Get<TerritoryKeyController>();
    const TerritoryKey* key = keys.TryGetTerritoryKey(arguments.Get(0));
    if (!key) throw DataError("there is no such territory with a key");
    if (key->locked) throw DataError("it still has mist");
    keys.SetReadyToRevive(*key->entity);
    keys.TryRevive(*key->entity);
}

const DriverCommands commands{
    {"mists [NAME]", "prints the mists with their states, power and territories", PrintMists},
    {"lift NAME", "begins the opening of a mist, whatever it asks for", Lift},
    {"unmist [NAME]", "takes a mist away at once, or all of them", Unmist},
    {"force-max", "makes the keepers' power enough for every mist",
     [](Driver&, const Arguments&) { World().Get<LifeForceController>()->SetForceToMax(); }},
    {"revive TERRITORY", "does the work on its key and revives it", Revive},
};

}  // namespace
