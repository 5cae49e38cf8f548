/*
 * Adds a hint and follows its button through the HUD: hidden without hints, opening the dialog on
 * a click, and back after Escape, since closing the dialog does not use the hint up.
 */
#include "game/stage/ui/GameHintsController.h"

#include "game/core/GameManager.h"
#include "tests/support/HudTest.h"

namespace {

using GameHintsControllerTest = HudTest;

TEST_F(GameHintsControllerTest, TheButtonShowsWhileThereIsAHintThatIsNotBeingRead) {
    Game::GameHintsController& hints = *Game::GameManager::current->Get<Game::GameHintsController>();
    EXPECT_FALSE(Part("aboveRow/besideAlbum/hint/button").IsActive());
    hints.AddHint({.messages = {"quest_list_empty"}});

    Play("wait 0.5; click hint/button; wait 1");
    EXPECT_TRUE(hints.IsDialogOpened());
    Play("key Escape; wait 1");
    EXPECT_FALSE(hints.IsDialogOpened());
    EXPECT_TRUE(Part("aboveRow/besideAlbum/hint/button").IsActiveInTree());
}

}  // namespace
