/*
 * Builds a row of tabs from a factory and keeps one of them chosen. A button's click travels to
 * its tab and then to the panel, which raises the tab's index; the choice changes when the owner
 * calls SetSelected. That call reaches each tab as SetFeatureActive, which hands the value to the
 * tab's state switch to be shown.
 */
#include "ui/features/Tabs.h"

#include "engine/core/ComponentClass.h"
#include "engine/ui/Button.h"

namespace UI {

class TabStateSwitchSimple : public TabStateSwitch {
public:
    Ref<SceneObject> activeState, inactiveState;
    FIELDS(TabStateSwitchSimple, activeState, inactiveState)

private:
    void ChangeState() override {
        activeState->SetActive(active);
        inactiveState->SetActive(!active);
    }
};

class TabStateSwitchAnimated : public TabStateSwitch {
public:
    Ref<Animator> animator;
    FIELDS(TabStateSwitchAnimated, animator)

    void UpdateImmediately() override {
        ChangeState();
        // The bool is set before the jump, so that the animator's parameter agrees with the state
        // it lands in.
        animator->Play(active ? "OpenIdle" : "ClosedIdle");
    }

private:
    void ChangeState() override { animator->SetBool("active", active); }
};

COMPONENT(TabStateSwitchSimple)
COMPONENT(TabStateSwitchAnimated)
COMPONENT(UITabButton)
COMPONENT(UITabsButtonPanel)

void UITabButton::Init() {
    // Inactive buttons are included because some of a tab's looks may be switched off at this
    // moment.
    for (Button* button : Object().GetInTree<Button>(SceneObject::Inactive::Include))
        untilDestroyed += button->ClickEvent.Subscribe([this] { ClickEvent.Raise(*this); });
}

void UITabButton::SetLabel(std::string_view text) {
    for (const Ref<Label>& label : labels) label->SetText(text);
}

void UITabButton::SetIcon(Sprite icon) {
    for (const Ref<Image>& image : icons) {
        image->sprite = icon;
        image->Object().SetActive(!icon.IsEmpty());
    }
}

void UITabButton::SetFeatureActive(bool value) {
    UiElementFeature::SetFeatureActive(value);
    UpdateState(value);
}

void UITabButton::OnSendToPool() {
    SetFeatureActive(false);
    if (notification) notification->ClearProviders();
}

UITabButton& UITabsButtonPanel::AddTab(std::string_view label, Sprite icon, INotifier* notifier) {
    UITabButton& tab = Factory().Create();
    tab.SetLabel(label);
    tab.SetIcon(icon);
    if (tab.notification) tab.notification->SetProvider(notifier);
    // Count() is taken before the tab is added, so the first tab reports 0. The index stays right
    // because tabs leave all together, in Clear.
    clicks += tab.ClickEvent.Subscribe([this, index = Count()](UITabButton&) { ClickEvent.Raise(index); });
    tabs.push_back(&tab);
    return tab;
}

void UITabsButtonPanel::SetSelected(int index) {
    const UITabButton* chosen = &Tab(index);
    for (const Ref<UITabButton>& tab : tabs) tab->SetFeatureActive(tab.Get() == chosen);
}

void UITabsButtonPanel::Clear() {
    // Old subscriptions must end before the tabs go back, or a reused tab would report its former
    // index too.
    clicks.Clear();
    for (const Ref<UITabButton>& tab : std::exchange(tabs, {})) Factory().Remove(*tab);
}

}  // namespace UI
