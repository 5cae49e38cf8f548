#include "app/GameTime.h"
#include "app/NativeFeaturesManager.h"
#include "engine/input/TouchInput.h"
#include "engine/render/Screen.h"
#include "services/analytics/AnalyticsManager.h"
#include "services/analytics/Trackers.h"
#include "tests/support/DialogTest.h"
#include "ui/dialogs/AlertDialog.h"
#include "ui/dialogs/DialogCacher.h"

using namespace App;
using namespace UI;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct DialogManagerTest : DialogTest {
    DialogManagerTest() {
        Listen(DialogManager::DialogShownEvent, "shown");
        Listen(DialogManager::DialogChangeEvent, "top");
        Listen(DialogManager::DialogHiddenEvent, "hidden");
        Listen(DialogManager::AllDialogsHiddenEvent, "last");
    }
    void Listen(Event<BaseDialog&>& event, std::string word) {
        subscriptions += event.Subscribe([this, word](BaseDialog& dialog) {
            heard.push_back(word + " " + static_cast<AlertDialog&>(dialog).GetData().title);
        });
    }
    AlertDialog& Show(std::string title, DialogOrder order = Above) {
        return dialogs.ShowDialog<AlertDialog>({.title = std::move(title), .showCancelButton = true}, order);
    }
    Routine Ask(DialogOrder order) {
        const std::optional<bool> answer = co_await dialogs.Ask<AlertDialog>({.showCancelButton = true}, order);
        answers.push_back(!answer ? "none" : *answer ? "yes" : "no");
    }
    Routine AwaitResult(AlertDialog* alert) { answers.push_back(co_await alert->WaitForResult() ? "yes" : "no"); }

    Lines answers;
    RoutineHolder holder;
};

TEST_F(DialogManagerTest, QueuedDialogsWaitForAnEmptyStackAndTimeStandsUntilTheLast) {
    AlertDialog& a = Show("a");
    AlertDialog& waiting = Show("waiting", Queued);
    AlertDialog& b = Show("b");
    EXPECT_THAT(Heard(), ElementsAre("shown a", "top a", "shown b", "top b"));
    EXPECT_FALSE(waiting.Object().IsActive());
    EXPECT_TRUE(dialogs.IsFirst(a));

    b.Hide();
    EXPECT_THAT(Heard(), ElementsAre("hidden b", "top a"));
    a.Hide();
    EXPECT_THAT(Heard(), ElementsAre("hidden a", "shown waiting", "top waiting"));
    EXPECT_TRUE(GameTime::Pause());
    Click("closeButton");
    EXPECT_THAT(Heard(), ElementsAre("hidden waiting", "last waiting"));
    EXPECT_FALSE(GameTime::Pause());
    EXPECT_FALSE(dialogs.HasDialog());
    EXPECT_FALSE(Canvases::Current().ObjectAt({800, 450})) << "what fades away takes no touch";
}

TEST_F(DialogManagerTest, AQueuedDialogDoesNotInterruptAFinger) {
    Pull({100, 450}, {800, 450});
    Show("waiting", Queued);
    EXPECT_THAT(Heard(), IsEmpty());
    Release({800, 450});
    EXPECT_THAT(Heard(), ElementsAre("shown waiting", "top waiting"));
}

TEST_F(DialogManagerTest, AFingerThatWasOnItsWayDoesNotAnswerADialogThatComesByItself) {
    const auto comeByItself = [this] { Show("a", Above); };
    const auto haveWaitedForAFinger = [this] { Press({100, 100}), Show("a", Queued), Release({100, 100}); };
    const auto answerATap = [this] {
        const Subscription tap = TouchInput::Current().ClickEvent.Subscribe([&](auto&&...) { Show("a", Queued); });
        Tap({100, 100});
    };
    const struct {
        std::function<void()> open;
        double seconds;
        bool isPressed;
    } cases[] = {{comeByItself, 0.3, false},
                 {comeByItself, 0.6, true},
                 {haveWaitedForAFinger, 0.3, false},
                 {haveWaitedForAFinger, 0.6, true},
                 {answerATap, 0.3, true}};
    for (const auto& [open, seconds, isPressed] : cases) {
        Wait(2), open(), Wait(seconds);
        RectTransform& button = *RectTransform::Of(Part("closeButton"));
        const Vector2 point = button.ScreenPoint(button.LocalRect().Center());
        input.Press(0, point), Step(), Release(point);
        EXPECT_EQ(!dialogs.HasDialog(), isPressed) << "after " << seconds;
        dialogs.HideAll();
    }
}

