#include "tests/player/longrun/Accidents.h"

#include "app/AppManager.h"
#include "app/TimeSyncManager.h"
#include "economy/chests/TimeChestManager.h"
#include "economy/daily/DailyRewardsManager.h"
#include "economy/energy/EnergyManager.h"
#include "engine/input/TouchInput.h"
#include "engine/render/Screen.h"
#include "events/EventsManager.h"
#include "framework/utils/TimeTools.h"
#include "game/keepers/rest/RestController.h"
#include "game/stage/GameStageController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/fixtures/BackendFolder.h"
#include "tests/player/Player.h"
#include "tests/player/longrun/Diary.h"
#include "ui/dialogs/DialogManager.h"

using namespace App;
using namespace Orvalib::TimeTools;

namespace {

constexpr double killsPerVisit = 2, mishapsPerVisit = 2, resizesPerVisit = 2;
constexpr double secondsToNotice = 120;  // that the backend has gone or come back

constexpr Vector2Int windows[] = {{1600, 900}, {1200, 900}, {900, 1600}, {2100, 900}, {800, 600}};
constexpr std::pair<const char*, const char*> mishaps[] = {
    {"languages", "language en"}, {"languages", "language de"}, {"languages", "language ru"},
    {"languages", "language tr"}, {"pauses", "away 5"},         {"pauses", "away 600"},
};

// From 0 to 1, and the same in every run of the program that asks for this occasion.
double ChanceOf(const Diary& diary, int kind, int occasion) {
    std::seed_seq seed{diary.seed, kind, occasion};
    std::mt19937 dice(seed);
    return std::uniform_real_distribution()(dice);
}

// Between two visits, counted from the night before the first. It then lasts from within the one into the other.
bool IsOutageBefore(const Diary& diary, int visit) { return ChanceOf(diary, 0, visit) < 0.25; }

}  // namespace

// It stays wrong for a day, from any visit on.
std::int64_t Accidents::ClockError(const Diary& diary) {
    const double chance = ChanceOf(diary, 1, (diary.visits + diary.seed) / Diary::visitsPerDay);
    return chance < 0.15 ? -DAY : chance < 0.3 ? DAY : 0;
}

Accidents::Accidents(Driver& driver, Diary& diary, Witness& witness, double visitSeconds, std::function<void()> kill)
    : driver(driver),
      diary(diary),
      visitSeconds(visitSeconds),
      kill(std::move(kill)),
      dice(diary.RunSeed()),
      witness(witness) {
    const bool wasGone = IsOutageBefore(diary, diary.visits), willBeGone = IsOutageBefore(diary, diary.visits + 1);
    const double turn = visitSeconds * ChanceOf(diary, 2, diary.visits);
    if (wasGone || willBeGone) {
        outageBegin = wasGone ? 0 : turn;
        outageEnd = willBeGone ? INFINITY : turn;
    }
    BackendFolder{driver.program.localBackend->folder}.Behave({.clockShift = -ClockError(diary)});
    if (diary.restarts == 0 && ClockError(diary) != 0) Count("visits with a wrong clock");
    if (diary.restarts == 0 && outageEnd > 0) Count("visits with the backend gone");

    // One in ten comes on the loading screen, and half of all just after the player has gained or spent something.
    killTime = {Chance() < 0.1 ? 8 * Chance() : 2 * Chance() * visitSeconds / killsPerVisit};
    killsAtDeed = Chance() < 0.5;
    nextMishap = {2 * Chance() * visitSeconds / mishapsPerVisit};
    nextResize = {2 * Chance() * visitSeconds / resizesPerVisit};
    nextCheck = {15};
    listening += witness.DeedEvent.Subscribe([this] {
        if (killsAtDeed && !killFrame && clocks.real >= killTime) killFrame = clocks.frameCount + dice() % 4;
    });
    listening += Frame::Current().DrawEvent.Subscribe([this] { AfterFrame(); });
    AfterFrame();
}

double Accidents::Seconds() const { return diary.secondsPlayed + clocks.real.value; }

