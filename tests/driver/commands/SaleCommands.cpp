#include "app/AppManager.h"
#include "app/Restart.h"
#include "economy/daily/DailyRewardsManager.h"
#include "game/core/EntityCreator.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/land/FogOfWarManager.h"
#include "game/land/MistController.h"
#include "game/merge/MergeController.h"
#include "sales/GameSalesController.h"
#include "sales/SalesManager.h"
#include "tests/driver/Driver.h"
#include "tests/driver/RunningWorld.h"

using namespace App;
using namespace Orvalib::TimeTools;

namespace {

std::string OfferOf(const Sale& sale) {
    std::vector<std::string> offers;
    for (const SaleProduct& product : sale.State().products) {
        offers.push_back(fmt::format("{} -{}%", product.actualProductId, product.discount));
        for (const auto [type, count] : product.entities) offers.back() += fmt::format(" {}*{}", type, count);
    }
    return fmt::format("{}: {}", sale.Id(), fmt::join(offers, " or "));
}

void PrintSales(Driver& driver, const Arguments&) {
    for (const auto& sale : AppManager::sales->Sales())
        if (sale->IsActive()) driver.Print("{}", OfferOf(*sale));
}

void CommandSale(Driver&, const Arguments& arguments) {
    Sale* sale = AppManager::sales->GetSale(arguments.Get(0));
    if (!sale) throw DataError("there is no such sale");
    const std::string what = arguments.Get<std::string>(1, "");
    if (what == "end") return sale->Deactivate(DeactivateCause::NotApplicable);
    if (!what.empty() && what != "show") throw DataError("show or end is expected");
    sale->Activate();
    if (what == "show") AppManager::sales->ShowDialogIfActive(sale->Id());
}

void MergeEggs(Driver& driver) {
    Game::MergeController& merges = *World().mergeController;
    for (const Game::EntityType egg : {"Keeper_1_0", "Keeper_2_0", "Keeper_3_0", "Keeper_4_0"})
        merges.StartRoutine(merges.MergeAny(Game::EntityCreator().Spawn({egg, egg, egg}).result.at(0), 3));
    for (int frame = 0; frame < 12; ++frame) driver.program.Step(0.25);
}

// A visit on which all happens that an offer waits for: the garden is full, and coins and bricks run out. Every second
// day a mist lifts, and once a week eggs are merged. The keepers never all fall asleep, as there are too many of them.
void Visit(Driver& driver, int day) {
    Game::GameManager& world = World();
    if (day == 1) {
        AppManager::dailyRewardsManager->TryClaimReward(0);
        Game::EntityCreator().Spawn({"Keeper_1_3"});
        driver.Run("unmist MistGazebo_01; unmist MistGazebo_02");
    }
    driver.Run("sale-pass; away 61");  // a bundle waits until the last offer is a minute old
    if (day == 11) driver.Run("unmist PremiumA_01");
    if (day % 7 == 0) {
        driver.Run("sweep Rock_0");
        MergeEggs(driver);
    }
    const std::vector<std::string> mists = AppManager::fogOfWar->GetMistNames();
    const auto next =
        std::ranges::find_if(mists, [&](auto& name) { return !world.mistController->IsMistRemoved(name); });
    if (day % 2 == 0 && next != mists.end()) driver.Run("lift " + *next + "; frames 2");
    Game::EntityCreator().Spawn(Game::EntityTypeList(world.gameFieldController->EmptyCellsLeft(true), "Rock_0"));
    driver.Run("wallet Coin 20; wallet Coin 0; wallet Stone 20; wallet Stone 0");
    driver.Run("sale-pass; sale-pass");
}

void RunDays(Driver& driver, const Arguments& arguments) {
    driver.Run("start");
    for (int day = 1; day <= arguments.Get(0, 30); ++day) {
        if (day > 1) {
            clocks.unixTime += DAY;
            Restart::Current().wanted = true;
            driver.Run("frames 1; start");
        }
        const Subscription telling =
            World().Get<Game::GameSalesController>()->SaleActiveChangeEvent.Subscribe([&](const Sale& sale) {
                if (sale.IsActive()) driver.Print("day {}  {}\n    because: {}", day, OfferOf(sale), sale.Reason());
            });
        Visit(driver, day);
    }
}

const DriverCommands commands{
    {"sale-days [COUNT]", "visits the garden once a day for 30 days, and prints which offer came when and why",
     RunDays},
    {"sale ID [show|end]", "begins a sale whatever its conditions, and opens its dialog; or ends it", CommandSale},
    {"sales", "prints the active sales with what they offer", PrintSales},
    {"sale-pass", "lets the stage look for a sale to begin, as it does every two minutes",
     [](Driver&, const Arguments&) { World().Get<Game::GameSalesController>()->RunActivationPass(); }},
};

}  // namespace
