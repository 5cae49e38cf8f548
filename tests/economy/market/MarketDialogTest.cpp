/*
 * Drives the market dialog through scripted clicks and reads back its labels, tabs, wallet and
 * open dialogs. It follows purchases from the card to the board, the choice of tabs by opener,
 * scenario, tutorial and time level, and the unlocking of products by quests. Scripts within a
 * test share one running game, so prices, stock and wallet carry over from one step to the next.
 */
#include "economy/market/ui/MarketDialog.h"

#include <set>

#include "economy/market/MarketManager.h"
#include "economy/market/ui/ProductCardView.h"
#include "economy/purchases/PurchaseManager.h"
#include "tests/support/GameTest.h"
#include "ui/dialogs/AlertDialog.h"

using namespace App;
using enum MarketTabId;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

struct MarketDialogTest : GameTest {
    MarketDialogTest() { Play("start; wait 0.4"); }

    static MarketManager& Market() { return *AppManager::marketManager; }
    // The result is dereferenced at once, so call this while a market dialog exists.
    static MarketDialog& Dialog() { return *Ref(AppManager::dialogManager->FindDialog<MarketDialog>()); }
    // The tabs that have a button, the open one in brackets.
    static std::string Tabs() {
        Lines names;
        for (const auto* tab : Dialog().Object().GetInTree<UI::UITabButton>())
            names.push_back(tab->FeatureIsActive() ? "[" + tab->Object().name + "]" : tab->Object().name);
        return fmt::to_string(fmt::join(names, " "));
    }
    // Whether the HUD's button has its badge.
    bool Alerts() { return std::ranges::count(Play("labels market/button"), "!") > 0; }
};

TEST_F(MarketDialogTest, AnEggIsBoughtUntilItIsSoldOutAndArrivesOnTheBoard) {
    // The board may hold such eggs from the start, so the end compares with this count and not
    // with a fixed number.
    const int eggs = std::stoi(Play("count Keeper_1_0").back());
    EXPECT_THAT(Play("wallet Coin 77; click market/button; wait 0.4; labels keeper_1_gold"),
                ElementsAre("Common", "", "Moss Keeper Egg", StartsWith("4 left, more in "), "20"));
    const std::string buy = "click keeper_1_gold/opened/buyButton; wait 0.4; ";
    // The price rises by 2 with each egg: 20 + 22 + 24 = 66 coins are spent, 11 of the 77 remain,
    // and the last egg costs 26.
    EXPECT_THAT(Play(buy + buy + buy + "labels keeper_1_gold/opened"),
                ElementsAre(StartsWith("1 left, more in "), "26"));
    // With 15 coins missing, the purchase first asks. Escape declines, which leaves the 10 gems
    // and the market as they were.
    EXPECT_THAT(Play(buy + "key Escape; wait 0.2; wallet Gem; dialogs"), ElementsAre("10", "Market"));
    // Accepting uses the 11 coins and one gem for the rest. That was the last egg, so the card now
    // tells when the stock is back.
    EXPECT_THAT(Play(buy + "click okButton; wait 0.2; labels keeper_1_gold/opened; wallet Coin; wallet Gem"),
                ElementsAre(HasSubstr("Back in 6d"), "0", "9"));
    // Seven days in seconds. The stock is full again, but the price keeps its raises: 20 + 4 * 2 =
    // 28.
    EXPECT_THAT(Play("away 604800; click market/button; wait 0.4; click Eggs; wait 0.4; labels keeper_1_gold/opened"),
                ElementsAre(StartsWith("4 left, more in "), "28"));
    EXPECT_THAT(Play("click closeBtn; wait 0.2; count Keeper_1_0"), ElementsAre(std::to_string(eggs + 4)));
}

