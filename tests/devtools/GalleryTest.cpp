#include "devtools/gallery/Gallery.h"

#include "engine/render/DrawList.h"
#include "engine/render/DrawOrder.h"
#include "tests/fixtures/Allocations.h"
#include "tests/support/GameTest.h"

namespace {

struct GalleryTest : GameTest {
    GalleryTest() { options.scene = "Gallery"; }

    static SceneObject& Root() { return Frame::Current().Root(); }
};

TEST_F(GalleryTest, IdleScreensAllocateNothingAndEveryPageOpens) {
    Play("page Hud");
    const Dropdown& title = *Root().FirstInTree<Gallery>()->title;
    for (const char* page : {"Hud", "Shop", "Kit", "Widgets", "Sounds"}) {
        DrawList list;
        const auto turn = [&] {
            driver->program.Advance(App::Program::virtualFrameTime);
            DrawOrder::Current().RecordScreen(list, {1600, 900});
        };
        Play(fmt::format("page {}; wait 0.5", page));
        turn();
        EXPECT_EQ(Allocations::During([&] { turn(), turn(); }).count, 0) << page;
    }
    const int first = title.Value();
    for (std::size_t page = 0; page < title.options.size(); ++page) Play("key Right");
    EXPECT_EQ(title.Value(), first);
    EXPECT_THAT(log.TakeWarnings(), testing::IsEmpty());
}

TEST_F(GalleryTest, TextsFitAndCanBeReadAndButtonsCanBeReachedInEveryLanguageAndShape) {
    for (const char* shown :
         {"screen 1200 900; page Hud ru", "page Shop de", "page Shop ru", "screen 900 1950 0 40 0 80; page Hud de",
          "page Shop ru", "screen 2100 900 90 0 90 0; page Hud en", "page Shop en"}) {
        SCOPED_TRACE(shown);
        Play(shown + std::string("; wait 0.4"));
        const Gallery& gallery = *Root().FirstInTree<Gallery>();
        gallery.controls->SetActive(false);
        for (Label* label : gallery.stage->GetInTree<Label>()) {
            EXPECT_LE(label->Layout().Bounds().Size().x, label->Rectangle().Size().x + 1) << label->Text();
            const float scale = label->Rectangle().ScreenPoint({0, 1}).y - label->Rectangle().ScreenPoint().y;
            EXPECT_GT(label->Layout().FontSize() * scale, 23.5f) << label->Text();
        }
        for (Button* button : gallery.stage->GetInTree<Button>()) Play("click " + button->Object().Path());
    }
}

}  // namespace
