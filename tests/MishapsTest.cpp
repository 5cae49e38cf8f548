#include <map>

#include "app/AppManager.h"
#include "app/VirtualClock.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "engine/device/DataFolder.h"
#include "events/EventsManager.h"
#include "events/pass/BattlePassManager.h"
#include "framework/persistence/SaveFileHandler.h"
#include "framework/utils/TimeTools.h"
#include "tests/player/Holdings.h"
#include "tests/support/BackendTest.h"
#include "tests/support/DeedTest.h"
#include "ui/dialogs/DialogManager.h"

using Orvalib::TimeTools::DAY;

namespace {

// What an operator may do to the content.
using Content = std::vector<ContentChange>;

const Content rightContent;

const Content switchesOff{
    {"tables/features.yaml", "Subscriptions:              yes", "Subscriptions:              no "}};

const Content eventsOff{{"tables/features.yaml", "Events:                     yes", "Events:                     no "}};

const Content shortEvents{{"tables/events.yaml", "    duration: 28", "    duration: 1"}};
const Content laterEvents{
    {"tables/events.yaml", "startTime: '1970-01-01T00:00:00Z'", "startTime: '2040-01-01T00:00:00Z'"}};

const Content poorerProducts{
    {"tables/market.yaml", "gems: 265}", "gems: 160}"},
    {"tables/market.yaml", "gem_calendar_first:     {price: free, gems: 100}",
     "gem_calendar_first: {price: free, gems: 60}"},
    {"tables/market.yaml", "gem_calendar_day:       {price: free, gems: 14}",
     "gem_calendar_day: {price: free, gems: 9}"},
    {"tables/sales.yaml", "{gems: 170, entities: EggsBasket_5_0}", "{gems: 155, entities: Cloud_0}"},
    {"tables/sales.yaml", "BundleCoins: Coin_6*6, Gem_4", "BundleCoins: Coin_6*5, Gem_4"},
};

// One pack is there under another name.
const Content goneProducts{
    {"tables/market.yaml", "gems_3:                 {", "other_gems: {loc: product_gems_3, "},
    {"tables/market.yaml", "[gems, subscription]", "[gems]"},
    {"tables/market.yaml",
     "  subscription:\n    gem_calendar:           {price: 5, currency: RealMoney, isSubscription: yes}\n", ""},
    {"tables/market.yaml", "    gem_calendar_first:     {price: free, gems: 100}\n", ""},
    {"tables/market.yaml", "    gem_calendar_day:       {price: free, gems: 14}\n", ""},
    {"tables/market.yaml", "  instalments:              # what the subscription pays\n", ""},
    {"tables/market.yaml",
     "\nsubscriptions:\n  gem_calendar: {days: 30, instantFirstReward: gem_calendar_first, everyDayReward: "
     "gem_calendar_day}\n",
     ""},
};

// Something goes wrong between two starts: a switch goes off, a row leaves its table or changes, a clock jumps. Who has
// paid for something or earned it has the same in the end as if nothing had happened, neither less nor twice.
struct Mishap {
    friend void PrintTo(const Mishap& mishap, std::ostream* out) { *out << mishap.name; }

    std::string name;
    Deed::Step earn;  // in the garden, on the first day; the power fails right afterwards

    const Content& content = rightContent;  // what the player finds on the second day
    bool isForGood = false;                 // and on the third; else it is put right by then
    int clockOnFirstDay = 0;                // days by which the clocks are ahead then, of the player and the backend
    int clockOnSecondDay = 0;
    std::string costs;  // nothing, or what the rules accept