TEST_F(DialogManagerTest, WhoAsksGetsExactlyOneAnswerHoweverTheDialogEnds) {
    const std::pair<std::function<void()>, const char*> endings[] = {
        {[&] { Click("okButton"); }, "yes"},   {[&] { Click("cancelButton"); }, "no"},
        {[&] { Click("closeButton"); }, "no"}, {[&] { Hit(Key::Escape); }, "no"},
        {[&] { dialogs.HideAll(); }, "none"},  {[&] { dialogs.Top()->Object().Destroy(); }, "none"},
    };
    for (const auto& [end, answer] : endings) {
        holder.StartRoutine(Ask(Above));
        holder.StartRoutine(AwaitResult(dialogs.FindDialog<AlertDialog>()));
        end();
        Wait(0.2);
        EXPECT_THAT(std::exchange(answers, {}), ElementsAre(answer == std::string("yes") ? "yes" : "no", answer));
        EXPECT_FALSE(dialogs.HasDialog());
    }
}

TEST_F(DialogManagerTest, AQueuedDialogThatIsHiddenNeverShows) {
    Show("a");
    AlertDialog& waiting = Show("waiting", Queued);
    holder.StartRoutine(AwaitResult(&waiting));
    waiting.Hide();
    EXPECT_THAT(answers, ElementsAre("no"));
    holder.StartRoutine(Ask(Queued));
    Heard();
    dialogs.HideAll();
    EXPECT_THAT(Heard(), ElementsAre("hidden a", "shown ", "top ", "hidden ", "last "));
    EXPECT_THAT(answers, ElementsAre("no", "none"));
}

TEST_F(DialogManagerTest, WhatAnAnswerLeadsToComesBeforeTheDialogsThatWait) {
    const auto askTwice = [](DialogManagerTest* test) -> Routine {
        co_await test->dialogs.Ask<AlertDialog>({.title = "a"}, Queued);
        co_await test->dialogs.Ask<AlertDialog>({.title = "then"}, Queued);
    };
    holder.StartRoutine(askTwice(this));
    Show("waiting", Queued);
    Heard();
    dialogs.Top()->Hide();
    EXPECT_THAT(Heard(), ElementsAre("hidden a", "shown then", "top then"));
    dialogs.Top()->Hide();
    EXPECT_THAT(Heard(), ElementsAre("hidden then", "shown waiting", "top waiting"));
}

TEST_F(DialogManagerTest, TheBackKeyReachesOnlyTheTopDialogAndComesBackToTheStage) {
    int stagePresses = 0;
    subscriptions += AppManager::nativeFeatures->BackButton().PressEvent.Subscribe([&] { return ++stagePresses; });
    AlertDialog& lowest = Show("lowest");
    Show("middle");
    AlertDialog& stubborn = dialogs.ShowDialog<AlertDialog>({.hideCloseButton = true}, Above);
    lowest.Hide();
    Hit(Key::Escape);
    EXPECT_EQ(dialogs.GetCurrentDialogs().size(), 2);

    stubborn.Hide();
    Hit(Key::Escape);
    EXPECT_FALSE(dialogs.HasDialog());
    EXPECT_EQ(stagePresses, 0);
    Hit(Key::Escape);
    EXPECT_EQ(stagePresses, 1);
}

TEST_F(DialogManagerTest, TheShadowClosesOnlyADialogThatAllowsItAndOnlyAfterItsDelay) {
    subscriptions += input.BoardTouchEvent.Subscribe([](const Touch&) { ADD_FAILURE() << "the board was touched"; });
    AlertDialog& first = Show("first");
    AlertDialog& second = Show("second", Queued);
    second.tapOnShadowClosesDialog = true;
    second.tapOnShadowClosesDialogActiveDelay = 1000;
    TapShadow();
    EXPECT_TRUE(first.IsShown());
    first.Hide();
    TapShadow();
    EXPECT_TRUE(second.IsShown());
    Show("above").Hide();
    Wait(0.5);
    clocks.unixTime = clocks.unixTime + -86'400'000;
    TapShadow();
    EXPECT_FALSE(dialogs.HasDialog());
}

