#include "engine/core/Routine.h"

#include <algorithm>
#include <cassert>

#include "engine/core/Log.h"
#include "engine/core/ScopeExit.h"

struct RunningRoutine : Referable {
    RunningRoutine(RoutineHolder& holder, Routine routine);

    void Resume();
    bool MayGoOn();
    void Run();
    void Stop();
    void End();

    const std::uint64_t order;  // of start
    RoutineHolder& holder;
    std::list<RunningRoutine>::iterator place;
    Routine outermost;
    Routine::Handle innermost;       // none once all have ended
    Condition* condition = nullptr;  // of the present wait, if it has one
    bool waits = false;
    bool busy = false;  // its own code is running
    bool stopped = false;
};

namespace {

struct Waiter {
    std::uint64_t order;
    RoutineRef routine;
};

struct Sleeper {
    double due;
    Waiter waiter;
};

std::uint64_t started = 0;
std::vector<Waiter> nextFrame;
std::vector<Waiter> thisFrame;
std::vector<Waiter> endOfFrame;
std::vector<Sleeper> sleepers[4];  // by clock; heaps with the next to wake in front

Waiter Suspend(RunningRoutine& routine, Condition* condition = nullptr) {
    routine.waits = true;
    routine.condition = condition;
    return {routine.order, &routine};
}

void ResumeAll(std::vector<Waiter>& waiters) {
    const auto inOrder = &Waiter::order;
    if (!std::ranges::is_sorted(waiters, {}, inOrder)) std::ranges::sort(waiters, {}, inOrder);
    for (const Waiter& waiter : waiters)
        if (RunningRoutine* routine = waiter.routine.Get()) routine->Resume();
    waiters.clear();
}

}  // namespace

RunningRoutine::RunningRoutine(RoutineHolder& holder, Routine routine)
    : order(++started), holder(holder), outermost(std::move(routine)), innermost(outermost.handle) {
    innermost.promise->running = this;
}

void RunningRoutine::Resume() {
    busy = true;
    if (MayGoOn() && !stopped) Run();
    busy = false;
    if (stopped || !innermost) End();
}

bool RunningRoutine::MayGoOn() {
    if (!condition) return true;
    try {
        if (condition->Holds()) return true;
        nextFrame.push_back(Suspend(*this, condition));
    } catch (...) {
        LogException(&holder);
        stopped = true;
    }
    return false;
}

// Routines that are awaited begin and end in this loop, so nesting costs neither frames nor stack.
void RunningRoutine::Run() {
    waits = false;
    while (innermost && !waits) {
        const Routine::Handle current = innermost;
        current.coroutine.resume();
        if (current.coroutine.done()) innermost = current.promise->outer;
    }
    if (innermost) return;
    if (const std::exception_ptr failure = outermost.handle.promise->failure)
        Guard([&] { std::rethrow_exception(failure); }, &holder);
}

void RunningRoutine::Stop() {
    Expire();
    stopped = true;
    if (!busy) End();
}

void RunningRoutine::End() {
    // Nothing finds it any more when the destructors of its locals start and stop others.
    Expire();
    std::list<RunningRoutine> ended;
    ended.splice(ended.end(), holder.routines, place);
}

const RoutineHolder& Routine::Handle::Holder() const { return promise->running->holder; }

void Routine::await_suspend(Handle outer) const {
    handle.promise->outer = outer;
    handle.promise->running = outer.promise->running;
    handle.promise->running->innermost = handle;
}

void Routine::await_resume() const {
    if (handle.promise->failure) std::rethrow_exception(handle.promise->failure);
}

RoutineHolder::RoutineHolder() = default;

RoutineHolder::~RoutineHolder() {
    StopRoutines();
    assert(routines.empty() && "destroyed by its own routine: retire it instead");
}

RoutineRef RoutineHolder::StartRoutine(Routine routine) {
    if (!MayRunRoutines()) return {};
    RunningRoutine& running = routines.emplace_back(*this, std::move(routine));
    running.place = std::prev(routines.end());
    const RoutineRef reference = &running;
    running.Resume();
    return reference;
}

void RoutineHolder::StopRoutine(RoutineRef routine) {
    if (routine) routine->Stop();
}

bool RoutineHolder::HasRoutines() const { return !routines.empty(); }

void RoutineHolder::StopRoutines() {
    // Stopping runs destructors, which may start and stop others: look anew each time.
    const auto next = [this] { return std::ranges::find(routines, false, &RunningRoutine::stopped); };
    for (auto routine = next(); routine != routines.end(); routine = next()) routine->Stop();
}

