#include "engine/device/Clipboard.h"
#include "engine/input/TouchInput.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "tests/engine/ui/InterfaceTest.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Widgets : InterfaceTest {
    Widgets() { Hear(TouchInput::Current().FingerDownEvent, "board"); }

    Button& AddButton(SceneObject& parent, std::string name, Vector2 position = {}) {
        auto& button = AddRect(parent, {200, 100}, position).Object().Add<Button>();
        Hear(button.ClickEvent, name);
        Step();
        return button;
    }

    // 480 high, with ten rows.
    ScrollView& MakeList() {
        auto& list = Make<ScrollView>("ScrollList");
        for (int row = 0; row < 10; ++row) AddButton(list.content->Object(), fmt::format("row {}", row));
        return list;
    }

    // Not as Tap, which waits until a person has seen what is there.
    void TapAtOnce(Vector2 point) { input.Press(0, point), Step(), Release(point); }
};

TEST_F(Widgets, ATapReachesTheTopmostThingOrTheBoard) {
    AddButton(object, "below");
    Button& above = AddButton(object, "above", {100, 0});
    for (const float x : {750, 850, 1100}) Tap({x, 450});
    EXPECT_THAT(Heard(), ElementsAre("below", "above", "board"));

    auto& group = above.Object().Add<CanvasGroup>();
    group.blocksPointer = false;
    Tap({850, 450});
    group.blocksPointer = true;
    group.alpha = 0;
    Tap({850, 450});
    EXPECT_THAT(Heard(), ElementsAre("below", "below"));

    SceneObject& dialogs = frame.Root().AddChild("dialogs");
    auto& layer = dialogs.Add<Canvas>();
    AddButton(dialogs, "dialog");
    for (const int order : {0, -1}) layer.sortingOrder = order, Tap(middle);
    layer.sortingOrder = 1;
    layer.SetEnabled(false);
    Tap(middle);
    EXPECT_THAT(Heard(), ElementsAre("dialog", "below", "below"));
}

TEST_F(Widgets, OnTheBoardOnlyButtonsTakeTouches) {
    frame.Root().AddChild("camera").Add<Camera>().orthographicSize = 225;
    SceneObject& sign = AddRect(frame.Root(), {400, 400}).Object();
    sign.SetActive(false);
    sign.Add<Canvas>().worldSpace = true;
    sign.Add<Image>();
    sign.SetActive(true);
    AddButton(sign, "sign");
    Tap({980, 450}), Tap({1020, 450});
    EXPECT_THAT(Heard(), ElementsAre("sign", "board"));
}

TEST_F(Widgets, AButtonDoesNothingUnlessTheFingerLiftsFromIt) {
    Button& button = AddButton(object, "click");
    AddButton(object, "other", {400, 0});
    AddButton(object, "as wide as the screen", {0, 300}).Rectangle().sizeDelta.x = 1600;
    Drag({600, 750}, {800, 750});
    Drag(middle, {800, 800});
    Press(middle), frame.FocusEvent.Raise(false), Release(middle);
    Press(middle), button.Object().SetActive(false), Step(), button.Object().SetActive(true), Release(middle);

    Press(middle);
    SceneObject& shade = Make<Image>("Shade").Object();
    Release(middle);
    shade.Destroy();
    EXPECT_THAT(Heard(), IsEmpty());

    Press(middle), Press({1200, 450}, 1), Release({1200, 450}, 1), Release(middle);
    EXPECT_THAT(Heard(), ElementsAre("click"));
}

TEST_F(Widgets, AButtonIsPressedOnlyByWhoeverCanHaveSeenIt) {
    const struct {
        int frames;
        double lastFrame;  // during which the finger comes down
        bool isSeen;
    } cases[] = {{8, frameTime, false}, {12, frameTime, true}, {0, 1, false}};
    for (const auto& [frames, lastFrame, isSeen] : cases) {
        Step();
        auto& button = AddRect(object, {200, 100}).Object().Add<Button>();
        Hear(button.ClickEvent, "click");
        for (int each = 0; each < frames; ++each) Step();
        input.Press(0, middle), frame.Step(lastFrame), Release(middle);
        EXPECT_EQ(Heard().size(), isSeen) << frames << " and one of " << lastFrame;
        button.Object().Destroy();
        Wait(1);
    }
}

