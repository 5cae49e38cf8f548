#pragma once

#include <map>
#include <optional>

#include "engine/core/OwnerMap.h"
#include "ui/dialogs/Dialog.h"

namespace App {

// What becomes of a second request for a dialog that is waiting already.
enum class DelayedDialogDuplicateOption { CancelOldTask, CancelNewTask };

// Opens a dialog a while from now, as soon as no other is open and no lesson holds the board. The request is dropped
// when somebody else shows a dialog of that class meanwhile, and when the player leaves the world.
class DelayedDialogManager : public Orvalib::BaseAppModule {
public:
    using Option = DelayedDialogDuplicateOption;

    // Opens the dialog after the delay. `data` is called when it opens; then the callback gets the dialog.
    template <class TDialog>
    void ScheduleDialog(float delay, std::function<typename TDialog::Data()> dataProvider,
                        std::function<void(TDialog&)> callback = {}, Option duplicateOption = Option::CancelNewTask,
                        std::string bundleName = {}) {
        const auto show = [=] {
            TDialog& dialog =
                AppManager::dialogManager->ShowDialog<TDialog>(dataProvider(), UI::Queued, {.bundleName = bundleName});
            if (callback) callback(dialog);
        };
        Schedule(Is<TDialog>, delay, show, duplicateOption);
    }
    template <class TDialog>
    void Cancel() {
        Remove(Is<TDialog>);
    }

    // Whether a dialog that opens by itself would disturb nothing: no other one, no finger that is or just was on the
    // board, and no lesson that holds the board or that the player has just been given.
    bool IsQuiet() const;
    // Whether an offer would not disturb either: it comes after all that the player expects, and follows no other
    // dialog at once.
    bool IsQuietForOffers() const;

    OwnerFlag isExpected;  // while a dialog is on its way that goes before offers

    Routine Init() override;
    void OnUpdate() override;

private:
    static constexpr double TRYING_OUT_LESSON = 5, BEFORE_OFFERS = 15;  // seconds

    // Identifies a class of dialogs by a function that tests for it.
    using DialogClass = bool (*)(const UI::BaseDialog& dialog);
    template <class TDialog>
    static bool Is(const UI::BaseDialog& dialog) {
        return dynamic_cast<const TDialog*>(&dialog);
    }

    void Schedule(DialogClass type, float delay, std::function<void()> show, Option duplicateOption);
    Routine Run(DialogClass type, float delay, std::function<void()> show);
    void Remove(DialogClass type);

    std::map<DialogClass, RoutineRef> tasks;
    std::optional<EngineMoment> lastLesson;  // when one last held the board
    std::optional<EngineMoment> lastDialog;  // when one was last open
};

}  // namespace App
