// Scripts that hold a feature back until the player is ready for it, and then show it.
#include "analytics/game/AEvent.h"
#include "engine/core/ScopeExit.h"
#include "game/core/GameContentLayer.h"
#include "game/land/MistController.h"
#include "game/merge/MergeController.h"
#include "game/quests/GameQuestController.h"
#include "game/quests/ui/QuestHUDView.h"
#include "game/views/marks/ArrowPointersController.h"
#include "scenarios/actions/MarketActions.h"
#include "scenarios/scripts/Writing.h"

using namespace Game;

namespace App::Tutorials {
namespace {

// ---- The keeper book ----

ControllerFilters KeepersDoNotMerge() { return LockFor(Control::Merge, "#Keepers:1+"); }

// Progress is kept in the scenario context, so two keepers collected before a restart leave one to
// go.
WaitForAction WaitForThreeKeepers() { return WaitFor(Act::collect, "Keeper_1_1", 3); }

// The market lesson with single eggs ends with two of the three keepers. From then on arrows lead to the third: to a
// basket until three eggs are out, and then to the eggs. The basket lies behind a mist, so that must lift.
struct GetThreeKeepersAction {
    // The wait decides when the step is over. The fields below only steer the arrows and the mist.
    WaitForAction wait = WaitForThreeKeepers();
    std::string scenarioName = "MarketTutorial_2";
    EntityType basket = "EggsBasket_1_0", egg = "Keeper_1_0";
    std::string mistName = "MistGazebo_02";
    FIELDS(GetThreeKeepersAction, wait, scenarioName, basket, egg, mistName)

    Routine Execute(GameScenarioContext* context) const { co_await FirstOf(Run(wait, context), Advise(context)); }

    // After the market lesson this loops without end. The race in Execute stops it once the third
    // keeper is collected.
    Routine Advise(GameScenarioContext* context) const {
        co_await Run(WaitForScenarioIsCompleteAction{scenarioName}, context);
        // The controller may go before this routine is torn down, and then there are no arrows to
        // hide.
        const Ref pointers = context->manager.arrowsController;
        const ScopeExit hide([&] {
            if (pointers) pointers->HideArrows(this);
        });
        // Empty at first, so the first pass differs from either answer and draws its arrows.
        for (std::optional<bool> shown;; co_await Seconds(0.5)) {
            // Stands before the continue, so the mist is seen to in each pass and not only when
            // the arrows change.
            context->manager.mistController->EnsureCanOpen(mistName);
            // Healed eggs only. With 2 the arrow stays on the basket, with 3 it moves to the eggs,
            // and when the number falls again it goes back.
            const bool canHatch = context->manager.contentLayer->HealedEntitiesCount(egg) >= 3;
            // Stores the new answer and compares the old one, so arrows are redrawn only on a
            // change and not twice a second.
            if (std::exchange(shown, canHatch) == canHatch) continue;
            // The arrows are owned by this step, and the old ones must go first or basket and eggs
            // would be marked together.
            pointers->HideArrows(this);
            pointers->ShowArrows(canHatch ? egg : basket, canHatch ? Arrow::merge3 : Arrow::tap, this);
        }
    }
};

// A merge that is under way is not saved. So while no keeper merges, the arrows lead to the book's button again.
struct WaitForBookMergeAction {
    EntityType keeper = "Keeper_1_1", merged = "Keeper_1_2";
    FIELDS(WaitForBookMergeAction, keeper, merged)

    Routine Execute(GameScenarioContext* context) const {
        // The pointing never ends by itself. The created keeper ends the race.
        co_await FirstOf(Run(WaitFor(Act::create, merged.ToString()), context), PointWhileNothingMerges(context));
        // The race may end while the arrow is still on, so it is switched off here.
        Point(false, context);
    }

    Routine PointWhileNothingMerges(GameScenarioContext* context) const {
        const GameManager& world = context->manager;
        for (;;) {
            co_await Seconds(0.5);  // the merge begins a few frames after its button
            // One busy keeper of this type is enough to take the arrow away. If its merge is lost,
            // the next look finds none busy and brings the arrow back.
            Point(
                std::ranges::none_of(world.contentLayer->GetEntities(keeper),
                                     [&](const GameEntity* one) { return world.mergeController->IsEntityBusy(*one); }),
                context);
        }
    }

