// Lessons in the levels, and those in the garden that lead to the levels and back.
#include "analytics/game/AEvent.h"
#include "app/AppManager.h"
#include "economy/chests/TimeChestManager.h"
#include "engine/core/ScopeExit.h"
#include "game/core/GameContentLayer.h"
#include "game/designs/GameLevelConfig.h"
#include "game/keepers/rest/StaminaController.h"
#include "game/player/CurrencyManager.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestController.h"
#include "game/stage/GameStageController.h"
#include "levels/StartLevelManager.h"
#include "scenarios/scripts/Writing.h"

using namespace Game;

namespace App::Tutorials {
namespace {

// ---- The levels before the garden ----

struct ShowMergeArrowsAndWaitForMerge {
    std::string entityFilter;
    int amountOfItems = 3;
    FIELDS(ShowMergeArrowsAndWaitForMerge, entityFilter, amountOfItems)

    Routine Execute(GameScenarioContext* context) const {
        ShowArrowsAction{Arrow::merge, entityFilter, amountOfItems}.Execute(context);
        co_await Run(WaitFor(Act::merge, entityFilter), context);
        context->HideArrows();
    }
};

// Does not wait for a tap on what the player has used up already.
struct WaitForTapAction {
    EntityType entityType;
    FIELDS(WaitForTapAction, entityType)

    Routine Execute(GameScenarioContext* context) const {
        const auto isUsedUp = [layer = context->manager.contentLayer, type = entityType] {
            return layer->HealedEntitiesCount(type) == 0;
        };
        co_await FirstOf(Run(WaitFor(Act::tap, entityType.ToString()), context), AsSoonAs(isUsedUp));
    }
};

Script BeforeGarden(int number, Hud firstHud, Steps steps) {
    const std::string stage = fmt::format("before_garden_level_{}", number);
    return {.name = stage, .location = stage, .initialState = {.HudFilter = firstHud}, .actions = std::move(steps)};
}

// The second versions begin without a HUD, and show it after their opening speech.
Script BeforeGarden(int number, bool v2, Steps opening, Steps rest) {
    return BeforeGarden(number, v2 ? Hud::None : Hud::Any, {opening, If(v2, SetHudFilter{Hud::Any}), rest});
}

NarrativeAction Speech(Messages messages, float delay = 0) { return FirstKeeperSays(std::move(messages), delay, true); }

Steps PointAndWait(Arrow arrow, std::string action, std::string type, int mostArrows = 0) {
    return {ShowArrowsAction{arrow, type, mostArrows}, WaitFor(action, type), HideArrowsAction{}};
}

// ---- The first three levels ----

Script UntilWon(std::string level, std::string name, Control whiteList, Steps steps) {
    return {.name = std::move(name),
            .location = level,
            .initialState = {.controllersWhiteList = whiteList},
            .appliesWhile = [level] { return AppManager::profile->GetLevelWinsCount(level) == 0; },
            .actions = std::move(steps)};
}

MoveCameraAction Glide(Vector2 to, float zoom, float duration) {
    return {to, {zoom, duration, Ease::OutQuad, Ease::OutQuad}};
}

// A first merge for the goal. From then on the first of the arrows that leads to something shows, until the level is
// won. What earns stars comes before the goal, which ends the level.
struct LeadToTheGoal {
    EntityType firstMerge;
    std::vector<LeadAction::Deed> deeds;
    FIELDS(LeadToTheGoal, firstMerge, deeds)

