#pragma once

#include <functional>
#include <string_view>
#include <vector>

// A benchmark sets its scene and then measures. Each measurement prints a line, the best of many rounds. A goal leaves
// a third more than the work takes, so that noise passes and what has become slower by half does not.
//
//     BENCHMARK(Updates) {
//         Compare("10,000 updates", [&] { frame.Step(0); }, [&] { PlainLoop(); }, 2);
//     }
#define BENCHMARK(Name)                                             \
    static void Benchmark##Name();                                  \
    static const Benchmark benchmark##Name(#Name, Benchmark##Name); \
    static void Benchmark##Name()

struct Benchmark {
    Benchmark(std::string_view name, void (*run)()) : name(name), run(run) { All().push_back(this); }
    static std::vector<const Benchmark*>& All();

    std::string_view name;
    void (*run)();
};

using Work = std::function<void()>;

// The time that has passed since it was made, also while waiting for the disk or a lock. What other programs have taken
// of this thread's processor does not count.
class Stopwatch {
public:
    Stopwatch();
    double Seconds() const;

private:
    double processor, inLine, wall;
};

// The work and its floor run in turn, so that a busy machine slows both. `prepare` runs before each, unmeasured.
void Compare(std::string_view name, const Work& work, const Work& floor, double mostRatio, const Work& prepare = {});
// A floor for work that goes through thousands of scattered things. Such work waits for the memory, which other
// programs slow down more than the processor. The count makes the floor about as long as the work, or it alone would
// find quiet moments.
Work CopyScatteredThings(int count);

// Against a budget of time instead of a floor. The budget is longer on a slower machine, in which other programs may
// take part: a fixed piece of work that runs in turn with this one says how much.
void Limit(std::string_view name, const Work& work, double mostSeconds, const Work& prepare = {});
// The same for what a benchmark has timed by itself.
void Limit(std::string_view name, double seconds, double mostSeconds);
// For a figure that is no time, such as bytes.
void AtMost(std::string_view name, double measured, double most, std::string_view unit);

// Keeps the compiler from dropping what is only computed to be measured.
template <class T>
void Keep(const T& value) {
    asm volatile("" : : "r"(&value) : "memory");
}
