// Lessons on what the market sells: a house, eggs and a piggy bank.
#include "app/AppManager.h"
#include "economy/purchases/MarketProduct.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/core/ScopeExit.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/components/PlacementComponents.h"
#include "game/designs/GameStageConfig.h"
#include "game/designs/GameWorldConfig.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/PickController.h"
#include "scenarios/actions/MarketActions.h"
#include "scenarios/scripts/Writing.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/hud/BaseGameUI.h"

using namespace Game;

namespace App::Tutorials {
namespace {

using Tab = MarketTabId;

constexpr char house[] = "CreatureHome_0", basket[] = "MysteryEggsBasket_0", mysteryEgg[] = "MysteryEgg_0";
constexpr char basketMark[] = "basket_";

// ---- Steps of their own ----

// Leaves one keeper one job, and the others none.
struct StaminaAction {
    void Execute(GameScenarioContext* context) const {
        const std::vector<HasStamina*> keepers = context->manager.contentLayer->GetItems<HasStamina>();
        for (HasStamina* stamina : keepers) stamina->Set(0);
        if (!keepers.empty()) keepers.front()->Set(1);
    }
};

// Until then a double tap on a plant answers that everybody is tired.
struct BuyHouseAction {
    std::string product;
    std::optional<int> price;  // instead of the catalogue's
    FIELDS(BuyHouseAction, product, price)

    Routine Execute(GameScenarioContext* context) const {
        if (price) AppManager::purchaseManager->ChangeProductPrice(product, *price);
        const Subscription doubleTaps =
            context->manager.Get<PickController>()->OnDoubleClickEntity.Subscribe([](const GameEntity& entity, bool) {
                if (entity.Get<Harvestable>()) UI::BaseGameUI::Current()->ShowMessage(UI::GameMessage::EverybodyTired);
            });
        co_await Run(RequirePurchaseAction{Tab::Main, product}, context);
    }
};

// What was there before a purchase is marked with a flag of the scenario: the prefix and its id.
GameEntity* FindUnmarked(EntityType type, const std::string& prefix, const GameScenarioContext& context) {
    for (GameEntity* entity : context.manager.contentLayer->GetEntities(type))
        if (!context.GetFlag(prefix + entity->id)) return entity;
    return nullptr;
}

// The player buys an egg or a basket, which lands in the middle of the meadow.
struct BuyEggsAction {
    EntityType entityType;
    std::string product;
    bool isFree = false;
    std::string markPrefix;
    FIELDS(BuyEggsAction, entityType, product, isFree, markPrefix)

    Routine Execute(GameScenarioContext* context) const {
        const RequirePurchaseAction purchase{Tab::Eggs, product};
        if (!purchase.WasMet(*context))
            for (const GameEntity* old : context->manager.contentLayer->GetEntities(entityType))
                context->SetFlag(markPrefix + old->id);

        const Ref purchases = AppManager::purchaseManager;
        if (isFree) purchases->SetProductFree(product, true, this);
        const ScopeExit charge([&] {
            if (isFree && purchases) purchases->SetProductFree(product, false, this);
        });
        co_await Run(purchase, context);

        GameEntity* bought = FindUnmarked(entityType, markPrefix, *context);
        const auto place =
            bought ? context->manager.gameFieldController->FindPlaceFor(entityType, {-2, -1, 0}) : std::nullopt;
        if (place) {
            bought->layerInteraction->SetSnapTarget(*place);
            bought->SetCell(*place);
        }
        AppManager::dialogManager->HideAll();
    }
};

// Leaves its steps out for a player who has bought from the product's weekly stock unasked. It might cost more now, or
// be sold out.
struct UnlessBought {
    std::string product;
    Steps actions;
    FIELDS(UnlessBought, product)

    Routine Execute(GameScenarioContext* context) const {
        MarketProduct* found = AppManager::purchaseManager->TryGetProduct(product);
        if (found && found->IsRefillable() && found->GetQuantity() < found->refillable.maxQuantity) co_return;
        for (const auto& step : actions) co_await step->Execute(context);
    }
};

// Until the purse can pay for the product, or none of that money is left to take.
struct SaveUpForAction {
    std::string product;
    FIELDS(SaveUpForAction, product)

