// The first scenario of a new player: the letter, the first keeper, dew, the second keeper and the first mist.
#include "analytics/game/AEvent.h"
#include "engine/core/ScopeExit.h"
#include "game/core/EntityMetaDataController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/land/HealPowerController.h"
#include "game/views/keepers/DragonTalkController.h"
#include "scenarios/scripts/Writing.h"

using namespace Game;

namespace App::Tutorials {
namespace {

using Talk = DragonTalkTrigger;

constexpr char egg[] = "Keeper_1_0", firstKeeper[] = "Keeper_1_1", secondKeeper[] = "Keeper_2_1";
constexpr Ease gently = Ease::InOutQuad;

// ---- Steps of its own ----

struct ReadLetterAndLookAround {
    Routine Execute(GameScenarioContext* context) const {
        co_await Run(ShowIntroDialogAction{}, context);
        co_await Run(MoveCameraAction{{3, -1}, {6, 5, gently, gently}}, context);
    }
};

// The player merges the three eggs, and the keeper hatches with its fixed name.
struct CreateFirstDragonAction {
    bool forceHardcodedGreetingOnCreated = true, speakOnCreate = true;
    FIELDS(CreateFirstDragonAction, forceHardcodedGreetingOnCreated, speakOnCreate)

    Routine Execute(GameScenarioContext* context) const {
        const Ref talk = context->manager.Get<DragonTalkController>();
        const Ref names = context->manager.Get<EntityMetaDataController>();
        talk->speakOnCreate = speakOnCreate && !forceHardcodedGreetingOnCreated;
        names->HardcodedNextName = firstKeeperName;
        const ScopeExit restore([&] {
            if (talk) talk->speakOnCreate = true;
            if (names) names->HardcodedNextName.reset();
        });
        co_await Run(RequireMergeAction{.type = egg,
                                        .arrows = true,
                                        .hardcodedCombinationCells = {{-3, 0}, {-1, 0}},
                                        .hardcodedCombinationRoot = {-2, 0}},
                     context);
        // An egg that is left over greets. The hatchling itself is silent until the lesson goes on.
        if (forceHardcodedGreetingOnCreated) EntitySpeakAction{egg, Talk::tutorialHardcode}.Execute(context);
    }
};

// The twin dewbell and the second blue egg wake, after a lesson if there is one.
struct NarrativeDialogAndHealCellsActions {
    Messages messages;
    FIELDS(NarrativeDialogAndHealCellsActions, messages)

    Routine Execute(GameScenarioContext* context) const {
        if (!messages.empty()) co_await Run(Lesson(messages, 1.3f), context);
        co_await Run(HealCellsAction{{{-3, -4}, {-1, -4}}}, context);
    }
};

// Until ground wakes, or the dew is spent without that: who has merged sprouts ahead has woken the nearest ground.
struct WaitForTheDewToWork {
    Routine Execute(GameScenarioContext* context) const {
        co_await FirstOf(Run(WaitFor(Act::heal), context), UntilDewIsSpent(&context->manager));
    }

    static Routine UntilDewIsSpent(const GameManager* world) {
        do co_await Seconds(1);
        while (world->healPowerController->HasActivePower() || world->terrainLayer->IsUnlocking());
    }
};

// Gives up when there has been no dew for a while, because the plants bear something else.
struct TapTheDewAction {
    std::string entityFilter = "$HealItems";
    FIELDS(TapTheDewAction, entityFilter)

    Routine Execute(GameScenarioContext* context) const {
        co_await FirstOf(Run(WaitFor(Act::tap, entityFilter), context), UntilThereIsNone(&context->manager));
    }

