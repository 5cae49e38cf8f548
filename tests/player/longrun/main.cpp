// The long run: the test player plays the shipped game from a new profile, three visits a day, for months.

#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>

#include "tests/driver/Driver.h"
#include "tests/fixtures/TempFolder.h"
#include "tests/player/longrun/Diary.h"
#include "tests/player/longrun/Visit.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* usage = R"(long-run [OPTION...]
Plays the game by touches, three visits a day, for 60 days and on until the story and the events have ended.
  --seed NUMBER      lets another player play (1)
  --story            ends with the story, or where that stands still for a week, and names the wish; short visits
  --pays             the player buys everything, and checks each delivery
  --accidents        kills, a backend that is gone, a wrong clock, other windows and languages; nothing may be lost
  --days NUMBER      ends after this day, and judges only by faults
  --minutes NUMBER   of each visit (13)
  --keep DAY,DAY...  keeps the data folder of these evenings as day-DAY; 0 keeps every one
  --into FOLDER      where to keep them, and the folders from before faults (long-run-SEED among the temporary files)
  --from FOLDER      goes on from a copy of a kept folder
  --visits NUMBER    ends after so many visits, and judges only by faults
  --go-on            plays on after a fault
  --warnings         prints the game's warnings too
  --aloud            tells each deed
The driver opens a kept folder at its own time, and changes it: driver --data COPY --backend local "start; ..."
)";

constexpr int leastDays = 60, mostDays = 120;
constexpr double minutesForStory = 8;
constexpr int mostFaultsInRow = 5;  // visits, after which playing on brings nothing

struct Options {
    VisitPlan visit;
    int seed = 1;
    int days = 0, visits = 0;  // 0: to the end
    std::vector<int> keptDays;
    fs::path into, from;
    bool story = false, pays = false, accidents = false;
    bool goesOn = false, warns = false, help = false;
};

Options ReadOptions(const Arguments& arguments) {
    Options options;
    for (std::size_t at = 0; at < arguments.words.size(); ++at) {
        const std::string& word = arguments.words[at];
        if (word == "--seed") options.seed = arguments.Get<int>(++at);
        else if (word == "--story") options.story = true, options.visit.minutes = minutesForStory;
        else if (word == "--pays") options.pays = true;
        else if (word == "--accidents") options.accidents = true;
        else if (word == "--days") options.days = arguments.Get<int>(++at);
        else if (word == "--visits") options.visits = arguments.Get<int>(++at);
        else if (word == "--minutes") options.visit.minutes = arguments.Get<double>(++at);
        else if (word == "--keep") options.keptDays = arguments.Get<std::vector<int>>(++at);
        else if (word == "--into") options.into = arguments.Get(++at);
        else if (word == "--from") options.from = arguments.Get(++at);
        else if (word == "--go-on") options.goesOn = true;
        else if (word == "--warnings") options.warns = true;
        else if (word == "--aloud") options.visit.aloud = true;
        else if (word == "--help") options.help = true;
        else throw std::invalid_argument("There is no option " + word);
    }
    return options;
}

void CopyFolder(const fs::path& from, const fs::path& to) {
    fs::remove_all(to);
    fs::create_directories(to);
    fs::copy(from, to, fs::copy_options::recursive);
}

// The backend never reads these again, and they would be most of every copy.
void DropJournals(const fs::path& data) {
    for (const char* journal : {"requests", "analytics", "loading", "fps"})
        fs::remove(data / "backend" / fmt::format("{}.jsonl", journal));
}

// In a process of its own, so that nothing but the disk leads from one run to the next. Gives its wait status.
int RunProgram(const VisitPlan& plan) {
    const pid_t process = fork();
    if (process < 0) throw std::system_error(errno, std::generic_category(), "No process for the visit");
    if (process == 0) {
        PlayVisit(plan);
        std::exit(0);
    }
    int status = 0;
    while (waitpid(process, &status, 0) < 0 && errno == EINTR) {
    }
    DropJournals(plan.data);
    return status;
}

