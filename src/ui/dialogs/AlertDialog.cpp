/*
 * Fills a pooled alert from its data and turns the player's choice into one answer. OnSetData
 * makes a fresh Completion for each showing and sets up the parts, while Prepare ties the buttons
 * to Conclude. Conclude settles the Completion, runs the chosen callback and usually hides the
 * alert. Hiding it without a choice cancels the Completion, so a waiter is not left hanging.
 */
#include "ui/dialogs/AlertDialog.h"

#include "engine/input/Input.h"

using Orvalib::Loc;

namespace UI {

DIALOG(AlertDialog, [] {
    return AlertDialogData{.title = Loc::Str("cant_sell_last_title"),
                           .text = Loc::Str("cant_sell_last_text", "Flowerbeds")};
})
DIALOG_SAMPLE(AlertDialog, question, [] {
    return AlertDialogData{.title = Loc::Str("market_dialog_no_enough_resources_title"),
                           .text = Loc::Str("market_dialog_no_enough_resources_desc"),
                           .okPrice = App::Price(App::CurrencyType::Gem, 12),
                           .showCancelButton = true,
                           .askNeverShow = true};
})

// Alerts are pooled, so this sets every part, whatever the last one showed.
void AlertDialog::OnSetData() {
    result = std::make_shared<Completion>();
    // The lambda holds this showing's own Completion, so hiding the alert cannot cancel that of a
    // later one.
    unanswered = HiddenEvent.Subscribe([waiting = result](BaseDialog&) { waiting->Cancel(); });
    title->SetText(data.title);
    message->SetText(data.text);

    const bool costsGems = data.okPrice && data.okPrice->currency == App::CurrencyType::Gem;
    const UiColorCode agreeing = costsGems ? UiColorCode::premium : UiColorCode::positive;
    okButton->Object().SetActive(!data.hideOkButton);
    okButton->SetLabel(data.okLabel.empty() ? Loc::Str(defaultOkLabel) : data.okLabel);
    okButton->SetPrice(data.okPrice);
    // Inverted colours win over the premium colour, even when the price is in gems.
    okButton->SetColor(data.invertButtonsColors ? UiColorCode::negative : agreeing);
    okButton->SetAnalyticsName(data.analyticsOkEvent);

    cancelButton->Object().SetActive(data.showCancelButton);
    cancelButton->SetLabel(data.cancelLabel.empty() ? Loc::Str(defaultCancelLabel) : data.cancelLabel);
    cancelButton->SetColor(data.invertButtonsColors ? UiColorCode::positive : UiColorCode::negative);
    cancelButton->SetAnalyticsName(data.analyticsCancelEvent);
    // With both buttons hidden, as in a ban notice, their container goes too.
    buttonsContainer->SetActive(!data.hideOkButton || data.showCancelButton);

    closeButton->Object().SetActive(!data.hideCloseButton);
    closeButton->Object().Get<ButtonUiView>()->customAnalyticsName = data.analyticsCloseEvent;
    doNotShowRow->SetActive(data.askNeverShow);
    // Set silently, or filling in the data would count as a tick by the player and call
    // doNotShowCallback.
    doNotShowToggle->SetOnSilently(data.doNotShow);
}

void AlertDialog::Prepare() {
    OnClick(okButton, [this] { Conclude(true, data.okCallback); });
    OnClick(cancelButton, [this] { Conclude(false, data.cancelCallback); });
    OnClick(message, [this] { FollowLink(); });
    whileShown += doNotShowToggle->ValueChangedEvent.Subscribe([this](bool ticked) {
        data.doNotShow = ticked;
        if (data.doNotShowCallback) data.doNotShowCallback(ticked);
    });
}

// Asks for the counter of the price's currency on the HUD, but only while the button that carries
// the price is visible.
HudViewId AlertDialog::HudRequired() const {
    const bool showsPrice = data.okPrice && !data.hideOkButton;
    return BaseDialog::HudRequired() | (showsPrice ? HudIdFromCurrency(data.okPrice->currency) : HudViewId::None);
}

// Back acts as the close button if there is one, else as the cancel button. With neither it does
// nothing, and it never confirms.
void AlertDialog::BackButtonAction() {
    if (!data.hideCloseButton) Conclude(false, data.closeCallback);
    else if (data.showCancelButton) Conclude(false, data.cancelCallback);
}

// A callback or a waiter may close this alert and open the next one in the same object, which then stays open.
void AlertDialog::Conclude(bool ok, std::function<void()> callback) {
    const std::shared_ptr<Completion> own = result;
    // Ended before the callback runs: if that hid the alert, the subscription would cancel an
    // answer that is about to be completed.
    unanswered.End();
    SetAnswer(ok);
    if (callback) Guard(callback);
    if (ok) own->Complete();
    else own->Cancel();
    // A different result means that the object already shows another alert, which must not be
    // hidden here.
    if (result == own && !(ok && data.notCloseOnConfirm)) Hide();
}

void AlertDialog::FollowLink() {
    const std::string id(message->LinkAt(Input::Current().PointerPosition()));
    // The callback is copied first, as it may lead to new data in this object while it is still
    // running. An empty id means that no link was touched.
    if (const auto callback = data.linkCallback; callback && !id.empty()) callback(id);
}

}  // namespace UI
