#include "engine/imgui/Widgets.h"

#include "engine/imgui/ToolWindow.h"
#include "engine/input/Input.h"
#include "tests/support/GameTest.h"

namespace {

struct Form : ToolWindow {
    void OnGui() override {
        ImGui::SetNextWindowPos({0, 0});
        ImGui::SetNextWindowSize({300, 140});
        ImGui::Begin("form", nullptr, ImGuiWindowFlags_NoTitleBar);
        reports += Gui::IntField("count", count, 1, 1000);
        reports += Gui::FloatField("zoom", share, 0.1f, 200);
        reports += Gui::TextField("name", name);
        reports += Gui::Choice("fruit", fruit, {"apple", "pear"});
        ImGui::Dummy({1, 400});
        reports += Gui::Button("far below");
        if (std::exchange(fails, false)) throw std::runtime_error("a broken window");
        ImGui::End();
    }

    int count = 5, reports = 0;
    float share = 1;
    std::string name, fruit;
    bool fails = false;
};

struct ToolWidgets : GameTest {
    ToolWidgets() {
        options.scene = "none";
        Start();
        form = &Frame::Current().Root().AddChild("form").Add<Form>();
        Play("frames 2");
    }
    Form* form;
};

TEST_F(ToolWidgets, NumbersAreClampedAndWhatIsNoNumberIsRejected) {
    const std::tuple<const char*, const char*, const char*, int> cases[] = {
        {"count", "0", "1", 1},    {"count", "2000", "1000", 1},        {"count", "-", "1000", 0},
        {"count", "", "1000", 0},  {"count", "99999999999", "1000", 0}, {"count", "1.5", "1000", 0},
        {"zoom", "500", "200", 1}, {"zoom", "2.5", "2.5", 1},           {"zoom", ".", "2.5", 0}};
    for (const auto& [label, typed, shown, reports] : cases) {
        EXPECT_EQ(Play(fmt::format("gui-type {0} \"{1}\"; gui {0}", label, typed)), Lines{shown}) << typed;
        EXPECT_EQ(std::exchange(form->reports, 0), reports) << typed;
    }
}

TEST_F(ToolWidgets, ATextIsReportedOnceWhenTheEditingEnds) {
    Play("gui-click name; type ab; type c; frames 2");
    EXPECT_EQ(form->name, "");
    Play("tap 800 600; frames 2");
    EXPECT_EQ(form->name, "abc");
    EXPECT_EQ(form->reports, 1);
    EXPECT_FALSE(Input::Current().IsTyping());
}

TEST_F(ToolWidgets, TakeOnlyTheTouchesOnTheirWindowsAndOutliveAnException) {
    int onBoard = 0;
    const Subscription touches = Input::Current().BoardTouchEvent.Subscribe(
        [&](const Touch& touch) { onBoard += touch.phase == TouchPhase::Began; });
    form->fails = true;
    Play("gui-choose fruit pear; gui-click \"far below\"");
    EXPECT_EQ(form->fruit, "pear");
    EXPECT_EQ(form->reports, 2);
    EXPECT_EQ(onBoard, 0);
    EXPECT_THAT(log.TakeErrors(), testing::ElementsAre(testing::HasSubstr("a broken window")));

    form->Destroy();
    Play("frames 1; tap 50 50");
    EXPECT_EQ(onBoard, 1);
    EXPECT_EQ(Frame::Current().Root().FindChild("ToolWindows"), nullptr);
}

}  // namespace