    static void Point(bool on, GameScenarioContext* context) {
        // The flag remembers whether the arrow is shown, so calling this twice a second changes
        // the HUD only when the answer changes. MergeInTheBook unsets the flag before this step,
        // and so the first call with true does draw.
        if (on == context->GetFlag(WorldFlag::MergeButtonArrows)) return;
        context->ShowArrow(on ? Hud::DragonBook : Hud::None, ArrowType::HudArrow);
        if (on) context->SetFlag(WorldFlag::MergeButtonArrows);
        else context->RemoveFlag(WorldFlag::MergeButtonArrows);
    }
};

// The common frame of the book lessons: what comes before the book appears and what follows the
// merge differ by variant. The frame sets MistPause and does not unset it, so the steps in after
// must do so, as AfterTheBook does. Merging in the book is allowed only from its opening until a
// second after the new keeper is there.
Script MergeInTheBook(Steps before, Steps after) {
    // MailTutorial waits for this name, so the variants must go on sharing it.
    return {.name = "DragonBookTutorial",
            .location = GARDEN_GLOBAL,
            .initialState = {.HudFilter = ~Hud::DragonBook, .controllerFilter = KeepersDoNotMerge()},
            .actions = Steps{
                before,
                ShowHud{Hud::DragonBook},
                ShowHudArrow{Hud::DragonBook},
                SetFlagAction{WorldFlag::MistPause},
                SetFlagAction{WorldFlag::MergeButtonArrows},
                ParallelActions(Steps{WaitFor(Act::dialog_open, "DragonBook"),
                                      FilterControllersAction{Control::Any, KeepersDoNotMerge()}}),
                SetFlagAction{WorldFlag::AllowBookMerge},
                WaitFor(Act::dragon_book_button, "Keeper_1_1"),
                UnsetFlagAction{WorldFlag::MergeButtonArrows},
                HideHudArrow{},
                SetHudFilter{~(Hud::Quests | Hud::LevelStartBtn)},
                WaitForBookMergeAction{},
                ParallelActions(Steps{LockedWait(1), UnsetFlagAction{WorldFlag::AllowBookMerge}}),
                after,
            }};
}

// Undoes the pause of MergeInTheBook and replaces the filter that kept keepers from merging.
Steps AfterTheBook() {
    return {UnsetFlagAction{WorldFlag::MistPause}, SetStaticFlagAction{GameStaticFlag::EggsMergeTutorialEnabled},
            FilterControllersAction{Control::Pick | Control::Stamina}};
}

// The stronger keeper lifts the second mist, and nothing else can be done until it has.
Steps LiftTheSecondMist(Vector2 view, std::string mistAction, Steps showTheLand) {
    // The order matters: the view is reached before the camera is locked, and the mist pause ends
    // before the mist is to lift. The static flags come last, because GardenQuestsAvailable sets
    // off the quest lessons, which should find the land already open.
    return {
        MoveCameraAction{view, {.zoom = 6.73f, .duration = 1.5f}},
        AfterTheBook(),
        SetFlagAction{WorldFlag::CameraLock},
        LiftMistAction{"MistGazebo_02", mistAction},
        showTheLand,
        SetStaticFlagAction{GameStaticFlag::DragonBookTutorialComplete},
        SetStaticFlagAction{GameStaticFlag::GardenQuestsAvailable},
    };
}

MoveCameraAction WidenTheView() { return {{1.9f, -0.84f}, {.zoom = 10.2f, .duration = 2}}; }

// ---- The dome ----

// Leaves its steps out for a player who was quick: the thing that they are about is gone.
struct IfStillThere {
    EntityType entityType;
    Steps actions;
    FIELDS(IfStillThere, entityType)

    Routine Execute(GameScenarioContext* context) const {
        // Asked once, before the first step. If the thing goes while the steps run, the rest of
        // them still follow, so a later group needs a check of its own.
        if (!context->manager.contentLayer->HasEntities(entityType)) co_return;
        for (const auto& step : actions) co_await step->Execute(context);
    }
};

// ---- Quests ----

// The list shows only this quest's chain, and points at the quest once its reward waits.
struct ClaimQuestRewardAction {
    std::string chain = "garden_1";
    int index = 0;
    FIELDS(ClaimQuestRewardAction, chain, index)

