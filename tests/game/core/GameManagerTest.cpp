/*
 * Takes a GameManager through its life on small drawn boards and checks which controllers are
 * called, in what order, and what survives a save. Two probes write each call they get into one
 * shared list, and Take hands that list over and empties it, so an expectation sees just what
 * happened since the last Take. The WorldTest cases change a running world and compare it with its
 * own save text or drawing. The last test does without a board and builds bare managers to see how
 * a throwing controller affects its neighbours.
 */
#include "app/AppManager.h"
#include "app/GameTime.h"
#include "app/config/AppConfigManager.h"
#include "engine/data/Json.h"
#include "game/core/GameSystem.h"
#include "game/core/GameWorldState.h"
#include "game/core/IsometricWorld.h"
#include "tests/fixtures/Allocations.h"
#include "tests/support/BoardTest.h"

using namespace Game;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Writes down what happens to it. The ids are those that no controller of the game has.
template <GameControllerId id>
struct Probe : BaseGameController {
    GameControllerId Id() const override { return id; }
    void Prepare() override { Note("prepare"); }
    void LoadFrom(const GameWorldState&) override { Note("load"); }
    void Activate() override {
        // The base goes first here and last in Deactivate, so the hook below already runs on an
        // activated controller.
        BaseGameController::Activate();
        Note("on");
        // Runs in the middle of the manager's activation pass, before y has had its turn, which
        // lets a test change the white lists at that point.
        if (onActivate) onActivate();
    }
    void OnFastForward(float seconds) override { Note(fmt::format("away {}", seconds)); }
    void OnFirstUpdate() override { Note("first"); }
    void OnWorldUpdate() override {
        Note("update");
        // The note is written before the hook, so an update whose hook throws or disposes the
        // manager still shows in the list.
        if (onUpdate) onUpdate();
    }
    void OnWorldLateUpdate() override { Note("late"); }
    void Deactivate() override {
        Note("off");
        BaseGameController::Deactivate();
    }
    // A probe without a name gives notes with a leading space, such as " load". The notes pointer
    // must be set before the first call, as it is used unchecked.
    void Note(const std::string& what) { notes->push_back(name + " " + what); }

    std::string name;
    Lines* notes = nullptr;
    std::function<void()> onActivate, onUpdate;
};

constexpr GameControllerId xId = GameControllerId::FlyByGenerator, yId = GameControllerId::Letters;

struct GameManagerTest : BoardTest {
    GameManagerTest() {
        // x is added before y, and the expected lists rely on that order. The hook
        // whenXIsActivated is copied when this runs, so a test has to set it before it calls
        // board.Start.
        board.beforeInit = [this](GameManager& manager) {
            x = manager.AddController<Probe<xId>>();
            y = manager.AddController<Probe<yId>>();
            x->name = "x", y->name = "y";
            x->notes = y->notes = &notes;
            x->onActivate = whenXIsActivated;
        };
    }
    // Ending the board here lets the probes write their last "off" while notes still exists. Left
    // to the base class, it would happen after the members of this fixture are destroyed.
    ~GameManagerTest() override { board.End(); }
    Lines Take() { return std::exchange(notes, {}); }

    Lines notes;
    Probe<xId>* x = nullptr;
    Probe<yId>* y = nullptr;
    std::function<void()> whenXIsActivated;
};

TEST_F(GameManagerTest, TakesAllControllersThroughEachStepOfTheirLife) {
    // The time away is given in milliseconds and reaches the controllers in seconds: 2500 becomes
    // "away 2.5". Each step passes through both probes before the next step begins.
    board.Start(Board::Design("."), 2500);
    EXPECT_THAT(Take(), ElementsAre("x prepare", "y prepare", "x load", "y load", "x on", "y on", "x away 2.5",
                                    "y away 2.5", "x first", "y first", "x update", "y update", "x late", "y late"));
    // Playing a running manager and disposing it twice cost a warning each and nothing more: the
    // probes hear a single "off" and no second start.
    board.Manager().Play(0);
    board.Manager().Dispose();
    board.Manager().Dispose();
    Step();
    EXPECT_THAT(Take(), ElementsAre("x off", "y off"));
    EXPECT_THAT(log.TakeWarnings(), ElementsAre("Game manager double init!", "Game manager already shutdown"));
    // Dispose leaves the manager registered as current. Ending the board is what clears it,
    // together with the current IsometricWorld.
    EXPECT_EQ(GameManager::current, &board.Manager());
    board.End();
    EXPECT_FALSE(GameManager::current || IsometricWorld::current);
}

TEST_F(GameManagerTest, StandsStillWithGameTime) {
    // A negative time away, as from a clock set back, starts the world without any fast forward.
    board.Start(Board::Design("."), -5);
    EXPECT_THAT(Take(), testing::Not(testing::Contains(HasSubstr("away"))));
    Contribution lock = App::GameTime::HoldTimeLock(this);
    Step(3);
    EXPECT_THAT(Take(), IsEmpty());
    lock.End();
    Step();
    // No "first" comes again after the lock ends, because the first update already took place
    // during Start.
    EXPECT_THAT(Take(), ElementsAre("x update", "y update", "x late", "y late"));
}

