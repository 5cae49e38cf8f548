/*
 * Measures a frame of twenty live events that have nothing to do, in time and in allocations.
 */
#include <list>

#include "bench/Bench.h"
#include "events/LiveEvent.h"
#include "framework/utils/TimeTools.h"
#include "tests/fixtures/Allocations.h"
#include "tests/fixtures/ServerClock.h"

using namespace App;

// Half of them are active, and half wait for the player.
BENCHMARK(LiveEvents) {
    const ScriptedServerClock server;
    // A list never moves its elements, so a reference to a state stays valid while more are added.
    std::list<EventSaveState> states;
    std::list<LiveEvent> events;
    for (int i = 0; i < 20; ++i) {
        states.push_back({.wasConditionsSuccessful = i % 2 == 0});
        events.emplace_back(EventConfig{{.duration = Orvalib::TimeTools::DAY}}, states.back(), server, false).Play();
    }
    const auto frame = [&] {
        for (LiveEvent& event : events) event.Update();
    };
    // Changes of the first frames must be over before the measuring starts.
    for (int i = 0; i < 3; ++i) frame();
    Limit("a frame of twenty events in which none changes", frame, 0.562e-6);
    AtMost("what that frame allocates", Allocations::During(frame).count, 0, "blocks");
}