TEST_F(MarketDialogTest, TwoTapsInOneFrameBuyNoMoreThanIsLeft) {
    Play("wallet Coin 1000; buy keeper_1_gold; buy keeper_1_gold; buy keeper_1_gold; click market/button; wait 0.4");
    for (Button* button : Dialog().Object().GetInTree<Button>())
        if (button->Object().Path().ends_with("keeper_1_gold/opened/buyButton"))
            for (int tap = 0; tap < 2; ++tap) button->ClickEvent.Raise();
    // Four eggs cost 20 + 22 + 24 + 26 = 92, so 1000 becomes 908. A fifth would have taken more.
    EXPECT_THAT(Play("wallet Coin"), ElementsAre("908"));
}

TEST_F(MarketDialogTest, ACardLosesItsTickAlsoWhenTheMarketClosesAtOnce) {
    const auto hasTick = [] {
        // Looks at the first purchase effect in the dialog's tree, and finds the dialog anew at
        // each call since the market is closed and opened in between.
        const auto* effect = Dialog().Object().FirstInTree<MarketPurchaseEffect>();
        return effect->Object().FindChild("check")->IsActive();
    };
    Play("wallet Coin 55; click market/button; wait 0.4; click keeper_1_gold/opened/buyButton; wait 0.4");
    EXPECT_TRUE(hasTick());
    // Closing comes while the tick is still shown, so its usual end may be cut off; the reopened
    // card must not bring it back.
    Play("key Escape; wait 1; click market/button; wait 0.4");
    EXPECT_FALSE(hasTick());
}

TEST_F(MarketDialogTest, ItsCardsOpenAgainInAnotherLanguage) {
    // The market is opened once before the language changes, so the second opening has to replace
    // texts that were already shown.
    Play("click market/button; wait 0.4; key Escape; wait 0.4; language de");
    EXPECT_THAT(Play("click market/button; wait 0.4; labels keeper_1_gold"), Contains("Gewöhnlich"));
}

TEST_F(MarketDialogTest, TheOpenerAndTheScenariosChooseTheTabs) {
    Market().ShowMarket();
    EXPECT_EQ(Tabs(), "Main [Eggs] Gems Daily");
    // The first value limits which tabs are offered and the second names the one to open. A named
    // tab is shown even though the first value is None.
    Market().ShowMarket({None, Gems});
    EXPECT_EQ(Tabs(), "[Gems]");
    // The filter stays set for the rest of the test and narrows what the opener asks for: of Main
    // and Eggs only Eggs passes, and of Main alone nothing does, which gives a market without
    // tabs.
    Market().filters.Set(this, Eggs | Gems);
    Market().ShowMarket({Main | Eggs});
    EXPECT_EQ(Tabs(), "[Eggs]");
    Market().ShowMarket({Main});
    EXPECT_EQ(Tabs(), "");
    // Neither offering a tab nor naming one is an error of the caller, unlike a choice that a
    // filter has emptied.
    EXPECT_THROW(Market().ShowMarket({None}), std::invalid_argument);

    Play("buy keeper_1_gold; wait 0.3");
    // The market is already open here, so this call has to switch its tab. After Escape there is
    // still a single Market, with Eggs beside Gems because of the filter.
    Market().ShowMarket({.tab = Gems});
    EXPECT_THAT(Play("key Escape; dialogs"), ElementsAre("Market"));
    EXPECT_EQ(Tabs(), "Eggs [Gems]");
}

