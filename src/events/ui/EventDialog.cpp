/*
 * Fills a dialog with its event and ties the dialog's life to the routine that awaits it, so that
 * callers can run dialogs in a row.
 */
#include "events/ui/EventDialog.h"

#include "engine/core/ScopeExit.h"
#include "events/EventsManager.h"
#include "events/ui/EventViews.h"

namespace App {

COMPONENT(EventDialog)

void EventDialog::UpdateDialog() const { Ref(Object().Get<EventCompositeView>())->SetData(data.event); }

void EventDialog::Prepare() {
    UpdateDialog();
    data.event->SetDialogShown(type);
    if (button) OnClick(button, [this] { Finish(true); });
    if (type == EventDialogType::Pause)
        whileShown += data.event->machine.StateEnterEvent.Subscribe([this](int) { Hide(); });
}

Routine ShowEventDialog(LiveEvent* event, std::string name, UI::DialogOrder order) {
    auto& dialog = AppManager::dialogManager->ShowDialog<EventDialog>({event}, order, {name, event->GetId()});
    // Runs also when the routine is stopped in its wait. The Ref is tested because the dialog may
    // be gone by then.
    const ScopeExit close([open = Ref(&dialog)] {
        if (open) open->Hide();
    });
    co_await AppManager::dialogManager->AnswerOf(dialog);
}

EventDialogSample::EventDialogSample(const char* name, const char* eventId)
    : DialogSample(name, [=]() -> UI::BaseDialog& {
          // The event is looked up when the sample is shown, so declaring a sample does not need
          // the events module yet.
          return AppManager::dialogManager->ShowDialog<EventDialog>({&AppManager::events->GetInfo(eventId)}, UI::Above,
                                                                    {name, eventId});
      }) {}

}  // namespace App