    Routine Execute(GameScenarioContext* context) const {
        co_await Run(RequireMergeAction{firstMerge, true}, context);
        co_await FirstOf(AsSoonAs([] { return GameStageController::current->IsComplete(); }),
                         Run(LeadAction{deeds}, context));
    }
};

Script FirstLevel(bool withOpening) {
    return UntilWon("level_1", "level_1", Control::None,
                    {
                        If(withOpening, Glide({0, 2}, 4, 2)),
                        AnalyticsEventAction{AEvent::tutorial_learned_level},
                        If(withOpening, Narration({"tutorial_level_1"})),
                        Meanwhile{Glide({-1, 0.5f}, 6, 1)},
                        SetHealPriorityAction{{{-1, 1}, {0, -1}}},
                        FilterControllersAction{Control::Any},
                        RequireMergeAction{"HealPlant_1", true},
                        WaitFor(Act::heal),
                        RequireMergeAction{"HealPlant_2", true},
                        ShowArrowsAction{Arrow::tap, "HealItem_1"},
                        WaitFor(Act::collect, "LifeSpring_0", 3),
                        LeadToTheGoal{"LifeSpring_0",
                                      {{Arrow::merge3, "Flowerbed_1"},
                                       {Arrow::tap, "$HealItems,Star_0"},
                                       {Arrow::merge3, "LifeSpring_0"},
                                       {Arrow::merge3, "HealPlant_1"},
                                       {Arrow::merge3, "HealPlant_2"}}},
                    });
}

// ---- The way to the levels ----

// Whoever is asked to win a level must be able to enter one.
bool DoesAQuestAskForALevel() {
    return std::ranges::any_of(GameQuestController::Current()->GetActiveQuests(),
                               [](const GameQuest* quest) { return quest->Action() == Act::progress; });
}

Steps PointAtTheLevels() {
    return ParallelActions(
        Steps{HudAttentionAction{Hud::LevelStartBtn}, ShowHudArrow{Hud::LevelStartBtn, ArrowType::ArrowPlayLevels}});
}

Script UnlockLevels(Steps before, bool talks, Steps after) {
    return {.name = "UnlockLevelsTutorial",
            .location = GARDEN,
            .initialState = {.HudFilter = ~Hud::LevelStartBtn},
            .actions = Steps{
                before,
                WaitForAnyAction(Steps{WaitUntilAllSleep(), WaitUntilAction{DoesAQuestAskForALevel}}),
                If(talks, Lesson({"tutorial_portal_new_balance"})),
                SetStaticFlagAction{GameStaticFlag::HealItemHelpers},
                SetHudFilter{Hud::Any},
                PointAtTheLevels(),
                HighlightPossibleRewards(),
                WaitForFirstLevel(),
                SetRewardHighlightInDialog{},
                HideHudTooltipAction{},
                after,
            }};
}

Steps AfterTheMarketLesson() {
    return Labelled(GameScenarioActionLabel::UnlockLevelsTutorial_md_started,
                    WaitFor(Act::tutorial_complete, "MarketTutorial_2"));
}

// All keepers sleep, and the next level can be paid for and has room for its chest.
bool IsTimeForALevel() {
    if (GameManager::current->staminaController->AwakenCount() > 0) return false;
    const GameLevelConfig* level = AppManager::instance->GetLevel(AppManager::profile->LevelsProgress());
    return level && AppManager::currency->IsEnoughCurrency(AppManager::profile->PriceOf(*level)) &&
           (!level->IsTimeChestLevel() || AppManager::timeChests->NewDepositsAvailable());
}

// The arrow comes and goes for as long as it is time for a level.
struct ShowArrowAction {
    std::int64_t showTimeout = 10000, hideTimeout = 30000;  // ms
    FIELDS(ShowArrowAction, showTimeout, hideTimeout)

    Routine Execute(GameScenarioContext* context) const {
        const Steps point = PointAtTheLevels();
        while (IsTimeForALevel()) {
            co_await point.front()->Execute(context);
            co_await WaitAtMost(showTimeout);
            context->RemoveArrow();
            co_await WaitAtMost(hideTimeout);
        }
        context->RemoveArrow();
    }
    static Routine WaitAtMost(std::int64_t time) {
        return AsSoonAs([end = clocks.real + time / 1000.0] { return !IsTimeForALevel() || clocks.real >= end; });
    }
};

// Repeats its steps until the player has come beyond a level.
struct RepeatUntilLevelAction {
    int stoppingLevel = 0;
    Steps actions;
    FIELDS(RepeatUntilLevelAction, stoppingLevel)

