// The dialogs of an island event, and the row of them that ends it.
#include "app/assets/ResourcesProvider.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Slider.h"
#include "events/EventSystems.h"
#include "events/location/LocationEventManager.h"
#include "events/location/LocationEventShopRewardsManager.h"
#include "events/ui/EventDialog.h"
#include "events/ui/EventViews.h"
#include "game/core/GameManager.h"
#include "game/designs/LevelFactory.h"
#include "game/land/LifeForceController.h"
#include "game/player/CurrencyManager.h"
#include "levels/EventLocationController.h"
#include "levels/ui/TimeLevelDialogs.h"
#include "ui/elements/Binder.h"

using namespace Game;
using Orvalib::Loc;

namespace App {
namespace {

LocationEventManager& Islands() { return *AppManager::locationEventManager; }

void SailHome(const LiveEvent& event) {
    if (Islands().CurrentEvent() != &event) return;
    dynamic_cast<EventLocationController&>(*GameStageController::current).ExitEventLocation();
}

// What is worth less than a coin is lost.
Routine ExchangeAndFinish(LiveEvent* event) {
    const std::string& id = event->GetId();
    if (Islands().CurrencyWorth(id) >= 1) co_await ShowEventDialog(event, "LocationEventExchangeDialog");
    Islands().ExchangeCurrency(id, false);
    AppManager::currency->EmptyStorage(Islands().GetEventCurrency(id));
    event->canFinish = true;
    SailHome(*event);
}

// Once the event's time is over, the prizes are shown for the last time.
Routine ShowPrizes(LiveEvent* event) {
    const bool finishing = event->IsIn(EventStateId::Finishing);
    co_await ShowEventDialog(event, "LocationEventProgressDialog");
    if (finishing) co_await ExchangeAndFinish(event);
}

Routine WarnOfTheEnd(LiveEvent* event) {
    co_await ShowEventDialog(event, "LocationEventEndWarningDialog");
    co_await ShowPrizes(event);
}

Routine RunEnding(LiveEvent* event) {
    if (IsPlayerIn(GameLevelType::EventLocation))
        co_await AppManager::dialogManager->Ask<TimeIsUpDialog>({}, UI::Queued);
    if (AppManager::locationEventShopRewardsManager->IsEnoughCurrencyToBuyRewards(event->GetId()))
        co_return co_await WarnOfTheEnd(event);
    co_await ShowEventDialog(event, "LocationEventEndDialog");
    co_await ExchangeAndFinish(event);
}

const EventDialogSample samples[] = {
    {"LocationEventAnnouncementDialog", "october"}, {"LocationEventProgressDialog", "october"},
    {"LocationEventInfoDialog", "october"},         {"LocationEventPauseDialog", "october"},
    {"LocationEventEndWarningDialog", "october"},   {"LocationEventEndDialog", "october"},
    {"LocationEventExchangeDialog", "october"},
};

}  // namespace

Routine RunLocationEventDialogs(LiveEvent* event, EventDialogType type) {
    switch (type) {
    case EventDialogType::Announcement: co_await ShowEventDialog(event, "LocationEventAnnouncementDialog"); break;
    case EventDialogType::LocationInfo: co_await ShowEventDialog(event, "LocationEventInfoDialog"); break;
    case EventDialogType::Main: co_await ShowPrizes(event); break;
    case EventDialogType::Pause:
        co_await ShowEventDialog(event, "LocationEventPauseDialog");
        if (event->IsIn(EventStateId::Pause)) SailHome(*event);
        break;
    case EventDialogType::EndWarning: co_await WarnOfTheEnd(event); break;
    case EventDialogType::End: co_await RunEnding(event); break;
    default: break;
    }
}

// ---- The announcement ----

BINDER(LocationEventRequiredPowerView, [](Label& label, const LiveEvent& event) {
    const int power = event.config.RequiredLifeForce();
    label.SetText(power > 0 ? Loc::Str("location_event_announcement_text", power)
                            : Loc::Str("location_event_announcement_open"));
})

class EventRequiredLifeForceTextView : public UI::UiViewWithData<LiveEvent>, public IEventTextUser {
public:
    Ref<Label> label;
    Ref<Slider> slider;
    std::string baseLocKey;  // {0} the power, {1} what is asked
    FIELDS(EventRequiredLifeForceTextView, label, slider, baseLocKey)