TEST_F(MarketDialogTest, ATutorialLeavesOnlyItsProductToBeBought) {
    // Settings are kept by owner, so the second call adds to this one and does not replace it. The
    // lesson that names a product has to win over the one that names none.
    Market().tutorialSettings.Set(this, MarketSettings{.tab = Eggs, .focusOnProduct = "keeper_2_gold"});
    Market().tutorialSettings.Set(&Market(), MarketSettings{.tab = Main});  // another lesson, which waits for nothing
    AppManager::purchaseManager->SetProductFree("keeper_2_gold", true, this);
    EXPECT_THAT(Play("wallet Coin 50; click market/button; wait 0.4; labels keeper_2_gold/opened"), Contains("Free"));
    // Both buttons are clicked but one event comes, for the product of the lesson. It is free, so
    // the 50 coins stay.
    EXPECT_THAT(
        Play("events bought; click keeper_1_gold/opened/buyButton; click keeper_2_gold/opened/buyButton; wallet Coin"),
        ElementsAre(HasSubstr("keeper_2_gold"), "50"));
    // The lesson's product has been bought, so after reopening the other egg can be bought
    // although the settings were not removed.
    Market().ShowMarket({.tab = Eggs});
    EXPECT_THAT(Play("click keeper_1_gold/opened/buyButton"), ElementsAre(HasSubstr("keeper_1_gold")));
}

TEST_F(MarketDialogTest, AQuestUnlocksAProductWhichIsAnnouncedAndThenOpened) {
    // Four of the five quests are passed, so nothing may be announced yet.
    EXPECT_THAT(Play("quest-pass garden_1 4; wait 1.6; dialogs"), Not(Contains(HasSubstr("NewShopItem"))));
    AppManager::dialogManager->HideAll();
    Market().ShowMarket({.tab = Main});
    EXPECT_THAT(Play("wait 0.4; labels alarmclock_0_gold"), Contains("4 / 5"));
    // The button leads away from the market: no dialog is left open.
    EXPECT_THAT(Play("click alarmclock_0_gold/locked/showQuestsButton; wait 0.5; dialogs"), ElementsAre(""));
    EXPECT_FALSE(Alerts());

    // Passes the fifth quest. The badge is there at once, before the announcement with its two
    // cards.
    Play("quest-pass garden_1");
    EXPECT_TRUE(Alerts());
    EXPECT_THAT(Play("wait 2; labels card1; labels card2"), ElementsAre("Alarm Clock", HasSubstr("Piggy Bank")));
    // Queued behind the open announcement. The way from there to the shop must not let it in
    // between, so the market is expected alone.
    AppManager::dialogManager->ShowDialog<UI::AlertDialog>({}, UI::Queued);
    EXPECT_THAT(Play("click shopButton; wait 0.6; dialogs"), ElementsAre("Market")) << "what waits comes later";
    EXPECT_EQ(Tabs(), "[Main] Eggs Gems Daily");
    EXPECT_THAT(Play("click alarmclock_0_gold/openButton; labels alarmclock_0_gold/opened"), ElementsAre("30"));
    // The badge stands for unlocked products that were not opened yet, so it may go after both
    // cards have been opened. HideAll then clears the dialog that had been waiting.
    Play("click piggybank_0_gold/openButton; click closeBtn; wait 0.6");
    AppManager::dialogManager->HideAll();
    Play("wait 0.4");
    EXPECT_FALSE(Alerts());
}

TEST_F(MarketDialogTest, AHigherScreenGetsMoreRowsOfCardsAlsoWhileTheMarketIsOpen) {
    Market().ShowMarket({.tab = Main});
    // The shape of the screen decides, not its height alone: 768 by 1024 is upright too but has
    // room for one row.
    for (const auto [screen, rows] : {std::pair{"720 1280", 2}, {"720 1680", 3}, {"768 1024", 1}, {"1600 900", 1}}) {
        Play(fmt::format("screen {}; wait 0.5", screen));
        std::set<float> heights;
        for (const auto* card : Dialog().Object().GetInTree<ProductCardView>())
            heights.insert(card->Rectangle().anchoredPosition.y);
        EXPECT_EQ(std::ssize(heights), rows) << screen;
    }
    Play("screen 720 1280; frames 2");
    // Opens at a given product, whose button is then clicked without any scrolling by the script.
    // It costs 180 of the 200 gems and asks for a confirmation first.
    Market().ShowMarket({.tab = Eggs, .focusOnProduct = "eggsbasket_6_gem"});
    EXPECT_THAT(Play("wait 0.5; wallet Gem 200; click eggsbasket_6_gem/opened/buyButton; wait 0.5; "
                     "click buttonConfirmation; wallet Gem"),
                ElementsAre("20"));
}

