#pragma once

#include "events/LiveEvent.h"
#include "framework/localization/LocalizationKey.h"
#include "ui/elements/DataViews.h"

// What the widgets and dialogs of all live events are made of. Their templates serve any event, and take its own texts
// from keys that begin with its id.
namespace App {

Orvalib::LocalizationKey EventTextKey(std::string_view eventId, std::string_view baseKey);

class EventCompositeView : public UI::UiCompositeView<LiveEvent> {};

// A view that shows texts of its event. The packer asks for their base keys, and requires them of each event.
class IEventTextUser {
public:
    virtual std::vector<std::string> BaseKeys() const = 0;

protected:
    ~IEventTextUser() = default;
};

// A view that draws itself anew whenever its event changes state.
class EventStateView : public UI::UiViewWithData<LiveEvent> {
protected:
    virtual void UpdateView(LiveEvent& event) = 0;

private:
    void OnSetData(LiveEvent& event) final;
    void OnClearData() final { stateChanges = {}; }

    Subscription stateChanges;
};

}  // namespace App
