#pragma once

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "ui/dialogs/DialogManager.h"
#include "ui/elements/DataViews.h"

namespace UI {

struct NoDialogData {};

// The base of every dialog: it is given a TData and may answer with a TAnswer. PayLockDialog is the model to copy. A
// composite view of TData on the dialog's own object gets the record too.
template <class TData = NoDialogData, class TAnswer = bool>
class Dialog : public BaseDialog {
public:
    using Data = TData;
    using Answer = TAnswer;

    const TData& GetData() const { return data; }

protected:
    virtual void OnSetData() {}

    // Only the first answer counts. A routine that awaits it resumes when the dialog has hidden.
    void SetAnswer(TAnswer value) {
        if (!*answer) *answer = std::move(value);
    }
    void Finish(TAnswer value) {
        SetAnswer(std::move(value));
        Hide();
    }

    TData data;

private:
    friend class DialogManager;

    void SetData(TData value) {
        data = std::move(value);
        answer = std::make_shared<std::optional<TAnswer>>();
        if (auto* view = Object().template Get<UiCompositeView<TData>>()) view->SetData(&data);
        OnSetData();
    }

    std::shared_ptr<std::optional<TAnswer>> answer;
};

// A dialog with nothing to it but its template and one button, which answers true. Its class is one line, like
// NotEnoughDialog.
class NoticeDialog : public Dialog<> {
public:
    Ref<Button> confirmButton;
    FIELDS(NoticeDialog, Inherited<BaseDialog>(*this), Optional(confirmButton))

protected:
    void Prepare() override {
        if (confirmButton) OnClick(confirmButton, [this] { Finish(true); });
    }
};

// Opens one dialog with made-up data, for the driver's command "dialog" and for the test that looks at every dialog.
// Samples run in the garden of a new player.
struct DialogSample {
    using Open = std::function<BaseDialog&()>;
    DialogSample(std::string name, Open open) { All()[name] = std::move(open); }
    static OrderedMap<std::string, Open>& All();

    template <class TDialog>
    static Open Of(typename TDialog::Data (*makeData)() = nullptr, const char* templateName = "") {
        return [=]() -> BaseDialog& {
            auto data = makeData ? makeData() : typename TDialog::Data();
            return App::AppManager::dialogManager->ShowDialog<TDialog>(std::move(data), Above, {templateName});
        };
    }
};

}  // namespace UI

// Makes a dialog known to templates, with a function that gives its sample data unless the empty record will do. The
// line stands in the dialog's source file, inside its namespace.
//
//     DIALOG(PayLockDialog, [] { return PayLockDialogData{...}; })
#define DIALOG(Type, ...) \
    COMPONENT(Type)       \
    static const ::UI::DialogSample sampleOf##Type(#Type, ::UI::DialogSample::Of<Type>(__VA_ARGS__));

// Another state of a dialog that is worth a look; the driver knows it as "Type.variant".
#define DIALOG_SAMPLE(Type, variant, ...)                                       \
    static const ::UI::DialogSample sampleOf##Type##variant(#Type "." #variant, \
                                                            ::UI::DialogSample::Of<Type>(__VA_ARGS__));
