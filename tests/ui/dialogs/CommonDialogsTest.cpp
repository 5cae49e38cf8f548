#include "app/SettingsManager.h"
#include "economy/energy/EnergyManager.h"
#include "economy/market/MarketManager.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/ui/Layout.h"
#include "framework/localization/Loc.h"
#include "game/core/GameManager.h"
#include "game/player/CurrencyManager.h"
#include "game/quests/GameQuestManager.h"
#include "tests/fixtures/InterfaceFlaws.h"
#include "tests/support/DialogTest.h"
#include "tests/support/HudTest.h"
#include "ui/dialogs/AlertDialog.h"
#include "ui/dialogs/DelayedDialogManager.h"
#include "ui/dialogs/NarrativeDialog.h"
#include "ui/dialogs/NotEnoughDialogs.h"
#include "ui/hud/ScreenLocker.h"
#include "ui/tools/AnimationSetter.h"

using namespace App;
using namespace UI;
using Orvalib::Loc;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

using CommonDialogsTest = DialogTest;
using DialogsInGardenTest = HudTest;

TEST_F(CommonDialogsTest, ATapCompletesATypedLineAndTheNextGoesOn) {
    dialogs.ShowDialog<NarrativeDialog>({{"tutorial_portal", "tutorial_market_1"}, true}, Above);
    Click("tapButton");
    EXPECT_EQ(TextOf("message"), Loc::Str("tutorial_portal"));
    EXPECT_TRUE(Part("more").IsActive());
    EXPECT_FALSE(Part("speakerView").IsActive());
    Hit(Key::Escape);
    EXPECT_EQ(TextOf("message"), Loc::Str("tutorial_portal"))
        << "nobody has read it between the halves of a double tap";
    Wait(0.4);
    Hit(Key::Escape);
    EXPECT_EQ(TextOf("message"), Loc::Str("tutorial_market_1"));

    do Step();
    while (!Part("more").IsActive());
    Hit(Key::Escape);
    Wait(2);
    EXPECT_TRUE(dialogs.HasDialog()) << "the tap was to complete the line, which had just completed itself";
    Click("tapButton");
    EXPECT_TRUE(dialogs.HasDialog()) << "it fades first";
    dialogs.HideAll();
    Wait(0.3);
    EXPECT_FALSE(dialogs.HasDialog());
}

TEST_F(CommonDialogsTest, ALineThatHasWaitedBehindTheSettingsIsInTheNewLanguage) {
    BaseDialog& first = dialogs.ShowDialog<AlertDialog>({}, Above);
    dialogs.ShowDialog<NarrativeDialog>({{"tutorial_portal"}}, Queued);
    AppManager::settingsManager->UpdateLocalization(Orvalib::Locale::de);
    first.Hide();
    EXPECT_EQ(TextOf("message"), Loc::Str("tutorial_portal"));
}

TEST_F(CommonDialogsTest, ALessonTurnsItsPagesAndEndsAlsoWithoutAPicture) {
    dialogs.ShowDialog<NarrativeDialogWithImages>({{"tutorial_portal", "price_free"}, true}, Above);
    EXPECT_TRUE(Part("tutorial_portal").IsActive());
    const auto chestScale = [&] { return Part("tutorial_portal/chest").localScale.x; };
    for (const auto [seconds, scale] : {std::pair{0.9, 1}, {0.5, 0}, {1.2, 1}, {1.2, 0}}) {
        Wait(seconds);
        EXPECT_NEAR(chestScale(), scale, 0.01) << "the page appears, and then acts out its deed again and again";
    }
    Click("tapButton");
    Wait(0.2);
    EXPECT_FALSE(Part("tutorial_portal").IsActive());
    Click("tapButton");
    EXPECT_FALSE(dialogs.HasDialog());
}

