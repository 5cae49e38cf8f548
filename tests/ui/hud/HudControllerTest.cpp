#include "app/AppManager.h"
#include "app/assets/Factories.h"
#include "engine/render/Screen.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "framework/localization/Locale.h"
#include "levels/GameLevelControllers.h"
#include "tests/fixtures/Allocations.h"
#include "tests/fixtures/InterfaceFlaws.h"
#include "tests/support/HudTest.h"
#include "ui/dialogs/AlertDialog.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/effects/UiArrow.h"
#include "ui/effects/UiCustomTooltip.h"
#include "ui/hud/SlideVisibilityBehavior.h"

using namespace UI;
using enum HudViewId;
using App::ArrowType;
using testing::ElementsAre;

namespace {

struct HudControllerTest : HudTest {
    // One with a price requires the counter of that currency.
    static BaseDialog& OpenDialog(const std::string& currency) {
        return App::AppManager::dialogManager->ShowDialog<AlertDialog>({.okPrice = App::Price(currency, 1)}, Above);
    }
    static std::string ArrowOn(std::string_view path) {
        const UiArrow* arrow = Part(path).FirstInTree<UiArrow>();
        return arrow ? arrow->Object().name : "";
    }
    static bool IsAtItsPlace(std::string_view path) { return RectTransform::Of(Part(path))->nudge == Vector2(); }