TEST_F(GameManagerTest, AControllerRunsOnlyWhileEveryWhiteListHasIt) {
    board.Start(".");
    Take();
    // The addresses of these two variables are the keys of the white lists, their values do not
    // matter. Both must live until the lists are no longer needed.
    const int stage = 0, scenario = 0;
    GameManager& manager = board.Manager();
    // The first list shuts out y, which gives "y off"; the second allows nobody, which gives "x
    // off". Taking the second away brings back x alone, since the first list still bars y.
    manager.SetControllerWhiteList(~yId, &stage);
    manager.SetControllerWhiteList(GameControllerId::None, &scenario);
    // The field keeps running even under a list that names no controller.
    EXPECT_TRUE(board.Field().IsActive());
    manager.RemoveControllerWhiteList(&scenario);
    Step();
    EXPECT_THAT(Take(), ElementsAre("y off", "x off", "x on", "x update", "x late"));
    // Being switched off does not hide a controller from a lookup by id. Asking for the same id as
    // another type gives nothing.
    EXPECT_EQ(manager.TryGet<BaseGameController>(yId), y);
    EXPECT_FALSE(manager.TryGet<IGameEntitySystem>(yId));
}

TEST_F(GameManagerTest, AWhiteListSetWhileTheWorldStartsActivatesNobodyTwice) {
    // x bars y while the manager is still activating its controllers. y is switched on once all
    // the same, but it ends up inactive before the first update.
    whenXIsActivated = [this] { board.Manager().SetControllerWhiteList(~yId, this); };
    board.Start(".");
    EXPECT_EQ(std::ranges::count(notes, "y on"), 1);
    EXPECT_EQ(std::ranges::count(notes, "y update"), 0);
    EXPECT_FALSE(y->IsActive());
}

TEST_F(GameManagerTest, AFailingControllerStopsNeitherTheOthersNorTheLoop) {
    board.Start(".");
    Take();
    // The exception leaves x's update in each of the two frames, so two errors are logged, while y
    // still gets both of its updates.
    x->onUpdate = [] { throw std::runtime_error("broken"); };
    Step(2);
    EXPECT_EQ(std::ranges::count(notes, "y update"), 2);
    EXPECT_EQ(log.TakeErrors().size(), 2u);
}

TEST_F(GameManagerTest, NobodyIsUpdatedOnceTheWorldIsLeft) {
    board.Start(".");
    Take();
    // The world is disposed from within x's update. In that same frame y must get no update and
    // neither probe a late one, and the second frame adds nothing.
    x->onUpdate = [this] { board.Manager().Dispose(); };
    Step(2);
    EXPECT_THAT(Take(), ElementsAre("x update", "x off", "y off"));
}

TEST_F(GameManagerTest, RefusesASecondControllerOfAKind) {
    board.Start(".");
    EXPECT_THROW(board.Manager().AddController<Probe<xId>>(), std::logic_error);
}

using WorldTest = BoardTest;

