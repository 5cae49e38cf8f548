#include "ui/messages/GameMessagesController.h"

#include "app/AppManager.h"
#include "framework/GameConfig.h"
#include "game/core/GameManager.h"
#include "game/core/board/TerrainLayer.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/player/ProfileManager.h"
#include "scenarios/TutorialManager.h"
#include "tests/support/HudTest.h"
#include "ui/dialogs/AlertDialog.h"
#include "ui/dialogs/DialogManager.h"

using namespace UI;
using enum GameMessage;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct GameMessagesTest : HudTest {
    GameMessagesController& messages = *BaseGameUI::Current()->Object().FirstInTree<GameMessagesController>();
    std::vector<GameMessage> shown;
    const Subscription hearing =
        GameMessagesController::MessageShownEvent.Subscribe([this](GameMessage message) { shown.push_back(message); });

    std::string Text() const { return Ref(messages.Object().FirstInTree<Label>())->Text(); }
};

TEST_F(GameMessagesTest, PlayInTurnAndOneWithoutAViewStopsNothing) {
    messages.factory.Remove(TimeDepleted);
    Game::GameManager::current->terrainLayer->AllHealedEvent.Raise();
    Play("message TimeDepleted; message TerritoryKey_Revived hud_button_shop; wait 2");
    EXPECT_EQ(Text(), "All the land is healed!");
    Play("wait 2");
    EXPECT_EQ(Text(), "Shop: good as new!");
    Play("wait 3");
    EXPECT_THAT(shown, ElementsAre(HealedEverything, TerritoryKey_Revived));
    EXPECT_FALSE(messages.IsShown());
    EXPECT_THAT(log.TakeErrors(), ElementsAre("There is no view for the game message TimeDepleted"));
}

TEST_F(GameMessagesTest, APausingDialogHoldsBackTheEndOfAMessage) {
    Play("message EverybodyTired");
    BaseDialog& dialog = App::AppManager::dialogManager->ShowDialog<AlertDialog>({}, Above);
    Play("wait 5");
    EXPECT_THAT(shown, IsEmpty());
    dialog.Hide();
    Play("frames 3");
    EXPECT_THAT(shown, ElementsAre(EverybodyTired));
}

TEST_F(GameMessagesTest, SleepingKeepersSendOnlyABeginnerWithEnergyToTheLevels) {
    const std::tuple<bool, int, int, const char*> cases[] = {{true, 3, 30, "Keepers are asleep. Time for a level!"},
                                                             {false, 3, 30, "All keepers are asleep"},
                                                             {true, 10, 30, "All keepers are asleep"},
                                                             {true, 3, 0, "All keepers are asleep"}};
    App::AppManager::tutorials->overriddenSet = "regularBalance";  // its button of the levels awaits no lesson
    for (const auto& [tutorial, progress, energy, text] : cases) {
        Orvalib::GameConfig::buildConfig.tutorial = tutorial;
        App::AppManager::profile->SetLevelsProgress(progress);
        Play(fmt::format("wallet Energy {}", energy));
        Game::GameManager::current->staminaController->AllFellAsleepEvent.Raise();
        Play("wait 1");
        EXPECT_EQ(Text(), text);
        Play("wait 3");
    }
}

}  // namespace
