/*
 * Random play from a seed stirs a board of working keepers while a running tally checks that goods
 * are neither lost nor doubled. The harvest event raises harvested, a sale of goods lowers it, and
 * after each frame it has to equal CountGoods(). A round ends in a quiet phase, where idle jobs
 * are locked and the controllers must run dry with no work place, cell or progress bar still held.
 * Watch has to follow Start and Reload, because it ties the tally to the new board.
 */
#include "app/AppManager.h"
#include "game/camera/CameraController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/touch/PickController.h"
#include "game/touch/SelectionController.h"
#include "game/touch/UserInteractionController.h"
#include "game/views/marks/ProgressBars.h"
#include "tests/game/keepers/KeeperTest.h"
#include "tests/support/Monkey.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using testing::IsEmpty;

namespace {

// Keepers who work all the time, with an account of the goods that they have harvested. Those neither merge nor go.
struct MonkeyAmongKeepers : KeeperTest, testing::WithParamInterface<int> {
    MonkeyAmongKeepers() {
        board.views = GameManager::Views::Shown;
        catalogue["bush"].harvestableFormula = DropFormula::Create("c");
        catalogue["site"].constructableTo = DropFormula::Create("bush");
        catalogue["home"].restPlaceTime = 2;
        for (const char* type : {"bush", "site", "c", "Orb"}) catalogue[type].view = "Rock_0";
        catalogue["home"].view = "CreatureHome_0";
        for (const char* type : {"k", "K"}) {
            catalogue[type].view = "Keeper_1_2";
            catalogue[type].freeBehaviour = true;
            catalogue[type].freeBehaviourCooldown = {0.1f, 0.5f};
            catalogue[type].freeBehaviourFormula = FreeBehaviourFormula::Create("harvest,construct");
            catalogue[type].harvesterHarvestSpeed = catalogue[type].engineerConstructSpeed = 4;
            catalogue[type].stamina = catalogue[type].staminaInitial = 2;
        }
        // The hook empties the list before a board is initialised, so handlers of an earlier board
        // don't linger; Watch adds the harvest handler again afterwards.
        board.beforeInit = [this](GameManager&) { subscriptions.Clear(); };
        board.Start(R"(
            k bush . . . home . .
            . . site . k . . .
            . . . bush . . k .
            home . . . . . . . )");
        Watch();
    }
    ~MonkeyAmongKeepers() override {
        subscriptions.Clear();
        board.End();
    }

    void Watch() {
        stage = &Template::Get("StageView").Instantiate(object);
        subscriptions += Harvests().HarvestSuccessEvent.Subscribe([this](auto&...) { ++harvested; });
        Step();
        stage->GetInTree<CameraController>().at(0)->SetAllowInteraction(false);
    }

    // On the board, or not yet created inside a keeper or an orb.
    int CountGoods() const {
        // A stored item that has an id is skipped below and left to the board's count: two c on
        // cells and one stored without an id make 3.
        int count = board.Count("c");
        for (const Storehouse* storehouse : World().storehouseController->GetItems())
            for (const auto [name, storage] : storehouse->storageMap)
                for (const LazyEntity& item : storage.content | std::views::join)
                    count += item.type == EntityType("c") && item.id.empty();
        return count;
    }

    void Interfere() {
        // Each type has a ceiling, so random additions can't crowd out the rest: with five k on
        // the board no further k is put down, and on a full board there is no cell for anything.
        for (const auto& [type, most] : {std::pair("k", 5), {"bush", 2}, {"site", 1}, {"home", 2}}) {
            const std::optional<Cell> cell = board.Field().TryGetRandomEmptyCell();
            if (cell && board.Count(type) < most && monkey.OnceIn(10)) board.Put(type, Vector2Int(*cell));
        }
        const auto isGoods = [](const GameEntity& one) { return one.Type() == EntityType("c"); };
        const auto isKeeper = [](const GameEntity& one) { return one.Get<Harvester>() != nullptr; };
        // Goods are kept out of the random sale because it doesn't touch the tally.
        const auto maySell = [&](const GameEntity& one) { return IsThing(one) && !isGoods(one); };
        if (GameEntity* sold = monkey.OnceIn(40) ? monkey.Any(maySell) : nullptr) sold->RemoveWithAnimation();
        // With more than 8 goods on the board one goes at once, which keeps room for the harvest.
        // Remove and the decrement belong together, or the next comparison fails.
        if (GameEntity* sold = board.Count("c") > 8 ? monkey.Any(isGoods) : nullptr) sold->Remove(), --harvested;
        if (GameEntity* keeper = monkey.OnceIn(80) ? monkey.Any(isKeeper) : nullptr)
            Merges().StartRoutine(Merges().MergeAny(keeper, 3));
        if (GameEntity* target = monkey.OnceIn(30) ? monkey.Any(IsThing) : nullptr)
            World().Get<PickController>()->OnDoubleClickEntity.Raise(*target, false);
        App::AppManager::dialogManager->HideAll();
    }

    Monkey monkey{GetParam()};
    SceneObject* stage = nullptr;
    int harvested = 0;
};

}  // namespace

TEST_P(MonkeyAmongKeepers, LosesNoGoodsAndLeavesNobodyStuck) {
    const auto isAtRest = [] {
        const BaseGameController* workers[] = {
            World().harvestController,        World().Get<EngineeringController>(),
            World().Get<CarrierController>(), World().staminaController,
            World().restController,           World().Get<UserInteractionController>()};
        return std::ranges::all_of(workers, [](auto* controller) { return controller->NumBusyItems() == 0; });
    };
    for (int round = 0; round < 8; ++round) {
        World().Get<FreeBehaviourController>()->locked = false;
        for (int frames = 0; frames < 150; ++frames) {
            monkey.Play();
            Interfere();
            frame.Step(0.05);
            ASSERT_EQ(CountGoods(), harvested) << "round " << round << board.Text();
        }
        // The tally isn't reset, so goods have to outlive a reload, even those a keeper was
        // carrying. The old stage goes first, as Watch instantiates another.
        if (monkey.OnceIn(3)) stage->Destroy(), board.Reload(), Watch();
        monkey.Rest();
        frame.Step(0.1);
        App::AppManager::dialogManager->HideAll();
        World().selectionController->Deselect();
        World().Get<FreeBehaviourController>()->locked = true;
        // At least 2 seconds pass even if all is quiet at once, so work that starts late is seen;
        // after 40 seconds the wait is given up and the assertions below report what is stuck.
        for (int frames = 0; frames < 20 || (frames < 400 && !(isAtRest() && Disorder().empty())); ++frames)
            frame.Step(0.1);

        ASSERT_TRUE(isAtRest()) << "round " << round << board.Text();
        ASSERT_THAT(Disorder(), IsEmpty()) << "round " << round;
        ASSERT_THAT(board.Field().GetBusyCells(), IsEmpty());
        ASSERT_THAT(World().Object().GetInTree<GameProgressBar>(), IsEmpty());
        for (const WorkerLayout* layout : board.Layer().GetItems<WorkerLayout>())
            ASSERT_TRUE(layout->reserved.IsEmpty());
        for (const Harvestable* bush : board.Layer().GetItems<Harvestable>()) ASSERT_EQ(bush->WorkersCount(), 0);
    }
    // Goods are sold only while more than 8 are on the board, so sales can't push the tally down
    // to 3; a low number means that the keepers hardly worked.
    EXPECT_GT(harvested, 3);
}

INSTANTIATE_TEST_SUITE_P(Seeds, MonkeyAmongKeepers, testing::ValuesIn(Monkey::Seeds()),
                         testing::PrintToStringParamName());
