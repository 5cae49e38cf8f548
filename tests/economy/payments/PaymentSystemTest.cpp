/*
 * Follows purchases for real money through a scripted store: the player's answer, refusals, lost
 * connections, repeated receipts and power cuts at different moments. A paid purchase stays
 * unconfirmed until its goods have been delivered, so a later session can still deliver it, and
 * the tests count gems and receipts to see that this happens once. Start and Kill end a session
 * while the store and the saved game go on. The last tests do without the store and look at the
 * followers of a purchase and at payments that are switched off.
 */
#include "app/AppManager.h"
#include "app/ScreenlockManager.h"
#include "devtools/playtests/PlayTestLevelController.h"
#include "economy/payments/PaymentSystem.h"
#include "economy/payments/TransactionStatusHandler.h"
#include "economy/purchases/InAppPurchaseProcess.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/device/Preferences.h"
#include "framework/GameConfig.h"
#include "framework/server/BackendServer.h"
#include "game/land/FogOfWarManager.h"
#include "game/land/MistController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/support/BackendTest.h"

using namespace App;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct PaymentSystemTest : BackendTest {
    // The number in the failure dialog, or 0 for a success.
    int OutcomeOf(std::string_view script) {
        std::optional<int> outcome;
        InAppPurchaseController& purchases = AppManager::purchaseManager->iapPurchaseController;
        Subscriptions listening;
        listening += purchases.SuccessTransactionEvent.Subscribe([&](auto&) { outcome = 0; });
        listening +=
            purchases.FailedTransactionEvent.Subscribe([&](auto& failed) { outcome = failed.error->errorNumber; });
        Play(script);
        driver->WaitUntil("the outcome", [&] { return outcome.has_value(); });
        EXPECT_FALSE(IsDark());
        return *outcome;
    }
    static bool IsDark() { return AppManager::screenlocker->IsLocked(ScreenLockType::dark); }
};

TEST_F(PaymentSystemTest, TheScreenIsDarkUntilTheStoreAnswers) {
    EXPECT_THAT(Play("start; product gems_2; buy gems_2; wait 1"), ElementsAre("$2.99 RealMoney"));
    // A second has passed without an answer, and the screen is still locked.
    EXPECT_TRUE(IsDark());
    // The store answers now. The gems go from 10 to 165, and the purchase is confirmed as soon as
    // they are there.
    EXPECT_THAT(Play("events transactionComplete resourceGot bought; store yes; wait 0.2; wallet Gem; store"),
                ElementsAre(HasSubstr(R"("price":2.99,"revenue":2.99)"), HasSubstr("resourceGot"), HasSubstr("bought"),
                            "165", "1 paid, 0 unconfirmed"));
    EXPECT_FALSE(IsDark());
}

TEST_F(PaymentSystemTest, ThePlayerAnswersInTheStoresSheetAndIsToldTheOutcome) {
    const std::string buy = "click gems_1/gemCardTransform/buyButton; wait 0.1; ";
    EXPECT_THAT(Play("start; dialog MarketDialog.gems; " + buy + "labels sheet"),
                testing::IsSupersetOf({"A Few Gems", "$0.99", "This is a test store. No money is taken."}));
    EXPECT_THAT(Play("click sheet/cancel; wait 0.4; labels PurchaseFailureDialog"),
                testing::IsSupersetOf({"The purchase was canceled.", "Code 7"}));
    // Escape on the sheet counts as a refusal by the player, with the same code as its cancel
    // button.
    EXPECT_THAT(Play("click okButton; " + buy + "key Escape; wait 0.4; labels PurchaseFailureDialog"),
                testing::Contains("Code 7"));
    // With a slow store the same key ends nothing: no failure is shown, and the purchase still
    // succeeds once the five seconds are over, which makes 60 gems of 10.
    EXPECT_THAT(Play("click okButton; store slow 5; " + buy + "key Escape; wait 0.2; dialogs"), ElementsAre("Market"));
    EXPECT_THAT(Play("store yes; wait 5.1; dialogs; wallet Gem"), ElementsAre("Market PurchaseSuccessDialog", "60"));
}