// Starts the program again after each kill, and gives the diary after the visit.
Diary PlayWholeVisit(const VisitPlan& plan) {
    for (Diary before = Diary::Read(plan.data);;) {
        const int status = RunProgram(plan);
        Diary diary = Diary::Read(plan.data);
        if (diary.restarts > before.restarts) {
            before = std::move(diary);
            continue;
        }
        if (status == 0) return diary;

        diary.faults.push_back(WIFSIGNALED(status)
                                   ? fmt::format("The game has crashed: {}", strsignal(WTERMSIG(status)))
                                   : fmt::format("The game has ended with {}", WEXITSTATUS(status)));
        diary.testimony = {};
        if (diary.visits == before.visits) diary.EndVisit();
        diary.Write(plan.data);
        return diary;
    }
}

bool IsOver(const Options& options, const Diary& diary, int visitsPlayed) {
    if (options.visits > 0) return visitsPlayed >= options.visits;
    const int daysPlayed = diary.visits / Diary::visitsPerDay;
    if (options.days > 0) return daysPlayed >= options.days;
    if (options.story) return diary.story.IsComplete() || !diary.StandingWish().empty();
    const bool isEvening = diary.visits % Diary::visitsPerDay == 0;
    return isEvening && daysPlayed >= (diary.IsAllPlayed() ? leastDays : mostDays);
}

bool Run(Options options) {
    const TempFolder work;
    const fs::path data = options.visit.data = work.path / "data", before = work.path / "before";
    fs::create_directories(data);
    if (options.from.empty()) Diary{.seed = options.seed}.Write(data);
    else CopyFolder(options.from, data);
    Diary diary = Diary::Read(data);
    diary.purchases.pays |= options.pays;
    diary.hasAccidents |= options.accidents;
    diary.Write(data);
    if (options.into.empty()) options.into = fs::temp_directory_path() / fmt::format("long-run-{}", diary.seed);

    for (int played = 0, faultsInRow = 0; !IsOver(options, diary, played); ++played) {
        const int day = diary.Day(), visit = diary.visits % Diary::visitsPerDay + 1;
        const std::size_t knownFaults = diary.faults.size();
        CopyFolder(data, before);
        diary = PlayWholeVisit(options.visit);

        if (diary.faults.size() > knownFaults) {
            const fs::path kept = options.into / fmt::format("before-day-{}-visit-{}", day, visit);
            CopyFolder(before, kept);
            fmt::print("FAULT on day {}, visit {}:\n{}\nTo see it again: --from {} --visits 1 --aloud\n", day, visit,
                       fmt::join(std::span(diary.faults).subspan(knownFaults), "\n"), kept.string());
            if (!options.goesOn || ++faultsInRow == mostFaultsInRow) return false;
        } else {
            faultsInRow = 0;
        }
        if (visit < Diary::visitsPerDay) continue;
        fmt::print("{}\n", diary.LineOf(day));
        if (std::ranges::count(options.keptDays, day) || std::ranges::count(options.keptDays, 0))
            CopyFolder(data, options.into / fmt::format("day-{}", day));
    }
    diary.PrintAccidents();
    if (const std::string wish = diary.StandingWish(); !wish.empty())
        fmt::print("The story stands still at {}\n", wish);
    if (options.story) return diary.faults.empty() && diary.StandingWish().empty();
    if (options.days > 0 || options.visits > 0) return diary.faults.empty();
    return diary.PrintVerdict(options.visit.minutes);
}

}  // namespace

int main(int count, char** words) try {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // or each visit's process would print again what was waiting
    const Options options = ReadOptions({{words + 1, words + count}});
    if (!options.warns) SetLogSink([](LogType, std::string_view) {});  // errors are told as faults
    if (options.help) fmt::print("{}", usage);
    return options.help || Run(options) ? 0 : 1;
} catch (const std::exception& failure) {
    fmt::print(stderr, "{}\n", failure.what());
    return 1;
}