TEST_F(CommonDialogsTest, APageWithAnEndSequencePlaysItBeforeTheLessonCloses) {
    dialogs.ShowDialog<NarrativeDialogWithImages>({{"price_free", "tutorial_portal"}, true}, Above);
    SceneObject& page = Part("tutorial_portal");
    page.Get<BaseTutorialDialog>()->Destroy();
    auto& sequence = page.Add<TutorialDialogWithEndSequence>();
    sequence.startAnimation = sequence.mainAnimation = sequence.endAnimation = "WinLevel";
    const float length = page.Get<ClipPlayer>()->Length("WinLevel");
    Click("tapButton");
    Click("tapButton");
    Wait(length - 0.5);
    ASSERT_TRUE(dialogs.HasDialog());
    EXPECT_TRUE(page.IsActive());
    Wait(0.8);
    EXPECT_FALSE(dialogs.HasDialog());
}

TEST_F(CommonDialogsTest, AnAlertReportsTheLinkUnderTheFinger) {
    const auto hear = [&](const std::string& id) { heard.push_back(id); };
    dialogs.ShowDialog<AlertDialog>({.text = "<link=\"terms\">these terms</link>", .linkCallback = hear}, Above);
    Click("message");
    EXPECT_THAT(heard, ElementsAre("terms"));
}

TEST_F(CommonDialogsTest, TheGemsNoticeClosesBeforeTheMarketOpensOnItsGems) {
    subscriptions += AppManager::marketManager->ShowEvent.Subscribe([&](const MarketSettings& settings) {
        heard.push_back(
            fmt::format("{} {}", settings.tabs == MarketTabId::Gems, dialogs.IsShown<NotEnoughGemsDialog>()));
    });
    dialogs.ShowDialog<NotEnoughGemsDialog>({}, Above);
    Click("buyButton");
    EXPECT_THAT(heard, ElementsAre("true false"));
}

TEST_F(CommonDialogsTest, TheEnergyDialogRefillsForGemsAndAnswersOnce) {
    AppManager::currency->ModifyBy(CurrencyType::Energy, -3);
    const auto answer = [&](bool confirmed) { heard.push_back(confirmed ? "yes" : "no"); };
    AppManager::energyManager->RequireEnergy(30, answer);
    EXPECT_EQ(TextOf("energyBar"), "27/30");
    TapShadow();
    EXPECT_THAT(Heard(), ElementsAre("no"));

    AppManager::energyManager->RequireEnergy(30, answer);
    Click("refillButton");
    Click("buttonConfirmation");
    EXPECT_EQ(AppManager::currency->GetAmount(CurrencyType::Gem), 10 - EnergyManager::GetBuyEnergyPrice(3).IntValue());
    EXPECT_EQ(TextOf("description"), Loc::Str("energy_dialog_desc_max"));
    Click("confirmButton");
    EXPECT_THAT(Heard(), ElementsAre("yes"));
}

TEST_F(CommonDialogsTest, ADelayedDialogWaitsForItsTimeAFreeScreenAndAHandAtRest) {
    const auto schedule = [&](std::string title, DelayedDialogDuplicateOption option) {
        AppManager::delayedDialogs->ScheduleDialog<AlertDialog>(
            1, [=] { return AlertDialogData{title}; },
            [&](AlertDialog& shown) { heard.push_back(shown.GetData().title); }, option);
    };
    using enum DelayedDialogDuplicateOption;
    schedule("replaced", CancelNewTask);
    schedule("kept", CancelOldTask);
    schedule("dropped", CancelNewTask);
    dialogs.ShowDialog<NotEnoughDialog>({}, Above);
    Wait(1.5);
    EXPECT_THAT(Heard(), ElementsAre());
    Click("closeButton");
    Wait(0.8);
    EXPECT_THAT(Heard(), ElementsAre()) << "the next tap may be meant for the board";
    Wait(0.4);
    EXPECT_THAT(Heard(), ElementsAre("kept"));

    schedule("satisfied by another", CancelNewTask);
    dialogs.ShowDialog<AlertDialog>({}, Above);
    dialogs.HideAll();
    Wait(1.5);
    EXPECT_THAT(Heard(), ElementsAre());
}

