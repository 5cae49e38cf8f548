#pragma once

#include "framework/modules/BaseAppModule.h"
#include "game/land/money/CurrencyController.h"
#include "levels/LevelMapData.h"

namespace App {

class ILevelStartBreaker;

// The way into a level: it opens the map, asks every module that may keep a level from starting, and takes the price.
// From the frame of the payment on the level counts as begun, so a game that ends then comes back into it.
class StartLevelManager : public Orvalib::BaseAppModule {
public:
    using ResultCallback = std::function<void(bool started)>;

    // What the next start costs this player.
    bool NeedToSpendEnergy(std::string_view levelId) const;

    void ShowDialog() { ShowDialogEvent.Raise(dialogSettings); }
    // For who wants a chest or a step on the map: a race gives neither.
    void ShowNextNumberedLevel() {
        Game::LevelMapDialogSettings settings = dialogSettings;
        settings.passesRaces = true;
        ShowDialogEvent.Raise(settings);
    }
    // Applies to maps that open from now on.
    void SetCustomDialogSetting(Game::LevelMapDialogSettings settings) { dialogSettings = settings; }
    void CancelCustomDialogSettings() { dialogSettings = {}; }

    // Pays for the level and starts it. A level that is in progress resumes for free.
    void OnPlay(Game::GameLevelConfig* level, Game::CurrencySpendContext context);
    void PlayForEnergy(Game::GameLevelConfig& level, Game::CurrencySpendContext context, ResultCallback callback = {});
    // Begins the running level anew.
    void RestartLevel(Game::CurrencySpendContext context, ResultCallback callback = {});
    void PlayLevel(Game::GameLevelConfig& level);

    Event<const Game::LevelMapDialogSettings&> ShowDialogEvent;

    Routine Init() override;

private:
    Routine PlayRoutine(Game::GameLevelConfig* level, Game::CurrencySpendContext context, ResultCallback callback);
    RoutineOf<bool> AskBreakers(const Game::GameLevelConfig* level);
    RoutineOf<bool> Pay(const Game::GameLevelConfig* level, Game::CurrencySpendContext context);

    std::vector<ILevelStartBreaker*> levelStartBreakers;
    Game::LevelMapDialogSettings dialogSettings;
};

}  // namespace App
