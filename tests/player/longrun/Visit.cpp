/*
 * Plays one visit of a long run, from setting the clock to writing the diary. PlayVisit loads the
 * diary and hands it to a Visit, which starts the game, lets the player take turns until the time
 * is up, and notes progress on the way. A visit can be spread over several runs of the program:
 * Kill saves the diary and the clock before the process dies, and the next call of PlayVisit sees
 * `restarts` above zero and goes on with the same visit. Exceptions and logged errors end up as
 * faults in the diary.
 */
#include "tests/player/longrun/Visit.h"

#include <csignal>

#include "app/AppManager.h"
#include "app/VirtualClock.h"
#include "economy/purchases/PurchaseManager.h"
#include "engine/device/Store.h"
#include "framework/utils/TimeTools.h"
#include "game/player/CurrencyManager.h"
#include "game/stage/GameStageController.h"
#include "tests/player/Player.h"
#include "tests/player/garden/GardenSkills.h"
#include "tests/player/longrun/Accidents.h"
#include "tests/player/longrun/Diary.h"
#include "tests/player/skills/EventSkills.h"
#include "tests/player/skills/ServiceSkills.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using App::AppManager;
namespace TimeTools = Orvalib::TimeTools;

namespace {

constexpr int visitHours[Diary::visitsPerDay] = {8, 13, 19};
constexpr double mostLoadingSeconds = 60, mostDialogSeconds = 180;
constexpr int mostDaysWithoutNews = 10;

// With 4 visits over, Day() is 2 and the remainder is 1, so the next visit begins at 13 hours on
// the second day.
UnixMoment TimeOfNextVisit(const Diary& diary) {
    const UnixMoment firstMidnight = Frame::virtualStart - Frame::virtualStart.value % TimeTools::DAY;
    return firstMidnight + (diary.Day() - 1) * TimeTools::DAY +
           visitHours[diary.visits % Diary::visitsPerDay] * TimeTools::HOUR;
}

// All that the player does of its own accord. A short visit has its level too, as has one that goes on after a kill.
void TellWishes(Player& player, const Diary& diary, double visitSeconds) {
    GardenWish& garden = player.Memory<GardenWish>();
    garden.tends = true;
    // The time played before a kill is taken off after the limit is applied. In a visit of 600
    // seconds the limit is 480; with 200 already played, at most 280 remain. After a late kill the
    // value can fall below zero.
    garden.secondsBeforeLevel = std::min(garden.secondsBeforeLevel, 0.8 * visitSeconds) - diary.secondsPlayed;
    player.Memory<ServiceWish>().fetches = true;
    player.Memory<EventWish>() = {.takesPart = true, .secondsBeforeSailing = 120};
    player.Memory<PayWish>() = diary.purchases;
}

// One run of the program: a whole visit, or the part of it between two kills.
class Visit {
public:
    Visit(const VisitPlan& plan, Diary& diary, Witness* witness)
        : plan(plan), diary(diary), driver(Options(), [](const std::string& line) { fmt::print("{}\n", line); }) {
        if (witness) accidents.emplace(driver, diary, *witness, plan.minutes * 60, [this] { Kill(); });
    }
    // Runs also when Play throws, and before PlayVisit writes the diary, so the purchases are kept
    // after a failure too. A killed run does not come here.
    ~Visit() {
        diary.purchases = Purchases();
        if (accidents) accidents->Testify(Witness::Ending::Quit);
    }

    // Listens for purchases before the loading screen, so one that is completed during loading is
    // recorded as well.
    void Play() {
        // A kill may come between the payment and the delivery, or before the player has looked at what it got.
        const Subscription buying = AppManager::purchaseManager->PurchaseSuccessEvent.Subscribe(
            [this](const App::IProduct& product) { Purchases().bought.Add(product.Id()); });
        PassLoadingScreen();
        player.emplace(driver, diary.RunSeed());
        driver.program.givesConsent = false;
        player->tellsDeeds = plan.aloud;
        // What an accident takes out of its hands is no fault.
        player->isQuick = !accidents && diary.visits % Diary::visitsPerDay == 1;
        TellWishes(*player, diary, plan.minutes * 60);

        // The garden's figures can't be read once the player has left, so they are noted on the
        // way out.
        const Subscription leaving = GameStageController::WorldExitEvent.Subscribe([this](auto&) { NoteProgress(); });
        const Subscriptions counting = CountEarnings();
        // The clock counts this run only, so the time before earlier kills is added. If a visit of
        // 10 minutes was killed after 250 seconds, 350 are left.
        while (diary.secondsPlayed + clocks.real.value < plan.minutes * 60) {
            player->TakeTurn();
            CheckNotStuck();
            if (IsInGarden()) diary.NoteWishes();
            if (accidents) accidents->BetweenTurns(*player);
        }
        NoteProgress();
        if (!diary.story.IsComplete() && diary.Day() - diary.LastDayWithNews() > mostDaysWithoutNews)
            player->GiveUp(fmt::format("nothing was new for {} days", mostDaysWithoutNews));
        if (!diary.purchases.pays && Store::Current().GetAccount().purchaseCount > 0)
            player->GiveUp("it has paid real money");
        if (clocks.real.value > 60 && !Store::Current().GetAccount().pending.empty())
            player->GiveUp("the store holds a purchase that the game has not delivered");
    }

private:
    // Once the player exists, its memory holds the current purchases, and before that the diary
    // does. Whoever ends the run must copy them back, as the destructor and Kill do.
    PayWish& Purchases() { return player ? player->Memory<PayWish>() : diary.purchases; }

