#include "app/AppManager.h"
#include "app/localization/PVLoc.h"
#include "engine/ui/Canvas.h"
#include "framework/localization/Loc.h"
#include "framework/localization/Locale.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityFactory.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/HealPowerController.h"
#include "game/land/money/EntitySaleController.h"
#include "game/quests/GameQuestManager.h"
#include "game/touch/InputTools.h"
#include "game/touch/SelectionController.h"
#include "game/views/marks/ProgressBars.h"
#include "tests/driver/RunningWorld.h"
#include "tests/fixtures/InterfaceFlaws.h"
#include "tests/support/HudTest.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/info/EntityInfoPanel.h"

using testing::ElementsAre;

namespace {

struct InfoPanelTest : HudTest {
    InfoPanelTest() { Play("spawn Flowerbed_2 0 0; spawn CreatureHome_1 -1 1; wait 1"); }

    static bool Shows(const std::string& path) { return Part("aboveRow/infoPanel/" + path).IsActiveInTree(); }
    static bool Offers(const std::string& button) { return Shows("panel/sellRemoveButtons/" + button); }
};

TEST_F(InfoPanelTest, UnfoldsByItselfOnlyOnceAndStaysAsThePlayerLeftIt) {
    EXPECT_FALSE(Shows("panel"));
    Play("tapcell 0 0; wait 0.5");
    EXPECT_THAT(TextOf("aboveRow/infoPanel/panel/texts/title"), testing::EndsWith(" - Level 2"));
    Play("click hideBtn; wait 0.5; garden; wait 1; tapcell 0 0; wait 0.5");
    EXPECT_FALSE(Shows("panel"));
    Play("click showBtn; wait 0.5; garden; wait 0.5");
    EXPECT_TRUE(Shows("panel/nothingSelected"));
    Play("click nothingSelected; wait 0.5");
    EXPECT_TRUE(Shows("panel/nothingSelected")) << "the tap was one too many on a dialogue";
}

TEST_F(InfoPanelTest, WhatSleepsOnDryLandSaysWhatItIsAndWhatWakesItAfterATapAndUnderACloud) {
    const std::string hint = "aboveRow/infoPanel/panel/nothingSelected/hint";
    World().contentLayer->Create("Flowerbed_2", {-1, 2, 0});
    Play("tapcell 0 0; wait 0.5");  // unfolds it
    for (const char* asks : {"tapcell -1 2", "rain Cloud_0 -1 2"}) {
        Play(fmt::format("{}; wait 0.5", asks));
        EXPECT_THAT(TextOf(hint), testing::StartsWith("Bud - First to get dew here 0/")) << asks;
        Play("wait 5");
        EXPECT_EQ(TextOf(hint), "Tap a plant to see what it is");
    }

    // A large thing sleeps until each of its cells is healed, and the bar over one of them says the same.
    World().contentLayer->Create("Flowerbed_6", {9, -6, 0});
    Play("unmist MistGazebo_01; unmist MistGazebo_02; look 8 -6 4; heal 9 -6 20; wait 3; tapcell 8 -7; wait 0.5");
    EXPECT_EQ(TextOf(hint), "Rainbow Bed - First to get dew here 20/80");
    EXPECT_THAT(Play("labels"), testing::Contains("First to get dew here 20/80"));
    Play("heal 8 -7 20; wait 0.7");
    EXPECT_THAT(TextOf(hint), testing::StartsWith("Rainbow Bed")) << "only one of its cells is healed";
}

TEST_F(InfoPanelTest, TheBarOverWhatWasTappedLastIsTheOnlyOneThatSaysWhereDewFlies) {
    const auto titles = [] {
        Lines shown;
        for (const auto* bar : World().Object().GetInTree<Game::HealProgressBar>())
            if (bar->textField->IsEnabled() && bar->Alpha() > 0) shown.push_back(bar->textField->Text());
        return shown;
    };
    for (const int x : {-5, 0}) World().contentLayer->Create("Flowerbed_2", {x, -3, 0});
    Play("tapcell -5 -3; wait 0.3; tapcell 0 -3; wait 0.3");
    EXPECT_THAT(titles(), testing::UnorderedElementsAre("0/2", "First to get dew here 0/2"));
    World().terrainLayer->SpendHeal({-5, -3, 0}, 1);
    Play("wait 0.6");
    EXPECT_THAT(titles(), testing::UnorderedElementsAre("First to get dew here 0/2", "1/2"));
    Play("tapcell -5 -3; wait 0.3");
    EXPECT_THAT(titles(), testing::UnorderedElementsAre("First to get dew here 1/2", "0/2")) << "while dew lands there";
    World().terrainLayer->SpendHeal({-5, -3, 0}, 1);
    Play("wait 1");
    EXPECT_EQ(TextOf("aboveRow/infoPanel/panel/nothingSelected/hint"), "Tap a plant to see what it is");
}

TEST_F(InfoPanelTest, TellsNoLevelWhereNothingMerges) {
    Play("sweep; spawn EggsBasket_5_0 0 0; wait 1; tapthing EggsBasket_5_0; wait 0.5");
    EXPECT_EQ(TextOf("aboveRow/infoPanel/panel/texts/title"), "Stone Egg Basket");
}

TEST_F(InfoPanelTest, WhatIsOnlyForMergingOutlivesATapAndSaysSo) {
    for (const auto& [level, thing] : {std::pair{"15", "Coin_0"}, {"time_level_1", "HealItem_0"}}) {
        Play(fmt::format("level {}; wait 1", level));
        const Lines before = Play(fmt::format("count {}", thing));
        EXPECT_THAT(Play(fmt::format("tapthing {}; wait 1; labels", thing)),
                    testing::Contains("Here it is only for merging."));
        EXPECT_EQ(Play(fmt::format("count {}", thing)), before);
    }
}

TEST_F(InfoPanelTest, PreciousDewThatNoLandNeedsSaysSoUntilAMistLifts) {
    const std::string description = "aboveRow/infoPanel/panel/texts/description";
    World().healPowerController->ForceHealAllCells();
    Play("sweep; spawn HealItem_3 0 0; wait 1; tapcell 0 0; wait 0.5");
    EXPECT_EQ(TextOf(description), "No land needs more dew right now.");
    Play("unmist MistGazebo_01; wait 0.1");
    EXPECT_NE(TextOf(description), "No land needs more dew right now.");
    EXPECT_THAT(Play("click confirmButton; wait 1; count HealItem_3"), ElementsAre("0"));

    Play("level 5; wait 1");
    World().healPowerController->ForceHealAllCells();
    EXPECT_THAT(Play("sweep; spawn HealItem_3 -1 -1; wait 1; carry -1 -1 2 2; wait 0.5; labels"),
                testing::Not(testing::Contains("No land needs more dew right now.")))
        << "in a level it scores";
}

// A gate may lie behind it.
TEST_F(InfoPanelTest, FadesWhileThePlayerCarriesAThingThere) {
    const float& alpha = Part("aboveRow/infoPanel").Get<CanvasGroup>()->alpha;
    Play("look 0 0; carry 0 0 0 0; move 640 200; wait 0.5");
    EXPECT_TRUE(Shows("panel/texts"));
    EXPECT_EQ(alpha, 1);
    Play("move 640 620; wait 0.5");
    EXPECT_EQ(alpha, 0);
    Play("drop; wait 0.5");
    EXPECT_EQ(alpha, 1);
}

TEST_F(InfoPanelTest, AThingOverWhichThePanelOpensComesOutFromUnderItUnlessItIsTappedTwice) {
    Play("spawn HealPlant_2 -3 -3; spawn Keeper_1_1 -2 -1; look 2.3 -0.2 4.5; wait 1");
    Play("tap 630 760; wait 0.6");
    ASSERT_TRUE(Canvases::Current().ObjectAt({630, 140})) << "the panel lies over it";
    Play("wait 2");
    const Game::GameEntity& plant = *World().selectionController->CurrentTarget();
    EXPECT_FALSE(Canvases::Current().ObjectAt(Game::InputTools::WorldToScreen(plant.WorldPosition())))
        << "the view goes on";

    World().selectionController->Deselect();
    Play("look 2.3 -0.2 4.5; wait 0.5; tap 630 760; wait 0.2; tap 630 760; wait 0.5");
    EXPECT_EQ(World().harvestController->NumBusyItems(), 1);
}

TEST_F(InfoPanelTest, AThingOfWhichThePanelCoversOnlyTheFootStaysUnderTheFinger) {
    const Lines before = Play("look 3.3 3.3 4.5; wait 1; camera");
    EXPECT_EQ(Play("tapthing Flowerbed_2; wait 2; camera"), before);
    EXPECT_TRUE(Shows("panel/texts"));
}

TEST_F(InfoPanelTest, SellsOnlyWhatIsConfirmedInTimeAndStillSelected) {
    Play("tapcell 0 0; wait 0.5; click buttonSell; wait 3.1");
    EXPECT_FALSE(Offers("confirmationPopup"));
    EXPECT_THAT(TextOf("aboveRow/infoPanel/panel/texts/description"), testing::HasSubstr("Sure?"))
        << "tells who has looked away";
    Play("click buttonSell; wait 0.5; tapcell -1 1");
    EXPECT_FALSE(Offers("confirmationPopup"));

    Play("wait 0.5; tapcell 0 0; wait 0.5");
    const std::string price = TextOf("aboveRow/infoPanel/panel/sellRemoveButtons/buttonSell/face/price");
    EXPECT_THAT(Play("click buttonSell; wait 0.5; click buttonConfirmation; wait 2; count Flowerbed_2"),
                ElementsAre("0"));
    EXPECT_EQ(TextOf("currencies/coins"), price);
    EXPECT_TRUE(Shows("panel/nothingSelected"));
}

TEST_F(InfoPanelTest, TheLastHomeStaysAndAnAlertSaysWhy) {
    EXPECT_THAT(
        Play("tapcell -1 1; wait 0.5; click buttonSell; wait 0.5; click buttonConfirmation; count CreatureHome_1"),
        ElementsAre("1"));
    EXPECT_THAT(App::AppManager::dialogManager->GetCurrentDialogs(), ElementsAre("AlertDialog"));
}

TEST_F(InfoPanelTest, TheLastThingThatTheStoryNeedsStaysAndAnAlertSaysWhy) {
    const struct {
        const char *skipCost, *more;
        bool stays;
    } cases[] = {{"", "", true},
                 {"", "spawn Pond_0 1 0;", true},  // too small to be harvested
                 {"", "spawn Pond_3 1 0;", false},
                 {"5", "", false}};
    for (const auto& one : cases) {
        App::AppManager::questManager->SetFromCsv(
            fmt::format("chain,action,filter,count,reward,skip_cost\na,harvest,$Ponds,9,Coin_1,{}", one.skipCost),
            "quests");
        Play(fmt::format("garden; sweep; heal 0 0; heal 1 0; spawn Pond_2 0 0; {} wait 1; tapcell 0 0", one.more));
        Play("wait 0.5; click buttonSell; wait 0.5; click buttonConfirmation; wait 0.5");
        EXPECT_EQ(!World().gameFieldController->GetEntities(Game::Cell{0, 0, 0}).empty(), one.stays);
        EXPECT_THAT(Play("dialogs"), ElementsAre(one.stays ? "AlertDialog" : ""));
        App::AppManager::dialogManager->HideAll();
        Play("wait 0.5");
    }
}

TEST_F(InfoPanelTest, TheLargestBricksCanBeSoldWhenThePurseHasNoRoomForThem) {
    Play("remove 0 0; wait 1; spawn Stone_4 0 0; wallet Stone 400; wait 1; tapcell 0 0; wait 0.5");
    EXPECT_THAT(Play("click buttonSell; wait 0.5; click buttonConfirmation; wait 2; count Stone_4"), ElementsAre("0"));
}

TEST_F(InfoPanelTest, OffersNothingForWhatAScenarioNeeds) {
    auto& sale = *Game::GameManager::current->Get<Game::EntitySaleController>();
    sale.SetSellAndRemoveLock("Flowerbed_2", true);
    Play("tapcell 0 0; wait 0.5");
    EXPECT_FALSE(Offers("buttonSell") || Offers("buttonRemove"));
    sale.SetSellAndRemoveLock("Flowerbed_2", false);
    EXPECT_TRUE(Offers("buttonSell"));
    Play("click buttonSell; wait 0.2");
    sale.SetSellAndRemoveLock("Flowerbed_2", true);
    EXPECT_FALSE(Offers("buttonSell") || Offers("confirmationPopup"));
}

TEST_F(InfoPanelTest, EveryNameAndDescriptionFitsInEveryLanguage) {
    Play("tapcell 0 0; wait 0.5");
    Part("aboveRow/infoPanel/panel/openWikiButton").SetActive(true);
    SceneObject& pill = Part("aboveRow/infoPanel/panel/nothingSelected");
    pill.SetActive(true);
    const auto& panel = *Part("aboveRow/infoPanel").Get<UI::EntityInfoPanel>();
    for (const char* screen : {"1200 900", "900 1600"})
        for (const std::string& language : Orvalib::LanguageNames()) {
            Play(fmt::format("screen {}; language {}; frames 2", screen, language));
            for (const auto [type, thing] : Game::EntityFactory::Current().Descriptions()) {
                if (!thing.selectable || thing.category == Game::EntityCategory::Creature) continue;
                panel.title->SetText(panel.TitleOf(App::PVLoc::EntityName(type.ToString()), thing.level));
                panel.description->SetText(App::PVLoc::EntityDesc(type.ToString()));
                RectTransform::Of(Part("aboveRow/infoPanel/panel/texts"))->RebuildLayout();
                EXPECT_THAT(FindFlaws(Part("aboveRow/infoPanel/panel/texts")), testing::IsEmpty()) << screen;
                panel.hint->SetText(App::PVLoc::EntityName(type.ToString()) + " - " +
                                    Orvalib::Loc::Str("game_label_superDry"));
                RectTransform::Of(pill)->RebuildLayout();
                EXPECT_THAT(FindFlaws(pill), testing::IsEmpty()) << screen;
            }
            panel.sellRemoveButtons->NotConfirmedEvent.Raise();
            Play("frames 1");
            EXPECT_THAT(FindFlaws(Part("aboveRow/infoPanel/panel/texts")), testing::IsEmpty()) << screen;
        }
}

}  // namespace
