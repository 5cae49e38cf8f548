#include <fcntl.h>
#include <fmt/core.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <memory>
#include <random>
#include <system_error>
#include <unordered_map>

#include "bench/Bench.h"
#include "engine/core/Log.h"
#include "engine/core/Task.h"

namespace {

using Clock = std::chrono::steady_clock;

constexpr int leastRounds = 7;
constexpr std::chrono::seconds leastTime(1), mostTime(30);

int missed = 0;

double WallTime() { return std::chrono::duration<double>(Clock::now().time_since_epoch()).count(); }

double ProcessorTime() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

// How long this thread was ready to run, and others ran instead. The file's second figure tells it, in nanoseconds.
double TimeInLine() {
    static const int file = open("/proc/thread-self/schedstat", O_RDONLY | O_CLOEXEC);
    char text[100] = {};
    if (pread(file, text, sizeof text - 1, 0) <= 0) return 0;
    return std::strtod(std::strchr(text, ' '), nullptr) / 1e9;
}

// Frames on the virtual clock wait for the workers. What the preparation has given them is no part of the work.
double Time(const Work& work, const Work& prepare = {}, int times = 1) {
    if (prepare) prepare();
    CollectFinishedTasks(true);
    const Stopwatch watch;
    for (int i = 0; i < times; ++i) work();
    return watch.Seconds() / times;
}

// A fixed piece of work like the game's own: small blocks of memory, look-ups, copies and sorting. It uses none of the
// game's code, so nothing that becomes slower there moves the budgets.
void MeasureOut() {
    constexpr unsigned count = 2200;
    std::vector<std::string> names;
    for (unsigned i = 0; i < count; ++i)
        names.push_back(fmt::format("{:08x}-a-name-as-long-as-an-id", i * 2654435761u));
    std::unordered_map<std::string, std::vector<int>> table;
    for (unsigned i = 0; i < count; ++i) table[names[i]].push_back(i);
    std::ranges::sort(names);
    int sum = 0;
    for (const std::string& name : names) sum += table.find(name)->second.front();
    Keep(sum);
}

// How long a second of the budgets is here and now: on the machine that they speak of, MeasureOut takes half a
// millisecond.
class Yardstick {
public:
    // Not before every short piece of work, which would find the caches empty each time, as the first of these does.
    void MeasureNowAndThen() {
        if (Clock::now() < next) return;
        for (int i = 0; i < 4; ++i) best = std::min(best, Time(MeasureOut));
        next = Clock::now() + std::chrono::milliseconds(2);
    }
    double Scale(double seconds) const { return seconds * best / 0.5e-3; }

private:
    double best = 1e9;
    Clock::time_point next;
};

// A busy machine disturbs many rounds in a row, at times for a quarter of a minute, so there are more of them until one
// has reached the goal.
void ForManyRounds(const Work& round, const std::function<bool()>& isReached) {
    const auto start = Clock::now();
    for (int rounds = 0; rounds < leastRounds || Clock::now() < start + (isReached() ? leastTime : mostTime); ++rounds)
        round();
}

std::string Show(double seconds) {
    return seconds < 1e-3 ? fmt::format("{:.2f} us", seconds * 1e6) : fmt::format("{:.2f} ms", seconds * 1e3);
}

void Report(std::string_view name, double took, std::string_view against, double floor, double mostRatio) {
    const bool reached = took <= floor * mostRatio;
    missed += !reached;
    fmt::print("{:58} {:>10}  {:6} {:>10}  ratio {:5.2f}  at most {:.2f}{}\n", name, Show(took), against, Show(floor),
               took / floor, mostRatio, reached ? "" : "  MISSED");
    std::fflush(stdout);
}

// In a process of its own, or what earlier benchmarks have left in memory would slow down short pieces of work. It ends
// without removing what is shared with the next ones.
void RunAlone(const Benchmark& benchmark) {
    const pid_t process = fork();
    if (process < 0) throw std::system_error(errno, std::generic_category(), "No process for the benchmark");
    if (process == 0) {
        missed = 0;
        benchmark.run();
        std::fflush(stdout);
        std::_Exit(missed);
    }
    int status = 0;
    waitpid(process, &status, 0);
    if (!WIFEXITED(status)) fmt::print("{} has crashed\n", benchmark.name);
    missed += WIFEXITED(status) ? WEXITSTATUS(status) : 1;
}

}  // namespace

