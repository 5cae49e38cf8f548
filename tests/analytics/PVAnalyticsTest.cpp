/*
 * Runs the game against a test backend and checks what the analytics adapter uploads: the content
 * of records, their order, and how often requests are made. The adapter keeps events in cached
 * packages until they have been uploaded, also from one run to the next. A test calls Begin for a
 * run, sends events, waits in Upload for the cache to empty and only then reads the backend's
 * records. The running number in sent goes on across runs, so a single check at the end finds
 * events lost, doubled or reordered in any of them.
 */
#include "services/analytics/PVAnalytics.h"

#include <thread>

#include "analytics/adapters/OutsideServices.h"
#include "app/AppManager.h"
#include "engine/core/Random.h"
#include "engine/data/RawJson.h"
#include "engine/device/Http.h"
#include "game/data/EntityType.h"
#include "services/analytics/AnalyticsManager.h"
#include "tests/support/BackendTest.h"
#include "tests/support/RunningDriver.h"

using namespace App;
using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

namespace {

// The part of an uploaded record that the tests look at. The event's data stays raw JSON, so its
// values are compared as they were written.
struct Arrived {
    std::string eventName;
    std::string connectionType;
    int sessionIndex = 0;
    OrderedMap<std::string, RawJson> eventData;

    FIELDS(Arrived, eventName, connectionType, sessionIndex, eventData)
};

struct PVAnalyticsTest : BackendTest {
    // Events go out at once only in a build with tutorials.
    PVAnalyticsTest() { options.config.insert(1, R"("tutorial": true, )"); }

    // Starts a run and waits until its session has an id, since events sent earlier would not
    // belong to a known session. Called again within a test, it begins the next run.
    void Begin() {
        Start();
        driver->WaitUntil("a session", [] { return !AppManager::session->Id().empty(); });
    }
    // Changes only the options, so it is called before the Begin or Start it is meant for.
    void Use(bool online) { options.offline = !online; }

    static PVAnalytics& Adapter() { return *AppManager::analytics->Object().FirstInTree<PVAnalytics>(); }
    // Triggers nothing itself; it lets the game run until the adapter has sent what it holds.
    void Upload() {
        driver->WaitUntil("an empty cache", [] { return Adapter().CachedPackages() == 0; });
    }

    // Events that bear a running number.
    void SendNumbers(int count) {
        for (; count > 0; --count) PVAnalyticsEvent(AEvent::readyDailyReward, {{"day", sent++}}).Send();
    }
    // Numbers start at 0. If 0, 1, 3 arrive, the 3 is compared with 2 and fails, and a doubled 1
    // fails in the same way. The last comparison finds losses at the end, which the loop cannot
    // see.
    void ExpectEachNumberOnceAndInOrder() {
        int next = 0;
        for (Arrived& record : Records())
            if (record.eventName == AEvent::readyDailyReward)
                ASSERT_EQ(WriteJson(record.eventData["day"]), std::to_string(next++));
        EXPECT_EQ(next, sent);
    }

    std::vector<Arrived> Records() const {
        std::vector<Arrived> records;
        for (const std::string& json : backend.Records("analytics")) ReadJson(records.emplace_back(), json, "record");
        return records;
    }
    std::size_t Uploads() const { return backend.Requests("/analytics").size(); }