TEST_F(Widgets, AButtonSinksInAndStillCountsAFingerAtItsVeryEdge) {
    auto& button = Make<Button>("GreenButton");
    Hear(button.ClickEvent, "click");
    const Vector2 edge = middle + Vector2(127, 0);
    Press(edge), Wait(0.1);
    EXPECT_EQ(button.image->overrideSprite, Sprite("ui-button-go-down"));
    EXPECT_FLOAT_EQ(button.Object().localScale.x, 0.96f);
    Release(edge), Step(2), Tap(middle), Wait(0.3);
    EXPECT_THAT(Heard(), ElementsAre("click", "click"));
    EXPECT_EQ(button.Object().localScale, Vector3(1));
}

TEST_F(Widgets, AButtonOutOfUseRefusesAndOneMayDestroyItself) {
    auto& button = Make<Button>("GreenButton");
    subscriptions += button.ClickEvent.Subscribe([&] { button.Object().Destroy(); });
    Hear(button.RefusedEvent, "refused");
    button.interactable = false;
    Tap(middle), Wait(0.3);
    EXPECT_TRUE(button.face->muted);
    EXPECT_EQ(MiddleOf(button.Object()), middle);

    button.interactable = true;
    Tap(middle), Tap(middle);
    EXPECT_THAT(Heard(), ElementsAre("refused", "board"));
}

TEST_F(Widgets, TabsExcludeEachOtherAndSilentChangesAreNotHeard) {
    auto &first = Make<Toggle>("Tab"), &second = Make<Toggle>("Tab");
    first.group = second.group = &object;
    Hear(first.ValueChangedEvent, "first {}");
    Hear(second.ValueChangedEvent, "second {}");
    first.SetOnSilently(true);
    Tap(middle), Tap(middle);
    EXPECT_THAT(Heard(), ElementsAre("first false", "second true"));
    EXPECT_TRUE(second.whenOn->IsActive() && first.whenOff->IsActive() && !first.whenOn->IsActive());
}

TEST_F(Widgets, ASliderFollowsTheFingerWithinItsLimits) {
    auto& slider = Make<Slider>("FlowerSlider");
    slider.maxValue = 4;
    slider.wholeNumbers = true;
    Hear(slider.ValueChangedEvent, "{}");
    Tap(middle);
    Drag(middle, {1200, 500});
    slider.SetValueSilently(1);
    slider.SetValue(1);
    slider.SetValue(NAN);
    EXPECT_THAT(Heard(), ElementsAre("2", "3", "4", "0"));
}

TEST_F(Widgets, AListScrollsInsteadOfClickingAndHidesWhatIsOutsideIt) {
    ScrollView& list = MakeList();
    Tap({800, 640}), Tap({800, 150});
    EXPECT_THAT(Heard(), ElementsAre("row 0", "board"));
    Drag({800, 300}, {800, 532});
    Wait(0.5);
    Tap({800, 640});
    EXPECT_THAT(Heard(), ElementsAre("row 2"));

    input.TurnWheel(-20), Step();
    EXPECT_EQ(list.NormalizedPosition().y, 0);
}

TEST_F(Widgets, AListGlidesIsCaughtWithoutAClickAndSpringsBack) {
    ScrollView& list = MakeList();
    const float& scrolled = list.content->anchoredPosition.y;
    for (const bool byWheel : {true, false}) {
        list.SetNormalizedPosition({0, 1});
        Swipe({800, 300}, {800, 500}), Wait(0.1);
        if (byWheel) input.TurnWheel(1), Step();
        else TapAtOnce({800, 400});
        const float caught = scrolled;
        Wait(0.2);
        EXPECT_GT(caught, byWheel ? 120 : 240);
        EXPECT_EQ(scrolled, caught);
        EXPECT_THAT(Heard(), IsEmpty());
    }

    list.SetNormalizedPosition({0, 1});
    Pull({800, 600}, {800, 300});
    EXPECT_THAT(scrolled, testing::AllOf(testing::Lt(-50), testing::Gt(-200)));
    Release({800, 300}), Wait(1.5);
    EXPECT_EQ(scrolled, 0);
}

