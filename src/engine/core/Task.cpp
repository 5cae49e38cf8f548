#include "engine/core/Task.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/core/Log.h"

namespace {

std::mutex mutex;  // of all queues and of every job's end
std::condition_variable jobFinished;
std::vector<std::shared_ptr<Job>> open;  // keeps jobs alive, so that the main thread alone frees them

}  // namespace

struct Worker::Queue {
    std::deque<Job*> jobs;
    std::condition_variable changed;
    std::vector<std::thread> threads;
    bool closing = false;
};

void Job::Wait() {
    std::unique_lock lock(mutex);
    jobFinished.wait(lock, [this] { return finished; });
    done = true;
}

void Job::ThrowFailure() const {
    if (failure) std::rethrow_exception(failure);
}

Worker::Worker(int threadCount) : queue(std::make_unique<Queue>()) {
    for (int i = 0; i < threadCount; ++i) queue->threads.emplace_back([this] { Serve(); });
}

Worker::~Worker() {
    {
        const std::lock_guard lock(mutex);
        queue->closing = true;
    }
    queue->changed.notify_all();
    for (std::thread& thread : queue->threads) thread.join();
}

Worker& Worker::Shared() {
    static Worker shared(2);
    return shared;
}

void Worker::Enqueue(std::shared_ptr<Job> job) {
    {
        const std::lock_guard lock(mutex);
        queue->jobs.push_back(job.get());
    }
    open.push_back(std::move(job));
    queue->changed.notify_one();
}

void Worker::Serve() {
    std::unique_lock lock(mutex);
    while (true) {
        queue->changed.wait(lock, [this] { return queue->closing || !queue->jobs.empty(); });
        if (queue->jobs.empty()) return;
        Job& job = *queue->jobs.front();
        queue->jobs.pop_front();

        lock.unlock();
        try {
            job.Work();
        } catch (...) {
            job.failure = std::current_exception();
        }
        lock.lock();
        job.finished = true;
        jobFinished.notify_all();
    }
}

void CollectFinishedTasks(bool waitForAll) {
    if (open.empty()) return;
    {
        std::unique_lock lock(mutex);
        if (waitForAll) jobFinished.wait(lock, [] { return std::ranges::all_of(open, &Job::finished); });
        for (const auto& job : open) job->done = job->finished;
    }
    // Logging may start new jobs.
    for (std::shared_ptr<Job>& job : std::exchange(open, {}))
        if (!job->done) open.push_back(std::move(job));
        else if (job.use_count() == 1) Guard([&] { job->ThrowFailure(); });
}
