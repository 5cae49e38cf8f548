#include "services/mail/ui/MailDialog.h"

#include "analytics/game/PVAnalyticsEvent.h"
#include "framework/GameConfig.h"
#include "framework/utils/EnumTools.h"
#include "services/mail/LetterBuilder.h"
#include "services/mail/MailManager.h"
#include "ui/features/NotificationView.h"
#include "ui/hud/BaseHudView.h"

using namespace Orvalib;

namespace App {
namespace {

Mailbox& Letters() { return AppManager::mail->mailBox; }

void RemoveListedLetters() {
    std::vector<std::string> ids;
    for (const LetterInfo& letter : Letters().GetLettersInfo()) ids.push_back(letter.id);
    Letters().RemoveLetters(ids);
}

// Opens and closes the dialog for the MailManager.
class MailDialogManager : public BaseAppModule {
    void Prepare() override {
        untilDestroyed += AppManager::mail->ShowDialogEvent.Subscribe([this](const std::string& letterId, bool above) {
            if (!mailDialog)
                mailDialog =
                    &AppManager::dialogManager->ShowDialog<MailDialog>({letterId}, above ? UI::Above : UI::Queued);
        });
        untilDestroyed += AppManager::mail->CloseDialogEvent.Subscribe([this] {
            if (mailDialog) mailDialog->Hide();
        });
    }

    Ref<MailDialog> mailDialog;
};

class MailHudView : public UI::BaseHudView {
public:
    Ref<Button> button;
    Ref<UI::NotificationView> notification, highlightNotification;
    FIELDS(MailHudView, button, notification, Optional(highlightNotification))

    UI::HudViewId Id() const override { return UI::HudViewId::Mail; }

private:
    void Subscribe() override {
        notification->SetProvider(&AppManager::mail->mailNotifier);
        if (highlightNotification) highlightNotification->SetProvider(&AppManager::mail->mailNotifier);
        whileEnabled += button->ClickEvent.Subscribe([] { AppManager::mail->ShowDialog(true); });
    }
};

class MailDialogCheatPanel : public UI::UiElementFeature {
public:
    Ref<Button> deleteButton, deleteAllButton, updateMailButton;
    Ref<MailListScroller> mailList;
    FIELDS(MailDialogCheatPanel, deleteButton, deleteAllButton, updateMailButton, mailList)

private:
    void Subscribe() override {
        whileEnabled +=
            deleteButton->ClickEvent.Subscribe([this] { Letters().RemoveLetters({mailList->SelectedLetterId()}); });
        whileEnabled += deleteAllButton->ClickEvent.Subscribe(&RemoveListedLetters);
        whileEnabled += updateMailButton->ClickEvent.Subscribe([] { AppManager::mail->RequestMail(); });
    }
};

// A LetterBuilder writes English, and a letter shows nothing in a language that it lacks.
void ShowInThisLanguage(LetterData& letter) {
    const auto complete = [](LocalizationMap& texts) {
        const std::string english = texts["en"];
        texts[EnumTools::NameOf(Loc::CurrentLang())] = english;
    };
    complete(letter.title);
    complete(letter.contentText);
    for (std::optional<MailButtonAction>& button : letter.buttons) complete(button->title);
}

MailDialogData SampleOn(std::string letterId) {
    const auto daysAgo = [](int days) {
        return IsoDateTime::FromUnixMilliseconds(TimeTools::Now().value - days * TimeTools::DAY);
    };
    std::vector<LetterData> letters{
        LetterBuilder("gifts")
            .SetContent("A small thank-you",
                        "The mist kept you waiting. The keepers have put something together for you.")
            .SetIcon(LetterIcon::gift)
            .AddPresent(MailPresent::currency, {.currencyType = "Gem", .count = 20})
            .AddPresent(MailPresent::entity, {.entityType = "Coin_4", .count = 1})
            .AddPresent(MailPresent::entity, {.entityType = "Keeper_4_0", .count = 3})
            .AddPresent(MailPresent::entity, {.entityType = "HealItem_3", .count = 2})
            .SetButtonAction(MailButtonAction::take, "Take it")
            .Build(),
        LetterBuilder("button")
            .SetContent("News from the isle", "A boat has been seen out at sea, full of golden leaves.")
            .SetTemplate(LetterTemplate::button)
            .SetCreateTime(daysAgo(7))
            .SetButtonAction(MailButtonAction::none, "Read more")
            .Build(),
        LetterBuilder("text")
            .SetContent("Welcome, gardener!", "The garden has slept for a long time, and so have we.\n\nYours, Tavi")
            .SetTemplate(LetterTemplate::text)
            .SetCreateTime(daysAgo(19))
            .Build(),
    };
    std::ranges::for_each(letters, &ShowInThisLanguage);
    RemoveListedLetters();
    Letters().AddOrUpdateLetters(std::move(letters));
    return {std::move(letterId)};
}

}  // namespace

COMPONENT(MailDialogManager)
COMPONENT(MailHudView)
COMPONENT(MailDialogCheatPanel)
DIALOG(MailDialog, [] { return SampleOn("gifts"); })
DIALOG_SAMPLE(MailDialog, button, [] { return SampleOn("button"); })
DIALOG_SAMPLE(MailDialog, text, [] { return SampleOn("text"); })
DIALOG_SAMPLE(MailDialog, empty, [] {
    RemoveListedLetters();
    return MailDialogData();
})

// Only here, and not while the dialog waits in the queue, does a letter count as shown.
void MailDialog::Prepare() {
    cheatPanel->SetActive(GameConfig::buildConfig.console);
    whileShown += AppManager::mail->MailStateChangeEvent.Subscribe([this] { UpdateMail(""); });
    whileShown += mailList->UserSelectEvent.Subscribe([this] { ShowLetterBody(mailList->SelectedLetterId()); });
    UpdateMail(data.letterId);
}

void MailDialog::UpdateMail(const std::string& letterId) {
    mailList->SetData(Letters().GetLettersInfo());
    if (!letterId.empty()) mailList->SelectLetter(letterId);
    ShowLetterBody(mailList->SelectedLetterId());
}

// Each flag that this sets updates the dialog once more. A letter with presents stays unread until they are taken.
void MailDialog::ShowLetterBody(std::string id) {
    const std::optional<LetterInfo> letter = Letters().TryGetLetterInfo(id);
    if (!letter) return letterBody->Clear();
    if (letterBody->ShowLetter(*letter)) Letters().SetIsShown(id);
    if (letter->isActionDisabled || Letters().GetPresents(id).empty()) Letters().SetIsRead(id);
    PVAnalyticsEvent(AEvent::mailMessageOpen, {{"letterId", id}}).Send();
}

}  // namespace App
