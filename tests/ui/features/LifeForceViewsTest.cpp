#include "ui/features/LifeForceViews.h"

#include "tests/support/LandTest.h"

namespace {

using LifeForceViewsTest = LandTest;

struct RequiredText : UI::AbstractRequiredLifeForceTextView<int> {
    int GetRequiredLifeForce() const override { return *data; }
};

TEST_F(LifeForceViewsTest, OnlyWhatHasPowerShowsIt) {
    board.Start("k5 a");
    auto& view = object.AddChild("power").Add<UI::UiLifeForceView>();
    view.label = &view.Object().AddChild("number").Add<Label>();
    view.SetEntity(&board.First("a"));
    EXPECT_FALSE(view.Object().IsActive());
    view.SetEntity(&board.First("k5"));
    EXPECT_TRUE(view.Object().IsActive());
    EXPECT_EQ(view.label->Text(), "5");
}

TEST_F(LifeForceViewsTest, TheRequiredPowerFollowsTheKeepersWhileItIsShown) {
    board.Start("k3 k5 k5");
    SceneObject& node = object.AddChild("required");
    node.SetActive(false);
    RequiredText& view = node.Add<RequiredText>();
    view.label = &node.Add<Label>();
    view.autoUpdate = true;
    view.customFormat = "{0}/{1}";
    node.SetActive(true);
    EXPECT_EQ(view.label->Text(), "");
    view.SetData(20);
    EXPECT_EQ(view.label->Text(), "13/20");
    board.First("k5").Remove();
    EXPECT_EQ(view.label->Text(), "8/20");

    node.SetActive(false);
    board.First("k5").Remove();
    EXPECT_EQ(view.label->Text(), "8/20");
    node.SetActive(true);
    EXPECT_EQ(view.label->Text(), "3/20");
}

}  // namespace