    const int tutorial = 0, level = 0;
};

TEST_F(HudControllerTest, ShowsWhatAllFiltersAllow) {
    EXPECT_FALSE(Part("currencies/energy").IsActive());
    Hud().SetFilter(CurrencyCoins | Scores, &tutorial);
    Hud().SetFilter(Scores | CurrencyGems | CurrencyEnergy, &level);
    EXPECT_THAT(Play("hud"), ElementsAre("score"));
    Hud().ClearFilter(&tutorial);
    EXPECT_THAT(Play("hud"), ElementsAre("score gems"));
    Play("frames 2");
    EXPECT_LT(Part("currencies/gems").localScale.x, 1) << "it pops in";
    EXPECT_EQ(Part("score").localScale.x, 1);
}

TEST_F(HudControllerTest, ADialogKeepsWhatItRequiresAndFiltersWaitForItsEnd) {
    BaseDialog& lower = OpenDialog("Energy");
    Hud().SetFilter(Scores, &tutorial);
    EXPECT_THAT(Play("wait 0.6; hud"), ElementsAre("energy"));
    BaseDialog& upper = OpenDialog("Gem");
    EXPECT_THAT(Play("wait 0.6; hud"), ElementsAre("gems"));
    upper.Hide();
    EXPECT_THAT(Play("wait 0.6; hud"), ElementsAre("energy"));
    lower.Hide();
    EXPECT_THAT(Play("wait 0.6; hud"), ElementsAre("score"));
    Hud().ClearFilter(&tutorial);
    EXPECT_TRUE(IsAtItsPlace("currencies/coins"));
}

TEST_F(HudControllerTest, DialogsInQuickSuccessionLeaveNoViewHalfway) {
    const Lines atRest = Play("hud");
    for (const char* pause : {"frames 1", "wait 0.1", "wait 0.3"}) {
        BaseDialog& lower = OpenDialog("Gem");
        Play(pause);
        BaseDialog& upper = OpenDialog("Coin");
        Play(pause), upper.Hide(), Play(pause), lower.Hide(), Play(pause);
        BaseDialog& last = OpenDialog("Gem");
        EXPECT_THAT(Play("wait 0.6; hud"), ElementsAre("gems")) << pause;
        EXPECT_TRUE(IsAtItsPlace("currencies/gems"));
        last.Hide();
        EXPECT_EQ(Play("wait 0.6; hud"), atRest);
        EXPECT_TRUE(IsAtItsPlace("score") && IsAtItsPlace("currencies/coins"));
    }
}

TEST(SlideUtils, AViewLeavesStraightOutwardsThroughTheNearerEdge) {
    const std::pair<Vector2, Vector2> cases[] = {
        {{0, 400}, {0, 100}}, {{-680, 40}, {-170, 10}}, {{400, -400}, {100, -100}}, {{0, 0}, {0, 0}}};
    for (const auto& [center, offset] : cases)
        EXPECT_NEAR(glm::distance(SlideUtils::GetSlideOffset({100, 100}, center, {1600, 900}), offset), 0, 0.01);
}

TEST_F(HudControllerTest, ArrowsStayForEachOwnerAndHideUnderADialog) {
    Hud().ShowArrow(CurrencyCoins, &tutorial, ArrowType::ArrowSpendCoins);
    Hud().ShowArrow(Scores, &level, ArrowType::HudArrow);
    EXPECT_EQ(ArrowOn("currencies/coins") + " " + ArrowOn("score"), "ArrowSpendCoins HudArrow");
    Hud().RemoveArrow(&level);
    EXPECT_EQ(ArrowOn("score"), "");

    BaseDialog& dialog = OpenDialog("Coin");
    EXPECT_EQ(ArrowOn("currencies/coins"), "");
    dialog.Hide();
    EXPECT_EQ(ArrowOn("currencies/coins"), "ArrowSpendCoins");
}

TEST_F(HudControllerTest, TheAlbumMakesWayForWhatPointsAtTheShop) {
    Hud().ShowArrow(Market, &tutorial, ArrowType::ArrowBuyEggs);
    EXPECT_THAT(Play("wait 0.3; click wiki/button; wait 0.3; dialogs"),
                ElementsAre(testing::HasSubstr("MainWikiDialog")));
    Hud().RemoveArrow(&tutorial);
    Play("wait 0.3");
    EXPECT_TRUE(IsAtItsPlace("aboveShop"));
}

TEST_F(HudControllerTest, UprightTheInfoPanelMakesWayForTheWordsOfAnArrow) {
    Play("screen 900 1600");
    Hud().ShowArrow(Market, &tutorial, ArrowType::ArrowBuyEggs);
    Play("wait 0.3");
    RectTransform& words = *Part("market").FirstInTree<UiArrow>()->words;
    EXPECT_LT(words.WorldCorners()[1].y, RectTransform::Require(Part("aboveRow/infoPanel")).WorldCorners()[0].y);
}

TEST_F(HudControllerTest, ABubbleShowsTheRequestOfWhoCameLast) {
    IUiViewEffect& effect = EffectOf(Part("aboveRow/infoPanel"));
    const auto shown = [] {
        return Part("aboveRow/infoPanel").FirstInTree<UiCustomTooltip>()->entityView->Entity().ToString();
    };
    effect.ShowTooltip({"Coin_1"}, &tutorial);
    effect.ShowTooltip({"Coin_2"}, &level);
    effect.ShowTooltip({"Gem_0"}, &tutorial);
    EXPECT_EQ(shown(), "Coin_2");
    effect.SetVisible(false);
    effect.HideTooltip(&level);
    EXPECT_FALSE(UiCustomTooltipDrawer::IsAnyTooltipVisible());
    effect.SetVisible(true);
    EXPECT_EQ(shown(), "Gem_0");
    effect.HideTooltip(&tutorial);
    EXPECT_FALSE(effect.HasTooltip());
}

TEST_F(HudControllerTest, OnlyTheMostUrgentThingHopsOrGlows) {
    const auto lively = [&] {
        Play("wait 0.2");
        Lines names;
        for (const char* path : {"questsView/round", "market"})
            if (const SceneObject& light = *Part(path).FindChild("highlight");
                light.IsActive() && light.Get<CanvasGroup>()->alpha > 0)
                names.push_back(path);
        for (const RectTransform* part : Part("score").GetInTree<RectTransform>())
            if (part->nudge.y > 0) names.push_back(part->Object().name);
        return names;
    };
    IUiViewEffect &quests = EffectOf(Part("questsView/round")), &score = EffectOf(Part("score"));
    EffectOf(Part("market")).SetHighlighted(true);
    EXPECT_THAT(lively(), ElementsAre("market"));
    quests.SetHighlighted(true);
    EXPECT_THAT(lively(), ElementsAre("questsView/round"));
    score.ShowTooltip({"Coin_1"}, &tutorial);
    EXPECT_THAT(lively(), ElementsAre("bubble"));
    score.SetArrowPointer(true);
    EXPECT_THAT(lively(), ElementsAre("hop"));
    score.SetArrowPointer(false);
    EXPECT_THAT(lively(), ElementsAre("bubble"));
    score.HideTooltip(&tutorial);
    quests.SetHighlighted(false);
    EXPECT_THAT(lively(), ElementsAre("market"));
}

// Their words would hang above the other arrow, and seem to belong to it.
TEST_F(HudControllerTest, CoinsWaitToBeSpentWhileAnotherArrowLeads) {
    Hud().ShowArrow(Market, &tutorial, ArrowType::ArrowSpendCoins);
    const CanvasGroup& words = *Part("market").FirstInTree<UiArrow>()->Object().FirstInTree<CanvasGroup>();
    for (const bool isLed : {false, true, false}) {
        Hud().ShowArrow(isLed ? DragonBook : HudViewId::None, &level, ArrowType::HudArrow);
        Play("wait 0.2");
        EXPECT_EQ(words.alpha, isLed ? 0 : 1);
    }
}

TEST(HudViewLayers, TheLayerThatWasAskedForLastIsCurrent) {
    HudViewLayers layers;
    const int first = 0, second = 0;
    layers.GetLayer("shop").SetFilter(Market, &first);
    layers.SetLayer("shop", &first), layers.SetLayer("map", &second), layers.SetLayer("shop", &first);
    EXPECT_EQ(layers.CurrentLayer()->VisibleViewsId(), Market);
    layers.CancelLayer("shop", &first);
    EXPECT_EQ(*layers.CurrentLayerId(), "map");
    layers.CancelLayer("map", &second);
    EXPECT_FALSE(layers.CurrentLayer());
}

TEST_F(HudControllerTest, TheExitButtonLeavesTheIslandAndAsksInALevel) {
    Play("island; wait 1; key Escape; wait 1");
    EXPECT_EQ(Game::GameStageController::CurrentLevelType(), Game::GameLevelType::EventLocation);
    Play("click exit/button; start");
    EXPECT_EQ(Game::GameStageController::CurrentLevelType(), Game::GameLevelType::Garden);

    EXPECT_EQ(Play("level 1; wait 1; click exit/button; dialogs"), Lines{"LevelExitDialog"});
}

TEST_F(HudControllerTest, TheCupTellsWhereItsPointsComeFromUntilTheNextTouch) {
    EXPECT_EQ(Play("click score; labels tooltips").front(), "Score");
    EXPECT_EQ(Play("tap 800 450; labels tooltips"), Lines{});
}

TEST_F(HudControllerTest, AtRestItAllocatesNothingAndLaysOutNothing) {
    Play("wait 3");
    const int layouts = Canvases::Current().LayoutCount();
    EXPECT_EQ(Allocations::During([&] { driver->program.Advance(App::Program::virtualFrameTime); }).count, 0);
    EXPECT_EQ(Canvases::Current().LayoutCount(), layouts);
}

TEST_F(HudControllerTest, TextsFitAndButtonsCanBeReachedInEveryLanguageAndShape) {
    Play("wallet Coin 1500; wallet Gem 9999; spawn Flowerbed_2 0 0; wait 1; tapcell 0 0; wait 1");
    for (const char* screen : {"1200 900", "900 1950 0 40 0 80", "2100 900 90 0 90 0"})
        for (const std::string& language : Orvalib::LanguageNames()) {
            SCOPED_TRACE(fmt::format("{} {}", screen, language));
            Play(fmt::format("screen {}; language {}; frames 3", screen, language));
            EXPECT_THAT(FindFlaws(Hud().Object()), testing::IsEmpty());
            for (Button* button : Hud().Object().GetInTree<Button>()) {
                const Vector2 middle = button->Rectangle().ScreenPoint(button->Rectangle().LocalRect().Center());
                const SceneObject* hit = Canvases::Current().ObjectAt(middle);
                EXPECT_TRUE(Screen::Current().SafeArea().Contains(middle) && hit && IsWithin(*hit, button->Object()))
                    << button->Object().Path();
            }
        }
}

}  // namespace
