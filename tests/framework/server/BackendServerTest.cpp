#include <thread>

#include "engine/core/Version.h"
#include "engine/device/Files.h"
#include "engine/device/Preferences.h"
#include "framework/server/Requests.h"
#include "framework/server/Summary.h"
#include "tests/support/ServerTest.h"

using namespace Orvalib;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using testing::StartsWith;

namespace {

struct Time {
    std::int64_t timestamp = 0;
    FIELDS(Time, timestamp)
};

struct TimeRequest : ServerRequest<Time> {
    explicit TimeRequest(RequestKind kind = RequestKind::time) : ServerRequest(kind) {}
    bool ValidateResponse(const Time& time) const override { return time.timestamp > 0; }
};

struct Summaries : BaseSummaryManager {
    std::string CreateSummaryRequest() const override { return "{}"; }
};

struct BackendServerTest : ServerTest {
    // What it hears goes to `heard`.
    void Send(std::shared_ptr<TimeRequest> request = std::make_shared<TimeRequest>()) {
        subscriptions += request->ResponseEvent.Subscribe([this](const Time&) { heard.push_back("answer"); });
        subscriptions += request->ErrorEvent.Subscribe(
            [this](std::int64_t code, const std::string& text) { heard.push_back(fmt::format("{} {}", code, text)); });
        server->Send(request);
        Settle();
    }
    static std::string UserId() { return Preferences::Current().GetString("UserId"); }
    void StartRegistered() {
        Start();
        Settle();
        TakeHeard();
    }
};

TEST_F(BackendServerTest, RegistersOnceAndIsKnownFromThenOn) {
    Start();
    server->connectionChecker->RunCheckConnection();
    Step();
    Send();
    EXPECT_THAT(TakeHeard(), ElementsAre("online", "auth " + UserId(), "answer"));
    EXPECT_EQ(server->GetConnectionType(), "wifi");

    process.Stop();
    process.Start();
    Start();
    EXPECT_THAT(TakeHeard(), ElementsAre("auth " + UserId()));
    Step();
    Send();
    EXPECT_THAT(TakeHeard(), ElementsAre("online", "answer"));

    const auto registrations = backend.Requests("/register");
    ASSERT_THAT(registrations, SizeIs(1));
    EXPECT_FALSE(registrations[0].headers.Contains("Authorization"));
    EXPECT_THAT(registrations[0].body,
                StartsWith(fmt::format(R"({{"locale":10,"os":"Linux","osFamily":3,"client_version":"{}",)"
                                       R"("platform":"android","utcOffset":0,"clientTime":1777)",
                                       applicationVersion)));
}

TEST_F(BackendServerTest, TheSignatureIsThatOfThePlainBodyAndIsChecked) {
    StartRegistered();
    Send();
    const auto plain = std::make_shared<TimeRequest>();
    plain->zip = false;
    Send(plain);
    EXPECT_THAT(TakeHeard(), ElementsAre("answer", "answer"));
    auto requests = backend.Requests("/time");
    EXPECT_EQ(requests.at(0).body, "{}");
    EXPECT_EQ(requests.at(0).headers["Content-Encoding"], "gzip");
    EXPECT_EQ(requests.at(0).headers["ClientVersion"], applicationVersion);
    EXPECT_FALSE(requests.at(1).headers.Contains("Content-Encoding"));

    server->connection->token = "";
    const auto anonymous = std::make_shared<TimeRequest>();
    anonymous->authRequired = false;
    Send(anonymous);
    EXPECT_THAT(TakeHeard(), ElementsAre(StartsWith("401")));
    key = "another key";
    StartRegistered();
    Send();
    EXPECT_THAT(TakeHeard(), ElementsAre(StartsWith("403")));
}

TEST_F(BackendServerTest, AnUnknownTokenBeginsAPlayerOfItsOwnIfTheSignatureIsRight) {
    StartRegistered();
    Preferences::Current().SetString("Token", "of another backend");
    key = "another key";
    StartRegistered();
    Send();
    key = process.secretKey;
    const std::string former = UserId();
    for (int starts = 0; starts < 2; ++starts) {
        process.Stop();
        process.Start();
        Start<Summaries>();
        Settle();
        Send();
    }
    EXPECT_NE(UserId(), former) << "the summary tells it";
    Lines served;
    for (const Backend::Received& request : backend.Requests("/time"))
        served.push_back(fmt::format("{} {}", request.status, request.userId));
    EXPECT_THAT(served, ElementsAre("403 ", "200 " + UserId(), "200 " + UserId()));
}

TEST_F(BackendServerTest, AListOfPackagesWithoutItsCommitIsRefused) {
    StartRegistered();
    const std::filesystem::path pack = backend.path / "bundles" / BundlesPackDescription::fileName;
    create_directories(pack.parent_path());
    for (const char* commit : {"abc", " "}) {
        WriteFile(pack, fmt::format(R"({{"commit": "{}", "bundles": [{{"name": "texts.zip"}}]}})", commit));
        const auto request = std::make_shared<BundlesVersionRequest>();
        subscriptions += request->ResponseEvent.Subscribe([this](const auto& list) { heard.push_back(list.commit); });
        subscriptions += request->ErrorEvent.Subscribe([this](auto, auto&) { heard.push_back("refused"); });
        server->Send(request);
        Settle();
    }
    EXPECT_THAT(TakeHeard(), ElementsAre("abc", "refused"));
}

TEST_F(BackendServerTest, EveryFailureReachesTheRequestOnceWithItsCode) {
    const std::pair<Backend::Behaviour, const char*> cases[] = {
        {{.status = 500}, "500 HTTP 500"},
        {{.status = 204}, "204 "},
        {{.status = 302, .body = R"({"message":"moved"})"}, "302 "},
        {{.body = "<html>"}, "1 Unable to parse server response: <html>, exception:"},
        {{.body = "{}"}, "2 Invalid response: {}"},
        {{.sentAtOnce = 0.5, .cutOff = true}, "0 "},
        {{.megabytes = 65}, "0 the gzip stream holds too much"},
    };
    StartRegistered();
    for (const auto& [behaviour, expected] : cases) {
        backend.Behave(behaviour);
        Send();
        EXPECT_THAT(TakeHeard(), ElementsAre(StartsWith(expected)));
    }
    EXPECT_THAT(log.TakeWarnings(), Contains("[" + process.Url() + "/time] Server responded with error: \n moved"));

    Send(std::make_shared<TimeRequest>(RequestKind(2)));
    process.Stop();
    CheckConnection();
    Send();
    EXPECT_THAT(TakeHeard(), ElementsAre("2 Request method unknown", "offline", "0 Device is offline"));
    EXPECT_EQ(server->GetConnectionType(), "offline");
}

TEST_F(BackendServerTest, AFailedRegistrationStoresNothingTellsNoTokenAndCountsAsOfflineUntilTheNextCheck) {
    const Backend::Behaviour cases[] = {
        {.status = 500},
        {.body = R"({"userId":"x"})"},
        {.body = R"({"userId":"x","token":"  "})"},
        {.body = R"({"userId":"x","token":"SECRET\r\nX-Other: 1"})"},
        {.body = fmt::format(R"({{"userId":"x","token":"SECRET{:9999}"}})", "x")},
        {.body = fmt::format(R"({{"userId":"{:9999}","token":"SECRET"}})", "x")},
        {.body = R"({"token":"SECRET","userId":)"},
        {.body = R"("SECRET")"},
        {.status = 201, .body = "token=SECRET"},
        {.status = 201, .body = R"({"message":"SECRET"})"},
    };
    for (Backend::Behaviour behaviour : cases) {
        behaviour.path = "/register";
        backend.Behave(behaviour);
        Start();
        Settle();
        EXPECT_THAT(TakeHeard(), ElementsAre("online", "offline"));
        EXPECT_FALSE(Preferences::Current().HasKey("Token"));
        EXPECT_THAT(log.TakeWarnings(), Each(Not(HasSubstr("SECRET"))));
        EXPECT_THAT(log.TakeInfos(), Each(Not(testing::AnyOf(HasSubstr("SECRET"), "Login success!"))));
    }

    backend.Behave({});
    Wait(31);
    Send();
    EXPECT_THAT(TakeHeard(), ElementsAre("online", "auth " + UserId(), "answer"));
}

TEST_F(BackendServerTest, AnAnswerThatQuotesTheTokenStaysOutOfTheLog) {
    StartRegistered();
    const std::string token = server->connection->token;
    for (const int status : {200, 202}) {
        backend.Behave({.status = status, .body = "Who is " + token});
        Send();
    }
    EXPECT_THAT(TakeHeard(), testing::AllOf(SizeIs(2), Each(Not(HasSubstr(token)))));
    EXPECT_THAT(log.TakeWarnings(), testing::AllOf(SizeIs(2), Each(Not(HasSubstr(token)))));
}

TEST_F(BackendServerTest, TheConnectionIsCheckedEveryHalfMinuteUnlessItIsSwitchedOff) {
    StartRegistered();
    process.Stop();
    Wait(29);
    EXPECT_THAT(TakeHeard(), IsEmpty());
    Wait(32);
    EXPECT_THAT(TakeHeard(), ElementsAre("offline"));
    EXPECT_THAT(log.TakeWarnings(), ElementsAre("Connection lost", "Connection lost"));
    process.Start();
    Wait(30);
    EXPECT_THAT(TakeHeard(), ElementsAre("online"));

    server->connectionChecker->keepDisconnected = true;
    Wait(40);
    server->connectionChecker->keepDisconnected = false;
    Wait(29);
    EXPECT_THAT(TakeHeard(), ElementsAre("offline"));
    Wait(2);
    EXPECT_THAT(TakeHeard(), ElementsAre("online"));
}

TEST_F(BackendServerTest, ASlowPageIsGivenUpLaterWhenMostOfItIsHere) {
    for (const auto& [share, seconds] : {std::pair(0.3f, 2), {0.8f, 5}}) {
        backend.Behave({.delay = 600, .sentAtOnce = share});
        Start();
        Http::SetPatience(0);
        // Once the same page has begun to arrive twenty times in turn, so has the one of the check.
        for (int turn = 0; turn < 20; ++turn)
            for (const Http::Request witness = Http::Get(process.Url()); witness.Progress() <= 0; frame->Step(0))
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Wait(seconds - 0.1);
        EXPECT_FALSE(server->IsInitialized());
        Wait(0.2);
        EXPECT_TRUE(server->IsInitialized());
        EXPECT_FALSE(server->IsOnline());
    }
}

TEST_F(BackendServerTest, AnAnswerThatComesLateIsStillAnAnswer) {
    backend.Behave({.delay = 1});
    Start();
    Http::SetPatience(0);
    for (int frames = 0; frames < 3; ++frames) frame->Step(2);
    backend.Behave({});
    Http::SetPatience(Http::usualPatience);
    Settle();
    EXPECT_THAT(TakeHeard(), ElementsAre("online", "auth " + UserId()));
}

TEST_F(BackendServerTest, WhoeverGetsAnAnswerIsOnlineWhateverAnEarlierCheckHasFound) {
    StartRegistered();
    backend.Behave({.path = "/", .status = 500});
    server->connectionChecker->RunCheckConnection();
    Send();
    EXPECT_THAT(TakeHeard(), ElementsAre("offline", "answer", "online"));
}

TEST_F(BackendServerTest, WhoeverComesBackIsLookedForAtOnce) {
    StartRegistered();
    for (const bool networkWakesLater : {false, true}) {
        process.Stop();
        CheckConnection();
        frame->PauseEvent.Raise(true);
        if (!networkWakesLater) process.Start();
        frame->PauseEvent.Raise(false);
        Settle();
        EXPECT_EQ(server->IsOnline(), !networkWakesLater);
    }
    Wait(3);
    process.Start();
    Wait(2);
    EXPECT_TRUE(server->IsOnline());
}

TEST_F(BackendServerTest, AStartWaitsForNoNetworkButSeesOneThatWakesUpLater) {
    process.Stop();
    Start();
    Settle();
    EXPECT_TRUE(server->IsInitialized());
    Send();
    EXPECT_THAT(TakeHeard(), ElementsAre("0 Device is offline"));
    process.Start();
    Wait(2);
    EXPECT_TRUE(server->IsOnline());
    EXPECT_THAT(log.TakeWarnings(), ElementsAre("Connection lost"));
}

TEST_F(BackendServerTest, TheSummaryIsAskedForWhenThereIsAConnectionUntilItIsAnswered) {
    struct Case {
        Backend::Behaviour first;
        std::size_t requests;
        bool received;
    };
    const Case cases[] = {{{}, 1, true}, {{.status = 500}, 1, false}, {{.cutOff = true}, 2, true}};
    for (auto [behaviour, requests, received] : cases) {
        const std::size_t before = backend.Requests("/summary").size();
        process.Stop();
        Start<Summaries>();
        Settle();
        EXPECT_TRUE(Get<Summaries>().IsInitialized());
        behaviour.path = "/summary";
        backend.Behave(behaviour);
        for (int returns = 0; returns < 3; ++returns) {
            process.Start();
            CheckConnection();
            process.Stop();
            CheckConnection();
            backend.Behave({});
        }
        EXPECT_EQ(Get<Summaries>().SummaryReceived(), received);
        EXPECT_EQ(backend.Requests("/summary").size() - before, requests);
    }
}

TEST(Summary, KeepsTheLastBlockOfEachAction) {
    BaseSummary summary;
    summary.Parse(R"({"abTests":{"shop":2},"other":1,"assetBundles":[{"name":"main"}],"actions":[
        {"action":"Ban","data":{"days":1}},{"action":"Present"},{"data":{"days":2},"action":"Ban"}]})");
    EXPECT_EQ(*summary.GetData("Ban"), R"({"days":2})");
    EXPECT_FALSE(summary.GetData("Present"));
    EXPECT_EQ(summary.GetBundlesInfo().value().at(0).name, "main");
    EXPECT_EQ(*summary.GetAbTests().Find("shop"), 2);
}