    Deed::Step visit = "";   // what the player does on the later days, beside taking what comes
    Deed::Step calmly = {};  // for whom nothing goes wrong, if that is another deed than `earn`
};

// One product of each kind. The power fails while the store answers, or it does not.
Deed::Step PayForAllKinds(bool isCut) {
    return [isCut](GameTest& game) {
        for (const char* buy :
             {"buy gems_3", "sale StarterPack; buy starter_pack_3", "sale BundleCoins; buy bundle_coins_3",
              "buy premium_territory_1_8", "event-qualify festival; away 172800; wait 1; buy festival_ticket"}) {
            game.Play(fmt::format("store slow 5; {}; store yes", buy));
            if (isCut) game.Kill();
            game.Play(isCut ? "start; wait 1" : "wait 6");
        }
        EXPECT_THAT(game.Play("store"), testing::ElementsAre("5 paid, 0 unconfirmed"));
    };
}

// Both events have begun, with something to take from each, and what they sell and the gem calendar are paid.
constexpr const char* playEvents =
    "event-qualify festival; event-qualify october; away 172800; wait 1; event-points festival 700; "
    "wallet Currency_october 100; event-prize october 0; buy festival_ticket; store yes; wait 0.4; buy gem_calendar; "
    "store yes; wait 0.4";
constexpr const char* onePage = "purse Gem 138 -> 124";
constexpr const char* chestnutsForCoins = "purse Currency_october 96 -> 0, things 130 -> 132";
void TakeGifts(GameTest&) { App::AppManager::battlePass->ClaimAllRemainingRewards("festival"); }

const Mishap mishaps[] = {
    {"CalendarPaidAndSwitchedOff", "store slow 5; buy gem_calendar; store yes", switchesOff},
    {"CalendarPaidAndPoorer", "store slow 5; buy gem_calendar; store yes", poorerProducts, true},
    {"CalendarPaidAndGone", "store slow 5; buy gem_calendar; store yes", goneProducts, true},
    {"CalendarSwitchedOff", "buy gem_calendar; store yes; wait 0.4", switchesOff, true},
    {"CalendarPoorer", "buy gem_calendar; store yes; wait 0.4", poorerProducts, true},
    {"CalendarGone", "buy gem_calendar; store yes; wait 0.4", goneProducts, true},
    {.name = "EachKindOfProductPaidWhileThePowerFails", .earn = PayForAllKinds(true), .calmly = PayForAllKinds(false)},
    {.name = "BegunWhileTheClockWasAhead", .earn = playEvents, .clockOnFirstDay = 40, .visit = TakeGifts},
    {.name = "TheClockIsADayAhead", .earn = playEvents, .clockOnSecondDay = 1, .costs = onePage, .visit = TakeGifts},
    {.name = "TheClockIsSixDaysAhead", .earn = playEvents, .clockOnSecondDay = 6, .visit = TakeGifts},
    {.name = "TheClockIsFortyDaysAhead",
     .earn = playEvents,
     .clockOnSecondDay = 40,
     .costs = fmt::format("{}, {}", onePage, chestnutsForCoins),
     .visit = TakeGifts},
    {.name = "TheClockIsThreeDaysBehind", .earn = playEvents, .clockOnSecondDay = -3, .visit = TakeGifts},
    {.name = "TheClockIsFortyDaysBehind", .earn = playEvents, .clockOnSecondDay = -40, .visit = TakeGifts},
    {.name = "TheClockIsIn2010", .earn = playEvents, .clockOnSecondDay = -5900, .costs = onePage, .visit = TakeGifts},
    {.name = "EventsSwitchedOff", .earn = playEvents, .content = eventsOff, .visit = TakeGifts},
    {.name = "EventsTooShort",
     .earn = playEvents,
     .content = shortEvents,
     .costs = chestnutsForCoins,
     .visit = TakeGifts},
    {.name = "EventsPutOff", .earn = playEvents, .content = laterEvents, .visit = TakeGifts},
    {"GemsPaidAndFewer", "store slow 5; buy gems_3; store yes", poorerProducts, true},
    {"GemsPaidAndRenamed", "store slow 5; buy gems_3; store yes", goneProducts, true},
    {"StarterPackPaidAndChanged", "sale StarterPack; store slow 5; buy starter_pack_3; store yes", poorerProducts,
     true},
    {"BundlePaidAndChanged", "sale BundleCoins; store slow 5; buy bundle_coins_3; store yes", poorerProducts, true},
};

struct MishapTest : BackendTest, testing::WithParamInterface<Mishap> {
    // Packing takes seconds, so each content is packed once.
    std::filesystem::path Packed(const Content& content) {
        static std::map<const Content*, TempFolder> packed;
        if (!packed.contains(&content)) {
            Offer(content, content.empty() ? Packages::TextsAndSettings : Packages::AllButMedia);
            rename(backend.path / "bundles", packed[&content].path / "bundles");
        }
        return packed[&content].path / "bundles";
    }

