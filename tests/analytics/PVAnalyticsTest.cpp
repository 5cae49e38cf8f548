#include "analytics/game/PVAnalytics.h"

#include "analytics/game/AnalyticsManager.h"
#include "app/AppManager.h"
#include "engine/data/RawJson.h"
#include "game/data/EntityType.h"
#include "tests/support/BackendTest.h"

using namespace App;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct Arrived {
    std::string eventName;
    std::string connectionType;
    int sessionIndex = 0;
    OrderedMap<std::string, RawJson> eventData;

    FIELDS(Arrived, eventName, connectionType, sessionIndex, eventData)
};

struct PVAnalyticsTest : BackendTest {
    void Begin() {
        Start();
        driver->WaitUntil("a session", [] { return !AppManager::session->Id().empty(); });
    }
    void Use(bool online) { options.offline = !online; }

    static PVAnalytics& Adapter() { return *AppManager::analytics->Object().FirstInTree<PVAnalytics>(); }
    void Upload() {
        driver->WaitUntil("an empty cache", [] { return Adapter().CachedPackages() == 0; });
    }

    // Events that bear a running number.
    void SendNumbers(int count) {
        for (; count > 0; --count) PVAnalyticsEvent(AEvent::readyDailyReward, {{"day", sent++}}).Send();
    }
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
    const Game::EntityTypeList drop{"Pine_1", "Pine_1"};
    PVAnalyticsEvent(AEvent::merge, {{"item", "Pine_0"},
                                     {"count", 5},
                                     {"drop", drop},
                                     {"cells", std::vector{Vector3Int(1, 2, 0)}},
                                     {"unmapped", 1}})
        .Send();
    PVAnalyticsEvent(AEvent::selection).Send();
    Upload();
    EXPECT_THAT(
        backend.Records("analytics").back(),
        AllOf(
            HasSubstr(
                R"("eventType":"board","eventName":"merge","eventData":{"item":"Pine_0","count":5,"drop":[{"type":"Pine_1","count":2}],"cells":[{"x":1,"y":2}]})"),
            HasSubstr(R"("subject__type":["Pine_0"])"), HasSubstr(R"("subject__position":[[1,2,0]])"),
            HasSubstr(R"("result__amountInt":[2])"), HasSubstr(R"("score":70})"),
            HasSubstr(R"("abTestGroups":{"eggs":2})"), HasSubstr(AppManager::session->Id())));
}

TEST_F(PVAnalyticsTest, WhatHappenedOfflineArrivesBeforeTheNextSession) {
    Use(false);
    Begin();
    SendNumbers(250);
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
    EXPECT_THAT(sessions, ElementsAre("sessionStart 1 offline", "sessionFinish 1 wifi", "sessionStart 2 wifi"));
}

TEST_F(PVAnalyticsTest, NothingIsLostOrDoubledWhateverBecomesOfAnUpload) {
    Begin();
    for (const Backend::Behaviour& trouble :
         {Backend::Behaviour{.path = "/analytics", .status = 500}, {.path = "/analytics", .cutOff = true}}) {
        backend.Behave(trouble);
        const std::size_t before = Uploads();
        SendNumbers(3);
        Play("wait 1");
        SendNumbers(3);
        Play("wait 5");
        EXPECT_LE(Uploads() - before, 2u) << "a backend in trouble is not hammered";
    }
    Quit();
    backend.Behave({});
    Begin();
    SendNumbers(1);
    Upload();
    ExpectEachNumberOnceAndInOrder();
}

TEST_F(PVAnalyticsTest, EventsGoAtOnceOnlyUntilTheTutorialIsOver) {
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
    Begin();
    EXPECT_EQ(uploadsInASecond(), 0u);
}

TEST_F(PVAnalyticsTest, AMappingChangedInTheTableChangesWhatArrives) {
    backend.Offer({{"tables/analytics.yaml", "{data: [day]}", "{result__amountInt: day}"}});
    Begin();
    SendNumbers(1);
    Upload();
    EXPECT_THAT(backend.Records("analytics").back(),
                AllOf(HasSubstr(R"("eventData":{})"), HasSubstr(R"("result__amountInt":[0])")));
}

}  // namespace
