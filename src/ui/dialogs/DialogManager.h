#pragma once

#include "framework/modules/BaseAppModule.h"
#include "ui/dialogs/BaseDialog.h"
#include "ui/dialogs/DialogShadow.h"

namespace UI {

// Above opens a dialog at once, over all others. Queued lets it wait until no dialog is open and no finger is on the
// board, and until the player has arrived when one stage is being left for another. A row of dialogs that one routine
// asks stays together.
enum DialogOrder { Above, Queued };

// Logs an error for a view of the HUD: the dialog switches it off, and its routines end without the answer.
void CheckAsker(const RoutineHolder& asker);

// What a routine awaits of a dialog. It goes on exactly once, when the dialog is gone, and gets none if the dialog went
// without an answer.
template <class TAnswer>
struct DialogAnswer {
    std::shared_ptr<Completion> closed;
    std::shared_ptr<std::optional<TAnswer>> answer;
    Completion::Awaiter waiting{*closed};

    bool await_ready() { return waiting.await_ready(); }
    void await_suspend(Routine::Handle handle) {
        CheckAsker(handle.Holder());
        waiting.await_suspend(handle);
    }
    std::optional<TAnswer> await_resume() const { return *answer; }
};

// Opens all dialogs. It keeps the open ones on a stack and the waiting ones in a queue, dims what lies under the top
// one, and stops the game's time from the first pausing dialog until the last dialog has closed.
//
//     dialogManager->ShowDialog<SettingsDialog>({}, Above);
//     if (co_await dialogManager->Ask<AlertDialog>({.title = ..., .showCancelButton = true}, Above) != true) co_return;
class DialogManager : public Orvalib::BaseAppModule {
public:
    // The template bears the name of the class, unless `asset` names another; a live event adds its bundle. A missing
    // template is logged and thrown, and changes nothing. Keep the result in a Ref: it is destroyed when it has hidden.
    template <class TDialog>
    TDialog& ShowDialog(typename TDialog::Data data, DialogOrder order, Orvalib::AssetKey asset = {}) {
        TDialog& dialog = CreateDialog<TDialog>(std::move(data), std::move(asset));
        Open(dialog, order);
        return dialog;
    }
    // Like ShowDialog, for a routine that awaits the answer.
    template <class TDialog>
    DialogAnswer<typename TDialog::Answer> Ask(typename TDialog::Data data, DialogOrder order,
                                               Orvalib::AssetKey asset = {}) {
        TDialog& dialog = CreateDialog<TDialog>(std::move(data), std::move(asset));
        auto answer = dialog.answer;
        return {Open(dialog, order), std::move(answer)};
    }
    // For a dialog that is open or queued already.
    template <class TDialog>
    DialogAnswer<typename TDialog::Answer> AnswerOf(TDialog& dialog) {
        return {ClosingOf(dialog), dialog.answer};
    }

    // Asks each open dialog to hide, the top one first. Queued dialogs that open meanwhile are asked too.
    void HideAll();

    bool HasDialog() const { return hasDialog; }
    BaseDialog* Top() const { return dialogs.empty() ? nullptr : dialogs.back().dialog; }
    bool IsFirst(const BaseDialog& dialog) const { return !dialogs.empty() && dialogs.front().dialog == &dialog; }
    std::vector<std::string> GetCurrentDialogs() const;  // their analytics names, from the bottom
    // The lowest T on the stack; the queue is not searched.
    template <class T>
    T* FindDialog() const {
        for (const Entry& entry : dialogs)
            if (T* found = dynamic_cast<T*>(entry.dialog)) return found;
        return nullptr;
    }
    template <class T>
    bool IsShown() const {
        return FindDialog<T>();
    }

    static inline Event<BaseDialog&> DialogShownEvent;
    static inline Event<BaseDialog&> DialogChangeEvent;  // with the one that is on top now
    static inline Event<BaseDialog&> DialogHiddenEvent;
    static inline Event<BaseDialog&> AllDialogsHiddenEvent;  // with the last one
    static inline Event<const std::string&> DialogTabOpenEvent;

    Ref<SceneObject> dialogsContainer;
    Ref<DialogShadow> shadow;
    bool takesPictures = true;  // for the blur and for dialogs that fade away; a run that draws nothing can do without
    FIELDS(DialogManager, dialogsContainer, shadow)

    void OnCreated() override;
    void OnDestroyed() override;

private:
    struct Entry {
        BaseDialog* dialog;  // valid until its HiddenEvent
        std::shared_ptr<Completion> closed;
        Subscription hidden, tabs;
    };

    template <class TDialog>
    TDialog& CreateDialog(typename TDialog::Data data, Orvalib::AssetKey asset) {
        if (asset.name.empty()) asset.name = ShortClassName<TDialog>();
        BaseDialog& made = Instantiate(asset);
        auto* dialog = dynamic_cast<TDialog*>(&made);
        if (!dialog) {  // it would lie over the game for good
            RemoveDialog(made);
            throw DataError(fmt::format("The template {} is a dialog of another kind", asset.ToText()));
        }
        Guard([&] { dialog->SetData(std::move(data)); }, dialog);
        return *dialog;
    }
    BaseDialog& Instantiate(const Orvalib::AssetKey& asset);
    std::shared_ptr<Completion> Open(BaseDialog& dialog, DialogOrder order);
    std::shared_ptr<Completion> ClosingOf(const BaseDialog& dialog) const;
    void DoShowDialog(Entry entry);
    void OnDialogHide(BaseDialog& dialog);
    void ShowWhatFollows(BaseDialog& hidden);
    void ShowNextInQueue();
    bool MustWait() const;
    void LeaveStage();
    void EnterStage();
    void RemoveDialog(BaseDialog& dialog);

    std::vector<Entry> dialogs;  // from the bottom
    std::vector<Entry> queue;
    bool hasDialog = false;
    bool betweenStages = false;
};

}  // namespace UI
