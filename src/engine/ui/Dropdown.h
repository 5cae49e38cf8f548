#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"

// A button that shows one of some options, and unfolds a list of all. Choosing folds it again; so do the back key and a
// tap beside it, which do nothing else.
class Dropdown : public Button {
public:
    std::vector<std::string> options;
    Ref<Label> caption;
    Ref<ScrollView> list;   // switched off, hanging below; it has a Canvas, so that it lies over its neighbours
    Ref<SceneObject> item;  // in the list's content, switched off: a Toggle with a Label, copied for each option

    // The place among the options. Only a change raises the event.
    int Value() const { return value; }
    void SetValue(int value);
    void SetValueSilently(int value);

    Event<int> ValueChangedEvent;

    void Open();
    void Close();
    bool IsOpen() const { return list && list->Object().IsActive(); }

    FIELDS(Dropdown, options, value, Inherited<Button>(*this), caption, list, item)

    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    void OnClick() override { IsOpen() ? Close() : Open(); }
    void AddItem(int option);
    void AddBlocker();
    void FitList();

    int value = 0;
    // The list's objects, which exist only while it is open.
    std::vector<Ref<SceneObject>> made;
    Subscriptions listening;
};