Stopwatch::Stopwatch() : processor(ProcessorTime()), inLine(TimeInLine()), wall(WallTime()) {}

// The three clocks cannot be read at one moment, and another program may run in between. So the result is never less
// than the processor time, nor more than what the wall's clock says.
double Stopwatch::Seconds() const {
    const double seconds = WallTime() - wall;
    return std::min(seconds, std::max(seconds - (TimeInLine() - inLine), ProcessorTime() - processor));
}

std::vector<const Benchmark*>& Benchmark::All() {
    static std::vector<const Benchmark*> all;
    return all;
}

Work CopyScatteredThings(int count) {
    struct Thing {
        char text[128];
    };
    static constexpr int half = 250'000;
    static const std::vector<std::unique_ptr<Thing>> things = [] {
        std::vector<std::unique_ptr<Thing>> made(2 * half);
        for (auto& thing : made) thing = std::make_unique<Thing>();
        std::ranges::shuffle(made, std::mt19937());
        return made;
    }();
    return [count] {
        for (int i = 0; i < count; ++i) *things[i % half] = *things[half + i % half];
        Keep(things);
    };
}

void Compare(std::string_view name, const Work& work, const Work& floor, double mostRatio, const Work& prepare) {
    double bestWork = 1e9, bestFloor = 1e9;
    ForManyRounds(
        [&] {
            bestWork = std::min(bestWork, Time(work, prepare));
            bestFloor = std::min(bestFloor, Time(floor, prepare));
        },
        [&] { return bestWork <= bestFloor * mostRatio; });
    Report(name, bestWork, "floor", bestFloor, mostRatio);
}

void Limit(std::string_view name, const Work& work, double mostSeconds, const Work& prepare) {
    double best = 1e9;
    Yardstick yardstick;
    ForManyRounds(
        [&] {
            yardstick.MeasureNowAndThen();
            // Reading the clocks would disturb what is very short.
            const int times = prepare ? 1 : std::clamp(static_cast<int>(50e-6 / best), 1, 1000);
            best = std::min(best, Time(work, prepare, times));
        },
        [&] { return best <= yardstick.Scale(mostSeconds); });
    Report(name, best, "budget", yardstick.Scale(mostSeconds), 1);
}

void Limit(std::string_view name, double seconds, double mostSeconds) {
    Yardstick yardstick;
    ForManyRounds([&] { yardstick.MeasureNowAndThen(); }, [] { return true; });
    Report(name, seconds, "budget", yardstick.Scale(mostSeconds), 1);
}

void AtMost(std::string_view name, double measured, double most, std::string_view unit) {
    missed += measured > most;
    fmt::print("{:58} {:7.2f} {}  at most {:.2f}{}\n", name, measured, unit, most, measured > most ? "  MISSED" : "");
    std::fflush(stdout);
}

int main(int count, char** words) {
    // Hours of play in a few seconds, without a backend, warn again and again that no log can be uploaded.
    SetLogSink([](LogType type, std::string_view text) {
        if (type != LogType::Log && type != LogType::Warning) PrintAll(type, text);
    });
    const std::string_view wanted = count > 1 ? words[1] : "";
    bool found = false;
    for (const Benchmark* benchmark : Benchmark::All()) {
        if (benchmark->name.find(wanted) == wanted.npos) continue;
        found = true;
        RunAlone(*benchmark);
    }
    if (!found) fmt::print("No benchmark's name contains {}\n", wanted);
    if (missed) fmt::print("{} missed\n", missed);
    return found && !missed ? 0 : 1;
}
