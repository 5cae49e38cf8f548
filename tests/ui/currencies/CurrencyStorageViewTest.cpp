#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "game/land/money/CurrencyController.h"
#include "game/land/money/CurrencySpend.h"
#include "game/player/CurrencyManager.h"
#include "tests/support/HudTest.h"

using namespace Game;
using testing::Contains;
using testing::ElementsAre;

namespace {

struct CounterTest : HudTest {
    static void Collect(int amount) { GameManager::current->Get<CurrencyController>()->TryCollect("Coin", amount, {}); }

    // Announces a spend of coins, and takes them.
    bool Spend(int amount) {
        CurrencySpendParameters spend{.currency = "Coin",
                                      .targetTransform = RectTransform::Of(Part("score")),
                                      .amount = amount,
                                      .callback = [this] { ++answers; }};
        CurrencyController::SpendEvent.Raise(spend);
        Play(fmt::format("wallet Coin {}", App::AppManager::currency->GetAmount("Coin") - amount));
        return spend.taken;
    }

    // The numbers that the counter of coins shows in two seconds.
    Lines Watch() {
        Lines seen{TextOf("currencies/coins")};
        for (int frame = 0; frame < 120; ++frame) {
            Play("frames 1");
            if (seen.back() != TextOf("currencies/coins")) seen.push_back(TextOf("currencies/coins"));
        }
        return seen;
    }

    int answers = 0;
};

TEST_F(CounterTest, CountsUpAsThePortionsLand) {
    Collect(25);
    EXPECT_THAT(Watch(), ElementsAre("0", "4", "8", "12", "16", "20", "24", "25"));
    Collect(0);
    EXPECT_THAT(Watch(), ElementsAre("25"));
}

TEST_F(CounterTest, ReadsTheWalletAgainWhenTheLastFlightHasEnded) {
    Collect(1);
    Play("wait 0.3; wallet Coin 100");
    Collect(2);
    EXPECT_THAT(Watch(), ElementsAre("0", "1", "2", "3", "102"));
}

TEST_F(CounterTest, ASpendCountsDownAndAnswersOnceAlsoUnderADialog) {
    Play("wallet Coin 1003");
    clocks.gameLocked = true;
    EXPECT_TRUE(Spend(3));
    EXPECT_EQ(answers, 0);
    EXPECT_THAT(Watch(), ElementsAre("1003", "1002", "1001", "1000"));
    EXPECT_EQ(answers, 1);

    Spend(1000);
    Play("wait 2");
    EXPECT_EQ(answers, 2) << "a high price takes no longer";
}

TEST_F(CounterTest, AFlightThatIsCutShortAnswersOnceAndLetsTheCounterGo) {
    Play("wallet Coin 50");
    Spend(20);
    Play("wait 0.2; hud-filter Scores");
    EXPECT_EQ(answers, 1);
    EXPECT_FALSE(Spend(5)) << "a hidden counter leaves the answer to the caller";
    Play("hud-filter Any; wallet Coin 7; wait 2");
    EXPECT_EQ(TextOf("currencies/coins"), "7");

    Spend(5);
    Play("level 1");
    EXPECT_EQ(answers, 2);
}

TEST_F(CounterTest, ATapSwitchesTheTooltipAndOneElsewhereClosesIt) {
    EXPECT_THAT(Play("wallet Coin 12; click coins; wait 0.4; labels currencies"),
                Contains(testing::HasSubstr("Coins: 12 of 1500")));
    Play("click stone; wait 0.4");
    EXPECT_THAT(TextOf("currencies/tooltip"), testing::StartsWith("Bricks: 0 of 400"));
    for (const char* closing : {"click stone", "click stone; wait 0.4; tap 800 600"}) {
        Play(closing);
        EXPECT_FALSE(Part("currencies/tooltip").IsActive()) << closing;
    }
}

TEST_F(CounterTest, GemsAndTheTooltipsButtonsLeadToTheirTabs) {
    std::vector<App::MarketTabId> tabs;
    const Subscription hearing = App::AppManager::marketManager->ShowEvent.Subscribe(
        [&](const App::MarketSettings& settings) { tabs.push_back(settings.tab); });
    for (const char* taps : {"click gems", "click coins; wait 0.4; click buttons/right"})
        Play(taps + std::string("; wait 1; key Escape; wait 1"));
    EXPECT_THAT(tabs, ElementsAre(App::MarketTabId::Gems, App::MarketTabId::Eggs));
}

TEST_F(CounterTest, EnergyShowsItsLimitAndATimerUntilItIsFull) {
    Hud().SetOnScreen(UI::HudViewId::CurrencyEnergy, UI::HudViewId::None, true);
    Play("wallet Energy 29; wait 2.5");
    EXPECT_EQ(TextOf("currencies/energy"), "29/30");
    EXPECT_THAT(TextOf("currencies/energy/timer"), testing::MatchesRegex("[0-9][0-9]:5[78]"));
    Play("away 3600; wait 1");
    EXPECT_EQ(TextOf("currencies/energy"), "30/30");
    EXPECT_FALSE(Part("currencies/energy/timer").IsActive());
}

}  // namespace
