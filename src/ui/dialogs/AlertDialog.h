#pragma once

#include "engine/ui/Toggle.h"
#include "ui/dialogs/Dialog.h"
#include "ui/features/CustomButtonUiView.h"

namespace UI {

// Its texts are in the player's language already.
struct AlertDialogData {
    std::string title, text;
    std::string okLabel;                // empty: "OK"
    std::optional<App::Price> okPrice;  // shown in place of the label
    bool showCancelButton = false;
    std::string cancelLabel;
    bool hideCloseButton = false, hideOkButton = false;
    bool notCloseOnConfirm = false;
    bool invertButtonsColors = false;  // for an OK that gives something up
    bool askNeverShow = false;         // shows the box "Don't ask again"
    bool doNotShow = false;            // the state of that box

    std::function<void()> okCallback, cancelCallback, closeCallback;
    std::function<void(bool)> doNotShowCallback;              // whenever the box is ticked or cleared
    std::function<void(const std::string& id)> linkCallback;  // a <link="id"> in the text was tapped
    std::string analyticsOkEvent, analyticsCancelEvent, analyticsCloseEvent;
};

// A message or a question. It answers true for OK, and false for its cancel button and its cross.
class AlertDialog : public Dialog<AlertDialogData> {
public:
    Ref<Label> title, message;
    Ref<SceneObject> buttonsContainer, doNotShowRow;
    Ref<CustomButtonUiView> okButton, cancelButton;
    Ref<Toggle> doNotShowToggle;
    Orvalib::LocalizationKey defaultOkLabel, defaultCancelLabel;

    FIELDS(AlertDialog, Inherited<BaseDialog>(*this), title, message, buttonsContainer, doNotShowRow, okButton,
           cancelButton, doNotShowToggle, defaultOkLabel, defaultCancelLabel)

    // Ends at the first answer, even if the alert stays open; false if it hides without one.
    RoutineOf<bool> WaitForResult() const { return Await(result); }

    HudViewId HudRequired() const override;

private:
    static RoutineOf<bool> Await(std::shared_ptr<Completion> result) { co_return co_await *result; }

    void OnSetData() override;
    void Prepare() override;
    void OnCloseButton() override { Conclude(false, data.closeCallback); }
    void BackButtonAction() override;

    void Conclude(bool ok, std::function<void()> callback);
    void FollowLink();

    std::shared_ptr<Completion> result;  // completed for OK, cancelled otherwise
    Subscription unanswered;
};

}  // namespace UI
