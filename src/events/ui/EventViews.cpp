/*
 * Draws the parts that event widgets and dialogs share: texts, gifts, timers, and objects switched
 * by state or phase. A view gets its event through OnSetData, subscribes there to the changes it
 * depends on, and draws; a change then calls Refresh. Clearing the data drops the subscription.
 * Texts are found by joining the event's id to a base key.
 */
#include "events/ui/EventViews.h"

#include "app/localization/TimeFormat.h"
#include "engine/core/ComponentClass.h"
#include "engine/ui/Image.h"
#include "framework/localization/LocSync.h"

using Orvalib::Loc;

namespace App {

// The id "spring" and the base key "widget_title" give "spring_widget_title".
Orvalib::LocalizationKey EventTextKey(std::string_view eventId, std::string_view baseKey) {
    return fmt::format("{}_{}", eventId, baseKey);
}

// Without a gift the picture gets an empty type and the count is blank. The count is cleared
// first, so a reused label keeps no old number. Only parts of the pictured type count: 3 of it
// show "x3", a single one shows nothing.
void ShowGift(const std::optional<Game::DropFormula>& gift, UI::UiEntityView& picture, Label& count) {
    const Game::EntityType type = gift ? gift->GetPreview() : Game::EntityType();
    picture.SetEntity(type);
    count.SetText("");
    if (!gift) return;
    for (const Game::Formula::Node* part : gift->Leaves())
        if (part->product == type && part->count > 1) count.SetText(fmt::format("x{}", part->count));
}

// Final, so that subclasses draw in UpdateView and cannot lose the subscription. Assigning the new
// one ends that to an earlier event.
void EventStateView::OnSetData(LiveEvent& event) {
    stateChanges = event.machine.StateEnterEvent.Subscribe([this](int) { Refresh(); });
    UpdateView(event);
}

std::vector<std::string> EventDynamicArtChangeComponent::GetAvailableSpriteKeys() const {
    std::vector<std::string> keys;
    if (artChanger)
        for (const auto [id, sprite] : artChanger->imagesMap) keys.push_back(id);
    return keys;
}

// Without a map or an id the picture stays as it is; only an id that the map lacks is an error.
void EventDynamicArtChangeComponent::ChangeSprite() {
    if (!artChanger || idToChange.empty()) return;
    const Sprite* sprite = artChanger->imagesMap.Find(idToChange);
    if (!sprite) throw DataError(fmt::format("Id:{} wasn't found in scr object's map", idToChange));
    Ref(Object().Get<Image>())->sprite = *sprite;
}

// In a template:  EventRichTextLocSync: widget_title
class EventRichTextLocSync : public UI::UiViewWithData<LiveEvent>, public IEventTextUser {
public:
    std::string baseLocKey;
    FIELDS(EventRichTextLocSync, baseLocKey)

    std::vector<std::string> BaseKeys() const override { return {baseLocKey}; }

private:
    // A sync component already on the object is used again, so setting new data does not add a
    // second one.
    void OnSetData(LiveEvent& event) override {
        auto* sync = Object().Get<Orvalib::RichTextLocSync>();
        (sync ? *sync : Object().Add<Orvalib::RichTextLocSync>()).ShowKey(EventTextKey(event.GetId(), baseLocKey));
    }
};

std::string EventTimerView::ConvertTimer(std::int64_t time) const { return TimeFormat::TimeDeltaEvents(time); }

// The first pass comes at once, the next ones a second apart. Without data a pass is skipped but
// the loop goes on, so it picks up an event that is set later.
Routine EventTimerView::Tick() {
    for (;; co_await Seconds(1))
        if (Data()) UpdateView(*Data());
}

void EventTimerView::UpdateView(LiveEvent& event) {
    const bool announced = event.IsIn(EventStateId::Announcement);
    content->SetActive(announced || event.IsIn(EventStateId::Active));
    // The text is set even while the content is hidden. In words, the time is put into the event's
    // own sentence, which differs before the start and before the end.
    const std::string time = ConvertTimer(event.Countdown());
    timeLabel->SetText(inWords ? Loc::Str(EventTextKey(event.GetId(), announced ? STARTS_IN : ENDS_IN), time) : time);
}

// Switches parts of a template by the state of the event.
class EventStateObjects : public EventStateView {
public:
    std::vector<Ref<SceneObject>> whileActive, unlessActive, whilePaused, unlessPaused;
    FIELDS(EventStateObjects, whileActive, unlessActive, whilePaused, unlessPaused)

private:
    void UpdateView(LiveEvent& event) override {
        const auto show = [](const std::vector<Ref<SceneObject>>& objects, bool shown) {
            for (const Ref<SceneObject>& object : objects) object->SetActive(shown);
        };
        // The order matters for an object in two lists, as the later call wins: one in both
        // whileActive and whilePaused shows only during the pause.
        show(whileActive, event.IsIn(EventStateId::Active));
        show(unlessActive, !event.IsIn(EventStateId::Active));
        show(whilePaused, event.IsIn(EventStateId::Pause));
        show(unlessPaused, !event.IsIn(EventStateId::Pause));
    }
};

// Switches art by the calendar, whatever state the event is in for this player.
class EventTimePhaseView : public UI::UiViewWithData<LiveEvent> {
public:
    Ref<SceneObject> announcementPhaseObject, eventPhaseObject;
    FIELDS(EventTimePhaseView, Optional(announcementPhaseObject), Optional(eventPhaseObject))

private:
    void OnSetData(LiveEvent& event) override {
        phaseChanges = event.TimePhaseChangeEvent.Subscribe([this] { Refresh(); });
        const EventTimePhase phase = event.GetTimePhase();
        if (announcementPhaseObject) announcementPhaseObject->SetActive(phase == EventTimePhase::Announcement);
        if (eventPhaseObject) eventPhaseObject->SetActive(phase == EventTimePhase::Event);
    }
    void OnClearData() override { phaseChanges = {}; }

    Subscription phaseChanges;
};

COMPONENT(EventCompositeView)
COMPONENT(EventDynamicArtChangeComponent)
COMPONENT(EventTimePhaseView)
COMPONENT(EventRichTextLocSync)
COMPONENT(EventTimerView)
COMPONENT(EventStateObjects)

}  // namespace App