TEST_F(PaymentSystemTest, EachFailureHasItsNumberAndDeliversNothing) {
    Play("start");
    EXPECT_EQ(OutcomeOf("buy gems_1; store no"), 7);
    EXPECT_EQ(OutcomeOf("store refuse PaymentDeclined; buy gems_1"), 6);
    AppManager::connection->connectionChecker->keepDisconnected = true;
    EXPECT_EQ(OutcomeOf("store well; connection offline; buy gems_1"), 9);
    // None of the three failures has paid or delivered anything.
    EXPECT_THAT(Play("wallet Gem; store"), ElementsAre("10", "0 paid, 0 unconfirmed"));

    // Pairs of a code that comes in and the number shown to the player. Codes without a meaning of
    // their own, here 0 and 418, become 5, and just these keep the text as it came; the others get
    // a description of their own.
    for (const auto [code, number] : {std::pair{0, 5}, {2, 3}, {52, 2}, {404, 3}, {418, 5}, {503, 4}}) {
        Orvalib::Transaction transaction("gems_1");
        Orvalib::TransactionStatusHandler::HandleFail(transaction, code, "as it came");
        EXPECT_EQ(transaction.error->errorNumber, number) << code;
        EXPECT_EQ(transaction.error->description == "as it came", number == 5) << code;
    }
}

TEST_F(PaymentSystemTest, WhoWasOfflineUntilNowCanBuyAtTheFirstTry) {
    Play("start");
    server.Stop();
    // Makes the game notice that the server is gone before it comes back. The test runs no check
    // afterwards, so the purchase has to find the connection again by itself.
    AppManager::connection->connectionChecker->RunCheckConnection();
    Play("connection offline");
    server.Start();
    EXPECT_EQ(OutcomeOf("buy gems_1; wait 0.2; store yes"), 0);
}

TEST_F(PaymentSystemTest, ARefusalNamesTheStageOfThePurchaseAlsoWhenThatHasGone) {
    Play("start");
    Game::LoadPlayTestLevel(std::make_shared<Game::MergeTestStateGenerator>(Game::MergeTestConfig::Merge3), false);
    // The purchase begins on the test level and is refused in the garden. The event must still
    // name the level, so the stage has to be remembered when the purchase begins.
    EXPECT_THAT(Play("stage; events transactionFailed; buy gems_1; garden; store no; wait 0.2"),
                ElementsAre("PlayTest merge_testMerge3", HasSubstr(R"("id":"merge_testMerge3")")));
}

TEST_F(PaymentSystemTest, AStoreThatDidNotStartIsTriedAgainByAPurchase) {
    Play("store absent; start");
    // Taking the errors also clears them, so the next check sees just what the following purchase
    // has logged.
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("after 15 seconds")));
    EXPECT_EQ(OutcomeOf("buy gems_1"), 9);
    // Each purchase tries to start the payments again: this one meets a store that fails with a
    // reason, and the last one a store that works but is slow.
    EXPECT_EQ(OutcomeOf("store well; store broken closed; buy gems_1"), 9);
    EXPECT_THAT(log.TakeErrors(), ElementsAre("Payments initialization fail: PurchasingUnavailable, message: closed"));
    EXPECT_EQ(OutcomeOf("store well; store slow 1; buy gems_1; store yes"), 0);
}

TEST_F(PaymentSystemTest, APurchaseThatTheStoreRepeatsIsDeliveredOnce) {
    EXPECT_THAT(Play("start; store repeat; buy gems_1; store yes; wait 0.2; wallet Gem"), ElementsAre("60"));
    // The store repeats a purchase that was already delivered, so this attempt fails with a number
    // of its own and adds no gems.
    EXPECT_EQ(OutcomeOf("buy gems_1"), 8);
    Start();
    // The repeated receipt may also come at the next start, and there too it must not be delivered
    // again.
    EXPECT_THAT(Play("start; wait 0.2; wallet Gem; store"), ElementsAre("60", "1 paid, 0 unconfirmed"));
}

