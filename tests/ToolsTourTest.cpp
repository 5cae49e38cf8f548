// The legs of the tour that those who make the game walk: their cheats and overlays, and the level editor.

#include "devtools/debuggers/Debuggers.h"
#include "engine/device/Clipboard.h"
#include "engine/render/LineRenderer.h"
#include "game/core/IsometricWorld.h"
#include "game/land/MistController.h"
#include "services/mail/MailManager.h"
#include "tests/editor/EditorTest.h"
#include "tests/support/Tour.h"

using namespace App;
using namespace Game;
using namespace testing;

namespace {

TEST_F(Tour, ADeveloperUsesTheCheatsAPlayTestAndTheStatisticsOfALevel) {
    options.console = true;
    Arrive();
    Play(R"(gui-click Dev; gui-click Cheats; gui-click +100; gui-click "Clear mists"; gui-click "Open territories")");
    EXPECT_EQ(Purse("Coin"), 100);
    EXPECT_THAT(Play("gui"), Contains(HasSubstr("FPS: ")));
    Wait(2);
    EXPECT_TRUE(World().mistController->IsMistRemoved("MistGreenhouse_02"));

    // The small windows: a keeper comes each second, and the log has the mists in it.
    Play(R"(gui-click "Keeper spawner"; gui-click "Build target"; key Escape; wait 0.3; gui-click resume)");
    Wait(1.5);
    EXPECT_THAT(Play("gui-click pause; gui"), IsSupersetOf({StartsWith("dragons: 1"), StartsWith("target: ")}));
    EXPECT_EQ(Count("Keeper_1_1"), 1);
    Play(R"(gui-click Log; gui-click "Copy log"; gui-click Log)");
    EXPECT_THAT(Clipboard::Text(), HasSubstr("MistGazebo_01"));

    // The cheats in the game's own dialogs.
    for (const char* button : {"mail/button", "cheatPanel/deleteAll"}) Click(button);
    EXPECT_THAT(AppManager::mail->mailBox.GetLettersInfo(), IsEmpty());
    Play("key Escape; dialog MainWikiDialog");
    EXPECT_THAT(Texts(), HasSubstr("|?|"));
    for (const char* button : {"cheats/unlockAll", "backButton"}) Click(button);
    EXPECT_THAT(Texts(), Not(HasSubstr("|?|")));
    Click("closeBtn");

    // The debuggers' lines last for one frame.
    Play("debug");
    const auto lines = [] { return Frame::Current().Root().FindChild("DebugLines")->GetInTree<LineRenderer>(); };
    const auto drawn = [&] { return std::ranges::count_if(lines(), &LineRenderer::IsEnabled); };
    const auto usual = drawn();
    EXPECT_GT(usual, World().gameFieldController->EmptyCellCount());
    IsometricWorld::current->Object().Add<IsometricWorldDebugger>().DrawGridZone(0, 0, 2, 2);
    EXPECT_EQ(drawn(), usual + 1);

    // A play test lays out one of everything, and a level counts what is done in it.
    Play(R"(gui-click Cheats; gui-click "All objects"; start)");
    EXPECT_EQ(Count("Keeper_4_2"), 1);

    Play("level 3");
    Wait(1);
    Click("statistics/button");
    Click("copyButton");
    EXPECT_THAT(Clipboard::Text(), StartsWith("3 \t"));
}

using TourOfTheEditor = EditorTest;

TEST_F(TourOfTheEditor, ADesignerDrawsALevelPushesItAndPlaysIt) {
    NewFile("A Small Test");
    Play(
        R"(gui-click "Draw tiles"; gui-click "brush width" 0.56; gui-click "brush height" 0.56; dragcell 0 0 1 0 0.1 0)");
    EXPECT_EQ(Terrain().CellsCount(), 30);
    Play(R"(gui-click "Entities tab"; gui-click "Create entity"; gui-click Flowerbed; gui-click Flowerbed_2)");
    Play("tapcell -1 0; tapcell 0 0; tapcell 2 -1");
    EXPECT_EQ(Layer().EntitiesCount("Flowerbed_2"), 3);

    Play("gui-click Push; frames 5");
    EXPECT_THAT(Git({"show", "HEAD:A Small Test.json"}), HasSubstr("Flowerbed_2"));

    // What is merged in test play stays unmerged in the editor.
    Play(R"(gui-click "Test level"; start; dragcell 2 -1 1 0; wait 2)");
    EXPECT_EQ(World().contentLayer->EntitiesCount("Flowerbed_3"), 1);
    Play("wait 12");
    EXPECT_GT(World().contentLayer->EntitiesCount("FlyingHealPlant_0"), 0) << "the wind of a level without an entry";
    Play("click exit/button; start; frames 5");
    EXPECT_EQ(Layer().EntitiesCount("Flowerbed_2"), 3);
}

}  // namespace