    Routine Execute(GameScenarioContext* context) const {
        const MarketProduct* found = AppManager::purchaseManager->TryGetProduct(product);
        const GameManager& world = context->manager;
        const auto isMoney = [&](const GameEntity& thing) {
            return thing.description.currencySourceType == found->GetPrice().currency &&
                   !world.gameFieldController->IsEntityLocked(thing);
        };
        while (found && !CanPayFor(*found) && !world.contentLayer->GetEntities(isMoney).empty()) co_await Seconds(1);
    }
};

bool IsInTheWorldsDesign(EntityType type) {
    for (const auto [id, designed] : GameStageController::current->StageConfig()->World()->initialState.layer.map)
        if (designed == type) return true;
    return false;
}

// Replaces what the new basket holds, as soon as there is one. A basket that is still under a mist keeps its eggs: the
// keepers who can lift that mist may be the ones that the rest of the lesson brings.
struct SetupEggsBasketAction {
    EntityType basketEntityType, eggEntityType;
    int eggs = 0;
    FIELDS(SetupEggsBasketAction, basketEntityType, eggEntityType, eggs)

    Routine Execute(GameScenarioContext* context) const {
        const GameEntity* found;
        while (!(found = FindUnmarked(basketEntityType, basketMark, *context))) {
            if (IsInTheWorldsDesign(basketEntityType)) co_return;
            context->ForgetCounted();
            co_await Run(WaitFor(Act::create, basketEntityType.ToString()), context);
        }
        EntityStorage* storage = context->manager.storehouseController->AnySource(*found);
        if (!storage) co_return;
        storage->Clear();
        for (int egg = 0; egg < eggs; ++egg) storage->Restore({LazyEntity::Create(eggEntityType)});
    }
};

// A hand leads while it waits, and meanwhile the mystery eggs all hatch the keeper of the lesson.
struct WaitWithKnownEggs {
    LeadAction lead;
    WaitForAction wait;
    EntityType eggEntityType = mysteryEgg, keeperEntityType = "Keeper_1_1";
    FIELDS(WaitWithKnownEggs, lead, wait, eggEntityType, keeperEntityType)

    Routine Execute(GameScenarioContext* context) const {
        const Ref merges = context->manager.mergeController;
        const std::string rule = merges->OverrideRules.AddRule(EntityFilter(eggEntityType, false),
                                                               DropFormula::Create(keeperEntityType.ToString()));
        const ScopeExit remove([&] {
            if (merges) merges->OverrideRules.RemoveRule(rule);
        });
        co_await FirstOf(Run(wait, context), UntilMergeIsImpossible(eggEntityType, context), Run(lead, context));
    }
};

WaitWithKnownEggs ExtractEggsAction() { return {{{{Arrow::tap, basket}}}, WaitFor(Act::storage_extract, basket, 5)}; }

WaitWithKnownEggs MergeEggsAction() {
    return {{{{Arrow::merge, mysteryEgg}, {Arrow::tap, basket}}}, WaitFor(Act::collect, "Keeper_1_1", 3)};
}

// ---- Blocks ----

Script BuyAHouse(Control whiteList) {
    Script script{.name = "MarketTutorial_1",
                  .location = GARDEN,
                  .initialState = {.HudFilter = ~Hud::Market, .controllersWhiteList = whiteList},
                  .actions = Steps{
                      WaitForAction{{{Act::progress}, {Act::currency_got, "Coin", 60}}},  // the price of a cottage
                      LockedWait(1),
                      FilterControllersAction{Control::Any},
                      StaminaAction{},
                      WaitAllTiredAction{},
                      Lesson({"tutorial_market_1", "tutorial_market_2"}),
                      Labelled(GameScenarioActionLabel::CanShowGems, SetHudFilter{Hud::Any}),
                      ShowHudTooltipAction{Hud::Market, house},
                      BuyHouseAction{"creaturehome_0_gold"},
                      CloseDialogAction{},
                      HideHudTooltipAction{},
                      LookAtEntitiesAction{house, {.zoom = 5}},
                  }};
    script.initialState.Flags.Add(WorldFlag::HarvestSpeedUp);
    return script;
}

Script BuyEggs(Steps steps) {
    return {.name = "MarketTutorial_2",
            .location = GARDEN,
            .startConditions = {{Act::collect, house}},
            .latestStart = {{Act::tutorial_complete, "Garden_1"}},  // a garden may have no house but that of the market
            .initialState = {.HudFilter = ~(Hud::Market | Hud::InfoPanel)},
            .actions = std::move(steps)};
}

BuyEggsAction BuyTheBasket() { return {basket, "mystery_eggs_basket_0", true, basketMark}; }

Steps EmptyTheBasket() {
    return {SetupEggsBasketAction{basket, mysteryEgg, 6}, ExtractEggsAction(), MergeEggsAction()};
}

Steps FollowTheArrowToTheBasket() {
    return {SetHudFilter{Hud::Any}, ShowHudArrow{Hud::Market, ArrowType::ArrowGetKeepers},
            BuyTheBasket(),         MarketTabsFilterChangeAction{Tab::All, Tab::Main},
            HideHudArrow{},         EmptyTheBasket()};
}

Steps TellOfTheBasket(Orvalib::LocalizationKey lesson) {
    return {HudSplashAction{Hud::CurrencyGems}, WaitAction{1.7f}, Lesson({lesson})};
}

IfKeepersHaveAHome TellOfMoreKeepers() {
    return {Narration({"NoBasket_keepers_talk_sleep_tutorial_1", "NoBasket_keepers_talk_sleep_tutorial_2"})};
}

// It does not wait for a merge that the board can no longer make.
RequireMergeAction WaitForMerge(EntityType type) { return {.type = type, .phantom = false}; }

// A player who has hatched the bought egg already is not kept waiting for eggs that are still on dry land.
struct WithAFreeEgg {
    EntityType egg;
    Steps actions;
    FIELDS(WithAFreeEgg, egg)