TEST_F(PaymentSystemTest, AnOldPurchaseThatTheStoreRepeatsIsNotTakenForTheAnswerToANewOne) {
    Play("start; store repeat; buy gems_1; store yes; wait 0.2");
    Start();
    // The payments do not start in this session, so the old receipt cannot come before the new
    // purchase gets the store going. The errors of the broken store are expected and are dropped.
    Play("store broken; start");
    log.TakeErrors();
    // The outcome must be the refusal of the new purchase. If the old receipt were taken for its
    // answer, this would be 0.
    EXPECT_EQ(OutcomeOf("store well; buy gems_1; store no"), 7);
    EXPECT_THAT(Play("wallet Gem; store"), ElementsAre("60", "1 paid, 0 unconfirmed"));
}

TEST_F(PaymentSystemTest, APurchaseThatIsOfferedAtTheStartAndRestoredAsWellIsDeliveredOnce) {
    // The doubled braces are single ones in the text. The options have to be set before the first
    // Play, which starts the game.
    options.config = fmt::format(R"({{"backendSecretKey": "{}", "target": "ios"}})", server.secretKey);
    Play("start; store slow 5; buy gems_1; store yes");
    // Cuts the power before the slow store has answered, so the paid purchase is left for the next
    // start.
    Kill();
    EXPECT_THAT(Play("start; wait 0.2; wallet Gem; store"), ElementsAre("60", "1 paid, 0 unconfirmed"));
    // Makes sure that the target from the options was in force, without which the test would say
    // nothing about restoring.
    EXPECT_EQ(Orvalib::GameConfig::buildConfig.target, Orvalib::BuildTarget::ios);
}

// The store has a file of its own, so here the whole game is ended after each frame until the store has its receipt.
TEST_F(PaymentSystemTest, WheneverThePowerFailsWhoHasPaidGetsTheGoodsOnce) {
    // Running totals over all sessions, since the saved game and the store survive each Kill. Each
    // round adds one purchase and 50 gems.
    int gems = 10, purchases = 0;
    for (const bool entersLevel : {false, true}) {
        bool wasConfirmed = false;
        // Lets one more frame pass in each round before the power fails, from none at all up to
        // the first round in which the store has its confirmation. The limit of 30 ends the loop
        // if that does not happen, and the check after it then fails.
        for (int frames = 0; !wasConfirmed && frames < 30; ++frames) {
            Play("start; buy gems_1; store yes");
            // Loads a level right after paying, so that the goods arrive while one world gives way
            // to another.
            if (entersLevel) AppManager::instance->LoadLevel(*AppManager::instance->GetLevel(1));
            wasConfirmed = Play(fmt::format("frames {}; store", frames)).back().ends_with("0 unconfirmed");
            Kill();
            // Whether the power failed before or after the delivery, the next start has to end
            // with the goods given once and nothing open.
            EXPECT_THAT(Play("start; wait 0.2; wallet Gem; store"),
                        ElementsAre(std::to_string(gems += 50), fmt::format("{} paid, 0 unconfirmed", ++purchases)));
            EXPECT_NEAR(AppManager::payment->GetTotalSpendUsd(), 0.99 * purchases, 1e-3);
        }
        EXPECT_TRUE(wasConfirmed);
    }
}

TEST_F(PaymentSystemTest, WhatIsPaidWhileAStageLoadsArrivesInTheFirstWorldThatCanTakeIt) {
    int gems = 10;
    // The sale has to run for the bundle that is bought further down.
    Play("start; sale BundleCoins");
    for (const char* stage : {"level 1", "level time_level_1", "island", "garden"})
        EXPECT_THAT(Play(fmt::format("buy gems_1; store yes; {}; wallet Gem", stage)),
                    ElementsAre(std::to_string(gems += 50)));

    // The bundle and the territory need the garden, but each is followed at once by a change to
    // another stage. The gems after them are paid for at a slow store and cut off by Kill.
    Play("buy bundle_coins_3; store yes; level 1; buy premium_territory_1_10; store yes; island; store slow 5");
    Play("buy gems_1; store yes; wait 1");
    Kill();
    EXPECT_THAT(Play("start; stage; wait 0.2; wallet Gem; store"),
                ElementsAre("Level level_1", std::to_string(gems + 50), "7 paid, 2 unconfirmed"));
    EXPECT_THAT(Play("garden; wait 0.2; store; count BundleSaleOrb"), ElementsAre("7 paid, 0 unconfirmed", "1"));
    EXPECT_TRUE(World().mistController->IsMistRemoved("PremiumA_01"));
}

