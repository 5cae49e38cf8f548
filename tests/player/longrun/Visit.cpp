#include "tests/player/longrun/Visit.h"

#include "app/AppManager.h"
#include "app/VirtualClock.h"
#include "framework/utils/TimeTools.h"
#include "game/worlds/GameStageController.h"
#include "tests/player/GardenSkills.h"
#include "tests/player/Player.h"
#include "tests/player/longrun/Diary.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using App::AppManager;
namespace TimeTools = Orvalib::TimeTools;

namespace {

constexpr int visitHours[Diary::visitsPerDay] = {8, 13, 19};
constexpr double mostLoadingSeconds = 60, mostDialogSeconds = 180;
constexpr int mostDaysWithoutNews = 10;

UnixMoment TimeOfNextVisit(const Diary& diary) {
    const UnixMoment firstMidnight = Frame::virtualStart - Frame::virtualStart.value % TimeTools::DAY;
    return firstMidnight + (diary.Day() - 1) * TimeTools::DAY +
           visitHours[diary.visits % Diary::visitsPerDay] * TimeTools::HOUR;
}

// All that the player does of its own accord.
void TellWishes(Player& player) { player.Memory<GardenWish>().tends = true; }

class Visit {
public:
    Visit(const VisitPlan& plan, Diary& diary)
        : plan(plan), diary(diary), driver(Options(), [](const std::string& line) { fmt::print("{}\n", line); }) {}

    void Play() {
        PassLoadingScreen();
        Player player(driver, Seed());
        driver.program.givesConsent = false;
        player.tellsDeeds = plan.aloud;
        TellWishes(player);

        const Subscription leaving = GameStageController::WorldExitEvent.Subscribe([this](auto&) { NoteProgress(); });
        while (clocks.real.value < plan.minutes * 60) {
            player.TakeTurn();
            CheckNotStuck(player);
        }
        NoteProgress();
        if (!diary.story.IsComplete() && diary.Day() - diary.LastDayWithNews() > mostDaysWithoutNews)
            player.GiveUp(fmt::format("nothing was new for {} days", mostDaysWithoutNews));
    }

private:
    // Each visit has its own, or chance would bring the same in all of them.
    unsigned Seed() const { return diary.seed * 1000 + diary.visits; }

    App::LaunchOptions Options() const {
        return {.data = plan.data, .backend = "local", .config = R"({"tutorial": true})", .seed = Seed()};
    }

    void PassLoadingScreen() {
        while (!AppManager::instance->IsInitialized() || AppManager::instance->IsLoading()) {
            if (clocks.real.value > mostLoadingSeconds) throw std::runtime_error("The loading screen does not end.");
            driver.program.Step(0.1);
            if (Player::Find("ConsentAlert")) driver.Run("wait 0.5; click okButton; wait 0.5");
        }
    }

    void CheckNotStuck(Player& player) {
        const Ref top = AppManager::dialogManager->Top();
        if (!top || top.Get() != topDialog.Get()) topDialogSince = clocks.real;
        topDialog = top;
        if (clocks.real - topDialogSince > mostDialogSeconds) player.GiveUp("it does not get out of a dialog");

        if (!AppManager::instance->IsLoading()) lastLoaded = clocks.real;
        if (clocks.real - lastLoaded > mostLoadingSeconds) player.GiveUp("the next stage does not come");
    }

    void NoteProgress() {
        if (GameStageController::IsWorldActive() && GameStageController::CurrentLevelType() == GameLevelType::Garden)
            diary.NoteGarden();
        diary.NoteProfile();
    }

    const VisitPlan& plan;
    Diary& diary;
    Driver driver;

    Ref<UI::BaseDialog> topDialog;
    RealMoment topDialogSince, lastLoaded;
};

}  // namespace

void PlayVisit(const VisitPlan& plan) {
    Diary diary = Diary::Read(plan.data);
    OrderedSet<std::string> faults;
    const Subscription listening = LogEvent().Subscribe([&](LogType type, std::string_view text) {
        if (type >= LogType::Error) faults.Add("Logged: " + std::string(text));
    });
    App::VirtualClock::SetStart(plan.data, TimeOfNextVisit(diary));
    try {
        Visit(plan, diary).Play();
    } catch (const std::exception& failure) {
        faults.Add(failure.what());
    }

    App::VirtualClock::SetStart(plan.data, clocks.unixTime);
    for (const std::string& fault : faults) diary.faults.push_back(fault);
    ++diary.visits;
    diary.Write(plan.data);
}
