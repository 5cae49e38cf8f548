#include "scenarios/GameScenario.h"

#include "app/AppManager.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/data/Json.h"
#include "game/actions/GameConditionTracker.h"
#include "game/camera/CameraController.h"
#include "game/land/MistController.h"
#include "game/merge/MergeController.h"
#include "game/quests/GameQuestController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/DragController.h"
#include "scenarios/GameScenarioActionData.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/GameScenarioManager.h"
#include "tests/scenarios/OwnScripts.h"
#include "ui/hud/BaseGameUI.h"

using namespace App;
using namespace Game;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using UI::HudViewId;

namespace {

using Context = GameScenarioContext;

// Notes its name when it begins, does its work, and waits for the trigger of its name if it is told to.
struct TestStep : GameScenarioAction {
    Routine Execute(Context* context) override {
        heard->push_back(actionId);
        if (work) work(*context);
        if (!waits) co_return;
        bool fired = false;
        const Subscription firing =
            context->manager.gameScenarioController->TriggerEvent(actionId).Subscribe([&] { fired = true; });
        co_await Until([&] { return fired; });
    }
    void Dispose(Context&) override { heard->push_back("dispose " + actionId); }

    Lines* heard = nullptr;
    std::function<void(Context&)> work;
    bool waits = false;
};

struct GameScenarioTest : OwnScriptsTest {
    ~GameScenarioTest() override { Quit(); }

    std::unique_ptr<TestStep> Do(const std::string& name, std::function<void(Context&)> work = {}) {
        auto step = std::make_unique<TestStep>();
        step->actionId = step->Label = name;
        step->heard = &heard;
        step->work = std::move(work);
        return step;
    }
    std::unique_ptr<TestStep> Await(const std::string& name, std::function<void(Context&)> work = {}) {
        auto step = Do(name, std::move(work));
        step->waits = true;
        return step;
    }
    static GameScenarioActions Steps(auto... steps) {
        GameScenarioActions list;
        (list.push_back(std::move(steps)), ...);
        return list;
    }
    GameScenarioConfig& Script(const std::string& name, const std::string& location, auto... steps) {
        GameScenarioConfig& script = scripts.emplace_back();
        script.name = name;
        script.location = location;
        script.actions = Steps(std::move(steps)...);
        return script;
    }

    void Launch() {
        Restart();
        heard.clear();
        Play("start; frames 5");
    }

    void Fire(std::string_view trigger) {
        Scenarios().Trigger(trigger);
        Play("frames 5");
    }
    Lines Heard() { return std::exchange(heard, {}); }

    Lines heard;
};

TEST_F(GameScenarioTest, ItWaitsForItsStartAndAfterARestartRepeatsOnlyTheInterruptedStep) {
    Script("lesson", "garden", Do("a"), Do("b"), Await("c"), Do("d")).startConditions = {{"get", "Shell_0"}};
    Launch();
    EXPECT_THAT(Heard(), IsEmpty());
    Play("spawn Shell_0 -2 0; frames 1");
    EXPECT_THAT(Heard(), ElementsAre("a", "b", "c"));
    EXPECT_TRUE(Scenarios().CheckScenarioProgress("lesson", "b"));
    EXPECT_FALSE(Scenarios().CheckScenarioProgress("lesson", "c") || Scenarios().CheckScenarioProgress("lesson", "x"));

    Play("garden");
    EXPECT_THAT(Heard(), ElementsAre("dispose c", "c"));
    Launch();
    GameConditionTracker completion({"tutorial_complete", "lesson"});
    completion.Start();
    Fire("c");
    EXPECT_THAT(Heard(), ElementsAre("c", "d"));
    EXPECT_TRUE(completion.IsComplete());

    Launch();
    EXPECT_THAT(Heard(), IsEmpty());
    EXPECT_TRUE(Scenarios().IsScenarioComplete("lesson"));
}

TEST_F(GameScenarioTest, ALessonThatHasNotBegunHidesOnlyWhatItsOwnScriptHides) {
    // The second one plays its first step already.
    for (const GameCondition& start : {GameCondition{"get", "Shell_0"}, GameCondition{"collect", "Keeper_1_0"}}) {
        GameScenarioConfig& script = Script(start.action, "garden", Await("a"));
        script.startConditions = {start};
        script.initialState.HudFilter = ~HudViewId::Market;
        Launch();
        EXPECT_FALSE(UI::BaseGameUI::Current()->hud->IsVisible(HudViewId::Market));
        script.initialState.HudFilter = HudViewId::Any;
        Launch();
        EXPECT_TRUE(UI::BaseGameUI::Current()->hud->IsVisible(HudViewId::Market));
    }
}

TEST_F(GameScenarioTest, AScriptThatCannotBeLoadedOnceGoesOnLater) {
    GameScenarioConfig& script = Script("lesson", "garden", Do("a"), Await("b"));
    Launch();
    EXPECT_THAT(Heard(), ElementsAre("a", "b"));

    script.appliesWhile = []() -> bool { throw std::runtime_error("broken script"); };
    Launch();
    EXPECT_THAT(Heard(), IsEmpty());
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("broken script")));
    Game::StageUtils::SaveWorld();

    script.appliesWhile = {};
    Launch();
    EXPECT_THAT(Heard(), ElementsAre("b"));
}