    Routine Execute(GameScenarioContext* context) const {
        while (AppManager::profile->LevelsProgress() <= stoppingLevel) {
            context->ForgetCounted();
            for (const auto& step : actions) co_await step->Execute(context);
        }
    }
};

Script RemindOfLevels(std::string afterFlag, std::string sleepAction) {
    const Steps reminder{
        HideHudArrow{},
        WaitFor(Act::has_static_flags, afterFlag),
        WaitFor(sleepAction),
        WaitUntilAction{IsTimeForALevel},
        PointAtTheLevels(),
        WaitForAnyAction(Steps{WaitFor(Act::dialog_open, "LevelMapDialog"), WaitFor(Act::any_keeper_checked_out)}),
        HideHudArrow{},
    };
    return {.name = "PleasePlayLevelsWhileAllYourDragonsAreSleeping_nb",
            .location = GARDEN,
            .startConditions = {{Act::progress}},
            .actions = Steps{RepeatUntilLevelAction{5, reminder}}};
}

// The state and not its change, for a chest may be unlocked while a stage loads and no scenario listens.
bool IsAnyChestUnlocked() {
    for (int place = 0; place < AppManager::timeChests->DepositsCount(); ++place)
        if (AppManager::timeChests->TryGetDeposit(place)->unlocked) return true;
    return false;
}

// Meanwhile the dialog of the time chests points at its first one.
struct WaitForChestState {
    std::string state;
    FIELDS(WaitForChestState, state)

