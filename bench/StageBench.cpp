#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "bench/Bench.h"
#include "economy/market/MarketManager.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/ui/Canvas.h"
#include "framework/persistence/PersistenceManager.h"
#include "game/core/GameManager.h"
#include "game/designs/LevelFactory.h"
#include "game/merge/MergeController.h"
#include "game/stage/GameStageController.h"
#include "tests/driver/Driver.h"
#include "tests/fixtures/Allocations.h"
#include "tests/fixtures/LargeGarden.h"
#include "tests/fixtures/TempFolder.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;

namespace {

// The real game with its views, which nobody draws.
struct QuietGame {
    QuietGame() { driver.Run("start"); }
    ~QuietGame() { SetLogSink(sink); }

    void EnterLargeGarden() {
        driver.Run("level 1");
        GardenConfig& garden = App::ResourcesProvider::LevelFactory->Garden();
        Orvalib::PersistenceManager::Clear({garden.id});
        garden.SetWorld(LargeGarden());
        driver.Run("leave");
        // The few that vanish when they are empty, and begin so, are gone at once.
        if (Layer().Count() < 3900) throw std::runtime_error(fmt::format("Only {} entities", Layer().Count()));
    }

    static GameStageController& Stage() { return *GameStageController::current; }
    static GameContentLayer& Layer() { return *Stage().gameManager->contentLayer; }

    const LogSink sink = SetLogSink([](LogType, std::string_view) {});
    const TempFolder data;
    Driver driver{{.data = data.path, .offline = true}, [](const std::string&) {}};
};

}  // namespace