    void StartOn(int day, const Content& content, int clockError) {
        using enum std::filesystem::copy_options;
        remove_all(backend.path / "bundles");
        copy(Packed(content), backend.path / "bundles", recursive | copy_symlinks);
        App::VirtualClock::SetStart(options.data, Frame::virtualStart + (day + clockError) * DAY);
        Play("start");
    }

    Holdings Live(const Mishap& mishap) {
        Quit();
        options.data = data.path / mishap.name;
        create_directories(options.data);
        StartOn(0, rightContent, mishap.clockOnFirstDay);
        mishap.earn(*this);
        for (const int day : {4, 5}) {  // the first visit may last for two
            Kill();
            StartOn(day, day == 4 || mishap.isForGood ? mishap.content : rightContent,
                    day == 4 ? mishap.clockOnSecondDay : 0);
            mishap.visit(*this);
            for (int dialog = 0; dialog < 4; ++dialog) {
                Play("wait 0.6");
                App::AppManager::dialogManager->HideAll();
            }
        }
        Holdings all = Holdings::OfProfile();
        all.counts["things"] = Holdings::OfWorld().SumOf("thing ");
        for (const auto& event : App::AppManager::events->GetEventInfos())
            all.counts["running " + event->GetId()] = event->IsIn(App::EventStateId::Active);
        all.counts.Remove("subscription gem_calendar");  // it only counts while it is on sale
        return all;
    }
};

TEST_P(MishapTest, CostsNothingAndPaysNothing) {
    const Mishap& mishap = GetParam();
    const Holdings calm =
        Live({.name = "calm", .earn = mishap.calmly ? mishap.calmly : mishap.earn, .visit = mishap.visit});
    EXPECT_EQ(Holdings::Tell(calm.ChangesTo(Live(mishap))), mishap.costs);
}
INSTANTIATE_TEST_SUITE_P(Between, MishapTest, testing::ValuesIn(mishaps),
                         [](const auto& row) { return row.param.name; });

struct VisitsTest : BackendTest, testing::WithParamInterface<int> {};

TEST_P(VisitsTest, BringTheWholeFestivalHoweverSeldomTheyAre) {
    const int daysBetween = GetParam();
    for (int day = 0; day <= 2 * daysBetween + 28; day += daysBetween) {
        Quit();
        App::VirtualClock::SetStart(data.path, Frame::virtualStart + day * DAY);
        const char* state = day == 0 ? "Announcement" : day < daysBetween + 28 ? "Active" : "Finishing";
        Play("start; wait 0.5");
        EXPECT_THAT(Play("event-qualify festival; event-state festival"),
                    testing::ElementsAre(fmt::format("festival {}", state)))
            << "day " << day;
    }
}
INSTANTIATE_TEST_SUITE_P(EveryFewDays, VisitsTest, testing::Values(3, 9, 14, 40), testing::PrintToStringParamName());

// The last release had left an absence of sixty days out of all dates.
struct UpdateTest : BackendTest {
    UpdateTest() {
        Frame frame;
        DataFolder::Open(data.path);
        for (const auto& [slot, json] :
             {std::pair("ServerClock", R"({"latest":1783339204100,"leaps":5184000000})"),
              {"EventsState", R"({"events":{"festival":{"startTime":1778155205717,"wasConditionsSuccessful":true,
                     "stateMachineState":{"currentState":2,"previousState":1}}}})"},
              {"subscriptions", R"({"lastCheckedInDay":"2026-05-07T00:00:00.000Z","leaps":5184000000,"statusMap":
                     {"gem_calendar":{"isActive":true,"boughtDateTime":"2026-05-06T12:00:06.767Z",
                     "expireDateTime":"2026-06-05T12:00:06.767Z","CheckedInDays":[],"latestDay":1}}})"}})
            Orvalib::SaveFileHandler(slot).Save(json);
    }
};

TEST_F(UpdateTest, LetsTheFestivalAndTheGemCalendarOfTheLastReleaseGoOn) {
    for (const int day : {1, 2}) {
        Quit();
        App::VirtualClock::SetStart(data.path, UnixMoment{1'783'339'200'000 + day * DAY});
        Play("start; wait 0.5");
        EXPECT_EQ(App::AppManager::events->GetInfo("festival").Countdown() / DAY, 27 - day);
        EXPECT_EQ(App::AppManager::subscriptions->GetDaysLeft("gem_calendar"), 29 - day);
    }
}

}  // namespace
