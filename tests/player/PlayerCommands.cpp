/*
 * Lets the test player win the running level at a command, either as fast as it can or at a
 * person's pace. Both commands build a player from the seed, set its wishes and habits before the
 * first turn, and hand over to PlayUntil, which returns on a win and throws otherwise. The first
 * passes that exception on to the driver, while the second turns it into a line of results.
 */
#include "app/AppManager.h"
#include "game/designs/GameStageConfig.h"
#include "levels/GameLevelControllers.h"
#include "tests/player/Player.h"
#include "tests/player/skills/Beginner.h"
#include "tests/player/skills/LevelSkills.h"

namespace {

void WinLevel(Driver& driver, const Arguments& arguments) {
    Player player(driver, arguments.Get(0, 1));
    player.tellsDeeds = arguments.Get<std::string>(1, "") == "aloud";
    player.Memory<LevelWish>().mostTries = 1;
    const RealMoment began = clocks.real;
    player.PlayUntil("the level is won", [] { return Game::GameStageController::current->IsComplete(); });
    driver.Print("{} won in {:.0f} s", Game::GameStageController::current->StageConfig()->id, clocks.real - began);
}

// Measures a level. The figures in content/worlds/README.md come from this command.
void PlayAsPerson(Driver& driver, const Arguments& arguments) {
    constexpr double secondsOfThought = 1.5, secondsOfDrag = 0.7;
    const auto way = arguments.Get<std::string>(1, "careful");
    Player player(driver, arguments.Get(0, 1));
    LevelWish& wish = player.Memory<LevelWish>();
    player.tellsDeeds = arguments.Get<std::string>(2, "") == "aloud";
    player.secondsOfThought = secondsOfThought;
    player.secondsOfDrag = secondsOfDrag;
    // Replaces the whole wish, so the lines for hasty and hopeful have to come after it.
    wish = {.mostTries = 1, .wantsStars = way == "stars"};
    if (way == "hasty") wish.haste = 0.6f;
    if (way == "hopeful") wish.wantsStars = true;
    // The seed picks the habit by its parity: seed 1 gives habit 1, seed 2 gives habit 0.
    if (way == "beginner" || way == "hopeful") MakeBeginner(player, Beginner::Habit(arguments.Get(0, 1) % 2));
    if (way == "led") MakeBeginner(player, Beginner::OnlyFollowsTheHand);
    if (way == "wasteful") MakeBeginner(player, Beginner::Wastes);
    const RealMoment began = clocks.real;
    // A world that is no longer active counts as won. It is asked first, so the current stage is
    // not touched then.
    const auto isWon = [] {
        return !Game::GameStageController::IsWorldActive() || Game::GameStageController::current->IsComplete();
    };
    std::string end = "won";
    try {
        player.PlayUntil("the level is won", isWon);
    } catch (const std::exception& failure) {
        // A lost level is a result too, so the reason is printed and the summary below still
        // follows.
        driver.Print("{}", failure.what());
        end = "lost";
    }
    // Without a current level controller the summary shows 0 stars.
    const auto* level = Game::GameLevelController::Current();
    driver.Print("{} {} {} after {:.0f} s, {:.0f} s idle at most, {} stars",
                 Game::GameStageController::current->StageConfig()->id, way, end, clocks.real - began,
                 player.longestIdle, level ? level->CalculateLevelStars() : 0);
}

const DriverCommands commands{
    {"play [SEED [aloud]]", "lets the test player win the running level by touches", WinLevel},
    {"play-as-person [SEED [careful|stars|hasty|beginner|hopeful|led|wasteful [aloud]]]",
     "the same at a person's pace, with the longest time in which there was nothing to do", PlayAsPerson}};

}  // namespace