TEST_F(Widgets, AListThatScrollsByItselfIsStoppedByATouchAndPressesOnlyWhatHasRested) {
    const struct {
        double seconds;
        bool stops;
        Lines heard;
    } cases[] = {{0.2, true, {}}, {0.45, false, {}}, {0.65, false, {"row 4"}}};
    ScrollView& list = MakeList();
    for (const auto& [seconds, stops, pressed] : cases) {
        list.SetNormalizedPosition({0, 1});
        Wait(1);
        list.ScrollTo({0, 400}, 0.4f);
        Wait(seconds), TapAtOnce({800, 600}), Wait(0.5);
        EXPECT_EQ(list.content->anchoredPosition.y < 399, stops) << seconds;
        EXPECT_EQ(Heard(), pressed) << seconds;
    }

    Pull({800, 300}, {800, 350});
    const float held = list.content->anchoredPosition.y;
    list.ScrollTo({0, 0}, 0.2f), Wait(0.3);
    EXPECT_EQ(list.content->anchoredPosition.y, held);
}

TEST_F(Widgets, AListHoldsItsUpperEdgeWhenTheScreenIsTurned) {
    ScrollView& list = MakeList();
    list.content->anchors = {{0, 0.5f}, {1, 0.5f}};
    for (const float part : {1.f, 0.5f}) {
        list.SetNormalizedPosition({0, part});
        Step();
        const auto scrolled = [&] { return list.content->anchoredPosition.y - list.Range().min.y; };
        const float before = scrolled();
        list.Viewport().sizeDelta.y -= 100;
        Step();
        EXPECT_FLOAT_EQ(scrolled(), before);
    }
}

TEST_F(Widgets, AListThatTheScreenTurnsUnderAFingerOrWhileItScrollsShowsNoOtherPart) {
    ScrollView& list = MakeList();
    const Vector2& scrolled = list.content->anchoredPosition;
    Pull({800, 300}, {800, 400});
    const Vector2 held = scrolled;
    EXPECT_GT(held.y, 50);
    Screen::Current().Resize({900, 1600}), Step();
    EXPECT_EQ(scrolled, held);

    list.ScrollTo({0, 400}, 0.4f), Wait(0.2);
    std::swap(list.horizontal, list.vertical);
    const Vector2 reached = scrolled;
    Wait(0.5);
    EXPECT_EQ(scrolled, reached);
}

TEST_F(Widgets, ContentSmallerThanItsViewStaysPut) {
    auto& list = Make<ScrollView>("ScrollList");
    AddButton(list.content->Object(), "row");
    Pull({800, 300}, {800, 600});
    EXPECT_EQ(list.content->anchoredPosition.y, 0);
}

TEST_F(Widgets, ADropdownShowsItsChoiceAmongManyAndSwallowsTheTapThatFoldsIt) {
    auto& dropdown = Make<Dropdown>("DropdownBox");
    for (int option = 0; option < 30; ++option) dropdown.options.push_back(std::to_string(option));
    dropdown.SetValueSilently(28);
    Hear(dropdown.ValueChangedEvent, "chose {}");
    Tap(middle), Tap({20, 20});
    EXPECT_FALSE(dropdown.IsOpen());

    Tap(middle), Hit(Key::Escape);
    EXPECT_FALSE(dropdown.IsOpen());
    EXPECT_FALSE(input.WentDown(Key::Escape)) << "the dialog behind it would close too";
    Hit(Key::Escape);
    EXPECT_TRUE(input.WentDown(Key::Escape));

    Tap(middle);
    Tap(MiddleOf(*dropdown.list->content->Object().FindChild("item_27")));
    EXPECT_THAT(Heard(), ElementsAre("chose 27"));
    EXPECT_EQ(dropdown.caption->Text(), "27");
    EXPECT_FALSE(dropdown.IsOpen());
}

