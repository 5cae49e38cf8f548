#include "events/ui/EventDialog.h"

#include "events/EventsManager.h"
#include "events/ui/EventViews.h"

namespace App {

COMPONENT(EventDialog)

void EventDialog::UpdateDialog() const { Ref(Object().Get<EventCompositeView>())->SetData(data.event); }

void EventDialog::Prepare() {
    data.event->SetDialogShown(type);
    if (button) OnClick(button, [this] { Finish(true); });
}

Routine ShowEventDialog(LiveEvent* event, std::string name, UI::DialogOrder order) {
    co_await AppManager::dialogManager->Ask<EventDialog>({event}, order, {name, event->GetId()});
}

EventDialogSample::EventDialogSample(const char* name, const char* eventId)
    : DialogSample(name, [=]() -> UI::BaseDialog& {
          return AppManager::dialogManager->ShowDialog<EventDialog>({&AppManager::events->GetInfo(eventId)}, UI::Above,
                                                                    {name, eventId});
      }) {}

}  // namespace App
