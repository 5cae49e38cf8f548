// The rosettes of the live events on the HUD.
#include "app/AppManager.h"
#include "app/assets/Factories.h"
#include "app/assets/ResourcesProvider.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Button.h"
#include "events/EventsManager.h"
#include "events/ui/EventViews.h"
#include "game/stage/GameStageController.h"
#include "ui/hud/BaseHudView.h"
#include "ui/tooltips/TooltipSwitcher.h"

namespace App {

// The root of the template "Event_Widget@" and the event's id.
class EventWidgetAssetView : public Orvalib::BaseAssetComponent {
public:
    bool BundleDependent() const override { return true; }
};

// Holds a widget for each event that needs one. What changes while the HUD is away is made up for when it returns.
class EventWidgetsHudView : public UI::BaseHudView {
public:
    UI::HudViewId Id() const override { return UI::HudViewId::EventWidgets; }

private:
    void Subscribe() override {
        for (const auto& owned : AppManager::events->GetEventInfos()) {
            LiveEvent& event = *owned;
            whileEnabled += event.machine.StateEnterEvent.Subscribe([this, &event](int) { UpdateWidget(event); });
            whileEnabled += event.TimePhaseChangeEvent.Subscribe([this, &event] { UpdateWidget(event); });
            UpdateWidget(event);
        }
    }

    void UpdateWidget(LiveEvent& event) {
        Ref<EventWidgetAssetView>& widget = widgets[event.GetId()];
        if (widget && !event.IsWidgetNeeded()) std::exchange(widget, {})->RemoveToPool();
        if (widget || !event.IsWidgetNeeded()) return;
        const Orvalib::AssetKey asset{"Event_Widget", event.GetId()};
        widget = ResourcesProvider::EventWidgetFactory->CreateView<EventWidgetAssetView>(asset.ToText(), Object());
        if (!widget) return;
        widget->Object().name = event.GetId();
        Ref(widget->Object().Get<EventCompositeView>())->SetData(event);
    }

    OrderedMap<std::string, Ref<EventWidgetAssetView>> widgets;
};

// A tap opens the dialog that suits the event's state. Where there is none, a tooltip tells how the event stands.
class EventWidgetTapBehavior : public UI::UiViewWithData<LiveEvent> {
public:
    Ref<Button> button;
    std::vector<Game::GameLevelType> dialogsTriggeringLevels;
    Ref<UI::CommonTooltipView> tooltip;
    FIELDS(EventWidgetTapBehavior, button, dialogsTriggeringLevels, tooltip)

private:
    void Subscribe() override {
        whileEnabled += button->ClickEvent.Subscribe([this] { Tap(*Data()); });
    }

    void Tap(LiveEvent& event) const {
        using namespace EventStateId;
        const bool opensDialogs =
            event.StartConditionsSuccessful() &&
            std::ranges::count(dialogsTriggeringLevels, Game::GameStageController::CurrentLevelType()) > 0;
        if (opensDialogs && event.IsIn(Announcement)) event.ShowDialog(EventDialogType::Announcement);
        else if (opensDialogs && event.IsRunning()) event.ShowDialog(EventDialogType::Main);
        else if (tooltip->Object().IsActive()) tooltip->HideTip();
        else tooltip->ShowTip();
    }
};

COMPONENT(EventWidgetAssetView)
COMPONENT(EventWidgetsHudView)
COMPONENT(EventWidgetTapBehavior)

}  // namespace App