TEST_F(Widgets, ATextFieldTakesWhatItsKindAllows) {
    auto& field = Make<TextField>("TextBox");
    using enum TextFieldKind;
    const struct {
        TextFieldKind kind;
        int limit;
        const char *typed, *text, *shown;
    } cases[] = {{Any, 5, "Хранитель", "Храни", "Храни"},
                 {Any, 0, "a\n<b>", "a <b>", "a <b>"},
                 {WholeNumber, 0, "-1a-2.5", "-125", "-125"},
                 {Decimal, 0, "4,9.9", "4.99", "4.99"},
                 {Masked, 0, "süß", "süß", "***"}};
    Tap(middle);
    for (const auto& [kind, limit, typed, text, shown] : cases) {
        field.kind = kind;
        field.characterLimit = limit;
        field.SetText("");
        input.Type(typed), Step();
        EXPECT_EQ(field.Text(), text);
        EXPECT_EQ(field.label->Text(), shown);
    }
}

TEST_F(Widgets, ATextFieldKeepsTheKeysUntilItsEditingEnds) {
    auto& field = Make<TextField>("TextBox");
    field.SetText("Möwe");
    Hear(field.EndEditEvent, "ended {}");
    Tap({960, 450});
    Hit(Key::Left), Hit(Key::Left), Hit(Key::Backspace);
    const auto paste = [&](const char* copied) {
        Clipboard::SetText(copied);
        input.PressKey(Key::Control), Hit(Key::V), input.ReleaseKey(Key::Control);
    };
    paste("oo");
    Tap({20, 20});
    EXPECT_THAT(Heard(), ElementsAre("ended Moowe", "board"));

    Tap(middle), input.Type("x"), Hit(Key::Escape);
    EXPECT_THAT(Heard(), ElementsAre("ended Moowe"));
    const auto selectAll = [&] {
        Tap(middle), input.PressKey(Key::Control), Hit(Key::A), input.ReleaseKey(Key::Control);
    };
    selectAll(), input.Type("Mia"), Step();
    selectAll(), paste("");
    EXPECT_EQ(field.Text(), "Mia") << "nothing replaces nothing";
    selectAll(), Hit(Key::Backspace), Hit(Key::Escape);
    EXPECT_EQ(field.Text(), "Moowe");
    EXPECT_FALSE(input.WentDown(Key::Escape));

    Tap(middle), field.Object().Destroy(), Hit(Key::Escape);
    EXPECT_TRUE(input.WentDown(Key::Escape));
}

TEST_F(Widgets, AFieldOfSeveralLinesBreaksAtEnterAndKeepsTheCaretInView) {
    auto& field = Make<TextField>("TextBox");
    field.multiline = true;
    field.label->style.verticalAlign = TextVerticalAlign::Top;
    Tap(middle), input.Type("aa"), Hit(Key::Enter), input.Type("bb"), Hit(Key::Enter), input.Type("cc"), Step();
    EXPECT_NEAR(MiddleOf(field.caret->Object()).y, middle.y, 30);
    Hit(Key::Up), input.Type("!"), Step();
    Hit(Key::Escape);
    EXPECT_EQ(field.Text(), "aa\nbb!\ncc") << "what is long to write is never thrown away";
}

TEST_F(Widgets, ATypewriterCountsLettersNotTagsAndEndsOnce) {
    auto& label = Make<Label>("InkText");
    auto& typewriter = label.Object().Add<Typewriter>();
    typewriter.lettersPerSecond = 10;
    Hear(typewriter.TextShownEvent, "shown");
    typewriter.ShowText("<color=#FF0000>Hello</color> you");
    Wait(0.45);
    EXPECT_EQ(label.visibleLetters, 5);
    Wait(0.5);
    typewriter.SkipToEnd();
    EXPECT_THAT(Heard(), ElementsAre("shown"));

    typewriter.ShowText("Again");
    typewriter.SkipToEnd();
    EXPECT_EQ(label.visibleLetters, -1);
    EXPECT_THAT(Heard(), ElementsAre("shown"));
}

}  // namespace
