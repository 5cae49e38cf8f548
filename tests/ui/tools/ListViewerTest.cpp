#include "ui/tools/ListViewer.h"

#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "tests/engine/ui/InterfaceTest.h"
#include "ui/tools/RectTools.h"

using testing::ElementsAre;
using namespace UI;

namespace {

using Lists = InterfaceTest;

TEST_F(Lists, AViewerReusesItsItemsAndHearsOnlyThoseThatItShows) {
    SceneObject& sample = object.AddChild("sample");
    sample.Add<SimplePoolable>();
    sample.Add<Button>();
    ListViewer<std::string, SimplePoolable> viewer(
        object,
        {[](SimplePoolable& item, const std::string& value) { item.Object().name = value; },
         [](const SimplePoolable& item) { return item.Object().name; },
         [](SimplePoolable& item, auto handler) {
             return item.Object().Get<Button>()->ClickEvent.Subscribe([=, &item] { handler(item.Object().name); });
         }});
    Hear(viewer.ClickEvent, "{}");
    const auto clickAll = [&] {
        for (Button* button : object.GetInTree<Button>(SceneObject::Inactive::Include)) button->ClickEvent.Raise();
        return Heard();
    };

    viewer.SetData({"a", "b", "a"});
    viewer.RemoveItem("a");
    viewer.RemoveItem("z");
    EXPECT_THAT(Lines(viewer.begin(), viewer.end()), ElementsAre("b", "a"));
    EXPECT_THAT(clickAll(), ElementsAre("a", "b"));

    viewer.SetData({"x", "y"});
    EXPECT_THAT(clickAll(), ElementsAre("x", "y"));
    EXPECT_EQ(object.Children().size(), 4);
    EXPECT_FALSE(viewer.HasItem("a"));
}

TEST_F(Lists, AStripScrollsToAnItemAsFarAsItsEndsAllow) {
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