TEST_F(GameScenarioTest, SavedIdsSurviveNewStepsAndOneThatIsGoneEndsTheScenario) {
    GameScenarioConfig& script = Script("talk", "garden", Do("a"), Do("b"), Await("c"));
    script.version = 1;
    script.initialState.Flags.Add(WorldFlag::CameraLock);
    Launch();
    EXPECT_TRUE(Scenarios().CheckScenarioProgress("talk", "a"));
    EXPECT_FALSE(Scenarios().CheckScenarioProgress("talk", "b"));

    Play("frames 3");
    Kill();
    script.actions = Steps(Do("new"), Do("a"), Do("b"), Await("c"));
    Launch();
    EXPECT_THAT(Heard(), ElementsAre("c"));

    Kill();
    script.actions = Steps(Do("x"), Await("y"));
    Launch();
    EXPECT_THAT(log.TakeWarnings(), Contains(HasSubstr("talk has no step b")));
    EXPECT_TRUE(Scenarios().IsScenarioComplete("talk"));
    EXPECT_FALSE(GameStageController::CurrentCamera()->IsLocked());
}

TEST_F(GameScenarioTest, EffectsComeBackAfterARestartAndAllGoWhenItCompletes) {
    const auto place = [](Context& context) {
        for (const char* flag : {WorldFlag::CameraLock, WorldFlag::MistPause, WorldFlag::AllowBookMerge})
            context.SetFlag(flag);
        context.SetHudFilter(HudViewId::Quests);
        context.ShowArrow(HudViewId::Quests, ArrowType::HudArrow);
        context.ShowHudTooltip(HudViewId::Quests, {"Chest_0", UI::UiCustomTooltipView::dailyReward});
        context.SetControllersWhiteList(~GameControllerId::Merge);
        context.SetEntityFilter(GameControllerId::Drag, EntityFilter::Create("Keeper_1_0"));
        context.ShowArrows({.filter = EntityFilter::Create("Keeper_1_0")});
        context.ShowBubble(EntityFilter::Create("Keeper_1_0"), "quest_list_title");
        context.SetHarvestLimitation({});
        context.SetMarketTabsFilter(MarketTabId::Eggs);
        context.SetConvertPriceToGemsLock(true);
        context.SetScreenLocker(true, HudViewId::Quests);
        context.state.contentHolder.savedObjectsPositionsMap["place"] = {1, 2, 3};
    };
    const auto effects = [] {
        UI::HudController& hud = *UI::BaseGameUI::Current()->hud;
        const UI::IUiViewEffect& button = *hud.GetViewEffects(HudViewId::Quests).at(0);
        const auto& gemsLocks = AppManager::purchaseManager->gamePurchaseController.convertPriceToGemsLocks;
        return std::vector<bool>{GameStageController::CurrentCamera()->IsLocked(),
                                 World().mistController->pauseAnimations,
                                 World().mergeController->allowBookMerge,
                                 !hud.IsVisible(HudViewId::Scores),
                                 button.ArrowPointer(),
                                 button.HasTooltip(),
                                 !World().mergeController->IsActive(),
                                 !World().dragController->ExternalDependencies()->GetLockedEntities().empty(),
                                 Scenarios().TryGetScenario("lesson")->context.HasArrows(GameArrowType::tap),
                                 World().Get<GameBubbleController>()->NumBusyItems() > 0,
                                 World().harvestController->harvestLimits.Contains("lesson"),
                                 AppManager::marketManager->filters.Composed() != MarketTabId::All,
                                 gemsLocks.Composed()};
    };
    Script("lesson", "garden", Do("place", place), Await("end"));
    Launch();
    EXPECT_THAT(effects(), testing::Each(true));
    const std::string state = WriteJson(Scenarios().TryGetScenario("lesson")->GetState());

    Launch();
    EXPECT_THAT(Heard(), ElementsAre("end"));
    EXPECT_THAT(effects(), testing::Each(true));
    EXPECT_EQ(WriteJson(Scenarios().TryGetScenario("lesson")->GetState()), state);

    Play("garden");  // the market outlives the world
    Fire("end");
    EXPECT_THAT(effects(), testing::Each(false));
}

