/*
 * Sends one custom event through the analytics service and compares, as text, the calls that the
 * adapters then make on outside services. A test adds adapters with their mappings, starts the
 * service and sends the event "e". Adding comes before starting because Add extends the config
 * that Start hands to the service. The recorded calls and the log are shared state, and the
 * helpers empty them as they read, so an expectation sees only what came since the last reading.
 */
#include "analytics/BaseAnalyticsManager.h"
#include "analytics/adapters/OutsideAdapters.h"
#include "analytics/adapters/OutsideServices.h"
#include "framework/GameConfig.h"
#include "tests/support/FrameTest.h"

using namespace Orvalib;
using testing::ElementsAre;
using testing::StartsWith;

namespace {

// With its rules all set to true it receives the null, the empty string and the list that the
// native adapter is denied, so its call shows what a mapping yields before restrictions.
struct TakesAll : OutsideAdapter {
    std::string_view Id() const override { return "all"; }
    OAValueRules Rules() const override { return {true, true, true}; }
    void Deliver(const std::string&, const std::string&, OAEventParameters parameters) override {
        Call("Got", parameters);
    }
};

struct AdaptersTest : FrameTest {
    // The overrides come after Load so that loading cannot replace them. They are global, so a
    // test that needs another build changes them again before it starts the service.
    AdaptersTest() {
        GameConfig::Load();
        GameConfig::buildConfig.android.type = PhoneBuildType::dev;
        GameConfig::buildConfig.console = true;
        GameConfig::buildConfig.productionAnalytics = true;
    }

    // Its event "e" has this name and these mappings, each "field" or "field,value".
    template <class Adapter>
    Adapter& Add(std::string_view name, const Lines& mappings) {
        // Each adapter sits on a child of the object that carries the service.
        Adapter& adapter = object.AddChild("adapter").Add<Adapter>();
        // For the native adapter, the name "renamed" and the mappings "n" and "a.b,n", the rows
        // after the header are "board,e,renamed", ",,,n" and ",,,a.b,n". A mapping thus fills the
        // fields column and, after a comma, the values column. Without mappings the last row is
        // ",,," and names no field.
        const std::string table = fmt::format("eventType,eventName,{0}_name,{0}_fields,{0}_values\nboard,e,{1}\n,,,{2}",
                                              adapter.Id(), name, fmt::join(mappings, "\n,,,"));
        // The config so far goes in with the new table, so that adapters added earlier keep their
        // mappings.
        config = OrvaneAnalyticsCsvParser::Parse(table, config, true);
        return adapter;
    }

    void Start(OACategoryFilter ignored = {}) {
        // The routine needs a few steps to finish. Only the info lines are dropped afterwards;
        // errors and warnings from starting stay in the log for the test to take.
        service.StartRoutine(service.Init(config, ignored));
        Step(4);
        log.TakeInfos();
    }

    Lines Calls() {
        Lines calls;
        // The exchange leaves an empty list behind, so a call is reported once.
        for (const auto& call : std::exchange(OutsideServices::Current().calls, {})) calls.push_back(call.ToString());
        return calls;
    }

    Lines Send(OAEventParameters parameters) {
        // Drops the calls made by starting or by earlier events, so that the result belongs to
        // this event alone.
        Calls();
        service.Send(OACustomEvent("e", std::move(parameters)));
        return Calls();
    }

