#include "wiki/ui/WikiIntroduction.h"

#include "ui/dialogs/NarrativeDialog.h"

namespace App {

Routine TellWikiIntroduction() {
    co_await AppManager::dialogManager->Ask<UI::NarrativeDialog>({.messages = {"tutorial_trigger_wiki"}}, UI::Above);
}

}  // namespace App