TEST_F(PaymentSystemTest, AMistPaidForElsewhereOpensInTheGardenAndIsNotSoldAgain) {
    Play("start; store slow 5");
    AppManager::fogOfWar->BuyOpenTerritory("PremiumA_01");
    EXPECT_THAT(Play("store yes; level 1; wait 6; store"), ElementsAre("1 paid, 1 unconfirmed"));
    // The money counts as spent when the goods are delivered and not when they are paid for.
    EXPECT_EQ(AppManager::payment->GetTotalSpendUsd(), 0);
    EXPECT_THAT(Play("garden; wait 0.2; store"), ElementsAre("1 paid, 0 unconfirmed"));
    EXPECT_TRUE(World().mistController->IsMistRemoved("PremiumA_01"));
    EXPECT_FLOAT_EQ(AppManager::payment->GetTotalSpendUsd(), 9.99);
    AppManager::fogOfWar->BuyOpenTerritory("PremiumA_01");
    // Asking again for an open territory must not begin a purchase, and a dark screen would show
    // that one has begun.
    EXPECT_FALSE(IsDark());
}

TEST_F(PaymentSystemTest, AMistThatWasPaidForIsOpenAfterAPowerCutWhileItLifts) {
    // The second territory is asked for while the mist of the first is still lifting, and no
    // purchase may begin then. The receipt counted after the power cut is that of the first.
    Play("start; buy premium_territory_1_10; store yes; wait 0.2; buy premium_territory_1_8");
    EXPECT_FALSE(IsDark());
    Kill();
    EXPECT_THAT(Play("start; store"), ElementsAre("1 paid, 0 unconfirmed"));
    EXPECT_TRUE(World().mistController->IsMistRemoved("PremiumA_01"));
}

using DummyPaymentTest = GameTest;

TEST_F(DummyPaymentTest, AFollowerHearsOneAnswerForItsOwnProduct) {
    Play("start; events transactionComplete transactionFailed");
    const MarketProduct& product = *AppManager::purchaseManager->TryGetProduct("gems_1");
    // Two followers of the same product, so that one can hear a success and the other a failure.
    InAppPurchaseProcess paid(product, {}), refused(product, {});
    Lines heard;
    Subscriptions listening;
    for (InAppPurchaseProcess* follower : {&paid, &refused}) {
        listening += follower->FinishedEvent.Subscribe([&] { heard.push_back("finished"); });
        listening += follower->SuccessEvent.Subscribe([&](auto&) { heard.push_back("success"); });
        listening += follower->FailedEvent.Subscribe([&](auto&, auto&) { heard.push_back("failed"); });
    }
    Orvalib::Transaction own("gems_1");
    // Fills in the error that the failing calls below pass on.
    Orvalib::TransactionStatusHandler::HandleFail(own, PurchaseFailureReason::UserCancelled);
    // A transaction for another product, which the follower has to ignore.
    refused.OnPurchaseDone(Orvalib::Transaction("gems_2"));
    paid.OnPurchaseDone(own);
    // This follower has already had its answer, so the later error adds nothing to what was heard.
    paid.OnPurchaseError(own);
    refused.OnPurchaseError(own);
    // Two followers with one answer each, and in both cases the end is announced before the
    // outcome.
    EXPECT_THAT(heard, ElementsAre("finished", "success", "finished", "failed"));
    EXPECT_THAT(Play("wallet Gem"), ElementsAre(HasSubstr("transactionComplete"), HasSubstr("UserCancelled"), "10"));
}

TEST_F(DummyPaymentTest, WithoutRealPaymentsAPurchaseSucceedsInTheNextFrame) {
    options.config = R"({"realPayments": false})";
    // No answer from the store is needed. In the frame of the purchase the wallet still shows 10,
    // and one frame later the 50 gems are there.
    EXPECT_THAT(Play("start; buy gems_1; wallet Gem; frames 1; wallet Gem"), ElementsAre("10", "60"));
    EXPECT_TRUE(Preferences::Current().HasKey("lastPaymentTimestamp"));
}

}  // namespace