TEST_F(CommonDialogsTest, TheInspectionFindsWhatIsCutUnsafeOrCovered) {
    const AlertDialog& alert = dialogs.ShowDialog<AlertDialog>({.title = std::string(60, 'W'), .text = "Why?"}, Above);
    RectTransform::Of(Part("message"))->nudge.y = 130;
    RectTransform::Of(Part("okButton"))->nudge.y = -500;
    Part("panel").AddChild("cover").Add<Image>().Rectangle().sizeDelta = {2000, 2000};
    Part("cover").Add<LayoutElement>().ignoreLayout = true;
    Wait(0.4);
    EXPECT_THAT(FindFlaws(alert),
                ElementsAre(HasSubstr("title: \"WW"), HasSubstr("okButton: the button leaves"),
                            HasSubstr("caption: the text leaves"), HasSubstr("lies on that of"),
                            HasSubstr("runs into AlertDialog/panel/message"),
                            HasSubstr("runs into AlertDialog/panel/closeButton"), HasSubstr("closing button hits")));
}

TEST_F(CommonDialogsTest, TheInspectionFindsAButtonThatCoversAnotherInPartOrWhole) {
    const AlertDialog& alert = dialogs.ShowDialog<AlertDialog>({.text = "Why?", .showCancelButton = true}, Above);
    Wait(0.4);
    EXPECT_THAT(FindFlaws(alert), testing::IsEmpty());
    RectTransform &ok = *RectTransform::Of(Part("okButton")), &cancel = *RectTransform::Of(Part("cancelButton"));
    const float way = cancel.Object().localPosition.x - ok.Object().localPosition.x;
    for (const float share : {0.7f, 1.f}) {
        ok.nudge.x = share * way;
        Wait(0.1);
        EXPECT_THAT(FindFlaws(alert), testing::Contains(HasSubstr("okButton: the button covers"))) << share;
    }
}

TEST_F(DialogsInGardenTest, TheInspectionLeavesTheLanguageAsItWas) {
    Play("language de; inspect UpdateAlert");
    EXPECT_EQ(AppManager::settingsManager->GetCurrentLocale(), Orvalib::Locale::de);
}

TEST_F(DialogsInGardenTest, TheBackKeyReachesADialogThatStayedOpenWhileTheStageChanged) {
    Play("dialog SettingsDialog; garden; wait 0.5");
    ASSERT_TRUE(AppManager::dialogManager->HasDialog());
    Play("key Escape; wait 0.5");
    EXPECT_FALSE(AppManager::dialogManager->HasDialog());
}

TEST_F(DialogsInGardenTest, LeavingTheWorldDropsADelayedDialog) {
    AppManager::delayedDialogs->ScheduleDialog<NotEnoughDialog>(1, [] { return NoDialogData(); });
    EXPECT_THAT(Play("garden; wait 1.5; dialogs"), ElementsAre(""));
}

TEST_F(DialogsInGardenTest, ADelayedDialogWaitsForTheEndOfALessonAndOfATouch) {
    Game::GameManager& world = *Game::GameManager::current;
    AppManager::delayedDialogs->ScheduleDialog<NotEnoughDialog>(1, [] { return NoDialogData(); });
    world.SetControllerWhiteList(Game::GameControllerId::Stamina, this);
    EXPECT_THAT(Play("wait 10; dialogs"), ElementsAre(""));
    world.RemoveControllerWhiteList(this);
    EXPECT_THAT(Play("wait 4; dialogs"), ElementsAre(""));
    EXPECT_THAT(Play("press 800 450; wait 2; dialogs"), ElementsAre("")) << "the player holds something";
    EXPECT_THAT(Play("release 800 450; wait 0.5; dialogs"), ElementsAre("")) << "the next touch may follow";
    EXPECT_THAT(Play("wait 0.7; dialogs"), ElementsAre("NotEnoughDialog"));
}

TEST_F(DialogsInGardenTest, ADelayedDialogWaitsUntilAQuestionHasItsAnswerOrHasGone) {
    AppManager::settingsManager->UpdateBoolButtonState(SettingType::TapConfirmation, true);
    AppManager::questManager->SetFromCsv("chain,action,filter,count,reward,skip_cost\na,get,Shell_2,1,Coin_1,5",
                                         "quests");
    for (const std::string question :
         {"tapcell 0 0; wait 0.5; click buttonSell", "tapcell -2 0", "click round/button; wait 0.5; click skippable"}) {
        Play("garden; sweep; spawn Flowerbed_2 0 0; spawn HealItem_3 -2 0; look 0 0; wait 1; " + question);
        AppManager::delayedDialogs->ScheduleDialog<NotEnoughDialog>(1, [] { return NoDialogData(); });
        EXPECT_THAT(Play("wait 2.8; dialogs"), ElementsAre("")) << question;
        EXPECT_THAT(Play("tap 1500 500; wait 6; dialogs; key Escape"), ElementsAre("NotEnoughDialog")) << question;
    }
}