    std::vector<std::string> BaseKeys() const override { return {baseLocKey}; }

private:
    // Who has once had the power keeps the right to sail, also after selling keepers.
    void OnSetData(LiveEvent& event) override {
        const int required = event.config.RequiredLifeForce();
        slider->Object().SetActive(required > 0);  // an event by calendar asks for no power
        const int present = GameManager::current->Get<LifeForceController>()->TotalForce();
        const int power = event.StartConditionsSuccessful() ? std::max(present, required) : present;
        label->SetText(Loc::Str(EventTextKey(event.GetId(), baseLocKey), power, required));
        slider->SetNormalizedValue(power >= required ? 1 : static_cast<float>(power) / required);
    }
};
COMPONENT(EventRequiredLifeForceTextView)

// ---- The exchange ----

// It opens with the true amount, and counts to each new one.
class LocationEventCurrencyCounterView : public UI::UiViewWithData<LiveEvent> {
    void OnSetData(LiveEvent& event) override {
        const auto amount = static_cast<double>(Islands().CurrencyAmount(event.GetId()));
        Tween::KillAll(*this);
        if (shown)
            Tween::Value(*this, 0.f, 1.f, 0.4f,
                         [this, from = *shown, amount](float share) { Show(std::lerp(from, amount, share)); });
        else Show(amount);
    }
    void Unsubscribe() override {
        Tween::KillAll(*this, true);
        shown.reset();
    }
    void Show(double amount) {
        shown = amount;
        Ref(Object().Get<Label>())->SetText(std::to_string(std::lround(amount)));
    }

    std::optional<double> shown;
};
COMPONENT(LocationEventCurrencyCounterView)

BINDER(LocationEventCoinsAmountView, [](Label& label, const LiveEvent& event) {
    label.SetText(std::to_string(Islands().CurrencyWorth(event.GetId())));
})

// ---- The foot of the main dialog ----

// From the garden its button sails to the island, and at the end of the event it closes the dialog. On the island and
// without a connection there is a text in its place.
class LocationEventFooterView : public EventStateView {
public:
    Ref<Button> buttonView;
    Ref<SceneObject> decorView, noInternetView;
    FIELDS(LocationEventFooterView, buttonView, decorView, noInternetView)

private:
    void Subscribe() override {
        whileEnabled += buttonView->ClickEvent.Subscribe([this] {
            if (Data()->IsIn(EventStateId::Active) && IsPlayerIn(GameLevelType::Garden)) Enter(Data()->GetId());
            else Object().GetInParents<EventDialog>()->Hide();
        });
    }

    void UpdateView(LiveEvent& event) override {
        const bool paused = event.IsIn(EventStateId::Pause);
        const bool isFinishing = event.IsIn(EventStateId::Finishing) || event.IsPausedIn(EventStateId::Finishing);
        const bool hasButton = isFinishing || (!paused && !IsPlayerIn(GameLevelType::EventLocation));
        buttonView->Object().SetActive(hasButton);
        decorView->SetActive(!hasButton && !paused);
        noInternetView->SetActive(!hasButton && paused);
    }

    static void Enter(const std::string& eventId) {
        EventLocationConfig* island = ResourcesProvider::LevelFactory->TryGetConfigByEventId(eventId);
        if (!island) return LogWarning("Stage config not found for: {}", eventId);
        // In this order nothing that waits behind this dialog opens for the one frame that is left.
        AppManager::instance->LoadEventLocation(*island);
        AppManager::dialogManager->HideAll();
    }
};

class LocationEventStateLabelLocView : public EventStateView, public IEventTextUser {
public:
    Ref<Label> label;
    std::string activeLocKey, finishLocKey;
    FIELDS(LocationEventStateLabelLocView, label, activeLocKey, finishLocKey)

    std::vector<std::string> BaseKeys() const override { return {activeLocKey, finishLocKey}; }

private:
    void UpdateView(LiveEvent& event) override {
        const bool finishing = event.IsIn(EventStateId::Finishing);
        label->SetText(Loc::Str(EventTextKey(event.GetId(), finishing ? finishLocKey : activeLocKey)));
    }
};

COMPONENT(LocationEventFooterView)
COMPONENT(LocationEventStateLabelLocView)

}  // namespace App
