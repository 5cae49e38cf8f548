#include "app/AppManager.h"
#include "bench/Bench.h"
#include "engine/core/ScopeExit.h"
#include "sales/GameSalesController.h"
#include "sales/SalesManager.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"
#include "tests/fixtures/TempFolder.h"

using namespace App;

// Every sale may come today and the starter pack has been shown, so a pass asks all triggers.
BENCHMARK(Sales) {
    const ScopeExit restoreLog([sink = SetLogSink([](LogType, std::string_view) {})] { SetLogSink(sink); });
    const TempFolder data;
    Driver driver{{.data = data.path, .offline = true}, [](const std::string&) {}};
    driver.Run("start; design restored; sale StarterPack; sale BundleCoins");
    for (auto [id, config] : AppManager::sales->tables.configMap)
        config = {.duration = config.duration, .daysInterval = 1};

    Game::GameSalesController& stage = *World().Get<Game::GameSalesController>();
    Limit(
        "the sales' work in a frame without a pass, with two of them active", [&] { stage.UpdateActiveSales(); },
        0.0875e-6);
    const auto endAll = [&] {
        for (const Ref<Sale>& sale : stage.Sales()) sale->Deactivate(DeactivateCause::NotApplicable);
    };
    // A pass begins a sale at most once a day, so each round begins all of them by hand.
    const auto passAndBegin = [&] {
        stage.RunActivationPass();
        for (const Ref<Sale>& sale : stage.Sales()) sale->Activate();
    };
    Limit("a pass over the restored garden, and the start of every sale", passAndBegin, 700e-6, endAll);
}
