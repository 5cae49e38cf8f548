#pragma once

#include "ui/dialogs/Dialog.h"
#include "ui/hud/BaseGameUI.h"

namespace Game {

class GameLevelControllerBase;

// The interface of a level. It greets the player, asks before the level is given up, and after the win leads through
// the dialogs of the ending and out of the level.
class GameLevelUIBase : public UI::BaseGameUI {
public:
    static GameLevelUIBase* CurrentLevelUI() { return dynamic_cast<GameLevelUIBase*>(Current()); }

    bool IsGreeting() const { return static_cast<bool>(greeting); }

    void OnCreated() override;

protected:
    static constexpr UI::HudViewId HUD_FILTER = ~UI::HudViewId::CurrencyEnergy;
    static constexpr UI::HudViewId ENDING_SCREEN_HUD_FILTER =
        UI::HudViewId::Statistics | UI::HudViewId::Scores | UI::HudViewId::CurrencyGems;

    virtual Routine GreetingAnimationCoroutine() = 0;
    virtual Routine LevelEndingCoroutine() = 0;

    void SetHudFilter(UI::HudViewId filter) { hud->SetFilter(filter, level); }
    Routine WaitForMessages();
    // Opens a dialog once no other is open, and returns its awaitable answer. It closes when the level is left.
    template <class TDialog>
    auto Show(typename TDialog::Data data = {}) {
        TDialog& dialog = App::AppManager::dialogManager->ShowDialog<TDialog>(std::move(data), UI::Queued);
        openDialog = &dialog;
        return App::AppManager::dialogManager->AnswerOf(dialog);
    }
    // The world stands still behind the dialogs from now until it is left.
    void FreezeWorld();

    GameLevelControllerBase* level = nullptr;
    Subscriptions whileInLevel;

private:
    void OnLevelEnter();
    void OnLevelExit();
    void ShowExitDialog();
    void PlayItemSpawnSfxAlternately();

    RoutineRef greeting;
    Ref<UI::BaseDialog> openDialog;
    Contribution timeLock;
    bool startFromFirstSound = true;
};

}  // namespace Game