    Routine UntilThereIsNone(const GameManager* world) const {
        const EntityFilter dew = EntityFilter::Create(entityFilter);
        const auto isFree = [&](const GameEntity& thing) {
            return dew.CheckEntity(thing) && !world->gameFieldController->IsEntityLocked(thing);
        };
        for (int quietSeconds = 0; quietSeconds < 10; ++quietSeconds) {
            co_await Seconds(1);
            if (!world->contentLayer->GetEntities(isFree).empty()) quietSeconds = 0;
        }
    }
};

// ---- Blocks ----

Script Introduction(Steps steps, bool locksCamera = true) {
    Script script{.name = "Garden_1", .location = GARDEN, .actions = std::move(steps)};
    GameScenarioState& state = script.initialState;
    state.controllersWhiteList = Control::None;
    state.HudFilter = ~Hud::LevelStartBtn;
    if (locksCamera) state.Flags.Add(WorldFlag::CameraLock);
    state.Flags.Add(WorldFlag::CameraSavePosition);
    state.Flags.Add(WorldFlag::CreaturesStayInViewport);
    return script;
}

Steps Arrive(Steps letter) {
    return {Labelled(GameScenarioActionLabel::CanShowIntro, letter),
            Meanwhile{LookAtEntitiesAction{egg, {4.59f, 2, gently, gently}, true}},
            AnalyticsEventAction{AEvent::tutorial_learned_garden},
            EnableControllersAction{Control::Drag | Control::Pick | Control::Merge}};
}

Steps FirstHarvest(Orvalib::LocalizationKey speech, Control thenAllowed) {
    return {ForceHarvestAction{.harvestCell = {-3, -2}, .dropCell = {-2, -2}, .message = speech},
            AnalyticsEventAction{AEvent::tutorial_learned_harvest},
            FreeBehaviourAction{FreeBehaviourTask::harvest | FreeBehaviourTask::construct},
            ForceFreeBehaviourTaskAction{firstKeeper},
            FilterControllersAction{Control::Pick | Control::FreeBehaviour | thenAllowed}};
}

// From the arrow on the dewdrop until its ground is green.
Steps TapTheDew(std::string dewFilter, Steps meanwhile) {
    return {ShowArrowsAction{Arrow::tap, dewFilter},
            SetHealPriorityAction{{{-1, -3}}},
            TapTheDewAction{},
            HideGameBubbleAction{},
            ParallelActions(Steps{meanwhile, WaitForTheDewToWork{}}),
            LockedWait(1),
            HideArrowsAction{}};
}

Steps AfterTheDew() {
    return {AnalyticsEventAction{AEvent::tutorial_learned_heal_item},
            SetHealPriorityAction{{{-2, -5}, {-3, -4}, {-1, -4}}}};
}

Steps FirstDew(bool talks) {
    return {If(talks, ShowGameBubbleAction{"#Keepers:1+", "keeper_speech_dew"}),
            TapTheDew("$HealItems", MoveCameraAction{{1.15f, -4.95f}, {.zoom = 6.5f, .duration = 1.5f}}),
            If(talks, Lesson({"tutorial_lifedew_0"})),
            AfterTheDew(),
            EnableControllersAction{Control::Drag | Control::Merge},
            UnsetFlagAction{WorldFlag::CameraLock}};
}

RequireMergeAction MergePlants(EntityType plant, bool phantom) {
    return {.type = plant,
            .arrows = true,
            .phantom = phantom,
            .hardcodedCombinationCells = {{-3, -2}, {-3, -3}},
            .hardcodedCombinationRoot = {-2, -3}};
}

Steps GetSecondKeeper(bool talks, std::string label = GameScenarioActionLabel::GardenSecondKeeperMerge) {
    const HarvestToGetDragonAction speaking{.message = "keeper_speech_harvest",
                                            .messageForMore = "keeper_speech_harvest_again",
                                            .messageForMerge = "keeper_speech_merge_dew"};
    return {EnableControllersAction{Control::Harvest}, SetFlagAction{WorldFlag::MistPause},
            Labelled(label, talks ? speaking : HarvestToGetDragonAction())};
}

Steps LookAtTheMist() { return {LookAtMistAction{"MistGazebo_01", {.zoom = 4.5f, .duration = 2.6f}}, LockedWait(1)}; }

Steps LiftTheMist() { return {UnsetFlagAction{WorldFlag::MistPause}, LiftMistAction{"MistGazebo_01"}}; }

MoveCameraAction SurveyTheGarden() { return {{2.7f, -0.83f}, {.zoom = 11.36f, .duration = 2}}; }

// ---- The plain introduction ----

struct Plain {
    bool talks = true;
    Control tiring = Control::Stamina;
    Steps plantLesson;
};

// Up to the moment at which the keepers are free.
Steps PlainSteps(Plain plain) {
    const bool talks = plain.talks;
    return {
        Arrive(ReadLetterAndLookAround{}),
        CreateFirstDragonAction{},
        AnalyticsEventAction{AEvent::tutorial_learned_merge},
        If(talks, LockedWait(3)),
        LockAllControllersAction{},
        If(talks, LookAtEntitiesAction{firstKeeper, {.zoom = 4.59f, .duration = 0.5f}}),
        ForceLookInCamAction{firstKeeper},
        FirstHarvest(talks ? "keeper_speech_revive_together" : "", plain.tiring),
        ForceLookInCamAction{firstKeeper},
        FirstDew(talks),
        plain.plantLesson,
        GetSecondKeeper(talks),
        If(talks, ShowBubbleAndMoveCameraAction{secondKeeper, {.zoom = 4, .duration = 1.5f}}),
        ForceLookInCamAction{secondKeeper},
        LockedWait(2),
        LookAtTheMist(),
        If(talks, Lesson({"tutorial_keepers_power"})),
        WaitAction{0},
        LiftTheMist(),
        HideGameBubbleAction{},
        CompleteTutorialAction{},
        LockedWait(0.5f),
        SurveyTheGarden(),
        FreeBehaviourAction{FreeBehaviourTask::none},
    };
}

Steps SproutLesson(bool phantom) {
    return {MergePlants("HealPlant_1", phantom), NarrativeDialogAndHealCellsActions{{"tutorial_heal_plant_2_lvl"}}};
}

// ---- The introduction that celebrates its moments ----

DragonAnimationTriggerAction Gesture(EntityType keeper, Symbol trigger, bool awaited) {
    return {keeper, trigger, awaited};
}

// The first keeper greets with a short line over its head, or else in a dialog.
Script WithAccents(bool greetsInDialog) {
    return Introduction(Steps{
        Arrive(ShowIntroDialogCameraFlyAction{}),
        CreateFirstDragonAction{false, false},
        ShowFxOnEntityAction{firstKeeper, GameFxType::fireworks},
        Gesture(firstKeeper, "Sault_1", true),
        If(!greetsInDialog, EntitySpeakAction{firstKeeper, Talk::tutorialHardcode}),
        ForceLookInCamAction{firstKeeper, 10},
        Gesture(firstKeeper, "Greeting", true),
        AnalyticsEventAction{AEvent::tutorial_learned_merge},
        LockedWait(3),
        If(greetsInDialog, FirstKeeperSays({"Greeting_dialog_1", "Greeting_dialog_2"}, 1.3f, false)),
        LockAllControllersAction{},
        LookAtEntitiesAction{firstKeeper, {.zoom = 4.59f, .duration = 0.5f}},

        FirstHarvest("keeper_speech_revive_together", Control::Stamina),
        FirstDew(true),
        MergePlants("HealPlant_1", true),
        NarrativeDialogAndHealCellsActions{},

        GetSecondKeeper(true),
        Gesture(secondKeeper, "Greeting", false),
        Gesture(firstKeeper, "Applause_1", false),
        ForceLookInCamAction{secondKeeper},
        LookAtEntitiesAction{secondKeeper, {.zoom = 4, .duration = 1.5f}},
        LockedWait(2),
        SetStaticFlagAction{GameStaticFlag::SECOND_KEEPER_SPAWNED},
        WaitForScenarioIsCompleteAction{"SecondKeeperSpawned"},

        LookAtTheMist(),
        LiftTheMist(),
        WaitAction{0.5f},
        HideGameBubbleAction{},
        CompleteTutorialAction{},
        LockedWait(2),
        SurveyTheGarden(),
        EntitySpeakAction{firstKeeper, Talk::compliment},
        EntitySpeakAction{secondKeeper, Talk::happy},
        Gesture(secondKeeper, "Applause_2", false),
        Gesture(firstKeeper, "Applause_1", true),
        SetStaticFlagAction{GameStaticFlag::MIST_GAZEBO_1_UNLOCKED},
        WaitForScenarioIsCompleteAction{"OpenFirstMistDialog"},
        FreeBehaviourAction{FreeBehaviourTask::none},
        WaitUntilAllSleep(),
    });
}

// ---- The short introduction, for those who have played the levels before the garden ----

Steps ShortSteps(Steps firstTask, bool phantom, std::string label) {
    constexpr Control byHand = Control::Drag | Control::Pick | Control::Merge;
    return {
        AnalyticsEventAction{AEvent::tutorial_learned_garden},
        EnableControllersAction{byHand},
        AnalyticsEventAction{AEvent::tutorial_learned_merge},
        EnableControllersAction{byHand | Control::FreeBehaviour | Control::Harvest | Control::Stamina},
        firstTask,
        HideArrowsAction{},
        TapTheDew("HealItem_0", {}),
        AfterTheDew(),
        RequireMergeAction{.type = "HealPlant_1", .arrows = true, .phantom = phantom},
        NarrativeDialogAndHealCellsActions{},
        GetSecondKeeper(false, label),
        LiftTheMist(),
        HideGameBubbleAction{},
        CompleteTutorialAction{},
        FreeBehaviourAction{FreeBehaviourTask::none},
        WaitUntilAllSleep(),
    };
}

}  // namespace

Script GardenTutorial_1_md() {
    return Introduction(Steps{PlainSteps({.plantLesson = SproutLesson(true)}), WaitUntilAllSleep()});
}

Script GardenTutorial_1() {
    Script script = Introduction(Steps{
        PlainSteps({.tiring = Control::None,
                    .plantLesson = {MergePlants("HealPlant_2", false), Lesson({"tutorial_heal_plant_2_lvl"}, 1.3f)}}),
        ForceHealGetHealPlantAction{},
        SetStaticFlagAction{GameStaticFlag::GardenQuestsAvailable},
        LockEverythingAction{"Garden_1"},
        PlayEntitySplashAction{"HealPlant_1"},
        WaitAction{0.4f},
        UnlockEverythingAction{"Garden_1"},
        Lesson({"tutorial_portal"}),
        SetStaticFlagAction{GameStaticFlag::HealItemHelpers},
        SetHudFilter{Hud::Any},
        ShowHudTooltipAction{Hud::LevelStartBtn, "HealPlant_1"},
        HighlightPossibleRewards(),
        WaitForFirstLevel(),
        SetRewardHighlightInDialog{},
        HideHudTooltipAction{},
    });
    script.initialState.controllerFilter = LockFor(Control::Merge, "HealItem_1");
    return script;
}

Script GardenTutorial_1_nb(bool fadeScreenOnLevelsButton) {
    return Introduction(Steps{
        PlainSteps({.plantLesson = SproutLesson(false)}),
        WaitUntilAllSleep(),
        ParallelActions(Steps{Lesson({"tutorial_portal_new_balance"}),
                              If(fadeScreenOnLevelsButton, ShowScreenLockerAction{Hud::LevelStartBtn})}),
        SetStaticFlagAction{GameStaticFlag::HealItemHelpers},
        SetHudFilter{Hud::Any},
        ShowHudArrow{Hud::LevelStartBtn, ArrowType::ArrowPlayLevels},
        SetRewardHighlightInDialog{.enabled = true, .highlightPossible = true, .takesAFrame = false},
        WaitForFirstLevel(),
        ParallelActions(Steps{SetRewardHighlightInDialog{.takesAFrame = false}, HideScreenLockerAction{}}),
        HideHudTooltipAction{},
    });
}

Script GardenTutorial_1_dialogues() {
    const Steps plantLesson{MergePlants("HealPlant_1", true), NarrativeDialogAndHealCellsActions{}};
    return Introduction(Steps{PlainSteps({.talks = false, .plantLesson = plantLesson}), WaitUntilAllSleep()});
}

Script GardenTutorial_1_accents() { return WithAccents(false); }

Script GardenTutorial_1_accents_camera_fly() { return WithAccents(false); }

Script GardenTutorial_1_goals() { return WithAccents(true); }

Script GardenTutorial_1_levels_before_garden() {
    const Steps harvest{ShowArrowsAction{Arrow::double_tap, "HealPlant_2"},
                        WaitWhileHarvestable{"HealPlant_2", WaitFor(Act::harvest, "HealPlant_2")}};
    return Introduction(ShortSteps(harvest, true, GameScenarioActionLabel::GardenSecondKeeperMerge), false);
}

Script GardenTutorial_1_levels_before_garden_v2() {
    const Steps merge{ShowArrowsAction{Arrow::merge, "HealPlant_0"}, WaitFor(Act::merge, "HealPlant_0")};
    return Introduction(
        Steps{
            LockAllControllersAction{},
            LookAtEntitiesAction{firstKeeper, {4.59f, 2, gently, gently, {3.5f, -4, 0}}, true},
            LockedWait(0.5f),
            SetStaticFlagAction{GameStaticFlag::FIRST_GARDEN_CAMERA_ACTION_DONE},
            ShortSteps(merge, false, ""),
        },
        false);
}

// Home from the first level: the orb with its rewards, and the sprouts in it.
Script GardenTutorial_2() {
    return {.name = "Garden_2",
            .location = GARDEN,
            .startConditions = {{Act::progress}},
            .initialState = {.controllersWhiteList = Control::None},
            .actions = Steps{
                LookAtEntitiesAction{"RewardOrb", {.zoom = 5, .duration = 1.5f}},
                FilterControllersAction{Control::Any},
                WaitFor(Act::tap, "RewardOrb"),
                RequireMergeAction{.type = "HealPlant_1", .arrows = true, .phantom = false},
            }};
}

}  // namespace App::Tutorials
