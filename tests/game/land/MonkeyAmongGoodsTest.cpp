/*
 * Plays a small world of goods at random and checks after each frame that no worth has come from
 * nowhere or got lost. Wealth adds up the purse and what WorthOf finds in each entity, and
 * expected is the running sum that it must equal. Growing, pressing and selling only change the
 * form of the worth and leave expected alone; showers, newly put things and an emptied purse move
 * it in the same frame. A load needs a new stage and a new shower subscription, both of which
 * Watch provides.
 */
#include "app/AppManager.h"
#include "game/camera/CameraController.h"
#include "game/data/TextHash.h"
#include "game/land/goods/RainController.h"
#include "game/land/money/EntitySaleController.h"
#include "game/land/storage/ManufactureController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/player/CurrencyManager.h"
#include "tests/support/Monkey.h"
#include "tests/support/ViewTest.h"

using namespace Game;
using testing::IsEmpty;

namespace {

// Things that hold, make or turn into goods, each of which sells for ten coins. So whatever is done with them, the
// player's wealth stays the same.
struct MonkeyAmongGoods : ViewTest, testing::WithParamInterface<int> {
    MonkeyAmongGoods() {
        wallet.configs["Coin"] = {.id = "Coin", .maxValue = 60};
        wallet.Populate(storages);
        for (const char* type : {"fruit", "jam", "seed", "coins", "CoinPile", "chest", "hive", "press", "cloud"})
            catalogue.Add(type).view = "Rock_0";
        catalogue["Orb"].view = "Rock_0";
        for (const char* type : {"fruit", "jam", "seed"}) {
            catalogue[type].removable = true;
            catalogue[type].sellPrice = {"Coin", worth};
        }
        // Their ten lies in the money they carry. They get no sell price here, since WorthOf adds
        // both and would come to twenty.
        for (const char* type : {"coins", "CoinPile"}) {
            catalogue[type].currencySourceType = "Coin";
            catalogue[type].currencySourceAmount = worth;
        }
        for (const char* type : {"chest", "hive"}) {
            catalogue[type].extractors = {{.message = EntityMessage::click, .storage = "inside"}};
            catalogue[type].emptyStorageDestroyer = true;
        }
        // Both possible drops are worth ten, so two of them make 20 whichever way the draw goes.
        catalogue["chest"].storages["inside"] = {.formula = DropFormula::Create("fruit,coins"), .initialFill{2, 2}};
        catalogue["hive"].storages["inside"] = {.size = 2};
        catalogue["hive"].manufactures["work"] = {{1, 2}, DropFormula::Create("fruit"), {5, 5}, "inside"};
        catalogue["press"].zones["near"] = {.size = 1};
        // One fruit in, one jam out. WorthOf has no term for a production under way, so the fruit
        // must go in the same frame in which the jam comes, or the check after that frame fails.
        catalogue["press"].productionConfigs["line"] = {.productionTime = 1,
                                                        .resultFormula = DropFormula::Create("jam"),
                                                        .zoneHash = TextHash("near"),
                                                        .delayBeforeProduction = 0.5,
                                                        .destroyResources = true,
                                                        .whiteListFilter = EntityFilter::Create("fruit"),
                                                        .productionTimeToReturnResource = 1};
        catalogue["seed"].growTo = DropFormula::Create("fruit");
        catalogue["seed"].growTime = Orvalib::FloatRange(2);
        catalogue["seed"].rainApplicable = true;
        catalogue["cloud"].flying = catalogue["cloud"].rain = true;
        catalogue["cloud"].rainCharges = 2;
        catalogue["cloud"].rainDropFormula = DropFormula::Create("fruit");
        board.beforeInit = [this](GameManager&) { subscriptions.Clear(); };
        board.Start(R"(
            hive  .     fruit .     seed  .
            .     press .     .     .     chest
            seed  .     coins press .     fruit:4
            chest .     fruit .     .~    hive )");
        expected = Wealth();
        Watch();
    }
    ~MonkeyAmongGoods() override { subscriptions.Clear(); }

