#include "ui/tools/RectTools.h"

#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "tests/engine/ui/InterfaceTest.h"

using namespace UI;

namespace {

using RectToolsTest = InterfaceTest;

TEST_F(RectToolsTest, AStripScrollsToAnItemAsFarAsItsEndsAllow) {
    SceneObject& viewport = AddRect(object, {400, 100}).Object();
    auto& strip = viewport.Add<ScrollView>();
    strip.content = &AddRect(viewport, {0, 100});
    strip.content->anchors.FromText("left");
    strip.content->pivot = {0, 0.5f};
    SceneObject& content = strip.content->Object();
    content.Add<StackLayout>();
    content.Add<ContentSizeFitter>().width = true;
    for (int item = 0; item < 10; ++item) AddRect(content, {100, 100}).pivot = {0, 0.5f};

    for (const auto [item, x] : {std::pair{0, 0}, {5, -350}, {9, -600}})
        EXPECT_EQ(ScrollUtils::GetHorizontalScrollPosition(strip, content.Children()[item].get()), Vector2(x, 0));
    EXPECT_FALSE(ScrollUtils::GetHorizontalScrollPosition(strip, nullptr));
    EXPECT_FALSE(ScrollUtils::GetHorizontalScrollPosition(strip, &object));
}

}  // namespace