    Routine Execute(GameScenarioContext* context) const {
        if (context->manager.contentLayer->HealedEntitiesCount(egg) == 0) co_return context->HideArrows();
        for (const auto& step : actions) co_await step->Execute(context);
    }
};

WithAFreeEgg Hatch(std::string egg) {
    const ShowArrowsAction arrows{.arrowType = Arrow::merge, .entityFilter = egg, .showOnDryLand = true};
    return {egg, ShowArrowsWithConditionAwaiterAction{arrows, WaitForMerge(egg)}};
}

}  // namespace

// ---- A house ----

Script MarketTutorial_1() { return BuyAHouse(~Control::Stamina); }

Script MarketTutorial_1_nb() { return BuyAHouse(Control::Any); }

// ---- A free basket of eggs ----

Script MarketTutorial_2_md() {
    return BuyEggs(
        {WaitUntilAllSleep(), TellOfTheBasket("tutorial_market_eggs_basket_timer"), FollowTheArrowToTheBasket()});
}

Script MarketTutorial_2() {
    Script script = BuyEggs({
        WaitAction{3},
        TellOfTheBasket("tutorial_market_3"),
        ShowHudTooltipAction{Hud::Market, basket},
        BuyTheBasket(),
        HideHudTooltipAction{},
        EmptyTheBasket(),
    });
    // A cottage may stand before the lesson that sells one. The market can follow only one of the two.
    script.startConditions = {{Act::progress},
                              {Act::collect, house},
                              {Act::tutorial_complete, "MarketTutorial_1"},
                              {Act::all_keepers_sleeping}};
    script.latestStart.clear();
    script.initialState = {};
    return script;
}

Script MarketTutorial_2_nb() {
    Script script =
        BuyEggs({WaitAction{30}, TellOfTheBasket("tutorial_market_eggs_basket_timer"), FollowTheArrowToTheBasket()});
    script.startConditions = {{Act::progress}, {Act::collect, house}};
    return script;
}

Script MarketTutorial_2_dialogues() {
    return BuyEggs({WaitUntilAllSleep(), HudSplashAction{Hud::CurrencyGems}, FollowTheArrowToTheBasket()});
}

Script MarketTutorial_2_levels_before_garden() {
    return BuyEggs({
        WaitFor(Act::collect, "Keeper_2_1"),
        WaitFor(Act::all_keepers_fell_asleep),
        HudSplashAction{Hud::CurrencyGems},
        WaitAction{1},
        FollowTheArrowToTheBasket(),
    });
}

// ---- Single eggs, at their price ----

Script MarketTutorial_2_no_basket_just_eggs() {
    return BuyEggs({
        SetupEggsBasketAction{"EggsBasket_1_0", "Keeper_1_0", 4},
        WaitUntilAllSleep(),
        HudSplashAction{Hud::CurrencyGems},
        SetHudFilter{Hud::Any},
        WaitAction{1.7f},
        TellOfMoreKeepers(),
        ShowHudArrow{Hud::Market, ArrowType::ArrowBuyEggs},
        BuyEggsAction{"Keeper_1_0", "keeper_1_gold"},
        MarketTabsFilterChangeAction{Tab::All, Tab::Main},
        HideHudArrow{},
        Hatch("Keeper_1_0"),
        ShowArrowsWithConditionAwaiterAction{
            {Arrow::harvest, "HealPlant_2"},
            {WaitWhileHarvestable{"HealPlant_2", WaitFor(Act::harvest, "HealPlant_2")}, WaitForMerge("HealPlant_2")}},
    });
}

Script MarketTutorial_2_no_basket_just_eggs_v2() {
    constexpr char secondEgg[] = "keeper_2_gold", dewPlants[] = "$HealPlants:2+";
    Script script = BuyEggs({
        SetHealPriorityAction{{{-1, -5},
                               {0, -3},
                               {0, -4},
                               {0, -5},
                               {1, -3},
                               {1, -4},
                               {1, -5},
                               {2, -3},
                               {2, -4},
                               {2, -5},
                               {3, -4},
                               {2, -2}}},
        WaitFor(Act::collect, "Keeper_2_1"),
        WaitUntilAllSleep(),
        HudSplashAction{Hud::CurrencyGems},
        ConvertPriceToGemsLockerAction{true},
        WaitAction{1.7f},

        TellOfMoreKeepers(),
        SetHudFilter{Hud::Any},
        ShowHudArrow{Hud::Market, ArrowType::ArrowBuyEggs},
        BuyEggsAction{"Keeper_1_0", "keeper_1_gold"},
        HideHudArrow{},
        SetHealPriorityAction{{{0, -3}, {1, -3}, {2, -3}, {3, -3}}},
        Hatch("Keeper_1_0"),

        SetHealPriorityAction{{{3, -3}}},
        ShowArrowsWithConditionAwaiterAction{{Arrow::double_tap, dewPlants, 1},
                                             WaitWhileHarvestable{dewPlants, WaitFor(Act::harvest, "$HealPlants")}},
        ShowArrowsWithConditionAwaiterAction{
            {Arrow::heal_coin, "Coin_2", 1, true},
            WaitForAnyAction(Steps{WaitWhileHarvestable{dewPlants, WaitFor(Act::collect, "Coin_2")},
                                   LeadAction{{{Arrow::tap, "$HealItems"}, {Arrow::double_tap, dewPlants}}}})},
        UnlessBought{secondEgg,
                     WaitForAnyAction(Steps{SaveUpForAction{secondEgg}, WaitFor(Act::product_bought, secondEgg),
                                            LeadAction{{{Arrow::tap, "$Coins"}}}})},
        WaitFor(Act::hud_tooltips_empty, "Market"),
        WaitAction{1.7f},

        UnlessBought{secondEgg, Narration({"tutorial_market_eggs_2_1", "tutorial_market_eggs_2_2"})},
        ShowHudArrow{Hud::Market, ArrowType::ArrowBuyEggs},
        UnlessBought{secondEgg, BuyEggsAction{"Keeper_2_0", secondEgg}},
        HideHudArrow{},
        Hatch("Keeper_2_0"),
        ConvertPriceToGemsLockerAction{false},
    });
    script.initialState.convertPriceToGemsLock = true;
    return script;
}

// ---- A piggy bank ----

Script PigTutorial() {
    return {.name = "PigTutorial",
            .location = GARDEN,
            .actions = Steps{
                WaitFor(Act::currency_got, "Coin", 55),
                ShowHudTooltipAction{Hud::Market, "PiggyBank_0"},
                BuyHouseAction{"piggybank_0_gold", 5},
                CloseDialogAction{},
                Labelled(GameScenarioActionLabel::CanShowGems, SetHudFilter{Hud::Any}),
            }};
}

}  // namespace App::Tutorials
