#include "game/quests/ui/NewQuestDialog.h"

#include "game/quests/GameQuestController.h"

namespace Game {

DIALOG(NewQuestDialog, [] { return NewQuestDialogData{GameQuestController::Current()->GetActiveQuests().at(1)}; })

// It may have waited in the queue until the player had left the stage.
void NewQuestDialog::OnShown() {
    if (!data.quest) Hide();
}

}  // namespace Game