// Each round saves and leaves the garden, and builds it again from that save.
BENCHMARK(StageChange) {
    QuietGame game;
    const auto comeBack = [&] { game.driver.Run("garden"); };
    Compare("leaving and entering the designed garden", comeBack, CopyScatteredThings(300'000), 2.05);
    game.EnterLargeGarden();
    Compare("leaving and entering a garden of 4,000 entities", comeBack, CopyScatteredThings(2'800'000), 3.1);
}

// The largest level. Each round builds it from its design and then the garden from its save.
BENCHMARK(StageLevelAndBack) {
    QuietGame game;
    const auto enter = [&] {
        App::AppManager::instance->LoadLevel(*App::AppManager::instance->GetLevel(24));
        game.driver.Run("start");
    };
    Limit("into a level and back into the garden", [&] { enter(), game.driver.Run("leave"); }, 19e-3);
}

// In the real game, so with analytics and sounds, and with effects of which none has been made before.
BENCHMARK(StageMergeOfFifty) {
    QuietGame game;
    const auto step = [&] { game.driver.program.frame.Step(1.0 / 60); };
    const auto begin = [&] {
        game.driver.Run("design restored; sweep; spawn HealPlant_1 -2 -2 50; wait 1");
        game.Stage().gameManager->mergeController->TryMergeWithNearest(
            *game.Layer().GetEntities(EntityType("HealPlant_1"))[0]);
    };

    begin();
    int arrival = 0;
    for (; game.Layer().GetEntities(EntityType("HealPlant_1")).size() == 50; ++arrival) step();
    if (game.Layer().HasEntities(EntityType("HealPlant_1"))) throw std::runtime_error("Not all fifty have merged");

    for (const int later : {0, 1})
        Limit(later ? "the frame after that" : "the frame in which 50 things arrive", step, later ? 460e-6 : 2.3e-3,
              [&] {
                  begin();
                  for (int frames = 1; frames < arrival + later; ++frames) step();
              });
}

// The dialogs take no pictures here, for that is drawing.
BENCHMARK(Market) {
    QuietGame game;
    using App::AppManager;
    AppManager::dialogManager->takesPictures = false;
    const auto step = [&] { game.driver.program.frame.Step(1.0 / 60); };
    const auto open = [&] {
        AppManager::marketManager->ShowMarket({.tab = App::MarketTabId::Main});
        step();
    };
    const auto close = [&] {
        AppManager::marketManager->HideMarket();
        game.driver.Run("wait 0.5");
    };
    Compare("the frame in which the market opens", open, CopyScatteredThings(80'000), 0.41, close);

    const auto buy = [&] {
        AppManager::purchaseManager->BuyProduct(*AppManager::purchaseManager->TryGetProduct("creaturehome_0_gold"));
        step();
    };
    Limit("the frame of a purchase, with its saves", buy, 684e-6, [&] {
        close();
        game.driver.Run("sweep CreatureHome_0; sweep Orb; wallet Coin 1000000");
        open();
        game.driver.Run("wait 0.5");
    });
}

// The floor looks once at where each entity is, and at what it makes and holds.
BENCHMARK(StageIdle) {
    QuietGame game;
    game.EnterLargeGarden();
    game.driver.Run("wait 5");  // until all texts over the board have gone
    const auto transforms = game.Layer().GetItems<IsometricTransform>();
    const auto manufactures = game.Layer().GetItems<Manufacture>();
    const auto destroyers = game.Layer().GetItems<EmptyStorageDestroyer>();
    const auto plainLoop = [&] {
        Vector3 middle{};
        std::int64_t sum = 0;
        for (const IsometricTransform* transform : transforms) middle += transform->Position();
        for (const Manufacture* manufacture : manufactures)
            sum += manufacture->processList[0]->productionTimestamp.value;
        for (const EmptyStorageDestroyer* destroyer : destroyers) sum += std::ssize(destroyer->entitySources);
        Keep(middle), Keep(sum);
    };
    // So short that nothing falls due, however many there are.
    const auto step = [&] { game.driver.program.frame.Step(1e-7); };
    Compare(
        fmt::format("an idle frame: 4,000 entities, {} make, {} may run out", manufactures.size(), destroyers.size()),
        step, plainLoop, 5);
    if (const auto count = Allocations::During(step).count)
        throw std::runtime_error(fmt::format("An idle frame allocates {} times", count));
}

BENCHMARK(HudAtRest) {
    QuietGame game;
    game.driver.Run("sweep; spawn HealPlant_1 0 0; wait 1; tapcell 0 0; wait 5");
    const auto step = [&] { game.driver.program.frame.Step(1.0 / 60); };
    const int layouts = Canvases::Current().LayoutCount();
    const auto allocations = Allocations::During([&] { step(), step(), step(); }).count;
    if (allocations > 0 || Canvases::Current().LayoutCount() != layouts)
        throw std::runtime_error(fmt::format("A HUD at rest allocates {} times and lays out {} times", allocations,
                                             Canvases::Current().LayoutCount() - layouts));
    Limit("a HUD at rest: no allocation, no layout; finding that out", [] { Canvases::Current().LayOutNow(); }, 7.4e-6);
}

// What a save takes of its frame; writing and packing its text is a worker's matter. Half a frame is left for all else.
BENCHMARK(StageSave) {
    QuietGame game;
    const auto save = [&] {
        game.Stage().Save(SaveRequestType::Game);
        game.Stage().persistence->DoSave(false);
    };
    Limit("saving the designed garden", save, 160e-6, Orvalib::PersistenceManager::FinishSaving);
    game.EnterLargeGarden();
    // It is dropped in a later frame, once it is written.
    GameWorldState state;
    Compare(
        "taking the state of 4,000 entities", [&] { state = game.Stage().GetState(); }, CopyScatteredThings(80'000),
        2.75, [&] { state = {}; });
    state = game.Stage().GetState();
    Limit(
        fmt::format("writing its {:.1f} MB of text", WriteJson(state).size() / 1e6), [&] { Keep(WriteJson(state)); },
        5.8e-3);
    Compare("saving a garden of 4,000 entities", save, CopyScatteredThings(80'000), 3.25,
            Orvalib::PersistenceManager::FinishSaving);
}