TEST(Summary, TakesNoMoreTestsThanAnAnalyticsEventCanCarry) {
    LogCapture log;
    OrderedMap<std::string, int> tests;
    tests[std::string(10'000, 'x')] = 1;
    for (int i = 0; i < 500; ++i) tests[std::to_string(i)] = i;
    BaseSummary summary;
    summary.Parse(R"({"actions":[],"abTests":)" + WriteJson(tests) + '}');
    EXPECT_LT(WriteJson(summary.GetAbTests()).size(), 1000u);
    EXPECT_THAT(log.TakeWarnings(), ElementsAre(HasSubstr("501 A/B tests, of which 100")));
}

TEST(Summary, StopsAtWhatIsWrongAndKeepsWhatCameBefore) {
    LogCapture log;
    for (const std::string wrong :
         {R"({"data":{}})", R"({"action":"B","data":null})", R"({"action":"B","data":[]})", "7"}) {
        BaseSummary summary;
        summary.Parse(R"({"abTests":{"shop":2},"assetBundles":[],"actions":[{"action":"A","data":{}},)" + wrong + "]}");
        EXPECT_THAT(log.TakeErrors(), ElementsAre(StartsWith("Summary parse error. "))) << wrong;
        EXPECT_TRUE(summary.GetData("A") && !summary.GetBundlesInfo() && summary.GetAbTests().IsEmpty()) << wrong;
    }
    for (const char* wrong : {"", "null", "[]", R"({"abTests":{"shop":"big"}})"}) {
        BaseSummary().Parse(wrong);
        EXPECT_THAT(log.TakeErrors(), SizeIs(1)) << wrong;
    }
}

TEST(BuildConfig, TheTypeOfTheTargetSaysWhetherItIsForDevelopers) {
    const std::pair<const char*, bool> cases[] = {
        {R"({"android":{"type":"release"}})", true},
        {R"({"target":"android","android":{"type":"adhoc"}})", true},
        {R"({"target":"android","android":{"type":"release"}})", false},
        {R"({"target":"windows","windows":{"type":1}})", false},
        {R"({"target":7})", false},
    };
    for (const auto& [json, expected] : cases) {
        BuildConfig config;
        ReadJson(config, json, "config");
        EXPECT_EQ(config.DevBuild(), expected) << json;
    }
}

}  // namespace
