#include "engine/device/Files.h"
#include "framework/logs/Trackers.h"
#include "framework/modules/LoadingTracker.h"
#include "tests/fixtures/FullDisk.h"
#include "tests/support/ServerTest.h"

namespace fs = std::filesystem;
using namespace Orvalib;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

namespace {

template <class Data>
struct Record {
    std::string userId;
    AppState context;
    Data data;
    FIELDS(Record, userId, context, data)
};

struct InTheGarden : BaseAppStateTracker {
    AppState State() const override { return {"Garden"}; }
    std::optional<std::string> UserId() const override { return "gardener"; }
};

struct SystemLogTest : ServerTest {
    template <class Data>
    std::vector<Record<Data>> Arrived(std::string_view kind) const {
        std::vector<Record<Data>> records;
        for (const std::string& line : backend.Records(kind)) ReadJson(records.emplace_back(), line, kind);
        return records;
    }
    Lines ArrivedErrors() const {
        Lines messages;
        for (const auto& record : Arrived<BugTracker::ErrorInfo>("error")) messages.push_back(record.data.message);
        return messages;
    }
    void Fail(std::string_view message) {
        LogError("{}", message);
        log.TakeErrors();
    }
    std::set<fs::path> Packages() const { return {fs::directory_iterator(data.path / "files/errors"), {}}; }
};

TEST_F(SystemLogTest, AnErrorArrivesWithTheTenLinesBeforeIt) {
    Start<BugTracker, InTheGarden>();
    Settle();
    for (int line = 1; line <= 12; ++line) LogWarning("{}", line);
    Fail("first");
    Guard([] { throw std::runtime_error("second"); });
    log.TakeErrors();
    Wait(6);

    const auto records = Arrived<BugTracker::ErrorInfo>("error");
    ASSERT_THAT(records, SizeIs(2));
    EXPECT_EQ(records[0].userId, "gardener");
    EXPECT_EQ(records[0].context.stage, "Garden");
    EXPECT_EQ(records[0].data.level, "error");
    EXPECT_EQ(records[1].data.level, "critical");
    ASSERT_THAT(records[1].data.lastLogs, SizeIs(10));
    EXPECT_EQ(records[1].data.lastLogs.front(), "[Warning] 3");
    EXPECT_EQ(records[1].data.lastLogs.back(), "[Warning] 12");
    EXPECT_THAT(Packages(), IsEmpty());
}

TEST_F(SystemLogTest, ACrashIsReportedOnceByTheNextStart) {
    WriteFile(data.path / "crash.txt", "in Spawn\n");
    for (int start = 1; start <= 2; ++start) {
        Start<BugTracker>();
        log.TakeErrors();
        Wait(6);
        EXPECT_THAT(ArrivedErrors(), ElementsAre("The last run crashed:\nin Spawn\n"));
    }
}

TEST_F(SystemLogTest, ABurstBeforeTheEndArrivesWholeInOrderAndOnceThroughFailures) {
    Start<BugTracker>();
    Lines burst;
    for (int number = 0; number < 205; ++number) Fail(burst.emplace_back(std::to_string(number)));
    Start<BugTracker>();
    EXPECT_THAT(Packages(), SizeIs(3));
    Fail(burst.emplace_back("of the next run, at the same time"));

    for (const Backend::Behaviour& behaviour :
         {Backend::Behaviour{"/error", 0, 500}, {.path = "/error", .cutOff = true}}) {
        backend.Behave(behaviour);
        Wait(6);
        EXPECT_THAT(Packages(), SizeIs(4));
    }
    const fs::path latest = *Packages().rbegin();
    backend.Behave({});
    Wait(21);
    EXPECT_EQ(ArrivedErrors(), burst);

    clocks.unixTime = clocks.unixTime - TimeTools::HOUR;
    Start<BugTracker>();
    Fail("after the clock was set back");
    Step();
    EXPECT_THAT(Packages(), ElementsAre(testing::Gt(latest))) << "the backend drops a package whose number it has had";
}

TEST_F(SystemLogTest, APackageThatIsGoneOrDamagedHoldsNothingUp) {
    process.Stop();
    for (const char* message : {"gone", "damaged", "whole"}) {
        Start<BugTracker>();
        Fail(message);
    }
    process.Start();
    Quit();
    const std::set<fs::path> packages = Packages();
    WriteFile(*std::next(packages.begin()), "x");
    Start<BugTracker>();
    fs::remove(*packages.begin());
    backend.Behave({.path = "/error", .status = 500});  // the first was read at the start
    Settle();
    backend.Behave({});
    Wait(6);
    EXPECT_THAT(ArrivedErrors(), ElementsAre("whole"));
}

TEST_F(SystemLogTest, ATextThatIsFarTooLongHoldsNothingUp) {
    const std::string tooLong(20'000'000, 'x');
    Start<BugTracker>();
    Fail("first");
    Fail(tooLong);
    LogWarning("{}", tooLong);
    Fail("last");
    Wait(6);
    EXPECT_THAT(log.TakeWarnings(), Contains(testing::HasSubstr("is lost: it has 200")));
    EXPECT_THAT(ArrivedErrors(), ElementsAre("first", "last"));
}

TEST_F(SystemLogTest, WhoIsOfflineForLongKeepsTheLatestRecords) {
    process.Stop();
    const fs::path folder = data.path / "files/errors";
    fs::create_directories(folder);
    for (int number = 1; number <= 30; ++number)
        WriteFile(folder / fmt::format("cache_{}.lg1", number), std::string(1'000'000, ' '));
    Start<BugTracker>();
    Fail("now");
    Start<BugTracker>();
    EXPECT_THAT(Packages(), SizeIs(11));
    EXPECT_THAT(Packages(), Contains(folder / "cache_21.lg1"));
}

TEST_F(SystemLogTest, ARecordThatCannotBeStoredBreedsNoOthers) {
    Start<BugTracker>();
    Settle();
    {
        const FullDisk full(0);
        Fail("lost");
        Step(10);
    }
    EXPECT_THAT(log.TakeWarnings(), ElementsAre(testing::HasSubstr("is lost")));
    Fail("kept");
    Wait(6);
    EXPECT_THAT(ArrivedErrors(), ElementsAre("kept"));
}

TEST_F(SystemLogTest, FrameRatesAreSentAtOnceOrNever) {
    Start<FpsTracker>();
    Wait(6);
    process.Stop();
    Wait(5);
    process.Start();
    Wait(5);
    const auto records = Arrived<FpsTracker::State>("fps");
    ASSERT_THAT(records, SizeIs(2));
    EXPECT_NEAR(records[0].data.fps, 60, 0.1);
    EXPECT_GT(records[0].data.currentRam, 1e6);
}

struct HeavyModule : BaseAppModule, IProgressProvider {
    float LoadingProgressWeight() const override { return 30; }
    float Progress() const override { return progress; }
    Routine Init() override {
        co_await Until([this] { return progress == 1; });
        isInitialized = true;
    }
    float progress = 0.5;
};

TEST_F(SystemLogTest, LoadingIsWeighedReportedAndCompleteWhenTheBarIsFull) {
    Start<LoadingTracker, HeavyModule>();
    const LoadingTracker& tracker = Get<LoadingTracker>();
    EXPECT_FLOAT_EQ(tracker.LoadingVisibleProgress(), 0.15f);
    Wait(20);
    EXPECT_FLOAT_EQ(tracker.GetSummaryWeightedProgress(), 17);
    EXPECT_GT(tracker.LoadingVisibleProgress(), 0.15 + 0.85 * 17 / 32);

    Get<HeavyModule>().progress = 1;
    Step(2);
    EXPECT_FALSE(tracker.LoadingComplete());
    Wait(1.5);
    EXPECT_TRUE(tracker.LoadingComplete());
    EXPECT_THAT(log.TakeInfos(), Contains(StartsWith("[*] Init duration:\n    20016 - HeavyModule\n    ")));

    Wait(10);
    const auto records = Arrived<LoadingTracker::State>("loading");
    ASSERT_GT(records.size(), 30u);
    EXPECT_THAT(records[0].data.loadingId, SizeIs(36));
    EXPECT_FLOAT_EQ(records[5].data.progress, 17.f / 32);
    EXPECT_EQ(records.back().data.progress, 1);
}

TEST_F(SystemLogTest, LoadingEndsAlsoWhenAllModulesAreReadyAtOnce) {
    SceneObject& root = frame->Root().AddChild("application");
    const LoadingTracker& tracker = root.Add<LoadingTracker>();
    root.Add<BaseAppManager>();
    Wait(1.8);
    EXPECT_TRUE(tracker.LoadingComplete());
}

TEST(LoadingProgressSmoother, HurriesWhenBehindAndCreepsWhenAhead) {
    const float cases[][3] = {{0.2f, 0.2f, 0.03f},    {0.5f, 0.25f, 0.315f}, {0.9f, 0.1f, 0.6f},
                              {0.5f, 0.75f, 0.0075f}, {1, 0.99f, 0.6f},      {1, 1, 0}};
    for (const auto& [actual, shown, velocity] : cases) {
        LoadingProgressSmoother smoother(0.03f, 0.6f, 0.15f);
        smoother.SetActualProgress(actual);
        smoother.interpolatedProgress = shown;
        EXPECT_FLOAT_EQ(smoother.CalculateVelocity(), velocity) << actual << " " << shown;
    }
}

}  // namespace
