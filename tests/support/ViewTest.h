#pragma once

#include "engine/scene/Template.h"
#include "game/core/view/ViewComponent.h"
#include "game/views/entity/GameEntityView.h"
#include "tests/support/BoardTest.h"

// A drawn board whose things look like some of the game's: "tree" is tall, "plain" has no clips.
struct ViewTest : BoardTest {
    ViewTest() {
        board.views = Game::GameManager::Views::Shown;
        catalogue["a"].view = "Rock_0";
        catalogue["b"].view = "Keeper_1_0";
        catalogue["house"].view = "CreatureHome_3";
        catalogue["bird"].view = "Cloud_0";
        catalogue.Add("tree").view = "Pine_3";
        catalogue.Add("plain").view = "BareView";
        Game::EntityDescription& keeper = catalogue.Add("keeper");
        keeper.view = "Keeper_1_1";
        keeper.category = Game::EntityCategory::Creature;
        keeper.flying = true;
    }
    ~ViewTest() override { board.End(); }

    // Camera, ground, mist and scenery of the board that runs.
    SceneObject& ShowStage() {
        SceneObject& stage = Template::Get("StageView").Instantiate(object);
        Step();
        return stage;
    }
};
