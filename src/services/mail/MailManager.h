#pragma once

#include "framework/modules/BaseAppModule.h"
#include "framework/utils/INotifier.h"
#include "services/mail/MailConnection.h"
#include "services/mail/Mailbox.h"

namespace App {

// The player's mail. It asks the backend for letters at the start and every ten minutes, keeps them in the mailbox, and
// carries out their buttons. The dialog listens to its events.
class MailManager : public Orvalib::BaseAppModule {
public:
    static constexpr std::int64_t askingInterval = 10 * Orvalib::TimeTools::MINUTE;

    void RequestMail();

    // Nothing happens while the dialog is open or waits already.
    void ShowDialog(bool above) { ShowDialog("", above); }
    void ShowDialog(const std::string& letterId, bool above) { ShowDialogEvent.Raise(letterId, above); }

    // Does what the letter's button at this place says, unless its presents were taken.
    void HandleLetterButtonAction(std::string letterId, int index);

    int GetLettersCount() const { return mailBox.GetLettersCount(); }
    int GetUnreadLettersCount() const { return mailBox.GetUnreadLettersCount(); }

    Mailbox mailBox;
    UI::Notifier mailNotifier;  // counts the unread letters
    std::unique_ptr<IMailConnection> connection = std::make_unique<MailConnectionBackend>();

    Event<> MailStateChangeEvent;
    Event<const std::string&, bool> ShowDialogEvent;  // on this letter, if any; above other dialogs or after them
    Event<> CloseDialogEvent;

    Routine Init() override;

private:
    Routine Fetch();
    Routine KeepAsking();
    Routine ShowNewLetter();
    void Take(const std::string& letterId);
};

}  // namespace App
