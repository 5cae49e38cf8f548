#pragma once

#include "engine/render/Sprite.h"
#include "engine/ui/Label.h"
#include "events/LiveEvent.h"
#include "framework/localization/LocalizationKey.h"
#include "game/data/formulas/DropFormula.h"
#include "ui/elements/DataViews.h"
#include "ui/features/UiEntityView.h"

// What the widgets and dialogs of all live events are made of. Their templates serve any event, and take its own texts
// from keys that begin with its id.
namespace App {

Orvalib::LocalizationKey EventTextKey(std::string_view eventId, std::string_view baseKey);

// Shows the thing that stands for a gift, and how many of it there are if there are several.
void ShowGift(const std::optional<Game::DropFormula>& gift, UI::UiEntityView& picture, Label& count);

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

// Counts down to the event's start or end. Its content is hidden while there is nothing to count to.
class EventTimerView : public EventStateView, public IEventTextUser {
public:
    Ref<Label> timeLabel;
    Ref<SceneObject> content;
    bool inWords = false;  // "Starts in 1d 2h"
    FIELDS(EventTimerView, timeLabel, content, inWords)

    std::vector<std::string> BaseKeys() const override { return {STARTS_IN, ENDS_IN}; }

private:
    static constexpr const char *STARTS_IN = "widget_starts_in", *ENDS_IN = "widget_ends_in";

    virtual std::string ConvertTimer(std::int64_t time) const;
    void Subscribe() override { StartRoutine(Tick()); }
    Routine Tick();
    void UpdateView(LiveEvent& event) override;
};

// The pictures of one event by their ids: its `art` in events.yaml.
struct EventArtChangerBase {
    OrderedMap<std::string, Sprite> imagesMap;
};

// Marks an Image whose picture each event chooses. The packer puts it into the event's copy of the template, so nothing
// is left to do in the game. In a template:  EventDynamicArtChangeComponent: currency
class EventDynamicArtChangeComponent : public Component {
public:
    std::string idToChange;
    FIELDS(EventDynamicArtChangeComponent, idToChange)

    std::vector<std::string> GetAvailableSpriteKeys() const;
    void ChangeSprite();  // throws DataError for an id that the map lacks

    const EventArtChangerBase* artChanger = nullptr;
};

// Holds a condition under which a tooltip is to stay hidden.
class TooltipBlocker {
public:
    explicit TooltipBlocker(std::function<bool()> blocker) : blocker(std::move(blocker)) {}

    const std::function<bool()>& IsBlockingTooltip() const { return blocker; }

private:
    std::function<bool()> blocker;
};

}  // namespace App