    void Watch() {
        stage = &ShowStage();
        stage->GetInTree<CameraController>().at(0)->SetAllowInteraction(false);
        // A shower uses up a charge and leaves no goods: as the charges go from 2 to 1, the cloud
        // falls from 20 to 10, and expected has to fall with it.
        subscriptions += World().Get<RainController>()->ShowerEvent.Subscribe([this](auto&...) { expected -= worth; });
    }

    // With all that is in it, and all that it can still give.
    static int WorthOf(const GameEntity& entity) {
        int sum = entity.description.sellPrice.IntValue();
        if (const Currency* money = entity.Get<Currency>()) sum += money->amount;
        if (const Rain* rain = entity.Get<Rain>()) sum += rain->charges * worth;
        // What a process has yet to make counts already: at 2 of 5 it holds 30, and the two that
        // are made count wherever they lie.
        for (const ManufactureProcess* process : World().Get<ManufactureController>()->GetProcesses(entity))
            sum += (process->productionLimit - process->productionCount) * worth;
        // Only items with an empty id count here. One with an id adds nothing, as its worth comes
        // from the loop over the entities in Wealth and would otherwise double.
        if (const Storehouse* storehouse = entity.Get<Storehouse>())
            for (const auto [name, storage] : storehouse->storageMap)
                for (const LazyEntity& item : storage.content | std::views::join) sum += item.id.empty() ? worth : 0;
        return sum;
    }
    int Wealth() const {
        int sum = wallet.GetAmount("Coin");
        for (const GameEntity* entity : board.Layer().GetEntities()) sum += WorthOf(*entity);
        return sum;
    }

    void Interfere() {
        // A new thing adds all that it can ever give at the moment it is put down. OnceIn stands
        // last, so it is asked only when there is a cell and the type is below its cap.
        for (const auto& [type, most] : {std::pair("seed", 3), {"cloud", 2}, {"chest", 4}, {"hive", 2}, {"jam", 30}}) {
            const std::optional<Cell> cell = board.Field().TryGetRandomEmptyCell();
            if (cell && board.Count(type) < most && monkey.OnceIn(20))
                expected += WorthOf(board.Put(type, Vector2Int(*cell)));
        }
        const auto isGoods = [](const GameEntity& one) { return !one.description.sellPrice.IsZero(); };
        if (GameEntity* goods = monkey.OnceIn(10) ? monkey.Any(isGoods) : nullptr)
            World().Get<EntitySaleController>()->Sell(*goods);
        // A full purse would leave all money on the board.
        if (monkey.OnceIn(50)) expected -= wallet.GetAmount("Coin"), wallet.GetStorage("Coin").Write()->SetAmount(0);
    }

    static constexpr int worth = 10;
    App::CurrencyManager::Storages storages;
    App::CurrencyManager& wallet = modules.Blank(App::AppManager::currency);
    Monkey monkey{GetParam()};
    SceneObject* stage = nullptr;
    int expected = 0;
    Subscriptions subscriptions;
};

}  // namespace

TEST_P(MonkeyAmongGoods, BecomesNeitherRicherNorPoorer) {
    for (int round = 0; round < 8; ++round) {
        for (int frames = 0; frames < 150; ++frames) {
            monkey.Play();
            Interfere();
            frame.Step(0.05);
            ASSERT_EQ(Wealth(), expected) << "round " << round << board.Text();
        }
        // The monkey has not rested yet, so the load may cut into whatever it has begun. expected
        // is carried over, so the loaded world must be worth as much as the one before it.
        if (monkey.OnceIn(3)) stage->Destroy(), board.Reload(), Watch();
        monkey.Rest();
        // Runs at least 20 frames, or 2 seconds, and up to 20 seconds if things take longer to
        // settle.
        for (int frames = 0; frames < 20 || (frames < 200 && !Disorder().empty()); ++frames) frame.Step(0.1);
        ASSERT_EQ(Wealth(), expected) << "round " << round << board.Text();
        ASSERT_THAT(Disorder(), IsEmpty()) << "round " << round;
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, MonkeyAmongGoods, testing::ValuesIn(Monkey::Seeds()),
                         testing::PrintToStringParamName());