TEST_F(DialogsInGardenTest, ALockedThingOffersItsOpeningAndTheDialogGoesWhenItIsPaid) {
    EXPECT_THAT(Play("spawn PiggyBank_0 0 0; look 0 0; wait 1; tapcell 0 0; wait 0.5; dialogs"),
                testing::Contains("PayLockDialog"));
    EXPECT_THAT(Play("click purchaseButton; wait 2; dialogs"), ElementsAre(""));
    EXPECT_EQ(AppManager::currency->GetAmount(CurrencyType::Gem), 7);
}

TEST_F(DialogsInGardenTest, APreciousThingIsUsedOnlyWhenThePlayerConfirmsInTime) {
    AppManager::settingsManager->UpdateBoolButtonState(SettingType::TapConfirmation, true);
    for (const std::string type : {"HealItem_3", "Gem_3", "Chest_2"}) {
        const auto count = [&] { return Play("count " + type).back(); };
        Play("sweep; spawn " + type + " 0 0; look 0 0; wait 1; tapcell 0 0; wait 5.1");
        EXPECT_THROW(Play("click confirmButton"), std::exception);
        Play("tapcell 0 0; wait 4.8");
        EXPECT_EQ(count(), "1") << type;
        Play("click confirmButton; wait 1");
        EXPECT_EQ(count(), "0") << type;
    }
    Play("sweep; spawn HealItem_3 0 0; wait 1; tapcell 0 0; away -3600; wait 5.1");
    EXPECT_THROW(Play("click confirmButton"), std::exception) << "the clock was set back";
    Play("sweep; spawn HealItem_3 0 0; wait 1; tapcell 0 0; wait 0.5; dragcell 0 0 1 0");
    EXPECT_THROW(Play("click confirmButton"), std::exception);
    EXPECT_EQ(Play("sweep; spawn Coin_0 0 0; wait 1; tapcell 0 0; wait 1; count Coin_0").back(), "0");
}

TEST_F(DialogsInGardenTest, APartOfADialogFliesToWhereAHudViewStandsWhenItIsShown) {
    const auto middleOf = [](const SceneObject& object) { return RectTransform::Of(object)->ScreenPoint(); };
    const Vector2 shownAt = middleOf(Part("settings"));
    Play("dialog AlertDialog");
    SceneObject& part = *AppManager::dialogManager->Top()->Object().FindChild("panel/sprig");
    auto& flight = part.Add<AnimationSetter>();
    flight.uiElementTransform = RectTransform::Of(part);
    flight.VaryPointSource = HudViewId::Settings;
    flight.Play();
    Play("wait 0.7");
    EXPECT_LT(glm::distance(middleOf(part), shownAt), 1);
}

TEST_F(DialogsInGardenTest, TheScreenLockerLeavesWhatAnyOwnerAllowsAndStepsAsideForDialogs) {
    const auto isLocked = [] { return Canvases::Current().ObjectAt({800, 450}) != nullptr; };
    const int first = 0, second = 0;
    ScreenLocker::Require(&first, HudViewId::Settings);
    ScreenLocker::Require(&second, HudViewId::Scores);
    Play("wait 0.5");
    EXPECT_TRUE(isLocked());
    EXPECT_TRUE(Hud().IsVisible(HudViewId::Settings | HudViewId::Scores));
    EXPECT_FALSE(Hud().IsVisible(HudViewId::CurrencyGems));

    Play("click settings/button; wait 0.3");
    EXPECT_TRUE(Hud().IsVisible(HudViewId::CurrencyGems));
    ScreenLocker::Cancel(&first);
    Play("key Escape; wait 0.5");
    EXPECT_TRUE(isLocked());
    EXPECT_FALSE(Hud().IsVisible(HudViewId::Settings));
    ScreenLocker::Cancel(&second);
    EXPECT_FALSE(isLocked());
}

}  // namespace
