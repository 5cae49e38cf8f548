#pragma once

#include "game/core/messages/EntityMessageController.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/keepers/jobs/CarrierController.h"
#include "game/keepers/jobs/EngineeringController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/keepers/rest/RestController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/land/storage/StorehouseController.h"
#include "tests/support/MergeTest.h"

// A drawn board with keepers "k", who fly four cells a second, have 3 stamina and do nothing unless they are sent.
//
//     bush   gives an "a" for two seconds of work, for ever        pile   holds a single "b"
//     site   becomes a "c" after ten seconds of work               home   one bed, a minute of rest
struct KeeperTest : MergeTest {
    KeeperTest() {
        using namespace Game;
        catalogue.AddChain("Keepers_1", {"egg", "k", "K"}, "Keepers");
        for (const char* type : {"k", "K"}) {
            EntityDescription& keeper = catalogue[type];
            keeper.category = EntityCategory::Creature;
            keeper.flying = keeper.harvester = keeper.engineer = keeper.freeFly = true;
            keeper.altitude = 0.4f;
            keeper.baseSpeed = 4;
            keeper.harvesterHarvestSpeed = keeper.harvesterStaminaConsumption = keeper.engineerConstructSpeed = 1;
            keeper.stamina = keeper.staminaInitial = 3;
            keeper.storages[keeper.harvesterStorage = keeper.carrierStorage = "bag"] = {};
        }
        for (const char* type : {"bush", "pile"}) {
            EntityDescription& plant = catalogue.Add(type);
            plant.harvestable = true;
            plant.harvestableExtractionJob = 2;
            plant.harvestableMaxHarvesters = 3;
        }
        catalogue["bush"].harvestableFormula = DropFormula::Create("a");
        catalogue["pile"].harvestableStorage = "inside";
        catalogue["pile"].storages["inside"] = {.formula = DropFormula::Create("b"), .initialFill{1, 1}};

        EntityDescription& site = catalogue.Add("site");
        site.constructableJob = 10;
        site.constructableMaxEngineers = 2;
        site.constructableTo = DropFormula::Create("c");
        EntityDescription& home = catalogue.Add("home");
        home.restPlaceBedsCount = 1;
        home.restPlaceTime = 60;
    }

    Game::HarvestController& Harvests() const { return *board.Manager().harvestController; }
    Game::EngineeringController& Builds() const { return *board.Manager().Get<Game::EngineeringController>(); }
    Game::CarrierController& Carriers() const { return *board.Manager().Get<Game::CarrierController>(); }
    Game::RestController& Homes() const { return *board.Manager().restController; }
    Game::StaminaController& Stamina() const { return *board.Manager().staminaController; }

    Game::GameEntity& Keeper(int index = 0) const {
        return *board.Layer().GetEntities(Game::EntityType("k")).at(index);
    }
    Game::HasStamina& StaminaOf(int index = 0) const { return *Keeper(index).Get<Game::HasStamina>(); }
    bool Send(int keeper, Game::EntityType target, Game::JobTrigger trigger = Game::JobTrigger::scenario) const {
        return Harvests().TryStartTask(Keeper(keeper), board.First(target), trigger) ||
               Builds().TryStartTask(Keeper(keeper), board.First(target), trigger);
    }
    bool Click(Game::EntityType type) const {
        return board.Manager().messages->SendMessage(Game::EntityMessage::click, board.First(type));
    }

    // Fails after half a minute.
    void WaitUntil(const std::function<bool()>& condition) {
        for (int frames = 0; frames < 1800 && !condition(); ++frames) Step();
        ASSERT_TRUE(condition());
    }
    // The keeper loses its stamina and goes to a home.
    void PutToBed(int index) {
        StaminaOf(index).Set(0);
        WaitUntil([&] { return Homes().IsInRestPlace(Keeper(index)); });
        Step();
    }
    // On the wall clock, in one frame.
    void Pass(int seconds) {
        clocks.unixTime = clocks.unixTime + seconds * std::int64_t{1000};
        Step();
    }
};
