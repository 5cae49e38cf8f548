#pragma once

#include "engine/ui/Image.h"
#include "ui/elements/LocalFactory.h"
#include "ui/features/NotificationView.h"

namespace UI {

// Shows whether its tab is the chosen one: TabStateSwitchSimple by two objects, TabStateSwitchAnimated by an animator.
class TabStateSwitch : public UiElementFeature {
public:
    void SetActive(bool value) {
        active = value;
        ChangeState();
    }
    virtual void UpdateImmediately() { ChangeState(); }

protected:
    virtual void ChangeState() = 0;
    void Subscribe() override { UpdateImmediately(); }

    bool active = false;
};

// One tab. Its object has a Button and a TabStateSwitch; FeatureIsActive says whether it is the chosen one.
class UITabButton : public UiElementFeature {
public:
    std::vector<Ref<Image>> icons;  // one for each of its looks; likewise the labels
    std::vector<Ref<Label>> labels;
    Ref<NotificationView> notification;

    FIELDS(UITabButton, icons, labels, Optional(notification))

    void SetLabel(std::string_view text);
    void SetIcon(Sprite icon);
    void SetFeatureActive(bool value) override;
    void UpdateState(bool value) { Switch().SetActive(value); }  // only the look
    void UpdateImmediate() { Switch().UpdateImmediately(); }

    Event<UITabButton&> ClickEvent;

private:
    TabStateSwitch& Switch() const { return *Ref(Object().Get<TabStateSwitch>()); }
    void Init() override;
    void OnSendToPool() override;
};

// A row of tabs, made from the sample among its children. Its owner decides what a click selects.
class UITabsButtonPanel : public Component {
public:
    UITabButton& AddTab(std::string_view label, Sprite icon, INotifier* notifier);
    void TabSetActive(int index, bool active) { Tab(index).Object().SetActive(active); }
    void SetSelected(int index);
    void Clear();

    UITabButton& Tab(int index) const { return *tabs.at(index); }
    int Count() const { return static_cast<int>(tabs.size()); }

    Event<int> ClickEvent;

    void OnCreated() override { Factory(); }

private:
    LocalFactory<UITabButton>& Factory() { return factory ? *factory : factory.emplace(Object()); }

    std::optional<LocalFactory<UITabButton>> factory;
    std::vector<Ref<UITabButton>> tabs;
    Subscriptions clicks;
};

}  // namespace UI
