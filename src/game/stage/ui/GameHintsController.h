#pragma once

#include "game/core/BaseGameController.h"
#include "ui/dialogs/NarrativeDialog.h"

namespace Game {

// Keeps one hint for the HUD's hint button, which shows it again as often as the player likes.
class GameHintsController : public BaseGameController {
public:
    void AddHint(UI::NarrativeDialogData hint) { lastHint = std::move(hint); }
    void Clear() { lastHint.reset(); }
    bool HasHints() const { return lastHint.has_value(); }

    // Does nothing without a hint.
    void ShowHint();
    bool IsDialogOpened() const { return narrativeDialog && !narrativeDialog->WasShownAndClosed(); }

private:
    std::optional<UI::NarrativeDialogData> lastHint;
    Ref<UI::NarrativeDialog> narrativeDialog;
};

}  // namespace Game