    App::LaunchOptions Options() const {
        return {.data = plan.data, .backend = "local", .config = R"({"tutorial": true})", .seed = diary.RunSeed()};
    }

    // After a kill the device's clock stands still until the world runs, so that nothing has grown or gone meanwhile.
    void PassLoadingScreen() {
        const UnixMoment start = clocks.unixTime;
        while (!AppManager::instance->IsInitialized() || AppManager::instance->IsLoading()) {
            if (clocks.real.value > mostLoadingSeconds) throw std::runtime_error("The loading screen does not end.");
            // Set back before each step, because the steps themselves move the clock on.
            if (diary.restarts > 0) clocks.unixTime = start;
            driver.program.Step(0.1);
            if (Player::Find("ConsentAlert")) driver.Run("wait 0.5; click okButton; wait 0.5");
        }
    }

    // The backend stands for a server elsewhere, so it ends in good order.
    [[noreturn]] void Kill() {
        // SIGKILL ends the process at once, without destructors, so everything the next run needs
        // must be written before it. `visits` stays as it is, which makes the next run resume this
        // visit, while the higher `restarts` gives it another seed.
        if (player) player->Note("is killed");
        diary.purchases = Purchases();
        ++diary.restarts;
        diary.secondsPlayed += clocks.real.value;
        diary.Write(plan.data);
        App::VirtualClock::SetStart(plan.data, clocks.unixTime);
        driver.program.localBackend->Stop();
        std::raise(SIGKILL);
        std::abort();
    }

    Subscriptions CountEarnings() {
        // Cleared only by the first run of the day's first visit. Later visits and runs after a
        // kill add to the same sums.
        if (diary.visits % Diary::visitsPerDay == 0 && diary.restarts == 0) diary.earnedToday.Clear();
        Subscriptions counting;
        // Spending arrives as a negative change and adds 0, so the sums hold what came in and not
        // the balance.
        for (const auto [id, config] : AppManager::currency->configs)
            counting += AppManager::currency->GetStorage(id).SimpleRead().ChangeAmountEvent.Subscribe(
                [this, currency = std::string(id)](int change) { diary.earnedToday[currency] += std::max(change, 0); });
        return counting;
    }

    void CheckNotStuck() {
        const Ref top = AppManager::dialogManager->Top();
        // The time starts again when no dialog is open or another one is on top, so only a single
        // dialog that stays for more than 180 seconds counts as stuck.
        if (!top || top.Get() != topDialog.Get()) topDialogSince = clocks.real;
        topDialog = top;
        if (clocks.real - topDialogSince > mostDialogSeconds) player->GiveUp("it does not get out of a dialog");

        if (!AppManager::instance->IsLoading()) lastLoaded = clocks.real;
        if (clocks.real - lastLoaded > mostLoadingSeconds) player->GiveUp("the next stage does not come");
    }

    static bool IsInGarden() {
        return GameStageController::IsWorldActive() && GameStageController::CurrentLevelType() == GameLevelType::Garden;
    }

    // At the end of a visit the player may be in a level; then the garden's figures stay as they
    // were last noted.
    void NoteProgress() {
        if (IsInGarden()) diary.NoteGarden();
        diary.NoteProfile();
    }

    // The order of these members matters. The driver's options are built from the plan and the
    // diary, and the accidents and the player, which work on the driver, are destroyed before it.
    const VisitPlan& plan;
    Diary& diary;
    Driver driver;
    std::optional<Accidents> accidents;
    std::optional<Player> player;

    Ref<UI::BaseDialog> topDialog;
    RealMoment topDialogSince, lastLoaded;
};

}  // namespace

void PlayVisit(const VisitPlan& plan) {
    Diary diary = Diary::Read(plan.data);
    OrderedSet<std::string> told;
    // Listens before the game starts, so errors during its start are caught too. Each text is
    // recorded once, however often it is logged.
    const Subscription listening = LogEvent().Subscribe([&](LogType type, std::string_view text) {
        if (type < LogType::Error || told.Contains(text)) return;
        told.Add(std::string(text));
        diary.faults.push_back(fmt::format("Logged after {:.1f} s: {}", diary.secondsPlayed + clocks.real.value, text));
    });
    const std::int64_t clockError = diary.hasAccidents ? Accidents::ClockError(diary) : 0;
    // After a kill the clock must go on from the moment that Kill saved, so it is set only for a
    // fresh visit.
    if (diary.restarts == 0) App::VirtualClock::SetStart(plan.data, TimeOfNextVisit(diary) + clockError);
    std::optional<Witness> witness;
    if (diary.hasAccidents) witness.emplace(diary.testimony);
    try {
        Visit(plan, diary, witness ? &*witness : nullptr).Play();
    } catch (const std::exception& failure) {
        // A failed visit still counts as over, so the next run goes on with the following one
        // instead of repeating it.
        diary.faults.push_back(failure.what());
    }

    App::VirtualClock::SetStart(plan.data, clocks.unixTime);
    diary.EndVisit();
    diary.Write(plan.data);
}
