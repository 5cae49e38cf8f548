// Levels: the map, the board, and the dialogs before and after.

#include "tests/player/skills/LevelSkills.h"

#include "app/AppManager.h"
#include "economy/energy/EnergyManager.h"
#include "economy/rewards/ui/ChooseRewardsDialog.h"
#include "engine/render/Screen.h"
#include "game/designs/GameLevelConfig.h"
#include "game/designs/GameQuestData.h"
#include "game/player/ProfileManager.h"
#include "levels/GameLevelControllers.h"
#include "levels/ui/LevelMapDialog.h"
#include "tests/player/Player.h"
#include "tests/player/garden/Garden.h"
#include "tests/player/garden/GardenSkills.h"
#include "tests/player/skills/Beginner.h"
#include "tests/player/skills/LevelBoard.h"

using namespace Game;

namespace {

// The first limit also sets the pace of patience, which PlayLevel lets fall from 1 to 0 over these
// 45 seconds.
constexpr double mostIdleSeconds = 45, mostRunSeconds = 900;

struct LevelRun {
    // A restart of the same level is told apart by its session, and so gets a fresh `began`.
    std::string session;
    RealMoment began;
};

void CountFailure(Player& player, std::string_view why) {
    LevelWish& wish = player.Memory<LevelWish>();
    if (++wish.failedTries >= wish.mostTries) player.GiveUp(why);
}

// Clicks the button and no more; UseMap goes on once the dialog is up, reading the same wish.
bool OpenMap(Player& player) {
    const bool isHome = GameStageController::CurrentLevelType() == GameLevelType::Garden;
    return isHome && !player.Memory<LevelWish>().id.empty() && player.Click("startLevelBtn/button");
}

bool PlayLevel(Player& player) {
    const GameLevelControllerBase* level = GameLevelControllerBase::CurrentLevel();
    if (!level || !level->IsLevelActive()) return false;
    LevelRun& run = player.Memory<LevelRun>();
    if (run.session != level->SessionId()) run = {level->SessionId(), clocks.real};
    LevelWish& wish = player.Memory<LevelWish>();
    // The wish is fulfilled as soon as the level runs. If it stayed, OpenMap would start the level
    // again after the return home. LoseRace sets it anew for another try.
    if (wish.id == level->Config().id) wish.id.clear();

    // Idleness from before the level is cut off. Idle for 60 seconds with a level that began 5
    // seconds ago counts as 5, which leaves a patience of about 0.89.
    const double idle = std::min(player.SecondsIdle(), clocks.real - run.began);
    if (idle > mostIdleSeconds || clocks.real - run.began > mostRunSeconds) {
        CountFailure(player, "it sees no way to the goal");
        if (!player.Click("exit/button")) player.GiveUp("it is stuck, and there is no way out");
        return true;
    }
    // One lesson ends in the album, on the page of what the player has just made.
    return PlayLevelBoard(player, wish, 1 - idle / mostIdleSeconds) ||
           (level->Goal()->filter == "Wiki" && player.Click("wiki/button"));
}

void UseMap(Player& player, UI::BaseDialog& dialog) {
    // A reference into memory, so a level chosen here is also the one that PlayLevel later clears.
    std::string& id = player.Memory<LevelWish>().id;
    // An arrow may have led it here.
    if (const GardenWish& wish = player.Memory<GardenWish>(); id.empty() && wish.tends && wish.playsLevels)
        id = ChooseLevel();
    LevelMapDialogCardsList& cards = *dynamic_cast<LevelMapDialog&>(dialog).cardsList;
    const int place = cards.FindItem([&](const LevelMapDialogLevelData& level) { return level.config->id == id; });
    // Comes before the test of `place`, because an empty id means that there is nothing to play,
    // which is no failure.
    if (id.empty()) return void(player.Click(dialog.closeButton->Object()));
    if (place < 0 || !cards.Item(place).IsOpened()) player.GiveUp(id + " is not open on the map");

    // A card may have no renderer yet or be out of reach. Then this call just scrolls, and the
    // click is left to a later one.
    const auto* card = dynamic_cast<LevelMapDialogCardOpenedBase*>(cards.TryGetRenderer(place));
    if (!card || !player.Click(card->buttonPlay->Object())) ScrollTo(player, cards, place);
}

// Takes one card per call and returns. The submit button is clicked once no free and available
// card is left unchosen.
void TakeFreeRewards(Player& player, UI::BaseDialog& dialog) {
    const auto& rewards = dynamic_cast<App::ChooseRewardsDialog&>(dialog);
    if (!dialog.IsShown()) return;
    for (const Ref<App::RewardCardView>& card : rewards.rewardsList->Cards()) {
        const App::Reward& reward = *card->GetReward();
        if (card->State() == App::LevelRewardCardState::Chosen || !reward.ForFree() || !reward.IsAvailable()) continue;
        const Vector2 middle = Screen::Current().Area().Center();
        Vector2 way = middle - card->Rectangle().ScreenPoint();
        // Keeps the swipe on the axis that scrolls. In a horizontal list with the middle at (400,
        // 300) and a card at (700, 320), the way becomes (-300, 0) and brings the card to the
        // centre.
        way[rewards.scrollRect->vertical ? 0 : 1] = 0;
        if (!player.Click(card->buy->Object())) player.Swipe(middle, middle + way);
        return;
    }
    player.Click(rewards.submit->Object());
}

// A beginner goes home and does something else.
void LoseRace(Player& player, UI::BaseDialog& dialog) {
    if (!player.Memory<Beginner>().plays) {
        CountFailure(player, "the time is up");
        // Puts back the id that PlayLevel cleared, so the player tries the same level again from
        // home.
        player.Memory<LevelWish>().id = GameLevelControllerBase::CurrentLevel()->Config().id;
    }
    player.Wait(0.5);
    player.Click(dialog.closeButton->Object());
}

// One that it has lost again and again it leaves alone.
bool HasRaceLeft(const LevelMapDialogLevelData& level) {
    // Attempts are limited as well as wins, so a race that is lost every time stops being the next
    // level after five.
    constexpr int mostRuns = 5;
    return level.IsOpened() && level.stageWins < GameLevelConfig::MAX_TIME_LEVEL_COMPLETIONS &&
           App::AppManager::profile->GetLevelAttempts(level.config->id) < mostRuns;
}

const PlayerSkills skills{{PlayerSkill::Errand, OpenMap}, {PlayerSkill::Board, PlayLevel}};

const PlayerSkills dialogs{
    {"LevelMapDialog", UseMap},
    {"TimeChestAlertDialog", [](Player& player, UI::BaseDialog&) { player.Click("content/confirm"); }},
    {"LevelExitDialog", [](Player& player, UI::BaseDialog&) { player.Click("restartButton"); }},
    {"ChooseRewardsDialog", TakeFreeRewards},
    {"TimeLevelGoalDialog", [](Player& player, UI::BaseDialog&) { player.Click("okButton"); }},
    {"TimeLevelBuyTimeDialog", LoseRace},
    {"TimeLevelRewardDialog", [](Player& player, UI::BaseDialog&) { player.Click("continueButton"); }},
};

}  // namespace

