/*
 * Opens the alerts that the player cannot dismiss with a close button, and hands back handles to
 * them. Each factory of Notice fills an AlertDialogData with translated texts and passes it
 * through Open, which shows it from the named template above the other dialogs. The handle then
 * serves to ask whether the alert is still open and to take it down. Apart from these, a small
 * module shows the address of a page when the desktop reports that there is no browser, and a
 * table of samples opens each kind of alert with sample values.
 */
#include "services/ui/Notices.h"

#include "engine/core/ComponentClass.h"
#include "engine/data/Text.h"
#include "engine/device/Clipboard.h"
#include "engine/device/Desktop.h"
#include "framework/GameConfig.h"
#include "ui/dialogs/AlertDialog.h"

using namespace Orvalib;

namespace App {
namespace {

// With the close button hidden, AlertDialog's back button does nothing for a notice either,
// because none of them shows a cancel button for it to fall back on.
Notice Open(const char* templateName, UI::AlertDialogData data) {
    data.hideCloseButton = true;
    return {&AppManager::dialogManager->ShowDialog<UI::AlertDialog>(std::move(data), UI::Above, {templateName})};
}

// The cast is unchecked, so the handle must hold a dialog, as one from Open does. Hide asks IsOpen
// before it comes here.
UI::BaseDialog& DialogOf(const Notice& notice) { return static_cast<UI::BaseDialog&>(*notice.dialog); }

// The translations hold a fixed address, and the build says where the terms are today.
std::string ReplaceOldLinkWithHardCodedNewOne(std::string_view text) {
    const BuildConfig& build = GameConfig::buildConfig;
    // An empty former address means that there is nothing to look for, so the text goes through
    // unchanged.
    if (build.formerPrivacyPolicyUrl.empty()) return std::string(text);
    return ReplaceAll(text, build.formerPrivacyPolicyUrl, build.privacyPolicyUrl);
}

// The button's callback keeps its own copy of the address, because it runs after this function has
// returned and the caller's string may be gone by then.
UI::BaseDialog& ShowAddress(const std::string& url) {
    return AppManager::dialogManager->ShowDialog<UI::AlertDialog>({.title = Loc::Str("no_browser_title"),
                                                                   .text = url,
                                                                   .okLabel = Loc::Str("settings_copy"),
                                                                   .okCallback = [url] { Clipboard::SetText(url); }},
                                                                  UI::Above);
}

// Whoever has no browser sees the address of the page.
class NoBrowserNotice : public BaseAppModule {
    void Prepare() override { untilDestroyed += Desktop::NoBrowserEvent().Subscribe(&ShowAddress); }
};

// The callbacks are left empty here, which AlertDialog allows: it tests a callback before it calls
// it.
const UI::DialogSample samples[] = {
    {"AlertDialog.address", []() -> UI::BaseDialog& { return ShowAddress(GameConfig::buildConfig.privacyPolicyUrl); }},
    {"ConsentAlert", []() -> UI::BaseDialog& { return DialogOf(Notice::Consent({})); }},
    {"UpdateAlert", []() -> UI::BaseDialog& { return DialogOf(Notice::Update({})); }},
    {"PresentAlert",
     []() -> UI::BaseDialog& {
         return DialogOf(Notice::Present("Thank you for your patience! The keepers have wrapped an egg for you.", {}));
     }},
    {"DiskFullAlert", []() -> UI::BaseDialog& { return DialogOf(Notice::DiskFull()); }},
    {"BanAlert",
     []() -> UI::BaseDialog& {
         return DialogOf(
             Notice::Ban("The rules of the isle were broken.\n" + Loc::Str("ban_dialog_expired", "11/30/2026"),
                         "player-4c1d9f0e27ab6853"));
     }},
};

}  // namespace

COMPONENT(NoBrowserNotice)

Notice Notice::Consent(Callback accept) {
    // AlertDialog passes the id of the touched link straight to OpenUrl, so the address has to be
    // replaced in the text before the dialog gets it.
    return Open("ConsentAlert", {.title = Loc::Str("gdpr_dialog_title"),
                                 .text = ReplaceOldLinkWithHardCodedNewOne(Loc::Str("gdpr_dialog_text")),
                                 .okLabel = Loc::Str("gdpr_dialog_button"),
                                 .okCallback = std::move(accept),
                                 .linkCallback = &Desktop::OpenUrl});
}

Notice Notice::Present(std::string message, Callback take) {
    return Open("PresentAlert", {.title = Loc::Str("present_dialog_title"),
                                 .text = std::move(message),
                                 .okLabel = Loc::Str("present_dialog_button"),
                                 .okCallback = std::move(take)});
}

// Without a label and a callback, the button shows AlertDialog's default label and just closes the
// alert.
Notice Notice::DiskFull() {
    return Open("DiskFullAlert", {.title = Loc::Str("disk_full_title"), .text = Loc::Str("disk_full_text")});
}

Notice Notice::Update(Callback openStore) {
    // Because of notCloseOnConfirm, a press runs openStore and leaves the alert standing until
    // something hides it.
    return Open("UpdateAlert", {.title = Loc::Str("force_update_dialog_title"),
                                .text = Loc::Str("force_update_dialog_text"),
                                .okLabel = Loc::Str("force_update_dialog_button"),
                                .notCloseOnConfirm = true,
                                .okCallback = std::move(openStore)});
}

Notice Notice::Ban(std::string text, const std::string& playerId) {
    // An id "p1" adds two lines to the text, the translated label and then "p1". An empty id adds
    // nothing, so no label stands there without a value.
    if (!playerId.empty()) text += fmt::format("\n{}\n{}", Loc::Str("settings_player_id"), playerId);
    return Open("BanAlert", {.title = Loc::Str("ban_dialog_title"), .text = std::move(text), .hideOkButton = true});
}

// A closed alert may wait in its pool, switched off.
bool Notice::IsOpen() const { return dialog && dialog->IsActiveInTree(); }

void Notice::Hide() {
    if (IsOpen()) DialogOf(*this).Hide();
    // Cleared even when the alert had already closed, so this handle stays closed if the pooled
    // dialog is shown again for something else.
    dialog = {};
}

}  // namespace App
