#pragma once

#include "engine/ui/Button.h"
#include "ui/elements/ListScroller.h"
#include "ui/features/UiEntityView.h"

namespace App {

// Never met; met, but still face down; turned.
enum class WikiEntityCardState { Locked, Unlocked, Opened };

struct WikiItemData {
    WikiEntityCardState State() const;

    Game::EntityType entityType;
    bool unknown = false;
    bool newlyDiscovered = false;
    bool showDescription = false;
    const WikiItemData* next = nullptr;
};

// The card of one type. It has a side for each state, and shows one of them.
class WikiEntityCardView : public UI::UiViewWithData<WikiItemData> {
public:
    Ref<SceneObject> sides;  // what turns
    Ref<UI::UiEntityInfoView> locked, unlocked, opened;
    Ref<Button> button;
    Ref<SceneObject> reward, sparkles;
    Ref<Label> rewardLabel;
    Ref<RectTransform> rewardIcon;
    Ref<SceneObject> nextArrowLocked, nextArrowUnlocked;

    FIELDS(WikiEntityCardView, sides, locked, unlocked, opened, button, reward, sparkles, rewardLabel, rewardIcon,
           nextArrowLocked, nextArrowUnlocked)

    // Turns the card to the side that its data now asks for.
    void TurnOver() { turning = StartRoutine(Turn()); }
    void UpdateArrow();
    void SetSwaying(bool sways);

private:
    void OnSetData(WikiItemData& item) override;
    void OnSendToPool() override;
    void ShowSide(const WikiItemData& item);
    Routine Turn();

    RoutineRef turning;
};

class WikiItemsList : public UI::ListScroller<WikiItemData*, WikiEntityCardView> {
public:
    // Updates what depends on the other cards: the arrow, and whether this is the first card that waits for a tap.
    void UpdateNeighbours();

    Event<WikiEntityCardView&> ItemClickedEvent;

private:
    void InternalOnRendererCreate(WikiEntityCardView& card) override;
    void OnRenderersUpdate() override { UpdateNeighbours(); }

    OrderedMap<const WikiEntityCardView*, Subscription> clicks;
};

}  // namespace App