// Goes through the map in its order. The first level that is next decides alone, and the others
// serve for replay when there is none.
std::string ChooseLevel() {
    const App::ProfileManager& profile = *App::AppManager::profile;
    std::string choice;
    int fewestRuns = INT_MAX;
    for (const LevelMapDialogLevelData& level : LevelMapDialogDataProvider().SelectItems()) {
        const std::string& id = level.config->id;
        const bool isAffordable = level.price.value <= App::AppManager::energyManager->EnergyAmount();
        const bool isNext =
            level.config->IsTimeLevel() ? HasRaceLeft(level) : level.type == LevelMapDialogLevelType::Actual;
        // An empty answer here means waiting for energy: it does not fall back on a cheaper level
        // found earlier.
        if (isNext) return isAffordable ? id : "";
        // A race with wins left that is closed or out of attempts is kept out of the replays too.
        if (level.config->IsTimeLevel() && level.stageWins < GameLevelConfig::MAX_TIME_LEVEL_COMPLETIONS) continue;
        const int runs = profile.GetLevelAttempts(id) + profile.GetLevelWinsCount(id);
        // Picks the level with the fewest runs, the earlier one on a tie. The exchange stands last
        // so that a level that is closed or too dear does not lower `fewestRuns`.
        if (isAffordable && level.IsOpened() && runs < std::exchange(fewestRuns, std::min(fewestRuns, runs)))
            choice = id;
    }
    return choice;
}
