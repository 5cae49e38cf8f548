#include "game/core/board/GameFieldContentController.h"
#include "game/keepers/behaviour/FreeFlyController.h"
#include "game/keepers/jobs/CarrierController.h"
#include "game/keepers/jobs/EngineeringController.h"
#include "game/keepers/jobs/GuideController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/keepers/rest/RestController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/MistOpenController.h"
#include "game/touch/PickController.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"

using namespace Game;

namespace {

std::string_view ActivityOf(const GameEntity& keeper) {
    const GameManager& world = World();
    if (const RestPlaceResident* resident = world.restController->TryGetResidentInHouses(keeper.id))
        return resident->resting ? "sleeps" : resident->restRequired > 0 ? "waits for a bed" : "is parked";
    const std::pair<const BaseGameController*, std::string_view> activities[] = {
        {world.restController, "goes to bed"},          {world.staminaController, "flies home"},
        {world.harvestController, "harvests"},          {world.Get<CarrierController>(), "carries"},
        {world.Get<EngineeringController>(), "builds"}, {world.Get<MistOpenController>(), "lifts mist"},
        {world.Get<GuideController>(), "guides"},       {world.Get<FreeFlyController>(), "flies about"}};
    for (const auto& [controller, activity] : activities)
        if (controller->IsEntityBusy(keeper)) return activity;
    return "idles";
}

void PrintKeepers(Driver& driver, const Arguments&) {
    World().staminaController->ForEach([&driver](const HasStamina& stamina) {
        const GameEntity& keeper = *stamina.entity;
        driver.Print("{} {} {} {}; stamina {}/{}", keeper.Type(), keeper.GetCell().x, keeper.GetCell().y,
                     ActivityOf(keeper), stamina.current, stamina.currentMax);
    });
}

void Send(Driver&, const Arguments& arguments) {
    const Entities there =
        World().gameFieldController->GetEntities(Cell(arguments.Get<int>(0), arguments.Get<int>(1), 0));
    if (there.empty()) throw DataError("nothing stands there");
    World().Get<PickController>()->OnDoubleClickEntity.Raise(*there.back(), false);
}

const DriverCommands commands{
    {"send X Y", "sends a keeper to work on what stands there, as a double tap does", Send},
    {"keepers", "prints each keeper with its cell, what it does and its stamina", PrintKeepers},
    {"tire", "takes all stamina from the keepers",
     [](Driver&, const Arguments&) { World().staminaController->MoveToRestAll(); }},
    {"wake", "wakes all keepers", [](Driver&, const Arguments&) { World().staminaController->MoveFromRestAll(); }},
};

}  // namespace
