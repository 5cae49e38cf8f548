/*
 * Measures what the frame loop adds to the work of 10,000 components, and what 10,000 routines
 * cost while they wait.
 */
#include "bench/Bench.h"
#include "engine/core/Frame.h"

namespace {

constexpr int many = 10'000;

struct Idle : Component {};
struct Counter : Component {
    void OnUpdate() override { ++count; }
    int count = 0;
};

Routine EveryFrame() {
    while (true) co_await NextFrame();
}
// The condition never holds, so this routine goes on waiting through the whole benchmark, as does
// the one below with its billion seconds.
Routine Ask() {
    co_await Until([] { return false; });
}
Routine Sleep() { co_await Seconds(1e9); }

}  // namespace

BENCHMARK(FrameUpdates) {
    Frame frame;
    std::vector<Component*> counters;
    for (int i = 0; i < many; ++i) {
        SceneObject& object = frame.Root().AddChild("object");
        object.Add<Idle>();  // has no hook, so it must cost nothing
        counters.push_back(&object.Add<Counter>());
    }
    // Makes the same virtual calls without the frame, so the ratio shows only what the frame adds.
    const auto plainLoop = [&] {
        for (Component* counter : counters) counter->OnUpdate();
    };
    Compare("a frame with 10,000 updating components", [&] { frame.Step(0.01); }, plainLoop, 1.7);
}

BENCHMARK(FrameRoutines) {
    Frame frame;
    RoutineHolder holder;
    Routine (*const kinds[])() = {EveryFrame, Ask, Sleep};
    for (int i = 0; i < many; ++i) holder.StartRoutine(kinds[i % std::size(kinds)]());
    Limit("a frame with 10,000 waiting routines", [&] { frame.Step(0.01); }, 108e-6);
}
