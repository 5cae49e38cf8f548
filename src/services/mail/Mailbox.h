#pragma once

#include "framework/persistence/StateManager.h"
#include "services/mail/LetterData.h"

namespace App {

// No flag is ever cleared, not even when the server sends the letter again.
struct Letter {
    LetterData data;
    bool isRead = false;             // it was shown and has nothing left to take
    bool isShown = false;            // it no longer opens by itself
    bool isActionDisabled = false;   // its presents were taken
    std::vector<MailPresent> given;  // those that came while the game could not give the others
    FIELDS(Letter, data, isRead, isShown, isActionDisabled, UnlessDefault(given))
};

struct MailboxState {
    OrderedMap<std::string, Letter> letters;
    OrderedSet<std::string> takenAndRemoved;  // ids: should one come again, it gives nothing more
    FIELDS(MailboxState, letters, takenAndRemoved)
};

struct MailState {
    std::optional<IsoDateTime> lastCheckTime;
    Orvalib::ContractState<MailboxState> mailbox;
    FIELDS(MailState, lastCheckTime, mailbox)
};

// What the views show of a letter: a copy, with the defaults put in.
struct LetterInfo {
    static LetterInfo FromLetter(const Letter& letter);

    std::string id;
    bool isRead = false, isActionDisabled = false;
    Orvalib::LocalizationMap title, text;
    IsoDateTime createTime;
    std::string contentImage, icon, templateId;
};

// The player's letters. One that asks for a later version of the game is kept, but is in no list and no count; one for
// earlier versions only is removed. An id that is not here changes nothing.
class Mailbox : public Orvalib::IStateUser<Orvalib::ContractState<MailState>> {
public:
    static constexpr int mostLetters = 5000;

    // Takes the server's answer: its time, then the active letters, then those that are withdrawn.
    void Apply(MailResponse response);
    const std::optional<IsoDateTime>& LastCheckTime() const { return state->Read().lastCheckTime; }

    void AddOrUpdateLetters(std::vector<LetterData> records);
    void RemoveLetters(const std::vector<std::string>& ids);

    void SetIsRead(std::string_view id) { SetFlag(id, &Letter::isRead); }
    void SetIsShown(std::string_view id) { SetFlag(id, &Letter::isShown); }
    void SetIsActionDisabled(std::string_view id) { SetFlag(id, &Letter::isActionDisabled); }
    void SetGiven(std::string_view id, const std::vector<MailPresent>& presents);

    // Finds the letter whatever versions of the game it is meant for.
    const Letter* TryFindLetter(std::string_view id) const { return Letters().Find(id); }
    const MailButtonAction* TryGetButtonAction(std::string_view letterId, int index) const;
    std::vector<MailPresent> GetPresents(std::string_view id) const;  // without those that were given
    std::optional<std::string> TryGetNewestLetterToAutoOpen() const;

    std::vector<LetterInfo> GetLettersInfo() const;
    std::optional<LetterInfo> TryGetLetterInfo(std::string_view id) const;
    int GetLettersCount() const;
    int GetUnreadLettersCount() const;

    Event<> StateChangeEvent;

    void ApplyState(Orvalib::ContractState<MailState>& loaded) override;

private:
    Orvalib::ContractState<MailboxState>& State() const { return state->SimpleRead().mailbox; }
    const OrderedMap<std::string, Letter>& Letters() const { return State().Read().letters; }
    void SetFlag(std::string_view id, bool Letter::* flag);
    void RemoveOutdatedLetters();

    Orvalib::ContractState<MailState>* state = nullptr;
    Subscription change;
};

}  // namespace App
