#include <map>
#include <random>

#include "app/AppManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "framework/utils/TimeTools.h"
#include "tests/player/Holdings.h"
#include "tests/support/BackendTest.h"
#include "ui/dialogs/DialogManager.h"

using namespace App;
using Orvalib::TimeTools::DAY;
using Orvalib::TimeTools::HOUR;

namespace {

// Whoever runs the game mistypes a value each week, and puts it right a day later. The players end their month as if
// nothing had happened.
struct SlipsOfOperators : BackendTest {
    using Values = std::map<std::string, std::string>;

    void Publish(const std::string& folder, const Values& values) {
        const auto of = [&](const char* name) { return values.at(name); };
        Offer(
            {{"tables/settings.yaml", "timeGapBetweenRewards: 72000000", "timeGapBetweenRewards: " + of("gift")},
             {"tables/settings.yaml", "gameDayStartOffsetMinutes: 240", "gameDayStartOffsetMinutes: " + of("morning")},
             {"tables/market.yaml", "gem_calendar: {days: 30", "gem_calendar: {days: " + of("calendar")}},
            Packages::AllButMedia);
        remove_all(backend.path / folder);
        rename(backend.path / "bundles", backend.path / folder);
    }

    // One visit: the player takes what there is, and does as much as on any other day.
    void Visit(const std::string& folder, UnixMoment now) {
        using enum std::filesystem::copy_options;
        remove_all(backend.path / "bundles");
        copy(backend.path / folder, backend.path / "bundles", recursive | copy_symlinks);
        Start();
        clocks.unixTime = now;
        Play("start");
        SubscriptionsManager& subscriptions = *AppManager::subscriptions;
        const Subscription claims = subscriptions.ClaimEvent.Subscribe(
            [&](const std::shared_ptr<SubscriptionClaim>& claim) { subscriptions.ClaimReward(*claim); });
        const auto closeDialogs = [&] {
            for (int dialog = 0; dialog < 4; ++dialog) {
                Play("wait 0.5");
                AppManager::dialogManager->HideAll();
            }
        };
        closeDialogs();
        if (!subscriptions.IsSubscriptionActive("gem_calendar") && !std::exchange(hasCalendar, true))
            Play("buy gem_calendar; store yes; wait 1");
        if (AppManager::dailyRewardsManager->IsClaimAvailable())
            AppManager::dailyRewardsManager->TryClaimReward(AppManager::dailyRewardsManager->DaysPassed());
        closeDialogs();
    }

    Holdings Has() {
        Holdings all = Holdings::OfProfile();
        all.counts["things"] = Holdings::OfWorld().SumOf("thing ");
        return all;
    }

    bool hasCalendar = false;
};

std::string Mistyped(std::string text, std::mt19937& random) {
    const std::string right = text;
    while (text == right) {
        std::size_t place = random() % text.size();
        if (!std::isdigit(text[place])) continue;
        switch (random() % 3) {
        case 0: text[place] = static_cast<char>('0' + random() % 10); break;
        case 1: text.insert(place, 1, text[place]); break;
        default: text.erase(place, 1);
        }
        if (text.empty()) text = right;
    }
    return text;
}

TEST_F(SlipsOfOperators, EndAsIfNothingHadHappened) {
    const Values right{{"gift", "72000000"}, {"morning", "240"}, {"calendar", "20"}};
    const int seed = testing::UnitTest::GetInstance()->random_seed();
    std::mt19937 random(seed);
    std::string story = fmt::format("seed {}", seed);
    Publish("right", right);

    // What the packer refuses is written again.
    for (int week = 0; week < 4; ++week) {
        for (bool isPublished = false; !isPublished;) {
            Values values = right;
            const std::string name = std::next(right.begin(), static_cast<int>(random() % right.size()))->first;
            values[name] = Mistyped(values[name], random);
            try {
                Publish(fmt::format("slip {}", week), values);
                story += fmt::format(", {} {}", name, values[name]);
                isPublished = true;
            } catch (const std::runtime_error&) {
            }
        }
    }

    std::vector<std::pair<int, UnixMoment>> visits;
    for (int day = 0; day < 30; ++day)
        if (random() % 2)
            visits.emplace_back(day, Frame::virtualStart + day * DAY + static_cast<int>(random() % 9) * HOUR);
    const auto live = [&](bool withSlips) {
        Quit();
        hasCalendar = false;
        options.data = data.path / (withSlips ? "shaken" : "calm");
        for (const auto& [day, now] : visits)
            Visit(withSlips && day % 7 == 3 ? fmt::format("slip {}", day / 7) : "right", now);
        return Has();
    };
    const Holdings calm = live(false), shaken = live(true);
    ASSERT_GT(calm.Of("daily gifts"), 0);
    for (const auto& change : calm.ChangesTo(shaken))
        EXPECT_GT(change.to, change.from) << story << ": " << change.name;  // a slip may give somebody a day more
}

}  // namespace
