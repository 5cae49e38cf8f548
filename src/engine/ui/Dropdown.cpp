/*
 * Builds the rows of a list when it opens and destroys them when it closes. Open adds a blocker
 * and one row for each option, and keeps these objects in made and their subscriptions in
 * listening; Close empties both. The list object's active state is itself the record of being
 * open.
 */
#include "engine/ui/Dropdown.h"

#include "engine/core/ComponentClass.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/ui/Toggle.h"

COMPONENT(Dropdown)

void Dropdown::SetValue(int wanted) {
    const int before = value;
    SetValueSilently(wanted);
    if (value != before) ValueChangedEvent.Raise(value);
}

void Dropdown::SetValueSilently(int wanted) {
    // The lower bound is applied last, so without options the value is 0, not -1. With three
    // options, 7 becomes 2.
    value = std::max(0, std::min(wanted, static_cast<int>(options.size()) - 1));
}

void Dropdown::Open() {
    if (IsOpen() || !list || !item) return;
    AddBlocker();
    listening += Input::Current().DeliveredEvent.Subscribe([this] {
        if (Input::Current().TakeKey(Key::Escape)) Close();
    });
    for (int option = 0; option < std::ssize(options); ++option) AddItem(option);
    list->Object().SetActive(true);
    FitList();
}

void Dropdown::Close() {
    if (!IsOpen()) return;
    list->Object().SetActive(false);
    listening.Clear();
    for (const Ref<SceneObject>& object : std::exchange(made, {}))
        if (object) object->Destroy();
}

void Dropdown::AddItem(int option) {
    SceneObject& row = Instantiate(*item, *item->Parent());
    row.name = fmt::format("item_{}", option);
    row.SetActive(true);
    for (Label* label : row.GetInTree<Label>(SceneObject::Inactive::Include)) label->SetText(options[option]);
    Toggle& toggle = *row.Get<Toggle>();
    toggle.SetOnSilently(option == value);
    listening += toggle.ClickEvent.Subscribe([this, option] {
        Close();
        SetValue(option);
    });
    made.push_back(&row);
}

void Dropdown::AddBlocker() {
    constexpr float beyondAnyScreen = 20'000;
    SceneObject& blocker = list->Object().AddChild("blocker");
    // First among its siblings, the blocker lies behind the rest of the list, so the rows get a
    // touch before it does.
    blocker.SetSiblingIndex(0);
    Button& button = blocker.Add<Button>();
    button.touchPadding = Vector2(beyondAnyScreen);
    button.pressedScale = 1;
    listening += button.ClickEvent.Subscribe([this] { Close(); });
    made.push_back(&blocker);
}

// As high as its items but within the screen, with the chosen one in view.
void Dropdown::FitList() {
    constexpr float mostHeight = 620;
    RectTransform& frame = list->Rectangle();
    frame.nudge = {};
    frame.RebuildLayout();
    // Frame minus viewport is what the frame needs around its content: a frame of 300 with a
    // viewport of 280 and a content of 500 becomes 520.
    frame.SetSize(1, std::min(mostHeight, frame.Size().y + list->content->Size().y - list->Viewport().Size().y));
    // Lifts the list by as much as its lower edge lies below the safe area. The old nudge was
    // cleared above, or it would distort this measure.
    frame.nudge.y = std::max(0.f, frame.LocalPoint(Screen::Current().SafeArea().min).y - frame.LocalRect().min.y);
    list->SetNormalizedPosition({0, 1 - InverseLerp(0, std::ssize(options) - 1, value)});
}

void Dropdown::OnLateUpdate() {
    Button::OnLateUpdate();
    if (caption) caption->SetText(value >= 0 && value < std::ssize(options) ? std::string_view(options[value]) : "");
}

void Dropdown::OnDisabled() {
    Button::OnDisabled();
    Close();
}
