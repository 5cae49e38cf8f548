#include "economy/daily/DailyRewardsManager.h"
#include "engine/device/Desktop.h"
#include "engine/device/HelpDesk.h"
#include "engine/ui/TextField.h"
#include "framework/utils/TimeTools.h"
#include "game/core/GameManager.h"
#include "game/merge/MergeComboController.h"
#include "game/player/ProfileManager.h"
#include "levels/GameLevelControllers.h"
#include "levels/StartLevelManager.h"
#include "services/rating/AppRaterManager.h"
#include "services/support/SupportDeskHelper.h"
#include "services/support/SupportManager.h"
#include "tests/services/PostTest.h"
#include "wiki/KnownEntitiesController.h"

using namespace App;
using namespace testing;

namespace {

void Type(std::string_view text) { AppManager::dialogManager->Top()->Object().FirstInTree<TextField>()->SetText(text); }

TEST(PayerTypeTest, EachBoundBelongsToTheNextTier) {
    using enum PayerType;
    const std::pair<float, PayerType> cases[] = {
        {0, None}, {0.5, Rare}, {10, Medium}, {499.99, Hard}, {500, SuperHard}};
    for (const auto& [dollars, type] : cases) EXPECT_EQ(PayerTypeResolver::GetPayerType(dollars), type) << dollars;
}

using SupportTest = PostTest;

TEST_F(SupportTest, KeepsAMessageWithItsTicketFieldsAndPromisesNothing) {
    Play("start; wait 1; click settings/button; wait 0.3; click supportButton; wait 0.3");
    Type("  My chest is stuck. ");
    Play("click send; frames 2; click helpCentre");
    EXPECT_THAT(Texts(), HasSubstr("|My chest is stuck.|Your message is kept on this device."));
    EXPECT_THAT(Desktop::OpenedUrls(), ElementsAre("https://help.isle-of-dew.example/hc/en-us/requests/new"
                                                   "?zqgt=isle-of-dew&zqgv=0.1.0&zqpl=none&zqos=none&zqid=" +
                                                   PlayerId()));
    const std::string id = PlayerId();
    AppManager::profile->SetUserId("a&b=c");
    EXPECT_THAT(Orvalib::SupportDeskHelper::GenerateRequestParams({}), EndsWith("&zqid=a%26b%3Dc"));

    Kill();
    Start();
    EXPECT_EQ(*HelpDesk::Current().Messages().at(0).fields.Find("27086282"), id);
}

TEST_F(SupportTest, APaymentChangesThePayerTierOfLaterTickets) {
    Play("start; buy gems_2; wait 1; store yes; wait 0.3");
    ASSERT_TRUE(HelpDesk::Current().Write("Thank you"));
    EXPECT_EQ(*HelpDesk::Current().Messages().at(0).fields.Find("45343389"), "rare_payer");
}

TEST_F(SupportTest, TheHudShowsUnreadRepliesUntilTheyAreRead) {
    Start();
    HelpDesk::Current().behaviour.delay = 1;
    HelpDesk::Current().Reply("Have you tried tapping it?");
    Play("start; wait 1.1");
    EXPECT_EQ(AppManager::support->UnreadMessagesCount(), 1);

    HelpDesk::Current().Reply("Twice?");
    HelpDesk::Current().behaviour.updatesFail = true;
    Frame::Current().FocusEvent.Raise(true);
    EXPECT_EQ(AppManager::support->UnreadMessagesCount(), 1);
    HelpDesk::Current().behaviour.updatesFail = false;
    Frame::Current().FocusEvent.Raise(true);
    EXPECT_EQ(AppManager::support->UnreadMessagesCount(), 2);

    EXPECT_THAT(
        Play("click support/button; wait 0.3; dialogs; click input; type Hello; key Escape; frames 2; key Escape; "
             "wait 0.5; dialogs"),
        ElementsAre("SupportView", ""));
    EXPECT_EQ(AppManager::support->UnreadMessagesCount(), 0);
}

TEST_F(SupportTest, AHalfWrittenMessageOutlivesTheGameUntilItIsSent) {
    const auto openAfterAKill = [this] {
        if (driver) Kill();
        Play("start");
        AppManager::support->ActivateSupportView();
        return Play("wait 0.3; labels input").front();
    };
    const std::string invitation = openAfterAKill();
    Play("click input; type Hello; key Escape; frames 2");
    EXPECT_EQ(openAfterAKill(), "Hello");

    const std::filesystem::path inTheWay = data.path / "help-desk.json/something";
    create_directories(inTheWay);
    Play("click send; frames 2");
    EXPECT_THAT(log.TakeErrors(), SizeIs(1));
    remove_all(inTheWay.parent_path());
    EXPECT_EQ(openAfterAKill(), "Hello");
    Play("click send; frames 2");
    EXPECT_EQ(openAfterAKill(), invitation);
}

// A player who may be asked.
struct AppRaterTest : PostTest {
    AppRaterTest() {
        options.config.insert(1, R"("tutorial": false,)");
        Play("start; profile gameDay 3; profile LevelsProgress 10");
    }
    static AppRaterManager& Rater() { return *AppManager::appRater; }
    static const AppRaterState& State() { return AppManager::profile->AppRater(); }
};

TEST_F(AppRaterTest, AsksAfterAGreatComboAndEachNoPostponesLonger) {
    Event<int>& combo = Game::GameManager::current->Get<Game::MergeComboController>()->ComboGotEvent;
    combo.Raise(2);
    AppManager::dailyRewardsManager->RewardClaimEvent.Raise(3, {});
    AppManager::knownEntitiesController->NewWikiEntityDiscoveredEvent.Raise("Keeper_1_0");
    EXPECT_THAT(log.TakeInfos(), Not(Contains(StartsWith("AppRater"))));
    combo.Raise(3);
    AppManager::dailyRewardsManager->RewardClaimEvent.Raise(4, {});
    AppManager::knownEntitiesController->NewWikiEntityDiscoveredEvent.Raise("Keeper_1_1");
    EXPECT_THAT(log.TakeInfos(), IsSupersetOf({"AppRater trigger received: DailyRewardClaim",
                                               "AppRater trigger received: NewKeeperLevel"}));
    EXPECT_FALSE(Rater().Trigger(AppRaterTrigger::MaxStarsLevelClear));
    EXPECT_EQ(Settle(), "");
    Settle();
    ASSERT_EQ(Settle(), "AppRater");

    Play("click rateRedButton; wait 0.3");
    EXPECT_EQ(Dialogs(), "AppRater_feedback");
    EXPECT_TRUE(Rater().CanTrigger());
    Play("click closeButton");
    EXPECT_FALSE(Rater().CanTrigger());
    for (const int days : {7, 30, 30}) {
        Rater().DelayNextShow(AppRaterTrigger::HighCombo);
        EXPECT_EQ(State().nextShowTimestamp - Orvalib::TimeTools::Now(), days * Orvalib::TimeTools::DAY);
    }
}

TEST_F(AppRaterTest, HearsOfLiftedMistsAndRevivedLandmarks) {
    Play("lift PremiumA_01; lift MistGazebo_01; unmist; revive Gazebo");
    EXPECT_THAT(log.TakeInfos(),
                IsSupersetOf({"AppRater trigger received: MistClearPremium", "AppRater trigger received: MistClear",
                              "AppRater trigger received: KeyObjectRestore"}));
}

TEST_F(AppRaterTest, AQuestionThatWaitsBehindTheMapIsNotAskedInTheLevel) {
    Play("click startLevelBtn; wait 1");
    ASSERT_TRUE(Rater().Trigger(AppRaterTrigger::MaxStarsLevelClear));
    AppManager::startLevelManager->PlayLevel(*AppManager::instance->GetLevel(1));
    EXPECT_THAT(Play("wait 3; dialogs"), ElementsAre("LevelGoalDialog"));
}

TEST_F(AppRaterTest, TheSettingsOfferItOnceItWasAskedAndARatingEndsTheAsking) {
    Play("profile gameDay 2");
    EXPECT_FALSE(Rater().CanTrigger());
    Play("profile gameDay 3; level 1");
    Game::GameLevelController::LevelWinWithStarsEvent.Raise(*AppManager::instance->GetLevel(1), LevelStars::All);
    EXPECT_EQ(Settle(), "");
    Play("garden");
    ASSERT_EQ(Settle(), "AppRater");
    Play("click rateYellowButton; wait 0.3; click sendFeedbackButton; wait 0.5; click settings/button; wait 0.3");
    Play("click rateAppButtonHolder; wait 0.3; key Escape; frames 2");
    EXPECT_EQ(State().skipCount, 0);

    Play("click rateAppButtonHolder; wait 0.3; click rateGreenButton; wait 0.3; click rateButton");
    EXPECT_THAT(Desktop::OpenedUrls(), ElementsAre(Rater().config.googlePlayURL));
    EXPECT_EQ(Dialogs(), "SettingsDialog");
    EXPECT_FALSE(Rater().CanTrigger());
}

}  // namespace
