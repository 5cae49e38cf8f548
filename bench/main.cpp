#include <fmt/core.h>

#include <chrono>
#include <cstdio>

#include "bench/Bench.h"
#include "engine/core/Log.h"

namespace {

using Clock = std::chrono::steady_clock;

constexpr int leastRounds = 7;
constexpr std::chrono::seconds leastTime(1), mostTime(8);

int missed = 0;

double Time(const Work& work, const Work& prepare) {
    if (prepare) prepare();
    const auto start = Clock::now();
    work();
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// A busy machine disturbs many rounds in a row, so there are more of them until one has reached the goal.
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

}  // namespace

std::vector<const Benchmark*>& Benchmark::All() {
    static std::vector<const Benchmark*> all;
    return all;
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
    ForManyRounds([&] { best = std::min(best, Time(work, prepare)); }, [&] { return best <= mostSeconds; });
    Report(name, best, "budget", mostSeconds, 1);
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
        benchmark->run();
    }
    if (!found) fmt::print("No benchmark's name contains {}\n", wanted);
    if (missed) fmt::print("{} missed\n", missed);
    return found && !missed ? 0 : 1;
}
