#pragma once

#include "events/LiveEvent.h"
#include "ui/dialogs/Dialog.h"

namespace App {

struct EventDialogData {
    Ref<LiveEvent> event;
};

// A dialog of a live event, from the template "NAME@" and the event's id. It hands the event to the EventCompositeView
// on its root and records that its type was shown. One with a single button needs no class of its own.
class EventDialog : public UI::Dialog<EventDialogData> {
public:
    EventDialogType type = EventDialogType::Main;
    Ref<Button> button;  // it closes the dialog
    FIELDS(EventDialog, Inherited<BaseDialog>(*this), type, Optional(button))

    bool BundleDependent() const override { return true; }

protected:
    const std::string& EventId() const { return data.event->GetId(); }
    void UpdateDialog() const;  // all its views draw themselves anew

    void Prepare() override;
};

// Ends when the dialog has closed. If it is stopped, the dialog goes too, also one that still waits behind another.
Routine ShowEventDialog(LiveEvent* event, std::string name, UI::DialogOrder order = UI::Queued);

// Makes a dialog of a shipped event known to the driver and to the test of all dialogs.
struct EventDialogSample : UI::DialogSample {
    EventDialogSample(const char* name, const char* eventId);
};

// The rows of dialogs by which each kind of event answers a request.
Routine RunBattlePassDialogs(LiveEvent* event, EventDialogType type);
Routine RunLocationEventDialogs(LiveEvent* event, EventDialogType type);

}  // namespace App
