// The garden: in which order things come to the player's mind, and when it leaves for a level.

#include "tests/player/garden/GardenSkills.h"

#include "app/AppManager.h"
#include "game/camera/CameraController.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/quests/GameQuestController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/PickController.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/garden/Garden.h"
#include "tests/player/skills/Beginner.h"
#include "tests/player/skills/LevelSkills.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;

namespace {

using Deed = bool (*)(Garden&);

constexpr Deed errands[] = {LiftMist, ClaimQuest, TendTimeChests, MergeKeepers, TurnAlbumCards, GoShopping};
constexpr Deed chores[] = {ReviveLandmark,  UnlockGate,        BuyTwin,      OpenChest,      ClearPlaceForOrb,
                           GiveUrgentWork,  TapWantedProducer, FeedWorkshop, UseBigDew,      TakeBigMoney,
                           SellWhenCramped, MergeThings,       UseSmallDew,  TakeSmallMoney, SellSpareThing,
                           TapAnyProducer,  GiveAnyWork};
// A busy garden would never leave time for these, so now and then they come first.
constexpr Deed diversions[] = {TapAnyProducer, SellSpareThing};

constexpr double thinkingSeconds = 1;  // after each deed, as a person looks for the next
constexpr double secondsBetweenLevels = 120;
constexpr double secondsForPrizes = 30;  // in which it opens what it has won before it leaves for the next level
constexpr float comfortableZoom = 12;

struct Sitting {
    RealMoment began = clocks.real;
    std::optional<RealMoment> backFromLevel;
    bool isInLevel = false;
};

bool HasFreeHands() {
    return GameStageController::IsWorldActive() && !App::AppManager::dialogManager->HasDialog() &&
           World().Get<PickController>()->IsActive() && World().harvestController->IsActive() &&
           !GameStageController::CurrentCamera()->IsLocked();
}

bool DoFirstOf(std::span<const Deed> deeds, Garden& garden) {
    if (std::ranges::none_of(deeds, [&](Deed deed) { return deed(garden); })) return false;
    garden.player.Wait(thinkingSeconds);
    return true;
}

bool DoChore(Garden& garden) {
    if (garden.player.Memory<Beginner>().plays) return ActAsBeginner(garden.player);
    return (garden.player.Whim() < 0.08f && DoFirstOf(diversions, garden)) || DoFirstOf(chores, garden);
}

bool LacksOnlyOneLevel(const GameQuest* quest) {
    return quest->Action() == GameEvent::progress && quest->target - quest->Progress() == 1;
}

// One level in each sitting, for its time chest, and more while the garden leaves nothing to do or a quest needs it.
void ConsiderLevel(Garden& garden, bool isIdle) {
    const GardenWish& wish = garden.player.Memory<GardenWish>();
    const Sitting& sitting = garden.player.Memory<Sitting>();
    const double secondsAtHome = sitting.backFromLevel ? clocks.real - *sitting.backFromLevel : DBL_MAX;
    const bool isDue = sitting.backFromLevel ? isIdle && secondsAtHome > secondsBetweenLevels
                                             : isIdle || clocks.real - sitting.began > wish.secondsBeforeLevel;
    const bool isAskedFor = secondsAtHome > secondsForPrizes &&
                            std::ranges::any_of(GameQuestController::Current()->GetActiveQuests(), LacksOnlyOneLevel);
    if (!(isDue || isAskedFor) || garden.IsPutOff("level")) return;
    garden.PutOff("level", 30);
    if (Player::Find("startLevelBtn/button")) garden.player.Memory<LevelWish>() = {.id = ChooseLevel()};
}

bool TendGarden(Player& player) {
    if (!player.Memory<GardenWish>().tends) return false;
    Sitting& sitting = player.Memory<Sitting>();
    const bool isHome = GameStageController::CurrentLevelType() == GameLevelType::Garden;
    const bool isInLevel = !isHome && GameStageController::CurrentLevelType() != GameLevelType::EventLocation;
    if (std::exchange(sitting.isInLevel, isInLevel) && isHome) sitting.backFromLevel = clocks.real;
    if (!isHome || !HasFreeHands()) return false;

    if (player.ZoomOutTo(comfortableZoom)) return true;
    Garden garden(player);
    const bool hasActed = DoFirstOf(errands, garden) || DoChore(garden);
    if (player.Memory<GardenWish>().playsLevels && GameStageController::IsWorldActive())
        ConsiderLevel(garden, !hasActed);
    return hasActed;
}

const PlayerSkills skills{{PlayerSkill::Board, TendGarden}};

void Tend(Driver& driver, const Arguments& arguments) {
    Player player(driver, clocks.frameCount);
    player.Memory<GardenWish>().tends = true;
    player.tellsDeeds = arguments.Get<std::string>(1, "") == "aloud";
    const double seconds = arguments.Get<double>(0);
    player.PlayUntil(
        "the time is over", [end = clocks.real + seconds] { return clocks.real >= end; }, 2 * seconds + 60);
}

const DriverCommands commands{{"tend SECONDS [aloud]", "lets the test player look after the garden", Tend}};

}  // namespace

bool TendBoard(Player& player) {
    if (!HasFreeHands()) return false;
    Garden garden(player);
    return DoChore(garden);
}