TEST_F(MarketDialogTest, APackOfGemsShowsTheThingsThatComeWithIt) {
    // Changes the product before the dialog is opened, so that its card is built with the shells.
    // The pack beside it has none and must not show an amount.
    AppManager::purchaseManager->TryGetProduct("gems_2")->entities.Add("Shell_1", 3);
    Market().ShowMarket({.tab = Gems});
    EXPECT_THAT(Play("wait 0.4; labels gems_2"), Contains("X3"));
    EXPECT_THAT(Play("labels gems_1"), Not(Contains("X3")));
}

TEST_F(MarketDialogTest, ACardMayOpenItsProductByItself) {
    Play("quest-pass garden_1 5");
    MarketProduct& clock = *AppManager::purchaseManager->TryGetProduct("alarmclock_0_gold");
    ProductsTabContext tab;
    // Declared before the subscription, which writes to it and therefore has to end first.
    Lines opened;
    const Subscription opening =
        tab.OpenEvent.Subscribe([&](MarketProduct& product) { opened.push_back(product.Id()); });
    // The component is known by its name alone, so its view interface is reached by a cast that
    // throws if the class does not have it. The card hangs on the manager's object and needs no
    // dialog.
    auto& part = dynamic_cast<UI::UiContextableViewWithData<MarketProduct, ProductsTabContext>&>(
        ComponentClass::Find("ProductCardAutoOpenView")->add(AppManager::marketManager->Object().AddChild("card")));
    part.SetContext(&tab);
    // The same part gets both products in turn. The first must raise no event, and the one
    // unlocked by the five quests raises it once, although two frames pass for each.
    for (MarketProduct* product : {AppManager::purchaseManager->TryGetProduct("cloud_0_gold"), &clock}) {
        part.SetData(product);
        Play("frames 2");
    }
    EXPECT_THAT(opened, ElementsAre("alarmclock_0_gold"));
}

TEST_F(MarketDialogTest, MissingGemsLeadToTheTabOfGems) {
    Play("click market/button; wait 0.4; click keeper_3_gem/opened/buyButton; wait 0.4");
    // The button closes the question and leaves the market with the tab of gems alone, not with
    // its former tabs.
    EXPECT_THAT(Play("click NotEnoughGemsDialog/dialogContent/buyButton; dialogs"), ElementsAre("Market"));
    EXPECT_EQ(Tabs(), "[Gems]");
}

TEST_F(MarketDialogTest, ATimeLevelSellsWhatHelpsThereOnATabThatLeavesWithIt) {
    using Products = std::vector<std::string>;
    // The first level is visited twice to see that its product is offered again and not listed
    // double. The last visit is to a level with nothing to sell, which gets no tab of its own.
    const std::tuple<int, const char*, Products> visits[] = {{1, "[TimeLevel] Gems", {"healitem_2_level"}},
                                                             {1, "[TimeLevel] Gems", {"healitem_2_level"}},
                                                             {4, "[Gems]", {}}};
    for (const auto& [level, tabs, expected] : visits) {
        Play(fmt::format("level time_level_{}; wait 0.4", level));
        // Closes whatever the level opened at its start, so that the click reaches the market's
        // button.
        AppManager::dialogManager->HideAll();
        Play("click market/button; wait 0.4");
        EXPECT_EQ(Tabs(), tabs);
        Products products;
        // The set is dereferenced without a check: it must exist even where it is empty.
        for (const MarketProduct* product : Market().TryGetProductSet(ProductSet::TIME_LEVEL)->products)
            products.push_back(product->Id());
        EXPECT_EQ(products, expected);
        Play("click closeBtn; garden");
    }
    Market().ShowMarket();
    EXPECT_EQ(Tabs(), "Main [Eggs] Gems Daily");
}

}  // namespace
