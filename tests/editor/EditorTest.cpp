/*
 * Reads the question of an open alert and answers it with a click.
 */
#include "tests/editor/EditorTest.h"

#include "app/AppManager.h"
#include "ui/dialogs/AlertDialog.h"
#include "ui/dialogs/DialogManager.h"

std::string EditorTest::Question() {
    const auto* alert = App::AppManager::dialogManager->FindDialog<UI::AlertDialog>();
    return alert ? alert->message->Text() : "no question";
}

// The text is taken before the click, which may close the alert that holds it.
std::string EditorTest::Answer(const char* button) {
    const std::string question = Question();
    if (question != "no question") Play(fmt::format("wait 0.4; click {}Button; wait 0.6", button));
    return question;
}
