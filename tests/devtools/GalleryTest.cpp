/*
 * Opens the Gallery scene, lets three of its pages settle, and requires that further frames and
 * their drawing allocate nothing there.
 */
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
    Play("page Kit");
    const Dropdown& title = *Root().FirstInTree<Gallery>()->title;
    for (const char* page : {"Kit", "Widgets", "Sounds"}) {
        DrawList list;
        const auto turn = [&] {
            driver->program.Advance(App::Program::virtualFrameTime);
            DrawOrder::Current().RecordScreen(list, {1600, 900});
        };
        Play(fmt::format("page {}; wait 0.5", page));
        // This turn is not measured: it lets the new draw list and other storage grow to their
        // size first.
        turn();
        EXPECT_EQ(Allocations::During([&] { turn(), turn(); }).count, 0) << page;
    }
    const int first = title.Value();
    // As many steps as there are pages lead once round and back to the page they began on.
    for (std::size_t page = 0; page < title.options.size(); ++page) Play("key Right");
    EXPECT_EQ(title.Value(), first);
    EXPECT_THAT(log.TakeWarnings(), testing::IsEmpty());
}

}  // namespace
