#include "game/quests/InteractiveController.h"

#include "game/core/view/ViewComponent.h"
#include "game/land/MistController.h"
#include "game/stage/GameStageController.h"
#include "game/views/ground/MistDrawer.h"
#include "tests/support/BoardTest.h"
#include "tests/support/GameTest.h"

using namespace Game;

TEST_F(BoardTest, MarkedEntitiesAreTrackedFromWhenTheyShowUntilTheyGo) {
    GameWorldState design = Board::Design("a~ b~ c");
    design.interactives.map["a@0,0"] = {"landmark", true};
    design.interactives.map["b@1,0"] = {"secret"};
    board.Start(std::move(design));
    InteractiveController& marks = object.Add<InteractiveController>();
    marks.LoadFrom(board.Manager().LoadedState());
    marks.Play();
    EXPECT_EQ(board.Count("a"), 1);
    EXPECT_EQ(marks.GetEntities().Count(), 1);

    MistController& mists = *board.Manager().mistController;
    mists.OpenAtOnce(*mists.TryGetMist("mist"));
    log.TakeWarnings();
    EXPECT_EQ(marks.GetEntities().Count(), 2);

    board.First("a").Remove();
    GameWorldState saved;
    marks.SaveInto(saved);
    EXPECT_EQ(saved.interactives.map.Count(), 1);
    EXPECT_TRUE(saved.interactives.map.Contains("b@1,0"));
}

TEST_F(GameTest, WhatShowsThroughTheMistIsDrawnOverIt) {
    Play("start");
    std::string hidden;
    for (const auto [id, type] : GameManager::current->LoadedState().layer.map)
        if (!GameManager::current->contentLayer->GetEntity(id)) hidden = id;
    GameStageController::current->interactives->Add(hidden, {"landmark", true});

    Play("garden; frames 2");
    const GameEntity* landmark = GameManager::current->contentLayer->GetEntity(hidden);
    ASSERT_TRUE(landmark && landmark->view->IsAboveMist());
    EXPECT_GT(landmark->view->SortingOrder(),
              MistDrawer::Current()->TryGetItem(landmark->GetCell())->GetSortingOrder());
}