TEST_F(GameScenarioTest, AStepThatFailsLeavesNothingLockedAndIsTriedAgainInTheNextWorld) {
    bool fails = true;
    const auto lock = [](Context& context) {
        context.SetFlag(WorldFlag::CameraLock);
        context.SetHudFilter(HudViewId::Quests);
        context.SetControllersWhiteList(GameControllerId::None);
    };
    const auto speak = [&](Context&) {
        if (fails) throw std::runtime_error("nobody can speak");
    };
    Script("lesson", "garden", Do("lock", lock), Do("speak", speak), Await("end"));
    Launch();
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("nobody can speak")));
    EXPECT_FALSE(GameStageController::CurrentCamera()->IsLocked());
    EXPECT_TRUE(World().mergeController->IsActive());
    EXPECT_TRUE(UI::BaseGameUI::Current()->hud->IsVisible(HudViewId::Market));

    fails = false;
    Launch();
    EXPECT_THAT(Heard(), ElementsAre("speak", "end"));
}

TEST_F(GameScenarioTest, AFlagHoldsUntilItsLastOwnerLetsGo) {
    for (const char* name : {"first", "second"})
        Script(name, "garden", Await(name)).initialState.Flags.Add(WorldFlag::MistPause);
    Launch();
    Fire("first");
    EXPECT_TRUE(World().mistController->pauseAnimations);
    Fire("second");
    EXPECT_FALSE(World().mistController->pauseAnimations);
}

TEST_F(GameScenarioTest, AContinuousOneBeginsAnewEachTimeItsConditionIsMet) {
    GameScenarioConfig& script = Script("hint", "garden", Do("a", [](Context& context) { context.SetFlag("mine"); }));
    script.isContinuous = true;
    script.startConditions = {{"trigger", "again"}};
    Launch();
    Fire("again");
    Fire("again");
    EXPECT_THAT(Heard(), ElementsAre("a", "a"));
    EXPECT_FALSE(Scenarios().IsScenarioComplete("hint") || Scenarios().HasFlag("mine"));
}

TEST_F(GameScenarioTest, CompositesWaitForAllOrAnyAndDisposeEveryChild) {
    Script("both", "garden", std::make_unique<ParallelActions>(Steps(Await("a"), Await("b"))),
           std::make_unique<WaitForAnyAction>(Steps(Await("c"), Await("d"))), Await("e"));
    Launch();
    Fire("a");
    EXPECT_THAT(Heard(), ElementsAre("a", "b"));
    Play("garden");
    EXPECT_THAT(Heard(), ElementsAre("dispose a", "dispose b", "a", "b"));
    Fire("b");
    Fire("a");
    EXPECT_THAT(Heard(), ElementsAre("dispose a", "dispose b", "c", "d"));
    Fire("d");
    EXPECT_THAT(Heard(), ElementsAre("dispose c", "dispose d", "e"));
    EXPECT_FALSE(Scenarios().TriggerEvent("c").HasHandlers());
}

TEST_F(GameScenarioTest, EachPlaysWhereItBelongs) {
    Script("level", "level_1", Await("level"));
    Script("everywhere", "static", Await("everywhere"));
    GameScenarioConfig& global = Script("global", "garden_global", Await("global"));
    global.startConditions = {{"has_static_flags", "go"}};
    global.initialState.Flags.Add("held");
    Launch();
    EXPECT_THAT(Heard(), ElementsAre("everywhere"));

    Play("level 1");
    AppManager::scenarios->SetFlag("go");
    Play("frames 2");
    EXPECT_THAT(Heard(), ElementsAre("dispose everywhere", "everywhere", "level"));
    EXPECT_TRUE(Scenarios().HasFlag("held"));

    Play("leave");
    EXPECT_THAT(Heard(), ElementsAre("dispose everywhere", "dispose level", "everywhere", "global"));
    Launch();
    EXPECT_TRUE(AppManager::scenarios->HasFlag("go"));
}