bool Accidents::IsBackendGone() const { return Seconds() >= outageBegin && Seconds() < outageEnd; }

void Accidents::Count(const std::string& accident) { ++diary.accidents[accident]; }

void Accidents::AfterFrame() {
    if (std::exchange(isBackendGone, IsBackendGone()) != isBackendGone) {
        driver.Run(isBackendGone ? "backend stop" : "backend start");
        backendChange = clocks.real;
    }
    // It waits for a bad moment.
    if (clocks.real >= nextResize && (TouchInput::Current().IsFingerDown() || AppManager::dialogManager->HasDialog())) {
        nextResize = clocks.real + 2 * Chance() * visitSeconds / resizesPerVisit;
        Screen::Current().Resize(windows[dice() % std::size(windows)], {});
        Count("resizes");
    }
    const double patience = killsAtDeed ? visitSeconds / 12 : 0;
    if (killFrame ? clocks.frameCount < *killFrame : clocks.real < killTime + patience) return;
    Count("kills");
    Testify(Witness::Ending::Kill);
    kill();
}

void Accidents::BetweenTurns(Player& player) {
    if (clocks.real >= nextCheck && Game::GameStageController::IsWorldActive()) {
        nextCheck = clocks.real + 20;
        CheckTimers();
        CheckEvents();
    }
    if (clocks.real < nextMishap) return;
    nextMishap = clocks.real + 2 * Chance() * visitSeconds / mishapsPerVisit;
    const auto& [kind, script] = mishaps[dice() % std::size(mishaps)];
    player.Note(fmt::format("meets with: {}", script));
    driver.Run(script);
    Count(kind);
    nextCheck = std::max(nextCheck, clocks.real + 10);
}

void Accidents::Testify(Witness::Ending ending) {
    diary.testimony = witness.Testify(ending);
    diary.accidents["worlds compared after a kill"] += std::exchange(witness.worldsCompared, 0);
    int& mostLost = diary.accidents["ms of play lost at most"];
    mostLost = std::max<int>(mostLost, witness.lostMilliseconds);
}

// Whatever is due by the device's clock has happened.
void Accidents::CheckTimers() const {
    constexpr std::int64_t overdue = -10 * SECOND;
    if (AppManager::energyManager->TimeToReplenish() < overdue) LogError("Energy is due, but has not come");
    if (const DailyRewardsManager& gifts = *AppManager::dailyRewardsManager;
        gifts.TimeToOpening() < overdue && !gifts.IsClaimAvailable())
        LogError("The daily gift is due, but has not opened");
    for (int place = 0; place < AppManager::timeChests->DepositsCount(); ++place)
        if (const SharedDeposit chest = AppManager::timeChests->TryGetDeposit(place);
            chest->State() == TimeChestState::Unlocking && chest->TimeLeft() < overdue)
            LogError("A time chest is due, but has not unlocked");

    const Game::RestController& homes = *World().restController;
    if (!homes.IsActive() || clocks.gameLocked) return;
    for (const Game::RestPlace* home : homes.GetItems())
        for (const Game::RestPlaceResident& resident : home->residents)
            if (resident.resting && resident.RestTimeLeft() < -MINUTE) LogError("A keeper sleeps beyond its time");
}

// They go by the server's time, and pause without it.
void Accidents::CheckEvents() const {
    if (clocks.real - backendChange < secondsToNotice) return;
    for (const auto& event : AppManager::events->GetEventInfos()) {
        const bool runs = event->IsIn(EventStateId::Announcement) || event->IsIn(EventStateId::Active);
        if (isBackendGone && runs) LogError("{} runs on without the backend", event->GetId());
        if (!isBackendGone && event->IsIn(EventStateId::Pause)) LogError("{} stays paused", event->GetId());
        const ServerMoment trueTime{clocks.unixTime.value - ClockError(diary)};
        if (runs && std::abs(event->TimeUntil(trueTime)) > MINUTE)
            LogError("{} is {} ms behind the server's time", event->GetId(), event->TimeUntil(trueTime));
    }
}
