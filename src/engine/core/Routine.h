#pragma once

#include <coroutine>
#include <exception>
#include <list>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/core/Ref.h"

// A routine is a piece of the game that takes several frames, written as one function:
//
//     Routine Chest::Open() {
//         const Busy busy(*this);                 // given back however the routine ends
//         co_await PlaySplash();                  // another routine
//         co_await Seconds(0.5);
//         co_await Until([this] { return lid.IsUp(); });
//         OpenedEvent.Raise();
//     }
//
// Starting runs the first step inside the call. A routine belongs to a holder and ends with it; ending it early
// destroys its locals, innermost first. A failure ends the routine with all that await it, unless one catches it.
//
// Arguments are taken by value, and a lambda with captures is never a routine: both would be gone at the first wait.
class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    explicit Routine(Handle handle) : handle(handle) {}
    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    ~Routine() {
        if (handle) handle.destroy();
    }

    // Awaiting a routine runs it as a part of the one that awaits; if it never waits, no frame passes.
    bool await_ready() const { return false; }
    void await_suspend(Handle outer) const;
    void await_resume() const;

private:
    friend struct RunningRoutine;
    Handle handle;
};

// A started routine with everything it awaits. A reference to it answers none once it has ended.
struct RunningRoutine;
using RoutineRef = Ref<RunningRoutine>;

class RoutineHolder {
public:
    RoutineHolder();
    virtual ~RoutineHolder();

    RoutineRef StartRoutine(Routine routine);
    // A routine may stop itself: it runs on to its next wait and vanishes there.
    void StopRoutine(RoutineRef routine);
    void StopRoutines();

private:
    virtual bool MayRunRoutines() const { return true; }

    friend struct RunningRoutine;
    std::list<RunningRoutine> routines;
};

struct Wait {
    bool await_ready() const { return false; }
    void await_resume() const {}
};

struct NextFrame : Wait {
    void await_suspend(Routine::Handle handle) const;
};

// After the frame was drawn.
struct EndOfFrame : Wait {
    void await_suspend(Routine::Handle handle) const;
};

// The first frame in which the moment's own clock has reached it.
class At : public Wait {
public:
    explicit At(RealMoment moment) : clock(0), due(moment.value) {}
    explicit At(EngineMoment moment) : clock(1), due(moment.value) {}
    explicit At(GameMoment moment) : clock(2), due(moment.value) {}
    explicit At(UnixMoment moment) : clock(3), due(static_cast<double>(moment.value)) {}
    void await_suspend(Routine::Handle handle) const;

private:
    int clock;
    double due;
};

inline At Seconds(double seconds) { return At(clocks.engine + seconds); }
inline At GameSeconds(double seconds) { return At(clocks.game + seconds); }
inline At RealSeconds(double seconds) { return At(clocks.real + seconds); }

// Until(condition) asks once a frame, first in the next one.
class Condition : public Wait {
public:
    void await_suspend(Routine::Handle handle);
    virtual bool Holds() = 0;

protected:
    ~Condition() = default;
};

template <class Callback>
class Until final : public Condition {
public:
    explicit Until(Callback callback) : callback(std::move(callback)) {}
    bool Holds() override { return callback(); }

private:
    Callback callback;
};

// Something that ends once: a flight, a dialog, a request. Who awaits it goes on inside the call that ends it and
// learns whether it was completed. One that is destroyed before its end counts as cancelled from the next frame on.
class Completion {
public:
    Completion() = default;
    Completion(const Completion&) = delete;
    Completion& operator=(const Completion&) = delete;
    ~Completion();

    void Complete() { End(State::Completed); }
    void Cancel() { End(State::Cancelled); }
    bool HasEnded() const { return state != State::Open; }

    struct Awaiter {
        Completion& completion;
        bool completed = false;

        bool await_ready();
        void await_suspend(Routine::Handle handle);
        bool await_resume() const { return completed; }
    };
    Awaiter operator co_await() { return {*this}; }

private:
    enum class State { Open, Completed, Cancelled };
    struct Waiting {
        RoutineRef routine;
        Awaiter* awaiter;
    };

    void End(State end);

    State state = State::Open;
    std::vector<Waiting> waiting;
};

struct Routine::promise_type {
    RunningRoutine* running = nullptr;
    Handle outer;  // awaits this one
    std::exception_ptr failure;

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    std::suspend_always final_suspend() const noexcept { return {}; }
    void return_void() const {}
    void unhandled_exception() { failure = std::current_exception(); }
};

// The frame calls these at their fixed places.
void CollectDueRoutines();  // everyone whose wait may end in this frame
void ResumeRoutines();      // in the order in which they were started
void ResumeRoutinesAtEndOfFrame();
void ForgetWaitingRoutines();  // when the game ends