TEST_F(DialogManagerTest, ACoveredDialogWithACacherIsAPictureUntilItIsOnTopAgain) {
    AlertDialog& lower = Show("lower");
    lower.dialogContent = &Part("panel");
    lower.Object().Add<DialogCacher>();
    Show("brief").Hide();
    Step();
    EXPECT_TRUE(lower.dialogContent->IsActive());

    AlertDialog& upper = Show("upper");
    Step();
    EXPECT_FALSE(lower.dialogContent->IsActive());
    EXPECT_TRUE(lower.Object().FindChild("picture"));
    Screen::Current().Resize({900, 1600});
    EXPECT_TRUE(lower.dialogContent->IsActive()) << "an old picture would be squeezed";
    Wait(0.2);
    EXPECT_FALSE(lower.dialogContent->IsActive());
    EXPECT_TRUE(lower.Object().FindChild("picture"));
    upper.Hide();
    EXPECT_TRUE(lower.dialogContent->IsActive());
    EXPECT_FALSE(lower.Object().FindChild("picture"));
}

TEST_F(DialogManagerTest, AMissingTemplateLeavesTheOpenDialogInFront) {
    Show("a");
    EXPECT_THROW(dialogs.ShowDialog<NoticeDialog>({}, Above, {"Nowhere"}), std::logic_error);
    EXPECT_THAT(log.TakeErrors(), ElementsAre("Lost dialog type: Nowhere"));
    Hit(Key::Escape);
    EXPECT_FALSE(dialogs.HasDialog());
}

TEST_F(DialogManagerTest, AnalyticsHearOfDialogsAndTheirButtons) {
    Lines sent;
    subscriptions += AppManager::analytics->LogEvent.Subscribe(
        [&](const Orvalib::OACustomEvent& event) { sent.push_back(event.name + event.map.ToJson()); });
    dialogs.ShowDialog<AlertDialog>({.analyticsOkEvent = "agree"}, Above);
    Click("okButton");
    EXPECT_THAT(sent,
                ElementsAre(R"(dialogOpened{"item":"AlertDialog"})",
                            AllOf(HasSubstr(R"(buttonClick{"item":"agree")"), HasSubstr(R"("dialog":"AlertDialog")")),
                            HasSubstr(R"(dialogClosed{"item":"AlertDialog","duration":3)")));
    EXPECT_FALSE(AppManager::info->State().dialog);
}

TEST_F(DialogManagerTest, AReusedAlertKeepsNothingOfTheLastOne) {
    AlertDialog& priced = dialogs.ShowDialog<AlertDialog>(
        {.okPrice = Price(CurrencyType::Gem, 7), .hideCloseButton = true, .askNeverShow = true}, Above);
    Step();
    EXPECT_EQ(TextOf("okButton"), "7");
    EXPECT_EQ(priced.HudRequired(), HudViewId::CurrencyGems);
    Click("toggle");
    EXPECT_TRUE(priced.GetData().doNotShow);
    priced.Hide();

    AlertDialog& plain = dialogs.ShowDialog<AlertDialog>({}, Above);
    Step();
    EXPECT_EQ(&plain, &priced);
    EXPECT_EQ(TextOf("okButton"), "OK");
    EXPECT_EQ(plain.HudRequired(), HudViewId::None);
    EXPECT_FALSE(Part("doNotShow").IsActive());
    EXPECT_TRUE(Part("closeButton").IsActive());
}

TEST_F(DialogManagerTest, AnAlertThatStaysOpenKeepsItsFirstAnswer) {
    holder.StartRoutine(
        AwaitResult(&dialogs.ShowDialog<AlertDialog>({.showCancelButton = true, .notCloseOnConfirm = true}, Above)));
    Click("okButton");
    EXPECT_TRUE(dialogs.HasDialog());
    Click("cancelButton");
    EXPECT_THAT(answers, ElementsAre("yes"));
    EXPECT_FALSE(dialogs.HasDialog());
}

TEST_F(DialogManagerTest, ACallbackMayReplaceItsAlertByTheNext) {
    const auto replace = [&] {
        dialogs.HideAll();
        Show("next");
    };
    dialogs.ShowDialog<AlertDialog>({.okCallback = replace}, Above);
    Click("okButton");
    EXPECT_EQ(TextOf("title"), "next");
}

}  // namespace
