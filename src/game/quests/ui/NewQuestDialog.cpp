#include "game/quests/ui/NewQuestDialog.h"

#include "game/quests/GameQuestController.h"

namespace Game {

DIALOG(NewQuestDialog, [] { return NewQuestDialogData{GameQuestController::Current()->GetActiveQuests().at(1)}; })

}  // namespace Game