TEST_F(GameScenarioTest, OneStartsOnALessonAndAQuestThatWereOverBeforeTheWorldOpened) {
    Script("lesson", "static", Do("lesson"));
    GameScenarioConfig& next = Script("next", "garden", Do("next"));
    next.startConditions = {
        {"tutorial_complete", "lesson"}, {"quest_claim_reward", "garden_1/0"}, {"has_static_flags", "go"}};
    Launch();
    Play("quest-pass garden_1");
    Launch();
    EXPECT_THAT(Heard(), IsEmpty());
    AppManager::scenarios->SetFlag("go");
    Play("frames 2");
    EXPECT_THAT(Heard(), ElementsAre("next"));
}

TEST_F(GameScenarioTest, AGoalThatBeginsWhileTheWorldIsBuiltFindsALessonThatWasOverBefore) {
    Script("lesson", "static", Do("lesson"));
    std::optional<GameConditionTracker> goal;
    Script("anything", "garden").appliesWhile = [&] {
        goal.emplace(GameCondition{"tutorial_complete", "lesson"}).Start();
        return true;
    };
    Launch();
    goal.reset();
    Launch();
    EXPECT_TRUE(goal->IsComplete());
    goal.reset();
}

TEST_F(GameScenarioTest, AStepThatLeavesTheWorldWipesNoStaticProgress) {
    Script("done", "static", Do("done"));
    Script("travel", "static", Await("a"), Await("b", [](Context&) {
               if (!AppManager::scenarios->HasFlag("left")) AppManager::instance->LoadGarden();
               AppManager::scenarios->SetFlag("left");
           }));
    Launch();
    Fire("a");
    Launch();
    EXPECT_THAT(Heard(), ElementsAre("b"));
    EXPECT_TRUE(AppManager::scenarios->IsStaticScenarioComplete("done"));
}

TEST_F(GameScenarioTest, AScriptCanKeepTheQuestsFromStarting) {
    Script("intro", "garden", Await("a")).initialState.Flags.Add(WorldFlag::QuestsDisabled);
    Launch();
    EXPECT_THAT(Play("quests"), IsEmpty());
    EXPECT_EQ(GameQuestController::Current()->GetQuestState({"garden_1", 0}), GameQuestState::Unknown);
}

TEST_F(GameScenarioTest, TheMistsDialogWaitsForItsFlagOnlyWhileThereAreScripts) {
    const auto asksForDialog = [] {
        bool asked = false;
        const Subscription asking = World().mistController->MistDialogEvent.Subscribe([&](auto&) { asked = true; });
        World().mistController->ShowMistDialog("MistGazebo_01");
        return asked;
    };
    Launch();
    EXPECT_TRUE(asksForDialog());

    Script("intro", "garden", Await("a"));
    Launch();
    EXPECT_FALSE(asksForDialog());
    AppManager::scenarios->SetFlag(GameStaticFlag::CanShowMistDialog);
    EXPECT_TRUE(asksForDialog());
}

TEST_F(GameScenarioTest, ABuildWithoutTutorialsPlaysNoneAndCountsAllAsComplete) {
    options.config = R"({"tutorial": false})";
    Script("intro", "garden", Do("a"));
    Launch();
    EXPECT_THAT(Heard(), IsEmpty());
    EXPECT_TRUE(Scenarios().IsScenarioComplete("any") && AppManager::scenarios->IsStaticScenarioComplete("any"));
    EXPECT_FALSE(Scenarios().CheckScenarioProgress("intro", "a"));
}

TEST(GameScenarioActionDataTest, ReadsPairsWhateverTheBlanks) {
    const GameScenarioActionData data("count: 3, type :Grass_1");
    EXPECT_EQ(data.GetValue<int>("count"), 3);
    EXPECT_EQ(data.GetValue<std::string>("type"), "Grass_1");
    EXPECT_FALSE(data.TryGetValue<int>("speed"));
    EXPECT_THROW(GameScenarioActionData("a:1,a:2"), DataError);
}

}  // namespace
