// Measures the first hour. The figures in content/worlds/first-hour.md come from this command.

#include "app/AppManager.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/designs/GameStageConfig.h"
#include "game/land/LifeForceController.h"
#include "game/land/MistController.h"
#include "game/land/TerritoryKeyController.h"
#include "game/player/ProfileManager.h"
#include "game/quests/GameQuestController.h"
#include "game/stage/GameStageController.h"
#include "game/touch/InputTools.h"
#include "game/touch/PickController.h"
#include "game/views/effects/CustomFx.h"
#include "game/views/marks/ArrowPointersController.h"
#include "scenarios/GameScenario.h"
#include "scenarios/GameScenarioController.h"
#include "scenarios/GameScenarioManager.h"
#include "scenarios/TutorialManager.h"
#include "tests/driver/RunningWorld.h"
#include "tests/player/Player.h"
#include "tests/player/garden/GardenSkills.h"
#include "tests/player/skills/Beginner.h"
#include "tests/player/skills/TutorialSkills.h"
#include "ui/dialogs/DialogManager.h"

using namespace Game;
using App::AppManager;

namespace {

// The world's own scenarios take precedence over the static ones. The result is null if neither
// place knows the name, so callers have to check it.
const App::GameScenario* FindLesson(std::string_view name) {
    const App::GameScenario* lesson = World().gameScenarioController->TryGetScenario(name);
    return lesson ? lesson : AppManager::scenarios->TryGetStaticScenario(name);
}

// All that the player has reached, as far as it can be seen from the garden.
std::vector<std::string> Reached() {
    // Returns early with less to tell: without an active world just the progress, in a level also
    // its id. PlayFirstHour compares whole lines, so a changed number is news: "power 12" is
    // printed even after "power 10".
    std::vector<std::string> reached{fmt::format("levels {}", AppManager::profile->LevelsProgress())};
    if (!GameStageController::IsWorldActive()) return reached;
    if (GameStageController::CurrentLevelType() != GameLevelType::Garden) {
        reached.push_back("plays " + GameStageController::current->StageConfig()->id);
        return reached;
    }
    reached.push_back(fmt::format("power {}", World().Get<LifeForceController>()->TotalForce()));
    for (const MistGenerator* mist : World().mistController->GetItems())
        if (mist->opened) reached.push_back("mist " + mist->name);
    for (const TerritoryKey* key : World().Get<TerritoryKeyController>()->GetItems())
        if (key->revived) reached.push_back("revived " + key->entity->Type().ToString());
    for (const App::GameScenarioConfig* script : AppManager::tutorials->GetTutorialsList())
        if (const App::GameScenario* lesson = FindLesson(script->name); lesson && lesson->IsComplete())
            reached.push_back("lesson " + script->name);
    for (const GameQuest* quest : GameQuestController::Current()->GetActiveQuests())
        reached.push_back("wish " + quest->UID().ToString());
    // Adds a line for each unlocked thing, so ten of one type give ten equal lines. The told set
    // in PlayFirstHour lets only the first through.
    for (const GameEntity* thing : World().contentLayer->GetEntities())
        if (!World().gameFieldController->IsEntityLocked(*thing)) reached.push_back("kind " + thing->Type().ToString());
    return reached;
}

// A hand under a button does not count.
bool IsHandSeen() {
    // Hands come from two sources, pointing arrows marked as hands and the ghosts that show a
    // merge. Either is enough if its point is active, on the screen and not covered by the
    // interface. Needs a current stage.
    const Rect screen = Screen::Current().Area();
    const auto isSeen = [&](const SceneObject& hand) {
        const Vector2 point = InputTools::WorldToScreen(hand.Position());
        return hand.IsActiveInTree() && screen.Contains(point) && !Canvases::Current().ObjectAt(point);
    };
    const SceneObject& stage = GameStageController::current->Object();
    return std::ranges::any_of(stage.GetInTree<ArrowPointer>(),
                               [&](const auto* arrow) { return arrow->isHand && isSeen(*arrow->tip); }) ||
           std::ranges::any_of(stage.GetInTree<MergePhantomFx>(),
                               [&](const auto* ghost) { return isSeen(ghost->hand->Object()); });
}

// The lesson that waits for the player to do something on the board, or an empty name.
std::string WaitingLesson() {
    // Gives an empty name while a dialog is open, while picking is inactive and outside the
    // garden, since the player cannot act on a lesson then. The test for an active world comes
    // first because the later ones use that world.
    const bool canAct = GameStageController::IsWorldActive() && !AppManager::dialogManager->HasDialog() &&
                        World().Get<PickController>()->IsActive() &&
                        GameStageController::CurrentLevelType() == GameLevelType::Garden;
    if (!canAct) return {};
    // No hand runs after what drifts out of sight.
    const auto stays = [](const GameEntity& thing) { return !thing.description.fluffy; };
    // The first thing with an arrow that a scenario is responsible for decides which lesson it is.
    for (const GameEntity* thing : World().contentLayer->GetEntities(stays))
        if (const auto* lesson = World().arrowsController->TryGetResponsibleObject<App::GameScenarioContext>(*thing))
            return lesson->ScenarioName;
    constexpr char introduction[] = "Garden_1";
    // Reached when no such arrow stands on the board. The introduction still counts as waiting
    // until its label is complete, so a stretch of it without arrows is measured too.
    const App::GameScenario* lesson = FindLesson(introduction);  // none without the tutorial
    return lesson && !lesson->IsLabelComplete(App::GameScenarioActionLabel::GardenSecondKeeperMerge) ? introduction
                                                                                                     : "";
}

// How long the player stood before a lesson without a hand that shows what to do.
struct HandWatch {
    double longest = 0;
    std::string where;

