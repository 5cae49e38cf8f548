// The support screen, and the buttons that lead to it and to the help centre on the web.

#include "engine/core/Version.h"
#include "engine/data/Text.h"
#include "engine/device/Desktop.h"
#include "engine/device/HelpDesk.h"
#include "engine/device/Preferences.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TextField.h"
#include "framework/utils/Constants.h"
#include "services/support/SupportDeskHelper.h"
#include "services/support/SupportManager.h"
#include "ui/dialogs/Dialog.h"
#include "ui/elements/Binder.h"
#include "ui/elements/FillList.h"
#include "ui/features/NotificationView.h"
#include "ui/hud/BaseHudView.h"

using namespace Orvalib;
using namespace UI;

namespace App {
namespace {

using Message = HelpDesk::Message;

constexpr std::string_view draftKey = "SupportDraft";

// The game greets, and after the player's first message it says what has become of it.
std::vector<Message> Conversation() {
    std::vector<Message> shown{{.text = Loc::Str("support_greeting"), .fromPlayer = false}};
    bool answered = false;
    for (const Message& message : HelpDesk::Current().Messages()) {
        shown.push_back(message);
        if (message.fromPlayer && !std::exchange(answered, true))
            shown.push_back({.text = Loc::Str("support_received"), .fromPlayer = false});
    }
    return shown;
}

class SupportView : public Dialog<> {
public:
    Ref<ScrollView> messages;
    Ref<TextField> input;
    Ref<Button> send;
    FIELDS(SupportView, Inherited<BaseDialog>(*this), messages, input, send)

private:
    void Prepare() override {
        HelpDesk::Current().MarkRead();
        input->SetText(Preferences::Current().GetString(draftKey));
        whileShown += input->ValueChangedEvent.Subscribe(
            [](const std::string& text) { Preferences::Current().SetString(draftKey, text); });
        StartRoutine(ShowConversation());
        OnClick(send, [this] { Send(); });
    }
    void OnCloseButton() override { AppManager::support->DeactivateSupportView(); }
    void BackButtonAction() override { OnCloseButton(); }

    // A text that cannot be kept stays in the field.
    void Send() {
        const std::string text(Trim(input->Text()));
        if (text.empty() || !HelpDesk::Current().Write(text)) return;
        input->SetText("");
        StartRoutine(ShowConversation());
    }

    Routine ShowConversation() {
        FillList(messages->content->Object(), Conversation());
        co_await EndOfFrame();  // the list has its height now
        messages->SetNormalizedPosition({0, 0});
    }
};

class SupportViewOpener : public BaseAppModule {
    void Prepare() override {
        untilDestroyed += AppManager::support->ViewEvent.Subscribe([](bool open) {
            SupportView* view = AppManager::dialogManager->FindDialog<SupportView>();
            if (open && !view) AppManager::dialogManager->ShowDialog<SupportView>({}, Above);
            if (!open && view) view->Hide();
        });
    }
};

// Opens the support screen. Its badge counts the unread replies.
class SupportViewActivateButton : public UiElementFeature {
public:
    Ref<Button> button;
    Ref<NotificationView> notificationView;
    FIELDS(SupportViewActivateButton, button, notificationView)

private:
    void Subscribe() override {
        notificationView->SetProvider(&AppManager::support->notifier);
        whileEnabled += button->ClickEvent.Subscribe([] { AppManager::support->ActivateSupportView(); });
    }
};

// It shows only while a reply is unread. At other times the help is in the settings.
class SupportDeskHudView : public BaseHudView {
public:
    Ref<SceneObject> content;
    FIELDS(SupportDeskHudView, content)

private:
    void Subscribe() override {
        const auto update = [this] { content->SetActive(AppManager::support->UnreadMessagesCount() > 0); };
        whileEnabled += AppManager::support->SupportStateUpdatedEvent.Subscribe(update);
        update();
    }
};

// Opens the help centre's form in the browser.
class SupportDeskButton : public Component {
public:
    std::string appName;
    Ref<Button> button;
    FIELDS(SupportDeskButton, appName, button)

    void OnEnabled() override {
        whileEnabled += button->ClickEvent.Subscribe([this] {
            const std::string os(Constants::Platform::GetPlatformString());
            Desktop::OpenUrl(SupportDeskHelper::GenerateNewReportUrl({applicationVersion, "none", os, appName}));
        });
    }
};

}  // namespace

COMPONENT(SupportViewOpener)
COMPONENT(SupportViewActivateButton)
COMPONENT(SupportDeskHudView)
COMPONENT(SupportDeskButton)
DIALOG(SupportView)
DIALOG_SAMPLE(SupportView, written, [] {
    if (HelpDesk::Current().Messages().empty()) HelpDesk::Current().Write("My chest did not open this morning.");
    return NoDialogData();
})

COMPOSITE(SupportMessageView, Message)
BINDER(SupportMessageSide, [](SceneObject& row, const Message& message) {
    Ref(row.FindChild("player"))->SetActive(message.fromPlayer);
    Ref(row.FindChild("desk"))->SetActive(!message.fromPlayer);
})
BINDER(SupportMessageText, [](Label& label, const Message& message) { label.SetText(message.text); })

}  // namespace App