    OrvaneAnalyticsConfig config;
    // Member initializers run before the constructor's body, so the service exists before
    // GameConfig is loaded there.
    OrvaneAnalyticsService& service = object.Add<OrvaneAnalyticsService>();
};

TEST_F(AdaptersTest, EachGetsItsOwnShapeAndOnlyWhatItAllows) {
    // "a.b,n" puts the value of n at b inside a, and "a.c,empty" joins the same a. "n.x,n" has no
    // place to go, because n already holds the number 5, and ends in the error below. "missing"
    // names no parameter of the event and is left out silently, as is "unmapped", which no mapping
    // names.
    const Lines mappings{"n", "none", "empty", "list", "a.b,n", "a.c,empty", "n.x,n", "missing"};
    Add<NativeAnalyticsAdapter>("renamed", mappings);
    Add<TakesAll>(">", mappings);
    Start();
    EXPECT_THAT(Send({{"n", 5}, {"none", nullptr}, {"empty", ""}, {"list", std::vector{1}}, {"unmapped", 1}}),
                ElementsAre(R"(native.CustomEvent {"name":"renamed","data":{"n":5}})",
                            R"(all.Got {"n":5,"none":null,"empty":"","list":[1],"a":{"b":5,"c":""}})"));
    EXPECT_THAT(log.TakeInfos(),
                testing::Contains("[adapter] field <empty> received restricted value type: empty string"));
    EXPECT_EQ(log.TakeErrors(),
              Lines{"[adapter] [field: 'n.x'] Trying add field n to incorrect object of type Dictionary"});
}

TEST_F(AdaptersTest, OneThatFailsCostsTheOthersNothing) {
    Add<NativeAnalyticsAdapter>("purchase", {"price"});
    // Added by hand instead of through Add, so no table has columns for it and starting logs that
    // its config is not found.
    object.AddChild("unknown").Add<SocialAnalyticsAdapter>();
    Add<TakesAll>(">", {});
    EXPECT_EQ(Send({}), Lines{});
    EXPECT_EQ(log.TakeWarnings(), Lines{"Service hasn't been initialized yet"});

    Start();
    EXPECT_THAT(log.TakeErrors(), ElementsAre(testing::EndsWith("analytics listener config not found. id : social")));
    // A purchase needs a number as its price, so "much" makes the native adapter fail. TakesAll
    // comes after it and still gets the event, with no data because it has no mappings.
    EXPECT_EQ(Send({{"price", "much"}}), Lines{"all.Got {}"});
    EXPECT_THAT(log.TakeErrors(),
                ElementsAre(StartsWith("[AnalyticsService] Analytics send error (eventName = e): price cannot")));
}

TEST_F(AdaptersTest, AConfigurationThatIsEmptyOrNilDoesNotHoldUpTheStart) {
    // Offers its one asset whatever type is asked for. UseAsset returns a view of bytes, so the
    // package must outlive its readers, and changing bytes changes what the next manager reads.
    struct OneAsset : IAssetSource {
        std::vector<std::string> Names(std::string_view) const override { return {"analytics"}; }
        std::optional<std::string_view> UseAsset(std::string_view, std::string_view) override { return bytes; }
        std::string bytes;
    } package;
    Add<NativeAnalyticsAdapter>(">", {});
    const auto notFound = testing::EndsWith("analytics listener config not found. id : native");
    // Both rounds must end initialized, and in both the native adapter finds no config of its own.
    // Only the nil one also logs that nothing was fetched.
    for (const bool nil : {false, true}) {
        auto& manager = object.Add<BaseAnalyticsManager>();
        manager.Prepare();
        package.bytes = nil ? "\xc0" : "\x91\x80";
        manager.AddPackage(package);
        manager.StartRoutine(manager.Init());
        Step(2);
        EXPECT_TRUE(manager.IsInitialized());
        if (nil) EXPECT_THAT(log.TakeErrors(), ElementsAre("no config fetched", notFound));
        else EXPECT_THAT(log.TakeErrors(), ElementsAre(notFound));
        EXPECT_EQ(Send({}), Lines{});
    }
}

TEST_F(AdaptersTest, SkippedAndIgnoredEventsGoNowhere) {
    Add<NativeAnalyticsAdapter>(">", {});
    Add<TakesAll>(">", {});
    // Replaces the parsed entry of the native adapter alone. TakesAll is kept from the event by
    // its category instead: "board" is the eventType that Add writes, and Start is told to ignore
    // it.
    config.map["native"].eventConfigs["e"] = {.skip = true};
    Start({{"board"}});
    EXPECT_EQ(Send({}), Lines{});
}

TEST_F(AdaptersTest, APurchaseReachesEachServiceInItsOwnWords) {
    const Lines mappings{"productId", "price", "revenue", "currency", "trial"};
    // The mobile service gets its own mapping, in which productId travels as levelName. Its names
    // then arrive in snake case, as level_end and level_name.
    Add<MobileAnalyticsAdapter>("levelEnd", {"levelName,productId", "price", "trial"});
    Add<InstallTrackingAnalyticsAdapter>("purchase", mappings);
    Add<SocialAnalyticsAdapter>("purchase", mappings);
    Add<GameMetricsAnalyticsAdapter>("purchase", mappings);
    Add<NativeAnalyticsAdapter>("purchase", mappings);
    Start();
    // The same values take a different form per service: the float 1.5 is a number for most but
    // "1.50" for the install service, and the revenue 4.999 becomes the business amount 499,
    // counted in hundredths and cut off, not rounded. The calls come in the order in which the
    // adapters were added.
    EXPECT_THAT(
        Send({{"productId", "gems"},
              {"price", 1.5f},
              {"revenue", Decimal::Parse("4.999")},
              {"currency", "EUR"},
              {"trial", true}}),
        ElementsAre(
            R"(mobile.LogEvent {"name":"level_end","parameters":{"level_name":"gems","price":1.5,"trial":"true"}})",
            R"(install.SendEvent {"name":"standard_purchase","parameters":{"content_id":"gems","price":"1.50","revenue":"4.999","currency":"EUR","trial":"true"}})",
            R"(social.LogPurchase {"amount":4.999,"currency":"EUR","parameters":{"productId":"gems","price":1.5,"trial":true}})",
            R"(metrics.NewBusinessEvent {"currency":"EUR","amount":499,"itemType":null,"itemId":"gems","cartType":null,"receipt":null})",
            R"(native.Transaction {"context":null,"price":1.5,"itemId":"gems","transactionId":null,"data":{"revenue":4.999,"currency":"EUR","trial":true}})"));
}

TEST_F(AdaptersTest, ADesignEventIsMadeOfTheFirstParameter) {
    Add<GameMetricsAnalyticsAdapter>("merge", {"item", "count"});
    Start();
    EXPECT_EQ(Send({}), Lines{R"(metrics.NewDesignEvent {"id":"merge"})"});
    EXPECT_EQ(Send({{"count", 2}}), Lines{R"(metrics.NewDesignEvent {"id":"merge:count","value":2})"});
    // The order of the mapping decides, not that of the event: item is mapped first, so it wins
    // although count was sent first. Its text joins the id, whereas a number, as in the case
    // above, goes into value.
    EXPECT_EQ(Send({{"count", 2}, {"item", "x"}}), Lines{R"(metrics.NewDesignEvent {"id":"merge:item:x"})"});
}

TEST_F(AdaptersTest, ANumberThatIsNotFiniteDoesNotCostItsEvent) {
    Add<InstallTrackingAnalyticsAdapter>("merge", {"count"});
    Start();
    Calls();
    // JSON has no literal for these numbers, so they must arrive as quoted text. The count is sent
    // under the name quantity.
    for (const auto& [number, text] : {std::pair(NAN, "NaN"), {-INFINITY, "-Infinity"}})
        EXPECT_THAT(Send({{"count", number}}),
                    ElementsAre(testing::HasSubstr(fmt::format(R"("quantity":"{}")", text))));
}

TEST_F(AdaptersTest, WithoutProductionAnalyticsOnlyTheSocialServiceHears) {
    GameConfig::buildConfig.productionAnalytics = false;
    Add<MobileAnalyticsAdapter>(">", {});
    Add<InstallTrackingAnalyticsAdapter>(">", {});
    Add<SocialAnalyticsAdapter>(">", {});
    Add<GameMetricsAnalyticsAdapter>(">", {});
    Start();
    EXPECT_THAT(Calls(), testing::Not(testing::Contains(StartsWith("mobile"))));
    EXPECT_THAT(Send({}), ElementsAre(StartsWith("social.LogAppEvent")));
    // Going to the background and coming back makes a single call in total, and the other three
    // services stay silent.
    frame.PauseEvent.Raise(true);
    frame.PauseEvent.Raise(false);
    EXPECT_EQ(Calls(), Lines{"social.ActivateApp {}"});
}

}  // namespace