    Routine Execute(GameScenarioContext* context) const {
        const GameQuestUID quest{chain, index};
        // After a restart the reward may already be taken. Leaving here keeps the HUD untouched
        // and avoids a wait for a claim that is over.
        if (GameQuestController::Current()->GetQuestState(quest) == GameQuestState::ReceivedReward) co_return;
        // The view belongs to the HUD, so a Ref is kept across the waits.
        const Ref view = QuestHUDView::Current();
        // Switches two arrows together: one at the quest button and one at the quest inside the
        // list.
        const auto point = [&](bool on) {
            context->ShowArrow(on ? Hud::Quests : Hud::None, ArrowType::HudArrow);
            view->TooltipPointerHandler().SetArrow(quest, on, this);
        };
        view->SetChainFilter(chain);
        // Ends the hiding of the quest button that FirstQuest starts with. The chain filter is set
        // just before, so the list is already narrowed when the button appears.
        context->SetHudFilter(Hud::Any);
        // Completing and claiming are two events, and the arrows are shown only between them.
        co_await Run(WaitFor(Act::quest_complete, quest.ToString()), context);
        point(true);
        co_await Run(WaitFor(Act::quest_claim_reward, quest.ToString()), context);
        point(false);
        view->SetChainFilter("");
    }
};

// The quest button is hidden from the start, and the steps in before decide how long.
// ClaimQuestRewardAction brings it back.
Script FirstQuest(Steps before) {
    return {.name = "QuestTutorial",
            .location = GARDEN,
            .initialState = {.HudFilter = ~Hud::Quests},
            .actions = Steps{before, ClaimQuestRewardAction{}}};
}

// The book lessons set this flag among their last steps, so quests follow the book.
WaitForAction WaitForQuests() { return WaitFor(Act::has_static_flags, GameStaticFlag::GardenQuestsAvailable); }

// Product stays empty and remove stays false, so this sets the opening tab and keeps all tabs. The
// setting outlasts the quest script.
MarketTabsFilterChangeAction OpenMarketOnEggs() { return {MarketTabId::All, MarketTabId::Eggs}; }

// ---- The album and the flying seeds ----

Script HideTheAlbum(std::string location, Hud hidden, Steps steps) {
    Script script{.name = "WikiTutorial",
                  .location = std::move(location),
                  .initialState = {.HudFilter = ~hidden},
                  .actions = std::move(steps)};
    // Hiding the button is only half of it: the album itself is locked by a world flag. The script
    // is a named variable so that the flag can be added before it is returned.
    script.initialState.Flags.Add(WorldFlag::WikiLocked);
    return script;
}

// The seeds are held back from the start of the script until the given wait is over. The variants
// differ in nothing but that wait.
Script CatchSeeds(WaitForAction when) {
    // One constant for locking and unlocking, because a name that differed would leave the
    // generator locked.
    constexpr char generator[] = "GardenFlyingPlants";
    Script script{.name = "FlyingPlantsTutorial",
                  .location = GARDEN,
                  .actions = Steps{
                      when,
                      UnlockEntityGeneratorAction{generator},
                      AnalyticsEventAction{AEvent::seed_start_flying},
                      ShowArrowsAction{Arrow::tap, "FlyingHealPlant_0"},
                      UnlockEntityGeneratorAction{generator},
                      WaitFor(Act::tap, "FlyingHealPlant_0", 3),
                      HideArrowsAction{},
                      AnalyticsEventAction{AEvent::tutorial_learned_catch_seeds},
                  }};
    // Locked in the initial state and not by a step, so that no seed flies while the first wait is
    // running.
    script.initialState.lockedGenerators.Add(generator);
    return script;
}

}  // namespace

// ---- The keeper book ----

Script DragonBookTutorial_md() {
    // Here the land is shown by a gathering at the gazebo instead of a wider view, and the gazebo
    // flag is set only after that.
    return MergeInTheBook(
        {WaitForThreeKeepers(), Narration({"tutorial_creature_book"})},
        {LiftTheSecondMist({7.55f, 1.46f}, Act::mist_cleared, GatherAtTheGazebo(DragonTalkTrigger::common)),
         SetStaticFlagAction{GameStaticFlag::GAZEBO_UNLOCKED}});
}

Script DragonBookTutorial() {
    // The two conditions are tracked side by side and may be met in either order, but both are
    // needed before the narration.
    return MergeInTheBook(
        {WaitForAction{{{Act::progress}, {Act::collect, "Keeper_1_1", 3}}}, Narration({"tutorial_creature_book"})},
        LiftTheSecondMist({7.55f, 1.46f}, Act::mist_removed, WidenTheView()));
}

// Goes from the third keeper straight to the book, without a narration.
Script DragonBookTutorial_dialogues() {
    return MergeInTheBook(WaitForThreeKeepers(), LiftTheSecondMist({6.5f, 2}, Act::mist_removed, WidenTheView()));
}

// This variant lifts no second mist, so it must set the flag for the quests itself. Without it
// WaitForQuests would not end.
Script DragonBookTutorial_no_basket_just_eggs_v2() {
    return MergeInTheBook({GetThreeKeepersAction{}, Narration({"tutorial_creature_book"})},
                          {AfterTheBook(), SetStaticFlagAction{GameStaticFlag::GardenQuestsAvailable}});
}

// ---- Quests ----

Script QuestTutorial() { return FirstQuest(WaitForQuests()); }

Script QuestTutorial_nb() { return FirstQuest({WaitForQuests(), OpenMarketOnEggs()}); }

// The pause is engine time, so an open dialog does not stretch it.
Script QuestTutorial_dialogues() { return FirstQuest({WaitForQuests(), WaitTimeAction{4}, OpenMarketOnEggs()}); }

// Does not ask for the quest flag: sleeping keepers open the way, or tired ones where there is no
// home.
Script QuestTutorial_levels_before_garden() {
    return FirstQuest({WaitUntilAllSleep(), WaitAction{1}, OpenMarketOnEggs()});
}

// ---- The album and the flying seeds ----

Script WikiTutorial() { return HideTheAlbum(GARDEN_GLOBAL, Hud::InfoPanel | Hud::Wiki, WaitFor(Act::progress, "", 3)); }

// The filter names what may be seen: ~Hud::Wiki hides just the album's button at the start, and
// Hud::Wiki at the end lets it through.
Script WikiTutorial_nb() {
    return HideTheAlbum(GARDEN_GLOBAL, Hud::Wiki,
                        {WaitFor(Act::mist_removed, "MistGreenhouse_01"), SetHudFilter{Hud::Wiki}});
}

// Runs in another location than its siblings and takes its cue from a static flag instead of a
// mist.
Script WikiTutorial_levels_before_garden() {
    return HideTheAlbum(STATIC, Hud::Wiki,
                        {WaitFor(Act::has_static_flags, GameStaticFlag::WIKI_AVAILABLE_LEVELS_BEFORE_DIALOGUES),
                         SetHudFilter{Hud::Wiki}});
}

// Needs a progress count of 3, where the next variant is content with 2 and the last one waits for
// a mist.
Script FlyingPlantsTutorial() { return CatchSeeds(WaitFor(Act::progress, "", 3)); }

Script FlyingPlantsTutorial_levels_before_garden() { return CatchSeeds(WaitFor(Act::progress, "", 2)); }

Script FlyingPlantsTutorial_no_basket_just_eggs_v2() {
    return CatchSeeds(WaitFor(Act::mist_removed, "MistGreenhouse_02"));
}

// ---- Others ----

Script MailTutorial() {
    // The waits stand in a row, so mail is looked for only once the book lesson is complete. Its
    // name must match the one in MergeInTheBook.
    return {.name = "MailTutorial",
            .location = GARDEN,
            .initialState = {.HudFilter = ~Hud::Mail},
            .actions = Steps{WaitFor(Act::tutorial_complete, "DragonBookTutorial"), WaitFor(Act::mail_received)}};
}

// The first dome is free, and there is none before it.
Script DoubleMergeContainerTutorial() {
    constexpr char dome[] = "DoubleMergeContainer", twin[] = "HealPlant_4";
    // The spawn rule for the twin holds until the first dome is collected and is then removed
    // under the same name. The last wait is skipped when the dome is gone, because nobody could
    // open its dialog any more. HideArrowsAction stands outside that check, so the arrows go in
    // either case.
    return {.name = "DoubleMergeContainerTutorial",
            .location = GARDEN,
            .actions = Steps{
                DoubleMergeContainerSpawnOverride{{twin, ProbabilitySolverType::GuaranteedFree, true}},
                WaitFor(Act::collect, dome),
                DoubleMergeContainerSpawnOverride{.rule = {twin}, .removeRule = true},
                LookAtEntitiesAction{dome, {.zoom = 5, .duration = 2}},
                Admire(dome),
                // The player may have looked elsewhere meanwhile.
                IfStillThere{dome,
                             {LookAtEntitiesAction{dome, {.duration = 0.5f}},
                              NarrativeDialogAction{GameStaticFlag::NARRATIVE_DIALOGUE_DOUBLE_MERGE_CONTAINER}}},
                ShowArrowsAction{Arrow::tap, dome, 1},
                IfStillThere{dome, WaitFor(Act::dialog_open, "DoubleMergeBuyDialog")},
                HideArrowsAction{},
            }};
}

// The stage gives both name and place: stage "x" yields the script "x_tutorial". The lesson comes
// three seconds of game time after the first merge, so its result can be seen.
Script LocationEventTutorial(std::string stageId, std::string narrativeLocKey) {
    return {.name = stageId + "_tutorial",
            .location = stageId,
            .actions = Steps{WaitFor(Act::merge), WaitAction{3}, Lesson({narrativeLocKey})}};
}

// Only tells analytics how far the player has come.
Script TutorialLogger() {
    // The steps run strictly in turn, so progress is not looked at until a mist has been removed,
    // and the events are sent in this order.
    return {.name = "TutorialLogger",
            .location = GARDEN,
            .actions = Steps{
                WaitFor(Act::mist_removed),
                AnalyticsEventAction{AEvent::tutorial_learned_fog_of_war},
                WaitFor(Act::progress),
                AnalyticsEventAction{AEvent::tutorialLevel_1_complete},
                WaitFor(Act::progress, "", 2),
                AnalyticsEventAction{AEvent::tutorialComplete},
            }};
}

}  // namespace App::Tutorials
