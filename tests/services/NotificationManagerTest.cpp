#include "game/notifications/NotificationManager.h"

#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "economy/energy/EnergyManager.h"
#include "engine/device/NotificationCenter.h"
#include "framework/utils/EnumTools.h"
#include "framework/utils/TimeTools.h"
#include "game/keepers/rest/RestController.h"
#include "game/notifications/NotificationAdapter.h"
#include "game/player/CurrencyManager.h"
#include "tests/engine/core/CoreTest.h"
#include "tests/fixtures/RealModules.h"
#include "tests/fixtures/TimeZone.h"
#include "tests/support/BackendTest.h"

using namespace App;
using namespace Orvalib::TimeTools;
using namespace testing;
using enum NotificationType;

namespace {

using DummyNotificationAdapterTest = CoreTest;

TEST_F(DummyNotificationAdapterTest, LogsTheFirstFifteenLettersAndConfirmsACancellation) {
    Orvalib::DummyNotificationAdapter adapter;
    Lines cancelled;
    const Subscription listening =
        adapter.NotificationCancelled.Subscribe([&](const std::string& id) { cancelled.push_back(id); });
    const std::string id = adapter.ScheduleNotification("Хранители проснулись", "", 60);
    adapter.CancelNotification(id);
    EXPECT_THAT(cancelled, ElementsAre(id));
    EXPECT_THAT(log.TakeInfos(), ElementsAre(StartsWith("Scheduled Хранители просн... for "), "Cancelling " + id));
}

NotificationManager& Manager() { return *AppManager::notificationManager; }

Lines Queued() {
    Lines lines;
    for (const NotificationSaveInfo& entry : Manager().Queue())
        lines.push_back(Orvalib::EnumTools::NameOf(entry.type) + entry.firingTime.Format(" dd HH:mm:ss"));
    return lines;
}

// It is the 4th, at noon.
struct NotificationManagerTest : FrameTest {
    NotificationManagerTest() {
        Manager().CancelNotificationsGroup(LongTimeNoSee);
        Manager().AddTable(R"(id,notificationType,isScheduled,rangeHours,days,availableLocalizations
time_chest_available,TimeChestAvailable,false,10-21,,2
all_keepers_woke_up,AllKeepersWokeUp,false,9.5-21,,3
daily_reward_available,DailyRewardAvailable,false,10-21,,
no_texts,DailyRewardFinal,false,10-21,,1
long_time_no_see,LongTimeNoSee,TRUE,14-21,"1,3",3
level_energy_restored,LevelEnergyRestored,false,10-21,,1)",
                           "table");
    }
    RealModules modules;
};

TEST_F(NotificationManagerTest, MovesEachIntoItsHoursAndReplacesTheOneBefore) {
    const std::tuple<NotificationType, std::vector<std::int64_t>, Lines> cases[] = {
        {TimeChestAvailable, {20 * HOUR + 25 * MINUTE + 40 * SECOND}, {"TimeChestAvailable 05 10:00:00"}},
        {TimeChestAvailable, {10 * HOUR + 10 * MINUTE}, {"TimeChestAvailable 05 10:00:00"}},
        {TimeChestAvailable, {9 * HOUR + 50 * MINUTE}, {"TimeChestAvailable 04 21:50:00"}},
        {TimeChestAvailable,
         {HOUR, 119 * MINUTE, 2 * HOUR},
         {"TimeChestAvailable 04 13:00:00", "TimeChestAvailable 04 14:00:00"}},
        {AllKeepersWokeUp, {19 * HOUR + 20 * MINUTE}, {"AllKeepersWokeUp 05 09:30:00"}},
        {LongTimeNoSee, {5}, {"LongTimeNoSee 05 14:00:00", "LongTimeNoSee 07 14:00:00"}},
    };
    for (const auto& [type, delays, expected] : cases) {
        Manager().TryScheduleNotification(type, 5 * HOUR);
        Manager().TryScheduleNotification(type, delays);
        EXPECT_EQ(Queued(), expected);
        EXPECT_EQ(NotificationCenter::Current().All().size(), expected.size());
        Manager().CancelNotificationsGroup(type);
    }

    const TimeZone zone("EAST-2");
    Manager().TryScheduleNotification(TimeChestAvailable, 9 * HOUR);
    EXPECT_EQ(Manager().Queue().at(0).firingTime.ToText(), "2026-05-05T10:00:00+02:00");
}