    // Must run often, as a hand that comes and goes between two looks is missed; PlayFirstHour
    // calls it after each program step.
    void Look() {
        const std::string lesson = WaitingLesson();
        // Restarts the measurement when no lesson waits or a hand is seen. An empty name ends the
        // test early, so IsHandSeen is asked only with a garden at hand.
        if (lesson.empty() || IsHandSeen()) since = clocks.real;
        const double waited = clocks.real - since;
        // The wait is 0 after a restart and never exceeds longest then, so the lesson below is
        // looked up only with a name. With three steps finished the place reads "step 4".
        if (waited <= longest) return;
        longest = waited;
        where = fmt::format("{} step {}", lesson, FindLesson(lesson)->FinishedSteps() + 1);
    }

private:
    RealMoment since = clocks.real;
};

// How full the garden is while the player is there, and for how long it is too full to merge with ease.
struct RoomWatch {
    std::string byMinute;  // empty cells at the end of each fifth one, and the open ones
    double longestCrowded = 0;

    // Takes the seconds since the start of the play, not since the last look.
    void Look(double seconds) {
        // Moves on even outside the garden, so that the time spent in a level is not added to a
        // crowded stretch on return.
        const RealMoment before = std::exchange(last, clocks.real);
        if (!GameStageController::IsWorldActive() || GameStageController::CurrentLevelType() != GameLevelType::Garden)
            return;
        const GameFieldContentController& field = *World().gameFieldController;
        const int room = field.EmptyCellCount(), open = field.UnlockedCellsLeft(false);
        // Catches up on marks that passed between two looks. If the first look in the garden comes
        // after 16 minutes, the marks 5, 10 and 15 all get the figures of that moment.
        for (; seconds >= 60 * nextMinute; nextMinute += 5)
            byMinute += fmt::format(" {}: {}/{}", nextMinute, room, open);
        constexpr int firstCrowdedMinute = 10;  // before, the garden is small on purpose
        constexpr float leastShare = 0.15f;
        // With 100 open cells, 14 empty ones are crowded and 16 are not.
        const bool isCrowded = seconds >= 60 * firstCrowdedMinute && room < leastShare * open;
        // Measures an unbroken stretch: one look with enough room sets it back to 0. A look
        // outside the garden neither lengthens nor ends it.
        crowded = isCrowded ? crowded + (clocks.real - before) : 0;
        longestCrowded = std::max(longestCrowded, crowded);
    }

private:
    RealMoment last = clocks.real;
    int nextMinute = 5;
    double crowded = 0;
};

void PlayFirstHour(Driver& driver, const Arguments& arguments) {
    const double seconds = 60 * arguments.Get<double>(1, 60);
    // Another fumble follows as long as the draws stay below this. If Whim draws evenly between 0
    // and 1, 0.5 means one fumble a turn on average. It has to be less than 1, or the turn would
    // never come; 0 means none.
    const float wildness = arguments.Get<float>(2, 0);
    Player player(driver, arguments.Get<int>(0));
    player.Memory<GardenWish>().tends = true;
    // The parity of the seed picks the habit, so neighbouring seeds try both: 6 gives habit 0 and
    // 7 gives habit 1.
    if (arguments.Get<std::string>(3, "") == "beginner")
        MakeBeginner(player, Beginner::Habit(arguments.Get<int>(0) % 2));
    HandWatch hands;
    // Puts the watch into the player's own step, so that waits within a turn are measured too and
    // not just the moments between turns. The parameter is the length of one step and hides the
    // total of the same name.
    player.step = [&](double seconds) {
        driver.program.Step(seconds);
        hands.Look();
    };

    OrderedSet<std::string> told;
    RoomWatch room;
    const RealMoment start = clocks.real;
    // The turn comes after the body, so the first pass reports the state before the player has
    // done anything.
    for (; clocks.real - start < seconds; player.TakeTurn()) {
        while (player.Whim() < wildness) Fumble(player);
        for (const std::string& news : Reached()) {
            if (told.Contains(news)) continue;
            told.Add(news);
            // Minutes with one decimal: news after 90 seconds is marked 1.5.
            driver.Print("{:.1f} {}", (clocks.real - start) / 60, news);
        }
        room.Look(clocks.real - start);
    }
    driver.Print("empty of open cells by minute:{}", room.byMinute);
    // The share is written out here and must change together with leastShare. Crowding before
    // firstCrowdedMinute is not part of the figure.
    driver.Print("never fewer than 15 % of them empty for longer than {:.0f} s", room.longestCrowded);
    driver.Print("never longer than {:.0f} s without a deed", player.longestIdle);
    driver.Print("never longer than {:.1f} s before a lesson without a hand ({})", hands.longest, hands.where);
}

// Skips scripts for which no scenario is found. A line such as "name 3/5" means three steps
// finished of five actions in the script.
void PrintLessons(Driver& driver, const Arguments&) {
    for (const App::GameScenarioConfig* script : AppManager::tutorials->GetTutorialsList())
        if (const App::GameScenario* lesson = FindLesson(script->name); lesson && !lesson->IsComplete())
            driver.Print("{} {}/{}", script->name, lesson->FinishedSteps(), script->actions.size());
}

// The words of the usage text stand in the order in which PlayFirstHour reads its arguments, from
// 0 for the seed to 3 for the beginner.
const DriverCommands commands{
    {"first-hour SEED [MINUTES [WILDNESS [beginner]]]",
     "lets the test player play, and prints the minute of all that is new; it fumbles in a share of its turns",
     PlayFirstHour},
    {"lessons", "prints the lessons of this world that are not complete, with their finished steps", PrintLessons}};

}  // namespace
