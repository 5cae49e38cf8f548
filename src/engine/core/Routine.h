#pragma once

#include <coroutine>
#include <exception>
#include <list>
#include <optional>
#include <utility>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Ref.h"

class RoutineHolder;
struct RoutinePromise;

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

    // Any routine's coroutine, whatever it hands back.
    struct Handle {
        Handle() = default;
        template <class Promise>
        Handle(std::coroutine_handle<Promise> handle) : coroutine(handle), promise(&handle.promise()) {}
        explicit operator bool() const { return promise; }
        const RoutineHolder& Holder() const;  // with which the whole routine will end

        std::coroutine_handle<> coroutine;
        RoutinePromise* promise = nullptr;
    };

    explicit Routine(Handle handle) : handle(handle) {}
    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    ~Routine() {
        if (handle) handle.coroutine.destroy();
    }

    // Awaiting a routine runs it as a part of the one that awaits; if it never waits, no frame passes.
    bool await_ready() const { return false; }
    void await_suspend(Handle outer) const;
    void await_resume() const;

protected:
    friend struct RunningRoutine;
    Handle handle;
};

// A routine that hands a value back to the one that awaits it. When it is only started, the value is dropped.
//
//     RoutineOf<bool> Shop::Confirm() { ...; co_return true; }
//     if (co_await Confirm()) Buy();
template <class T>
class [[nodiscard]] RoutineOf : public Routine {
public:
    struct promise_type;
    using Routine::Routine;

    T await_resume() const {
        Routine::await_resume();
        return std::move(*static_cast<promise_type*>(handle.promise)->value);
    }
};

// Both start the routines in order and run them side by side. They stop together: when the awaiting routine is stopped,
// and when one of them throws, which is thrown on to the awaiting one.
//
//     co_await AllOf(FadeOut(), FlyHome());                       // goes on when the last has ended
//     if (co_await FirstOf(WaitForTap(), Doze()) == 1) Hint();  // gives the place of the first that ends
Routine AllOf(std::vector<Routine> routines);
RoutineOf<int> FirstOf(std::vector<Routine> routines);

template <class... Routines>
std::vector<Routine> RoutineList(Routines... routines) {
    std::vector<Routine> list;
    (list.push_back(std::move(routines)), ...);
    return list;
}
template <class... More>
Routine AllOf(Routine first, More... more) {
    return AllOf(RoutineList(std::move(first), std::move(more)...));
}
template <class... More>
RoutineOf<int> FirstOf(Routine first, More... more) {
    return FirstOf(RoutineList(std::move(first), std::move(more)...));
}

// A started routine with everything it awaits. A reference to it answers none once it has ended.
struct RunningRoutine;
using RoutineRef = Ref<RunningRoutine>;

class RoutineHolder : public ErrorSource {
public:
    RoutineHolder();
    virtual ~RoutineHolder();

    RoutineRef StartRoutine(Routine routine);
    // A routine may stop itself: it runs on to its next wait and vanishes there.
    void StopRoutine(RoutineRef routine);
    void StopRoutines();
    bool HasRoutines() const;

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

struct RoutinePromise {
    RunningRoutine* running = nullptr;
    Routine::Handle outer;  // awaits this one
    std::exception_ptr failure;

    std::suspend_always initial_suspend() const noexcept { return {}; }
    std::suspend_always final_suspend() const noexcept { return {}; }
    void unhandled_exception() { failure = std::current_exception(); }
};

struct Routine::promise_type : RoutinePromise {
    Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
    void return_void() const {}
};

template <class T>
struct RoutineOf<T>::promise_type : RoutinePromise {
    std::optional<T> value;

    RoutineOf get_return_object() { return RoutineOf(std::coroutine_handle<promise_type>::from_promise(*this)); }
    void return_value(T result) { value.emplace(std::move(result)); }
};

// The frame calls these at their fixed places.
void CollectDueRoutines();  // everyone whose wait may end in this frame
void ResumeRoutines();      // in the order in which they were started
void ResumeRoutinesAtEndOfFrame();
void ForgetWaitingRoutines();  // when the game ends