    Routine Execute(GameScenarioContext* context) const {
        AppManager::timeChests->SetDialogSettings({.focusOnSlot = true});
        const ScopeExit unfocus([] { AppManager::timeChests->SetDialogSettings({}); });
        co_await Run(WaitFor(Act::time_chest_state, state), context);
    }
};

}  // namespace

Routine SetRewardHighlightInDialog::Execute(GameScenarioContext*) const {
    StartLevelManager& levels = *AppManager::startLevelManager;
    if (enabled) levels.SetCustomDialogSetting({{{highlightGuaranteed, level, highlightPossible}}});
    else levels.CancelCustomDialogSettings();
    if (takesAFrame) co_await NextFrame();
}

// ---- The levels before the garden ----

Script LevelBeforeGardenScenario_1(bool v2) {
    return BeforeGarden(
        1, v2,
        {Labelled(GameScenarioActionLabel::CanShowIntro, ShowIntroDialogAction{}), Narration({"ND_test_level_1"})},
        {
            ShowArrowsAction{Arrow::merge, "Keeper_1_0"},
            WaitFor(Act::merge, "Keeper_1_0"),
            Speech({"ND_test_level_1_1", "ND_test_level_1_2", "ND_test_level_1_3"}),
            HideArrowsAction{},
        });
}

Script LevelBeforeGardenScenario_2(bool v2) {
    const auto mergeSprouts = [v2]() -> Steps {
        if (v2) return ShowMergeArrowsAndWaitForMerge{"HealPlant_1"};
        return PointAndWait(Arrow::merge, Act::merge, "HealPlant_1", 3);
    };
    return BeforeGarden(2, v2, Speech({"ND_test_level_2", "ND_test_level_2_1"}),
                        {
                            mergeSprouts(),
                            mergeSprouts(),
                            Speech({"ND_test_level_2_2", "ND_test_level_2_3"}),
                            ShowHudArrow{Hud::Quests},
                            WaitFor(Act::ui_quest_button_click, "HUDButtonQuests"),
                            HideHudArrow{},
                            If(v2, {mergeSprouts(), ShowMergeArrowsAndWaitForMerge{"HealPlant_2"}}),
                            If(!v2,
                               {
                                   ShowArrowsAction{Arrow::merge, "HealPlant_1", 3},
                                   WaitFor(Act::collect, "HealPlant_2", 3),
                                   HideArrowsAction{},
                                   ShowArrowsAction{Arrow::merge, "HealPlant_2", 3},
                                   WaitFor(Act::merge, "HealPlant_2"),
                               }),
                        });
}

Script LevelBeforeGardenScenario_3(bool v2) {
    return BeforeGarden(3, v2, Speech({"ND_test_level_3", "ND_test_level_3_1", "ND_test_level_3_2"}),
                        {
                            ShowArrowsAction{Arrow::merge, "HealPlant_1"},
                            SetHealPriorityAction{{{1, 2}}},
                            WaitFor(Act::merge, "HealPlant_1"),
                            HideArrowsAction{},
                            ShowArrowsAction{Arrow::merge, "HealPlant_2"},
                            SetHealPriorityAction{{{-1, 3}, {0, 3}}},
                            WaitFor(Act::merge, "HealPlant_2"),
                            WaitFor(Act::heal, "-1:3,0:3", 2),
                            HideArrowsAction{},
                            Speech({"ND_test_level_3_3", "ND_test_level_3_4", "ND_test_level_3_5"}, 1),
                            PointAndWait(Arrow::merge, Act::merge, "Statue_1"),
                        });
}

Script LevelBeforeGardenScenario_4(bool v2) {
    const WaitForAction merged = WaitFor(Act::merge, "HealItem_0");
    return BeforeGarden(4, v2 ? Hud::None : ~Hud::Wiki,
                        {
                            Speech({"ND_test_level_4", "ND_test_level_4_1"}),
                            If(v2, SetHudFilter{~Hud::Wiki}),
                            ShowArrowsAction{Arrow::tap, "HealItem_0"},
                            If(!v2, WaitForAnyAction(Steps{WaitFor(Act::tap, "HealItem_0"), merged})),
                            If(v2,
                               {
                                   SetHealPriorityAction{{{0, 0}}},
                                   WaitForAnyAction(Steps{WaitFor(Act::got_healed, "0:0"), merged}),
                                   ShowArrowsAction{Arrow::tap, "HealItem_1"},
                                   WaitForTapAction{"HealItem_1"},
                               }),
                            HideArrowsAction{},
                            WaitFor(Act::collect, "Flowerbed_4"),  // the player may have made it ahead
                            SetStaticFlagAction{GameStaticFlag::WIKI_AVAILABLE_LEVELS_BEFORE_DIALOGUES},
                            Speech({"ND_test_level_4_2", "ND_test_level_4_3"}),
                            ShowHud{Hud::Wiki},
                            ShowHudArrow{Hud::Wiki},
                            WaitFor(Act::dialog_open, "Wiki"),
                            HideHudArrow{},
                        });
}

Script LevelBeforeGardenScenario_5(bool v2) {
    return BeforeGarden(5, v2, Speech({"ND_test_level_5", "ND_test_level_5_1", "ND_test_level_5_2"}),
                        PointAndWait(Arrow::merge, Act::merge, "HealItem_0"));
}

Script LevelBeforeGardenScenario_6(bool v2) {
    const auto harvest = [] { return PointAndWait(Arrow::double_tap, Act::direct_harvest, "HealPlant_2"); };
    return BeforeGarden(6, v2 ? Hud::Quests : Hud::Any,
                        {
                            Speech({"ND_test_level_6", "ND_test_level_6_1"}),
                            If(v2, SetHudFilter{Hud::Wiki}),
                            PointAndWait(Arrow::merge, Act::merge, "Keeper_7_0"),
                            If(!v2,
                               {
                                   ShowArrowsAction{Arrow::drag_keeper, "HealPlant_2"},
                                   ShowArrowsAction{Arrow::double_tap, "HealPlant_2"},
                                   harvest(),
                                   Speech({"ND_test_level_6_2", "ND_test_level_6_3"}),
                               }),
                            harvest(),
                            WaitFor(Act::heal, "2:1 , 1:2 , -1:3"),
                            Speech({"ND_test_level_6_4", "ND_test_level_6_5", "ND_test_level_6_6"}, 1),
                        });
}

// ---- The first three levels ----

Script LevelTutorial_1() { return FirstLevel(true); }

Script LevelTutorial_1_levels_before_garden() { return FirstLevel(false); }

// The second and the third level have each other's text keys.
Script LevelTutorial_2() {
    return UntilWon("level_2", "level_2", Control::None,
                    {
                        WaitAction{1},
                        Narration({"tutorial_level_3"}),
                        FilterControllersAction{Control::Any},
                        WaitFor(Act::collect, "LifeSpring_0", 3),
                        RequireMergeAction{"LifeSpring_0", true},
                    });
}

Script LevelTutorial_2_arrows() {
    return UntilWon("level_2", "LevelTutorial_2_arrows", Control::Any,
                    {ShowArrowsAction{Arrow::tap, "FlyingHealPlant_0"}, WaitFor(Act::tap, "FlyingHealPlant_0", 3),
                     HideArrowsAction{}});
}

Script LevelTutorial_3() {
    return UntilWon("level_3", "level_3", Control::None,
                    {
                        WaitAction{1},
                        Glide({-2, 0.5f}, 6, 2),
                        Narration({"tutorial_level_2"}),
                        SetHealPriorityAction{{{-1, 1}}},
                        FilterControllersAction{Control::Any},
                        RequireMergeAction{.type = "HealPlant_1", .arrows = true, .arrowsOnDryLand = true},
                        SetHealPriorityAction{{{1, -1}, {3, -1}}},
                        WaitFor(Act::got_healed, "1:-1"),
                        ShowArrowsAction{Arrow::tap, "$HealItems"},
                        WaitFor(Act::collect, "LifeSpring_0"),
                        HideArrowsAction{},
                        RequireMergeAction{.type = "LifeSpring_0", .arrows = true, .arrowsOnDryLand = true},
                    });
}

Script Level3Locker() {
    return {.name = "Level3Locker",
            .location = GARDEN,
            .startConditions = {{Act::progress, "", 2}},
            .actions = Steps{SetFlagAction{WorldFlag::LockLevelUntilPowerIs5}, WaitFor(Act::got_life_force, "", 5)}};
}

// ---- Rewards ----

Script RewardsDialogTutorial() {
    return UntilWon("level_1", "RewardsDialogTutorial", Control::Any,
                    {SetFlagAction{WorldFlag::RewardsDialogTutorial}, WaitFor(Act::dialog_close, "ChooseRewards")});
}

Script RewardOrbTutorial() {
    return {.name = "RewardOrbTutorial",
            .location = GARDEN,
            .startConditions = {{Act::progress}, {Act::collect, "RewardOrb"}},
            .initialState = {.controllersWhiteList = Control::Stamina},
            .actions = Steps{
                WaitFor(Act::progress),
                WaitFor(Act::collect, "RewardOrb"),
                LookAtEntitiesAction{"RewardOrb", {.zoom = 5, .duration = 2}},
                Admire("RewardOrb"),
                SetStaticFlagAction{GameStaticFlag::CAMERA_MOVED_TO_1_LEVEL_REWARD_ORB},
                WaitForScenarioIsCompleteAction{"ToGardenWithLevel1Reward"},
                EnableControllersAction{Control::Drag | Control::Pick | Control::Merge},
                ShowFxOnEntityAction{"RewardOrb", GameFxType::fireworks},
            }};
}

Script TimeChestTutorial() {
    return {.name = "TimeChestTutorial",
            .location = STATIC,
            .initialState = {.HudFilter = ~Hud::TimeChests},
            .actions = Steps{
                WaitFor(Act::time_chest_got),
                SetHudFilter{Hud::Any},
                ShowHudArrow{Hud::TimeChests},
                WaitForChestState{"Unlocking"},
                HideHudArrow{},
                WaitUntilAction{IsAnyChestUnlocked},
                ShowHudArrow{Hud::TimeChests},
                WaitForChestState{"Opened"},
                HideHudArrow{},
                PointAndWait(Arrow::tap, Act::tap, "$TimeChests_0,$TimeChests_1,$TimeChests_2"),
            }};
}

// ---- The way to the levels ----

Script UnlockLevelsTutorial_md() { return UnlockLevels(AfterTheMarketLesson(), true, {}); }

Script UnlockLevelsTutorial_dialogues() { return UnlockLevels(AfterTheMarketLesson(), false, {}); }

Script UnlockLevelsTutorial_no_basket_just_eggs_v2() {
    Script script = UnlockLevels({}, true, SetStaticFlagAction{GameStaticFlag::LEVELS_UNLOCK_TUTORIAL_COMPLETE});
    script.startConditions = {{Act::tutorial_complete, "MarketTutorial_2"}};
    return script;
}

Script PlayWhileDragonsAreAsleepNotice() {
    return {.name = "PleasePlayLevelsWhileAllYourDragonsAreSleeping",
            .location = GARDEN,
            .startConditions = {{Act::progress}},
            .isContinuous = true,
            .actions = Steps{WaitUntilAction{IsTimeForALevel}, ShowArrowAction{}}};
}

Script PlayWhileDragonsAreAsleepNotice_nb() {
    return RemindOfLevels(GameStaticFlag::DragonBookTutorialComplete, Act::all_keepers_fell_asleep);
}

Script PlayWhileDragonsAreAsleepNotice_no_basket_just_eggs() {
    return RemindOfLevels(GameStaticFlag::LEVELS_UNLOCK_TUTORIAL_COMPLETE, Act::all_keepers_sleeping);
}

}  // namespace App::Tutorials