TEST_F(WorldTest, ComesBackFromItsSaveAsItWas) {
    board.Start(R"(
        a  +  +      b:3  .!
        .  +  house  _    .# )");
    // One second passes before c is put down, so its creation time is 1000 ms after the virtual
    // start. The later check shows that the reload keeps this moment and does not stamp a new one.
    Wait(1);
    board.Put("bird", {1, 1}).SetPosition({1.25f, 0.5f, 2});
    board.Put("c", {0, 1}).metaData->name = "Pip";
    board.At({0, 0}).Remove();
    // The bar of b needs 3 and gets 1, hence the b:2 in the drawing after the reload.
    board.Terrain().SpendHeal({3, 0, 0}, 1);
    const std::string saved = board.Save();

    board.Reload(60'000);
    EXPECT_EQ(board.Save(), saved);
    EXPECT_EQ(board.Text(), Drawn(R"(
        .  +  +      b:2  .!
        c  +  house  _    .# )"));
    EXPECT_EQ(board.First("c").CreationTime(), Frame::virtualStart + 1000);
    EXPECT_EQ(board.First("bird").Position(), Vector3(1.25f, 0.5f, 2));
}

TEST_F(WorldTest, KeepsWhatAnotherVersionHasSaved) {
    GameWorldState state = Board::Design("a");
    // Neither "kites" nor "weather" is a key that the state knows. They have to be carried through
    // load and save unchanged, or playing in this build would erase them.
    ReadJson(state, R"({"entities":{"kites":{"map":{"x":{"colour":3}}}},"weather":[1,2]})", "save");
    state.interactives.map["a@0,0"].id = "firstFlower";
    board.Start(std::move(state));

    const std::string saved = board.Save();
    EXPECT_THAT(saved, HasSubstr(R"("kites":{"map":{"x":{"colour":3}}})"));
    EXPECT_THAT(saved, HasSubstr(R"("weather":[1,2])"));
    EXPECT_THAT(saved, HasSubstr("firstFlower"));
}

// The controller of glass domes does not start without its settings.
TEST_F(WorldTest, KeepsWhatAControllerThatFailsWouldHaveLoaded) {
    GameWorldState state = Board::Design("a b");
    for (const char* id : {"a@0,0", "b@1,0"}) state.entities.doubleMergeContainer.map[id].contentType = "c";
    const std::string domeOfA = R"("doubleMergeContainer":{"map":{"a@0,0":{)";
    // Without the config manager the dome controller fails to start, so the entries for a and b
    // are never loaded by it.
    modules.Blank(App::AppManager::configManager);
    board.Start(std::move(state));
    EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr("There is no config DoubleMergeConfig")));
    // Unloaded entries are kept for entities that still exist: a's stays in the save, while b's
    // goes with b.
    board.First("b").Remove();
    EXPECT_THAT(board.Save(), testing::AllOf(HasSubstr(domeOfA), testing::Not(HasSubstr("b@1,0"))));
}

TEST_F(WorldTest, LoadsAnotherStateWhileItRuns) {
    board.Start("a .~ b:1");
    // Nothing of the first state may linger: the count of 1 is c, the two other cells are empty,
    // and the cell b:1 is no longer counted as dry.
    board.Manager().LoadFrom(Board::Design(". c ."));
    EXPECT_EQ(board.Text(), Drawn(". c ."));
    EXPECT_EQ(board.Layer().Count(), 1);
    EXPECT_EQ(board.Field().EmptyCellCount(), 2);
    EXPECT_EQ(board.Field().DryCellsLeft(), 0);
}

TEST_F(WorldTest, AnIdleFrameAllocatesNothing) {
    board.Start("a b:2 .~");
    // These frames are not measured, so that whatever is allocated once after the start is out of
    // the way.
    Step(3);
    EXPECT_EQ(Allocations::During([this] { Step(10); }).count, 0u);
}

TEST(IsometricWorld, TurnsCellsIntoDiamondsAndBack) {
    EXPECT_EQ(IsometricWorld(IsometricSpaceConfig()).GridToGlobal(Vector3(2, 3, 1)), Vector3(2.5f, 4.5f, 1));

    // The cell size is applied first, then the rotation, then the skew on y. The step {1, 0}
    // becomes (2, 0), turned by 45 degrees (2 * half, 2 * half), and halved in y (2 * half, half).
    const IsometricWorld world({.worldAngle = 45, .worldSkew = 0.5f, .cellSize = {2, 1}});
    const float half = std::sqrt(0.5f);
    EXPECT_LT(glm::distance(world.OffsetGridToGlobal({1, 0}), Vector2(2 * half, half)), 1e-5f);
    EXPECT_LT(glm::distance(world.OffsetGridToGlobal({0, 1}), Vector2(-half, half / 2)), 1e-5f);
    const Vector3 position(-7.25f, 12, 1.5f);
    EXPECT_LT(glm::distance(world.GlobalToGrid(world.GridToGlobal(position)), position), 1e-4f);
    // Halves round to the even neighbour, so 2.5 gives 2 and 3.5 gives 4. The height is dropped.
    EXPECT_EQ(CellAt({2.5f, 3.5f, 1}), Cell(2, 4, 0));
}

TEST_F(GameManagerTest, AControllerThatFailsToStartStopsNoOtherAndSpoilsNoSave) {
    // Throws in the one step that failsIn names and passes quietly through the others.
    struct Failing : BaseGameController {
        void Prepare() override { Step("Prepare"); }
        void LoadFrom(const GameWorldState&) override { Step("LoadFrom"); }
        void Activate() override { Step("Activate"); }
        void OnFastForward(float) override { Step("OnFastForward"); }
        void SaveTo(GameWorldState& state) override {
            // Stands for a controller that would overwrite good data with the nothing it has
            // loaded. The manager must therefore not ask it to save after a failure in Prepare or
            // LoadFrom.
            if (!loaded) state.territories.clear();
        }
        void Step(const std::string& name) {
            if (name != failsIn) return;
            loaded = name != "Prepare" && name != "LoadFrom";
            throw std::runtime_error(name);
        }
        std::string failsIn;
        bool loaded = true;
    };
    for (const std::string step : {"Prepare", "LoadFrom", "Activate", "OnFastForward"}) {
        SceneObject& world = object.AddChild("world");
        GameManager& manager = world.Add<GameManager>(GameManager::Views::None);
        // The failing controller is added ahead of the probe, so at each step its exception comes
        // before the probe's turn.
        manager.AddController<Failing>()->failsIn = step;
        auto& later = *manager.AddController<Probe<xId>>();
        later.notes = &notes;
        manager.Init();
        manager.LoadFrom(GameWorldState());
        // No frame is stepped afterwards, yet the first update and the late one are already in the
        // list when Play returns.
        manager.Play(1000);
        EXPECT_THAT(Take(), ElementsAre(" prepare", " load", " on", " away 1", " first", " update", " late"));
        EXPECT_THAT(log.TakeErrors(), ElementsAre(HasSubstr(step)));

        GameWorldState saved;
        manager.SaveInto(saved);
        EXPECT_FALSE(saved.territories.empty()) << step;
        manager.Dispose();
        world.Destroy();
        // Drops the "off" of this round, which would otherwise head the list of the next.
        Take();
    }
}

}  // namespace
