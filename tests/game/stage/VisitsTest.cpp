/*
 * Checks work that is put off until the player enters a stage. Garden load actions are queued
 * while another stage is open and run once on the next entry to the garden, whereas stage visit
 * actions stay registered and are asked again and again. The tests drive the game with text
 * commands through Play and note in a shared list what was called.
 */
#include "app/AppManager.h"
#include "game/keepers/behaviour/FreeBehaviourController.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/stage/HandleCurrencyLoadAction.h"
#include "game/stage/StageVisitManager.h"
#include "levels/GardenLoadActions.h"
#include "tests/support/GameTest.h"

using namespace App;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct VisitActions : GameTest {
    void Queue(std::function<void()> work) {
        struct Action : GardenLoadActionBase {
            void Execute() override { work(); }
            std::function<void()> work;
        };
        auto action = std::make_unique<Action>();
        action->work = std::move(work);
        AppManager::gardenLoadActionManager->AddGardenLoadActions(std::move(action));
    }

    Lines heard;
};

// A failing action is logged and must not stop those behind it. What an action queues while the
// queue runs waits for the next visit, so a run cannot prolong itself.
TEST_F(VisitActions, GardenActionsWaitForTheGardenAndRunOnceWhateverTheOthersDo) {
    Play("start; level 1");
    Queue([&] { heard.push_back("first"); });
    Queue([] { throw std::runtime_error("broken"); });
    Queue([&] {
        heard.push_back("third");
        // The inner function reaches the list through the fixture and not through the outer
        // action, which may be gone by the time it runs.
        Queue([&] { heard.push_back("queued meanwhile"); });
    });
    Play("island");
    EXPECT_THAT(heard, ElementsAre());
    Play("garden");
    EXPECT_THAT(heard, ElementsAre("first", "third"));
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("broken")));
    Play("garden");
    EXPECT_THAT(heard, ElementsAre("first", "third", "queued meanwhile"));
}

TEST_F(VisitActions, BackInTheGardenTheStrongestSleeperWakesAndCoinsArriveInAnOrb) {
    Play("start; sweep");
    Game::GameManager::current->Get<Game::FreeBehaviourController>()->locked = true;
    Play("spawn CreatureHome_1 -2 0; spawn Keeper_1_1 -4 0; spawn Keeper_1_2 -4 0; wait 2; tire; wait 9");
    Play("level 1");
    AppManager::gardenLoadActionManager->AddGardenLoadActions(
        std::make_unique<Game::AwakeTheMostPowerfulKeeperAfterLoadAction>());
    AppManager::gardenLoadActionManager->AddGardenLoadActions(std::make_unique<HandleCurrencyLoadAction>(7, "Orb"));
    Play("leave; wait 1");

    const Game::Entities awake = Game::GameManager::current->staminaController->GetAwakeKeepers();
    // An assertion that ends the test, because the next line reads the first element.
    ASSERT_EQ(awake.size(), 1u);
    EXPECT_EQ(awake[0]->Type(), "Keeper_1_2");
    EXPECT_THAT(Play("holds Orb"), ElementsAre(HasSubstr("Coin")));
}

TEST_F(VisitActions, StageActionsAreAskedOnEveryEntryAndWhenTheFocusComesBack) {
    struct Action : StageVisitActionBase {
        explicit Action(Lines& heard) : StageVisitActionBase(Game::StageType::event_location), heard(heard) {}
        bool TryTrigger(TiggerReason reason) override {
            heard.push_back(reason == TiggerReason::WorldEnter ? "enter" : "focus");
            // Returning true does not retire the action; it is asked again when the focus returns.
            return true;
        }
        Lines& heard;
    };
    Play("start; frames 1");
    AppManager::stageVisit->RegisterAction(std::make_unique<Action>(heard));
    Play("level 1; frames 1");
    Frame::Current().FocusEvent.Raise(false);
    Frame::Current().FocusEvent.Raise(true);
    // The focus events alone trigger nothing; the action is asked only once further frames have
    // run.
    EXPECT_THAT(heard, ElementsAre("enter"));
    Play("frames 2");
    EXPECT_THAT(heard, ElementsAre("enter", "focus"));
}

}  // namespace
