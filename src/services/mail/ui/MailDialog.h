#pragma once

#include "services/mail/ui/LetterViews.h"
#include "ui/dialogs/Dialog.h"

namespace App {

struct MailDialogData {
    std::string letterId;  // empty: the one that was chosen last, else the newest
};

// The list of letters, and beside it the chosen one. It follows the mailbox while it is open.
class MailDialog : public UI::Dialog<MailDialogData> {
public:
    Ref<MailListScroller> mailList;
    Ref<LetterBodyView> letterBody;
    Ref<SceneObject> cheatPanel;  // shown in builds with `console`

    FIELDS(MailDialog, Inherited<BaseDialog>(*this), mailList, letterBody, cheatPanel)

private:
    void Prepare() override;
    void UpdateMail(const std::string& letterId);
    void ShowLetterBody(std::string id);
};

}  // namespace App
