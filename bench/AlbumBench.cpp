// The album, the keeper book and the hints, in the real garden.
#include "bench/Bench.h"
#include "bench/GardenForDialogs.h"
#include "engine/ui/Canvas.h"
#include "game/core/GameContentLayer.h"
#include "game/data/EntityFactory.h"
#include "game/land/TerritoryKeyController.h"
#include "hints/TooltipController.h"
#include "tests/fixtures/Allocations.h"
#include "wiki/ui/DragonBookDialog.h"
#include "wiki/ui/MainWikiDialog.h"
#include "wiki/ui/WikiManager.h"

using namespace App;
using namespace Game;

namespace {

// The base constructor runs the script before this body begins, so the dialog manager exists by
// the time its flag is cleared.
struct Garden : GardenForDialogs {
    Garden() : GardenForDialogs("start; sweep; wait 1") { AppManager::dialogManager->takesPictures = false; }

    // In one pass there and back, after another that has made all the cards that it needs. No time passes, or a
    // save of the world could fall into it.
    double AllocationsOfScrolling(ScrollView& scroll) {
        // The content goes left by 50 a frame and comes back: it stands at 0 in frame 0, at -3000
        // in frame 60 and at -50 in frame 119. A second pass therefore starts one step from where
        // the first has ended and goes over the same stretch.
        const auto pass = [&] {
            for (int frame = 0; frame < 120; ++frame) {
                scroll.content->anchoredPosition.x = -50.f * static_cast<float>(60 - std::abs(frame - 60));
                Step(0);
            }
        };
        pass();
        return static_cast<double>(Allocations::During(pass).count);
    }
};

}  // namespace

BENCHMARK(Album) {
    Garden game;
    // The flag is static and outlives this garden, so it is set before the album first opens and
    // cleared in the last line. Otherwise a benchmark that runs later in the same process would
    // still find it set.
    WikiCheatParams::unlockAll = true;
    const auto open = [&] { AppManager::wikiManager->ShowMainWiki(), game.Step(); };
    Compare("the frame in which the album opens, everything known", open, CopyScatteredThings(80'000), 2,
            [&] { game.CloseAll(); });

    // The last measured round may have left the album open or closed. Closing and opening it once
    // more gives one open album, which the lookup below needs, since it dereferences what it
    // finds.
    game.CloseAll(), open();
    ScrollView& scroll = *AppManager::dialogManager->FindDialog<MainWikiDialog>()->chainsTab->scroller;
    AtMost("allocations in 120 frames of scrolling it", game.AllocationsOfScrolling(scroll), 0, "");
    WikiCheatParams::unlockAll = false;
}

BENCHMARK(KeeperBook) {
    Garden game;
    // The counts at the end of the three commands, 6, 4 and 190, make up the 200 keepers that the
    // limit below speaks of.
    game.driver.Run("spawn Keeper_1_1 -2 0 6; spawn Keeper_1_2 -2 0 4; spawn Keeper_1_3 -2 0 190; wait 2");
    const auto open = [&] { AppManager::dragonBookManager->DoShow(), game.Step(); };
    Limit("the frame in which the book of 200 keepers opens", open, 1.05e-3, [&] { game.CloseAll(); });

    game.CloseAll(), open();
    ScrollView& scroll =
        *AppManager::dialogManager->FindDialog<DragonBookDialog>()->cardsPanel->dragonCards->scrollRect;
    AtMost("allocations in 120 frames of scrolling it", game.AllocationsOfScrolling(scroll), 0, "");
}

BENCHMARK(Hints) {
    Garden game;
    GameManager& world = *GameManager::current;
    world.Get<TerritoryKeyController>()->TryGetTerritoryKey("Gazebo")->revived = true;
    // Only kinds that cover a single cell are taken, so that the grid below can give each entity a
    // cell of its own.
    const EntityTypeList types = EntityFactory::Current().GetTypes([](const EntityDescription& each) {
        return each.mergeableInto && each.size == Vector2Int(1) && each.category != EntityCategory::Creature;
    });
    // The entities fill rows of 64 cells from column 100 on, and the kinds take turns. Number
    // 3999, the last, stands at column 131 of row 62.
    for (int i = 0; i < 4000; ++i) world.contentLayer->Create(types[i % types.size()], {100 + i % 64, i / 64, 0});

    // Switching the controller off and on ends the hint that the last round has picked.
    const auto prepare = [&] {
        world.Get<TooltipController>()->Deactivate();
        world.Get<TooltipController>()->Activate();
    };
    game.CloseAll();
    clocks.unixTime = clocks.unixTime + 60'000;
    Compare(
        "a round of the hints on 4,000 entities", [&] { world.Get<TooltipController>()->PushTooltip(); },
        CopyScatteredThings(4000), 2.6, prepare);
}
