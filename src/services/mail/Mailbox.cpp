#include "services/mail/Mailbox.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "framework/collections/ListExtender.h"
#include "services/ServerText.h"

namespace App {
namespace {

bool IsOutdated(const Letter& letter) {
    return letter.data.maxClientVersion && VersionNumber::OfApplication() > *letter.data.maxClientVersion;
}

bool IsVersionSuitable(const Letter& letter) {
    const std::optional<VersionNumber>& least = letter.data.minClientVersion;
    return !IsOutdated(letter) && (!least || VersionNumber::OfApplication() >= *least);
}

void MendTexts(LetterData& record) {
    const std::string source = "the letter " + record.id;
    MendServerTexts(record.title, record.longestTitle, source);
    MendServerTexts(record.contentText, record.longestText, source);
    for (std::optional<MailButtonAction>& button : record.buttons)
        if (button) MendServerTexts(button->title, record.longestTitle, source);
}

// False when the mailbox is full.
bool Store(MailboxState& mailbox, LetterData record) {
    MendTexts(record);
    Letter* letter = mailbox.letters.Find(record.id);
    if (!letter) {
        const bool wasTaken = mailbox.takenAndRemoved.Contains(record.id);
        if (wasTaken && record.deleteAfterPresentTake) return true;
        if (mailbox.letters.Count() >= Mailbox::mostLetters) return false;
        letter = &mailbox.letters[record.id];
        letter->isRead = letter->isShown = letter->isActionDisabled = wasTaken;
        PVAnalyticsEvent(AEvent::mailMessageReceived,
                         {{"message", Orvalib::Localize(record.contentText)}, {"letterId", record.id}})
            .Send();
    }
    letter->data = std::move(record);
    return true;
}

}  // namespace

LetterInfo LetterInfo::FromLetter(const Letter& letter) {
    const LetterData& data = letter.data;
    return {.id = data.id,
            .isRead = letter.isRead,
            .isActionDisabled = letter.isActionDisabled,
            .title = data.title,
            .text = data.contentText,
            .createTime = data.createTime,
            .contentImage = data.contentImage.value_or(LetterContentImage::keeper),
            .icon = data.icon.value_or(LetterIcon::keeper),
            .templateId = data.mailTemplate.value_or(LetterTemplate::gifts)};
}

// ---- Changes ----

void Mailbox::ApplyState(Orvalib::ContractState<MailState>& loaded) {
    state = &loaded;
    change = State().ChangeEvent.Subscribe([this] { StateChangeEvent.Raise(); });
    RemoveOutdatedLetters();
}

void Mailbox::Apply(MailResponse response) {
    state->Write()->lastCheckTime = response.checkTime;
    std::vector<std::string> withdrawn;
    int unknown = 0;
    for (const LetterData& record : response.mails)
        if (record.status == LetterStatus::forceDelete) withdrawn.push_back(record.id);
        else unknown += record.status != LetterStatus::active && record.status != LetterStatus::Template;
    if (unknown > 0) LogWarning("{} letters are passed over: their status is unknown", unknown);
    std::erase_if(response.mails, [](const LetterData& record) { return record.status != LetterStatus::active; });
    if (!response.mails.empty()) AddOrUpdateLetters(std::move(response.mails));
    RemoveLetters(withdrawn);
}

void Mailbox::AddOrUpdateLetters(std::vector<LetterData> records) {
    int refused = 0;
    State().Write([&](MailboxState& mailbox) {
        for (LetterData& record : records) refused += record.id.empty() || !Store(mailbox, std::move(record));
    });
    if (refused > 0) LogWarning("{} letters are dropped: they have no id, or the mailbox is full", refused);
    RemoveOutdatedLetters();
}

void Mailbox::RemoveLetters(const std::vector<std::string>& ids) {
    auto mailbox = State().ReadWrite();
    for (const std::string& id : ids) {
        const Letter* letter = mailbox->letters.Find(id);
        if (letter && (letter->isActionDisabled || !letter->given.empty())) mailbox->takenAndRemoved.Add(id);
        mailbox.written |= mailbox->letters.Remove(id);
    }
}

void Mailbox::RemoveOutdatedLetters() {
    std::vector<std::string> outdated;
    for (const auto [id, letter] : Letters())
        if (IsOutdated(letter)) outdated.push_back(id);
    for (const std::string& id : outdated) LogInfo("Remove outdated letter ${}", id);
    RemoveLetters(outdated);
}

// Only a real change raises the event, which ends the dialog's cycle of showing and marking.
void Mailbox::SetFlag(std::string_view id, bool Letter::* flag) {
    auto mailbox = State().ReadWrite();
    Letter* letter = mailbox->letters.Find(id);
    mailbox.written = letter && !std::exchange(letter->*flag, true);
}

void Mailbox::SetGiven(std::string_view id, const std::vector<MailPresent>& presents) {
    auto mailbox = State().ReadWrite();
    Letter* letter = mailbox->letters.Find(id);
    mailbox.written = letter && !presents.empty();
    if (letter) letter->given.insert(letter->given.end(), presents.begin(), presents.end());
}

// ---- Questions ----

const MailButtonAction* Mailbox::TryGetButtonAction(std::string_view letterId, int index) const {
    const Letter* letter = TryFindLetter(letterId);
    if (!letter || index < 0 || index >= std::ssize(letter->data.buttons)) return nullptr;
    const std::optional<MailButtonAction>& button = letter->data.buttons[index];
    return button ? &*button : nullptr;
}

std::vector<MailPresent> Mailbox::GetPresents(std::string_view id) const {
    std::vector<MailPresent> presents;
    const Letter* letter = TryFindLetter(id);
    if (!letter) return presents;
    for (const std::optional<MailPresent>& present : letter->data.presents)
        if (present) presents.push_back(*present);
    Orvalib::RemoveRange(presents, letter->given);
    return presents;
}

std::optional<std::string> Mailbox::TryGetNewestLetterToAutoOpen() const {
    const LetterData* newest = nullptr;
    for (const auto [id, letter] : Letters()) {
        if (!letter.data.autoOpen || letter.isShown || !IsVersionSuitable(letter)) continue;
        if (!newest || letter.data.createTime.UnixTicks() > newest->createTime.UnixTicks()) newest = &letter.data;
    }
    return newest ? std::optional(newest->id) : std::nullopt;
}

std::vector<LetterInfo> Mailbox::GetLettersInfo() const {
    std::vector<LetterInfo> infos;
    for (const auto [id, letter] : Letters())
        if (IsVersionSuitable(letter)) infos.push_back(LetterInfo::FromLetter(letter));
    return infos;
}

std::optional<LetterInfo> Mailbox::TryGetLetterInfo(std::string_view id) const {
    const Letter* letter = TryFindLetter(id);
    if (!letter || !IsVersionSuitable(*letter)) return {};
    return LetterInfo::FromLetter(*letter);
}

int Mailbox::GetLettersCount() const {
    int count = 0;
    for (const auto [id, letter] : Letters()) count += IsVersionSuitable(letter);
    return count;
}

int Mailbox::GetUnreadLettersCount() const {
    int count = 0;
    for (const auto [id, letter] : Letters()) count += !letter.isRead && IsVersionSuitable(letter);
    return count;
}

}  // namespace App