    int sent = 0;
};

TEST_F(PVAnalyticsTest, AnEventArrivesWithItsDataItsColumnsAndThePlayersState) {
    backend.SetSummary(R"({"actions": [], "assetBundles": [], "abTests": {"eggs": 2}})");
    Begin();
    Play("profile score 70");
    Orvalib::OutsideServices::Current().installTrackingId = "install 7";
    const Game::EntityTypeList drop{"Pine_1", "Pine_1"};
    // The mapping feeds both the event's data and its columns: item also becomes subject__type,
    // cells subject__position, and the two equal drops the amount 2. "unmapped" has no mapping, so
    // the expected data ends after cells.
    PVAnalyticsEvent(AEvent::merge, {{"item", "Pine_0"},
                                     {"count", 5},
                                     {"drop", drop},
                                     {"cells", std::vector{Vector3Int(1, 2, 0)}},
                                     {"unmapped", 1}})
        .Send();
    PVAnalyticsEvent(AEvent::selection).Send();
    Upload();
    EXPECT_THAT(
        backend.Records("analytics"),
        Contains(AllOf(
            HasSubstr(
                R"("eventType":"board","eventName":"merge","eventData":{"item":"Pine_0","count":5,"drop":[{"type":"Pine_1","count":2}],"cells":[{"x":1,"y":2}]})"),
            HasSubstr(R"("subject__type":["Pine_0"])"), HasSubstr(R"("subject__position":[[1,2,0]])"),
            HasSubstr(R"("result__amountInt":[2])"), HasSubstr(R"("score":70,"progress":0,"eventCurrency":0})"),
            HasSubstr(R"("abTestGroups":{"eggs":2})"), HasSubstr(R"("installTrackingId":"install 7")"),
            HasSubstr(AppManager::session->Id()))));
}

TEST_F(PVAnalyticsTest, TheDriverTellsWhatTheTableLeavesOutOfAnEvent) {
    Begin();
    // One answer is expected per send-event. The misspelt mergge is answered like selection, a
    // real event that the table sends nowhere.
    EXPECT_THAT(
        Play("events merge selection mergge; send-event merge item Pine_0; send-event merge item Pine_0 hue red;"
             "send-event selection; send-event mergge"),
        ElementsAre(EndsWith("}"), EndsWith("; analytics.yaml leaves out hue"),
                    EndsWith("; analytics.yaml sends it nowhere"), EndsWith("; analytics.yaml sends it nowhere")));
}

TEST_F(PVAnalyticsTest, WhatHappenedOfflineArrivesBeforeTheNextSession) {
    Use(false);
    Begin();
    SendNumbers(250);
    Play("frames 1");
    // The events are gathered into a few packages instead of one each, and a single frame is
    // enough to have them cached.
    EXPECT_EQ(Adapter().CachedPackages(), 3);

    Use(true);
    Begin();
    SendNumbers(1);
    Upload();
    ExpectEachNumberOnceAndInOrder();
    Lines sessions;
    for (const Arrived& record : Records())
        if (record.eventName.starts_with("session"))
            sessions.push_back(fmt::format("{} {} {}", record.eventName, record.sessionIndex, record.connectionType));
    // The end of the offline session is reported by the next run: it bears the old index 1 but the
    // connection of the moment at which it was written. It still comes before the new session's
    // start.
    EXPECT_THAT(sessions, ElementsAre("sessionStart 1 offline", "sessionFinish 1 wifi", "sessionStart 2 wifi"));
}

TEST_F(PVAnalyticsTest, ASlowUploadHoldsUpTheStartOnlyForAMoment) {
    // Leaves an event in the cache, so that the next start has something to upload, and that
    // upload meets the delay set below.
    Use(false);
    Begin();
    SendNumbers(1);
    Use(true);
    backend.Behave({.path = "/analytics", .delay = 600});
    // Start and not Begin, because the wait that matters is the one for the analytics below.
    Start();
    Http::SetPatience(0.2);
    driver->WaitUntil("the analytics", [] { return AppManager::analytics->IsInitialized(); }, 10);
}

TEST_F(PVAnalyticsTest, NothingIsLostOrDoubledWhateverBecomesOfAnUpload) {
    Begin();
    // With status 500 the backend refuses the upload. With cutOff the upload arrives but the game
    // never hears of it, so it has to send the package again without its events counting twice.
    for (const Backend::Behaviour& trouble :
         {Backend::Behaviour{.path = "/analytics", .status = 500}, {.path = "/analytics", .cutOff = true}}) {
        backend.Behave(trouble);
        const std::size_t before = Uploads();
        SendNumbers(3);
        Play("wait 1");
        SendNumbers(3);
        Play("wait 5");
        // In this build events would otherwise go out at once, so six of them without any
        // restraint would make more than two uploads.
        EXPECT_LE(Uploads() - before, 2u) << "a backend in trouble is not hammered";
    }
    // The game is closed while the backend still fails, so whatever was not delivered has to
    // survive in the cache until the next run.
    Quit();
    backend.Behave({});
    Begin();
    SendNumbers(1);
    Upload();
    ExpectEachNumberOnceAndInOrder();
}

TEST_F(PVAnalyticsTest, KilledAtAnyMomentItLosesNoEventOfAFinishedFrameAndDoublesNone) {
    constexpr int runs = 6, perRun = 1000, perFrame = 3;
    const std::string online = fmt::format("--backend {} --config '{}'", options.backend, options.config);
    std::vector<int> finished;  // of each run: the numbers below this were sent in frames that ended
    Random moments(1);
    for (int run = 0; run < runs; ++run) {
        std::string script = "start";
        for (int i = 1; i <= perRun; ++i) {
            // Numbers are unique across runs: run 2 begins at 2000, so dividing by perRun gives
            // the run and the remainder the place within it.
            script += fmt::format("; send-event readyDailyReward day {}", run * perRun + i - 1);
            // After the third event, number 2 in the first run, "echo 3" is printed: three events
            // of this run belong to finished frames.
            if (i % perFrame == 0)
                script += fmt::format("; frames 2; echo {}", i);  // its events are written beside the next one
        }
        // In every other run all uploads arrive, but the game never hears of it.
        backend.Behave({.path = "/analytics", .cutOff = run % 2 == 1});
        // The runs share one data path, so each finds the packages that the killed ones before it
        // left behind.
        RunningDriver game(data.path, run, script, online);
        std::string line;
        // Waits for 1 to 50 of the echoed lines and then up to 10 milliseconds more, so that the
        // kill falls at varying points of a frame. An empty line would mean that the game ended by
        // itself.
        for (int frames = moments.Range(1, 50); frames > 0; --frames) ASSERT_NE(line = game.ReadLine(), "");
        std::this_thread::sleep_for(std::chrono::microseconds(moments.Range(0, 10'000)));
        game.Kill();
        // Lines printed before the kill may still be waiting to be read. The last of them tells
        // how many events the run must have kept.
        for (std::string later; (later = game.ReadLine()) != "";) line = later;
        finished.push_back(std::stoi(line));
    }
    backend.Behave({});
    Begin();
    Upload();

    std::vector<int> arrived(runs);
    int last = -1;
    for (Arrived& record : Records()) {
        if (record.eventName != AEvent::readyDailyReward) continue;
        // The driver sent the day as text, so its JSON starts with a quote that has to be skipped;
        // stoi stops at the closing one.
        const int number = std::stoi(WriteJson(record.eventData["day"]).substr(1));
        // The exchange stores the new number and returns the previous one, so numbers must rise
        // strictly over all runs.
        ASSERT_LT(std::exchange(last, number), number);
        // Allows no gap within a run: after 2000 and 2001, a 2003 compares 3 with 2 and fails.
        ASSERT_EQ(number % perRun, arrived[number / perRun]++);
    }
    // More may arrive than was promised, since events of the unfinished frame can have been
    // written too.
    EXPECT_THAT(arrived, testing::Pointwise(testing::Ge(), finished));

    std::map<std::int64_t, std::string> packages;
    for (const Backend::Received& upload : backend.Requests("/analytics")) {
        Orvalib::LogBackendData package;
        ReadJson(package, upload.body, "upload");
        // The first upload with an id is kept, and a later one with that id must carry the same
        // events; otherwise a repeated package could not be recognised as one already received.
        EXPECT_EQ(packages.try_emplace(package.packageId, package.events).first->second, package.events);
    }
    // Fewer ids than uploads proves that repeated uploads did occur and the check above had
    // something to compare.
    EXPECT_LT(packages.size(), Uploads()) << "some were sent again";
}

TEST_F(PVAnalyticsTest, EventsGoAtOnceOnlyUntilTheTutorialIsOver) {
    // Empties the cache first, so that older packages are not counted, then spreads four events
    // over a second.
    const auto uploadsInASecond = [this] {
        Upload();
        const std::size_t before = Uploads();
        for (int i = 0; i < 4; ++i) SendNumbers(1), Play("wait 0.25");
        return Uploads() - before;
    };
    Begin();
    EXPECT_EQ(uploadsInASecond(), 4u);
    PVAnalyticsEvent(AEvent::tutorialComplete).Send();
    EXPECT_EQ(uploadsInASecond(), 0u);
    // The finished tutorial is remembered, so a new run does not go back to sending at once.
    Begin();
    EXPECT_EQ(uploadsInASecond(), 0u);
}

// A phone's radio stays awake for seconds after each request, so a game that nobody touches must let it sleep.
TEST_F(PVAnalyticsTest, ALeftGameSendsLittle) {
    Begin();
    PVAnalyticsEvent(AEvent::tutorialComplete).Send();
    // A minute for the requests of starting to pass before the counting begins.
    Play("start; wait 60");
    const std::size_t before = backend.Requests("").size();
    for (int minute = 0; minute < 3; ++minute) SendNumbers(1), Play("wait 60");
    // One event a minute may cost at most four requests a minute, to whatever path: 12 in all.
    EXPECT_LE(backend.Requests("").size() - before, 3 * 4u) << "without the pages that show whether it is online";
    Upload();
    ExpectEachNumberOnceAndInOrder();
}

TEST_F(PVAnalyticsTest, AMappingChangedInTheTableChangesWhatArrives) {
    // Offered before Begin, so that the run already uses it. The day moves from the event's data
    // to a column: the first number, 0, arrives as [0], and the data stays empty.
    Offer({{"tables/analytics.yaml", "{data: [day]}", "{result__amountInt: day}"}});
    Begin();
    SendNumbers(1);
    Upload();
    EXPECT_THAT(backend.Records("analytics"),
                Contains(AllOf(HasSubstr(R"("eventData":{})"), HasSubstr(R"("result__amountInt":[0])"))));
}

}  // namespace