TEST_F(NotificationManagerTest, DailyRewardsReplaceEachOtherAndAMissingRowCostsOnlyItself) {
    Manager().TryScheduleNotification(DailyRewardAvailable, HOUR);
    Manager().TryScheduleNotification(DailyRewardFinal, 3 * HOUR);
    Manager().TryScheduleNotification(TimeChestAvailable, 3 * HOUR + 59 * MINUTE);
    Manager().TryScheduleNotification(BattlePassEnd, 6 * HOUR);
    EXPECT_THAT(Queued(), ElementsAre("DailyRewardFinal 04 15:00:00"));
    EXPECT_EQ(NotificationCenter::Current().All().at(0).title, "News from the garden");
    EXPECT_THAT(log.TakeErrors(), ElementsAre("Can't find config of BattlePassEnd notification!"));
}

TEST_F(NotificationManagerTest, FollowsTheLanguageAndTheSwitchAndSparesAPlayerWhoIsHere) {
    Manager().TryScheduleNotification(TimeChestAvailable, 11 * SECOND);
    Manager().TryScheduleNotification(DailyRewardFinal, 2 * HOUR);
    Step();
    EXPECT_THAT(Queued(), SizeIs(2));
    Wait(1.1);
    EXPECT_THAT(Queued(), ElementsAre("DailyRewardFinal 04 14:00:00"));

    AppManager::settingsManager->UpdateLocalization(Orvalib::Locale::de);
    EXPECT_THAT(Queued(), ElementsAre("DailyRewardFinal 04 14:00:00"));
    EXPECT_THAT(NotificationCenter::Current().All(),
                ElementsAre(Field(&LocalNotification::title, Ne("News from the garden"))));

    AppManager::settingsManager->UpdateBoolButtonState(SettingType::NotificationsEnabled, false);
    Manager().TryScheduleNotification(TimeChestAvailable, HOUR);
    EXPECT_THAT(NotificationCenter::Current().All(), IsEmpty());
}

TEST_F(NotificationManagerTest, BoughtEnergyNeedsNoReminder) {
    AppManager::currency->ModifyBy(CurrencyType::Energy, -1);
    AppManager::currency->ModifyBy(CurrencyType::Gem, 10);
    Manager().TryScheduleNotification(LevelEnergyRestored, HOUR);
    AppManager::energyManager->BuyEnergy();
    EXPECT_THAT(Queued(), IsEmpty());
}

TEST(NotificationTypesProviderTest, GivesAPlainEventNone) {
    using NotificationTypesProvider::GetNotificationsForSystems;
    EXPECT_EQ(GetNotificationsForSystems("spring", {.battlePass = true}, "End"), BattlePassEnd);
    EXPECT_EQ(GetNotificationsForSystems("october", {true, true}, ""), LocationSoon);
    EXPECT_EQ(GetNotificationsForSystems("plain", {}, "Soon"), std::nullopt);
    EXPECT_THROW(GetNotificationsForSystems("spring", {.battlePass = true}, "Never"), std::invalid_argument);
}

using NotificationsInTheGameTest = BackendTest;

TEST_F(NotificationsInTheGameTest, OutlastTheGameAndStartIt) {
    Play("start");
    Game::GameManager::current->restController->RecoveryTimeChangedEvent.Raise(HOUR);
    const Lines kept = Play("frames 2; notifications");
    EXPECT_THAT(kept, ElementsAre(StartsWith("1 Scheduled 2026-05-07"), StartsWith("2 Scheduled 2026-05-11"),
                                  StartsWith("3 Scheduled 2026-05-18"), StartsWith("4 Scheduled 2026-05-05")));
    Kill();
    EXPECT_EQ(Play("notifications"), kept);

    EXPECT_THAT(Play("tap-notification 4; start; notifications"),
                ElementsAre(StartsWith("5 Scheduled 2026-05-08"), StartsWith("6 "), StartsWith("7 ")));
    EXPECT_THAT(Queued(), Each(StartsWith("LongTimeNoSee")));
    driver->WaitUntil("the analytics", [&] {
        return std::ranges::any_of(backend.Records("analytics"), [](const std::string& record) {
            return record.find("openGameAfterNotifications") != record.npos;
        });
    });
}

}  // namespace