void NextFrame::await_suspend(Routine::Handle handle) const { nextFrame.push_back(Suspend(*handle.promise->running)); }

void EndOfFrame::await_suspend(Routine::Handle handle) const {
    endOfFrame.push_back(Suspend(*handle.promise->running));
}

void At::await_suspend(Routine::Handle handle) const {
    auto& heap = sleepers[clock];
    // A routine that was stopped in a long wait leaves its entry behind. Those go before the heap would grow.
    if (heap.size() == heap.capacity()) {
        std::erase_if(heap, [](const Sleeper& sleeper) { return !sleeper.waiter.routine; });
        std::ranges::make_heap(heap, std::ranges::greater(), &Sleeper::due);
        heap.reserve(heap.size() + heap.size() / 4);  // or a heap that stays nearly full would be swept at every wait
    }
    heap.push_back({due, Suspend(*handle.promise->running)});
    std::ranges::push_heap(heap, std::ranges::greater(), &Sleeper::due);
}

void Condition::await_suspend(Routine::Handle handle) { nextFrame.push_back(Suspend(*handle.promise->running, this)); }

bool Completion::Awaiter::await_ready() {
    completed = completion.state == State::Completed;
    return completion.HasEnded();
}

void Completion::Awaiter::await_suspend(Routine::Handle handle) {
    completion.waiting.push_back({Suspend(*handle.promise->running).routine, this});
}

void Completion::End(State end) {
    if (HasEnded()) return;
    state = end;
    // A routine that resumes here may destroy this object.
    for (const Waiting& each : std::exchange(waiting, {})) {
        RunningRoutine* routine = each.routine.Get();
        if (!routine) continue;
        each.awaiter->completed = end == State::Completed;
        routine->Resume();
    }
}

Completion::~Completion() {
    for (const Waiting& each : waiting)
        if (RunningRoutine* routine = each.routine.Get()) nextFrame.push_back(Suspend(*routine));
}

namespace {

// Holds the routines of one AllOf or FirstOf. It is retired instead of deleted, because the routine that ends it is
// still running at that moment.
struct Group : Referable, RoutineHolder {
    Routine RunMember(Routine member, int place) {
        const ScopeExit count([&] {
            if (!ended.HasEnded()) lastPlace = place;
            if (--awaited == 0 || failure) ended.Complete();
        });
        try {
            co_await member;
        } catch (...) {
            failure = std::current_exception();
        }
    }

    int awaited = 0;
    int lastPlace = -1;
    std::exception_ptr failure;
    Completion ended;
};

// Ends when `awaited` of the routines have ended, and gives the place of the last of those.
RoutineOf<int> RunGroup(std::vector<Routine> routines, int awaited) {
    if (routines.empty()) co_return -1;
    auto group = std::make_unique<Group>();
    const ScopeExit stop([&] {
        group->StopRoutines();
        Retire(std::move(group));
    });
    group->awaited = awaited;
    for (int place = 0; place < std::ssize(routines) && !group->ended.HasEnded(); ++place)
        group->StartRoutine(group->RunMember(std::move(routines[place]), place));
    co_await group->ended;
    if (group->failure) std::rethrow_exception(group->failure);
    co_return group->lastPlace;
}

}  // namespace

Routine AllOf(std::vector<Routine> routines) {
    const int count = static_cast<int>(routines.size());
    return RunGroup(std::move(routines), count);
}

RoutineOf<int> FirstOf(std::vector<Routine> routines) { return RunGroup(std::move(routines), 1); }

void CollectDueRoutines() {
    std::swap(thisFrame, nextFrame);
    const double now[] = {clocks.real.value, clocks.engine.value, clocks.game.value,
                          static_cast<double>(clocks.unixTime.value)};
    for (int clock = 0; clock < 4; ++clock) {
        auto& heap = sleepers[clock];
        while (!heap.empty() && heap.front().due <= now[clock]) {
            thisFrame.push_back(heap.front().waiter);
            std::ranges::pop_heap(heap, std::ranges::greater(), &Sleeper::due);
            heap.pop_back();
        }
    }
}

void ResumeRoutines() { ResumeAll(thisFrame); }

void ResumeRoutinesAtEndOfFrame() {
    std::swap(thisFrame, endOfFrame);
    ResumeAll(thisFrame);
}

void ForgetWaitingRoutines() {
    for (auto& heap : sleepers) heap.clear();
    nextFrame.clear();
    endOfFrame.clear();
}
