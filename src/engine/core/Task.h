#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <variant>

// Work for another thread: packing a save, writing a record. It gets all it needs by value and touches nothing of the
// scene, not even a Ref or an Event.
//
//     const Task<std::string> packing = RunOnWorker([text = std::move(text)] { return Gzip(text); });
//     co_await Until([&] { return packing.IsDone(); });
//     Store(packing.Result());
//
// A task is done from the beginning of a frame on, never in the middle of one. On the virtual clock that is always the
// next frame, so a run repeats exactly. Dropping a task does not stop its work.
class Job {
public:
    virtual ~Job() = default;

    bool IsDone() const { return done; }
    bool Failed() const { return done && failure; }
    void Wait();
    void ThrowFailure() const;

private:
    friend class Worker;
    friend void CollectFinishedTasks(bool waitForAll);
    virtual void Work() = 0;

    std::exception_ptr failure;
    bool finished = false;  // as the worker knows it
    bool done = false;      // as the main thread knows it
};

template <class T>
struct JobWithResult : Job {
    std::optional<std::conditional_t<std::is_void_v<T>, std::monostate, T>> result;
};

template <class T = void>
class Task {
public:
    Task() = default;  // no work, and so done
    explicit Task(std::shared_ptr<JobWithResult<T>> job) : job(std::move(job)) {}

    bool IsDone() const { return !job || job->IsDone(); }
    bool Failed() const { return job && job->Failed(); }

    // Holds the main thread until the work is done: for the end of the program.
    void Wait() const {
        if (job) job->Wait();
    }

    // Waits if it must, and throws what the work threw.
    auto& Result() const {
        job->Wait();
        job->ThrowFailure();
        return *job->result;
    }

private:
    std::shared_ptr<JobWithResult<T>> job;
};

// Threads with one queue. A worker with one thread does its jobs one after another, in the order in which they came.
// It finishes all of them before it goes.
class Worker {
public:
    explicit Worker(int threadCount = 1);
    ~Worker();

    static Worker& Shared();

    template <class Callback, class T = std::invoke_result_t<Callback&>>
    Task<T> Run(Callback callback) {
        auto job = std::make_shared<JobOf<T, Callback>>(std::move(callback));
        Enqueue(job);
        return Task<T>(std::move(job));
    }

private:
    template <class T, class Callback>
    struct JobOf final : JobWithResult<T> {
        explicit JobOf(Callback callback) : callback(std::move(callback)) {}
        void Work() override {
            if constexpr (std::is_void_v<T>) callback(), this->result.emplace();
            else this->result.emplace(callback());
        }
        Callback callback;
    };

    void Enqueue(std::shared_ptr<Job> job);
    void Serve();

    struct Queue;
    std::unique_ptr<Queue> queue;
};

template <class Callback>
auto RunOnWorker(Callback callback) {
    return Worker::Shared().Run(std::move(callback));
}

// The frame calls this at its beginning. The failure of a task that nobody holds any more is logged.
void CollectFinishedTasks(bool waitForAll);
