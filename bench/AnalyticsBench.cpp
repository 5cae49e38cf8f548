/*
 * Measures what it costs the game to report two events, a merge and a purchase, in a program that
 * runs offline with production analytics switched on. Each piece of work builds its event with all
 * parameters and sends it. Between the rounds the program advances by one frame, which is not
 * measured.
 */
#include "analytics/SessionTracker.h"
#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "bench/Bench.h"
#include "game/data/EntityType.h"
#include "tests/driver/Driver.h"
#include "tests/fixtures/TempFolder.h"

using namespace App;

BENCHMARK(Analytics) {
    const TempFolder player;
    Driver driver({.data = player.path, .offline = true, .config = R"({"productionAnalytics": true})"}, [](auto&) {});
    // The session gets its id only some time after the start. Waiting for it makes all rounds
    // alike, as none of them runs without a session.
    driver.WaitUntil("a session", [] { return !AppManager::session->Id().empty(); });
    // Passed as the preparation, so whatever sending leaves for a later frame does not count in
    // the figure.
    const auto nextFrame = [&] { driver.program.Advance(Program::virtualFrameTime); };

    const Game::EntityTypeList drop{"Pine_1", "Pine_1"};
    const std::vector<Vector3Int> cells{{1, 1, 0}, {1, 2, 0}, {2, 2, 0}, {3, 2, 0}, {3, 3, 0}};
    const auto merge = [&] {
        PVAnalyticsEvent(AEvent::merge, {{"item", "Pine_0"},
                                         {"itemLevel", 0},
                                         {"count", 5},
                                         {"type", "drag"},
                                         {"score", 10},
                                         {"drop", drop},
                                         {"cells", cells}})
            .Send();
    };
    Limit("reporting a merge of five", merge, 12.5e-6, nextFrame);

    // The price is parsed once, when the lambda is made, so the limit covers the event and not the
    // parsing.
    const auto purchase = [price = Decimal::Parse("4.99")] {
        PVAnalyticsEvent(AEvent::transactionComplete, {{"item", "gems"},
                                                       {"contentType", "pack"},
                                                       {"productId", "gems_100"},
                                                       {"receipt", "receipt"},
                                                       {"transactionId", "1"},
                                                       {"price", price},
                                                       {"revenue", price},
                                                       {"currency", "EUR"}})
            .Send();
    };
    Limit("reporting a purchase to all that take it", purchase, 15e-6, nextFrame);
}
