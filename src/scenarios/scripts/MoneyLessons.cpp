// Lessons on money: what coins are for, when gems are first seen, and the daily gift.
#include "app/AppManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "economy/market/MarketManager.h"
#include "economy/market/Tools.h"
#include "economy/purchases/MarketProduct.h"
#include "game/core/GameContentLayer.h"
#include "game/player/ProfileManager.h"
#include "game/views/marks/ArrowPointersController.h"
#include "scenarios/actions/MarketActions.h"
#include "scenarios/scripts/Writing.h"

using namespace Game;

namespace App::Tutorials {
namespace {

using Tab = MarketTabId;

// Whoever has had a gift waits for the next as usual.
struct FirstDailyRewardGiveAwayAction {
    void Execute(GameScenarioContext*) const {
        DailyRewardsManager& gifts = *AppManager::dailyRewardsManager;
        if (gifts.DaysPassed() == 0) gifts.SetRewardTimer(0);
    }
};

struct DailyRewardsArrowsAction {
    EntityType rewardEntityType = "DailyRewardChest_Common", alarmEntityType = "AlarmClock_0";
    FIELDS(DailyRewardsArrowsAction, rewardEntityType, alarmEntityType)

    Routine Execute(GameScenarioContext* context) const {
        if (!context->manager.contentLayer->HasEntities(rewardEntityType)) co_return;
        context->manager.arrowsController->HideArrows(AppManager::dailyRewardsManager);  // the lesson's own hand stays
        for (const EntityType type : {rewardEntityType, alarmEntityType}) {
            ShowArrowsAction{Arrow::tap, type.ToString()}.Execute(context);
            co_await Run(WaitFor(Act::tap, type.ToString()), context);
            context->HideArrows();
        }
    }
};

bool CanCoinsPayForAnything() {
    return std::ranges::any_of(AppManager::marketManager->GetAllProducts(), [](MarketProduct* product) {
        return product->price.currency == CurrencyType::Coin && CanPayFor(*product) && Tools::EnoughQuests(*product) &&
               product->IsRefillableInStock();
    });
}

struct ShowWhereToSpendCoins {
    Routine Execute(GameScenarioContext* context) const {
        while (!CanCoinsPayForAnything()) co_await Seconds(1);
        ShowHudArrow{Hud::Market, ArrowType::ArrowSpendCoins}.Execute(context);
    }
};

Script SpendCoins(Steps whenToPoint, Steps untilWhen) {
    return {.name = "CoinFilledTutorial",
            .location = GARDEN,
            .actions = Steps{
                WaitFor(Act::tutorial_complete, "MarketTutorial_2"),
                whenToPoint,
                ShowWhereToSpendCoins{},
                untilWhen,
                HideHudArrow{},
                Labelled(GameScenarioActionLabel::CanShowGems, SetHudFilter{Hud::Any}),
            }};
}

Script HideGemsUntilAny(Steps reasons) {
    return {.name = "GemsCounterTutorial",
            .location = GARDEN,
            .initialState = {.HudFilter = ~Hud::CurrencyGems},
            .actions = Steps{WaitForAnyAction(reasons)}};
}

Script DailyGift(Steps when) {
    return {.name = "DailyRewardsTutorial",
            .location = GARDEN,
            .initialState = {.marketTabsFilter = Tab(~static_cast<int>(Tab::Daily))},
            .actions = Steps{
                when,
                FirstDailyRewardGiveAwayAction{},
                MarketTabsFilterChangeAction{.remove = true},
                ShowHudTooltipAction{.element = Hud::Market, .viewType = UI::UiCustomTooltipView::dailyReward},
                WaitInMarketAction{.tabs = Tab::All, .tab = Tab::Daily, .wait = WaitFor(Act::daily_reward_claimed)},
                HideHudTooltipAction{},
                DailyRewardsArrowsAction{},
            }};
}

}  // namespace

// ---- Coins and gems ----

Script CoinFilledTutorial() {
    return SpendCoins(
        {WaitFor(Act::currency_got, "Coin", 60), WaitUntilAction{[] { return AppManager::profile->QuestsDone() > 0; }}},
        WaitInMarketAction{
            .tabs = Tab::Main | Tab::Eggs | Tab::Gems, .tab = Tab::Eggs, .wait = WaitFor(Act::dialog_close, "Market")});
}

Script CoinFilledTutorial_no_basket_just_eggs_v2() {
    return SpendCoins(WaitFor(Act::tap, "Coin_2"), WaitFor(Act::dialog_open, "Market"));
}

Script GemsCounterTutorial() {
    return HideGemsUntilAny({WaitFor(Act::entity_discovered, "$Gems"),
                             WaitForScenarioProgress{"MarketTutorial_1", GameScenarioActionLabel::CanShowGems}});
}

Script GemsCounterTutorial_nb() { return HideGemsUntilAny(WaitFor(Act::tutorial_complete, "MarketTutorial_2")); }

// ---- The daily gift ----

Script DailyRewardsTutorial() {
    return DailyGift({WaitFor(Act::tutorial_complete, "MarketTutorial_2"), WaitFor(Act::all_keepers_sleeping)});
}

Script DailyRewardsTutorial_nb() {
    return DailyGift({
        SetHudFilter{Hud::Any},
        WaitFor(Act::mist_removed, "MistGreenhouse_01"),
        WaitFor(Act::session_index, "", 2),
        WaitFor(Act::hud_tooltips_empty, "Market"),
    });
}

}  // namespace App::Tutorials
