#pragma once

#include "ui/features/Tabs.h"

namespace UI {

// One section of a scrolling view, as its button shows it.
struct ListItemData {
    std::string label;
    Sprite icon;
    INotifier* notifications = nullptr;
};

// A scrolling view with sections. It decides which one is in focus.
class IScrollSpyTarget {
public:
    virtual std::vector<ListItemData> GetSpyBarContent() = 0;
    virtual int Selection() const = 0;

    Event<> ImmediateUpdateEvent;  // the selection has changed, and is to be shown without an animation

protected:
    ~IScrollSpyTarget() = default;
};

// A row of tabs, one for each section of a scrolling view, in which the section in focus is the chosen one. The panel's
// layout group keeps the row closed while a tab widens.
class ScrollSpyBar : public UiElementFeature {
public:
    Ref<UITabsButtonPanel> container;
    FIELDS(ScrollSpyBar, container)

    IScrollSpyTarget* Target() const { return targetAlive ? target : nullptr; }
    void SetTarget(IScrollSpyTarget* value);  // none empties the bar

    Event<int> ClickEvent;  // the view is to scroll to this section

    void OnLateUpdate() override;

private:
    void Init() override;
    void Dispose() override { following.End(); }
    void ShowSelection(bool immediate);

    IScrollSpyTarget* target = nullptr;
    Ref<EventBase> targetAlive;
    Subscription following;
    int selection = -1;
};

}  // namespace UI
