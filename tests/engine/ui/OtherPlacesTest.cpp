#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/ui/Layout.h"
#include "tests/support/ContentTest.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

using OtherShapes = ContentTest;

TEST_F(OtherShapes, ChangeFieldsAndVisibilityAndChangeThemBack) {
    ASSERT_THAT(Pack({{"templates/Shelf.yaml", R"(
rect: [0, 0, 600, 200]
narrow: [0, 0, 400, 200]
upright: {size: [200, 600], GridLayout: {columns: 1, padding: {top: 9}}}
GridLayout: {columns: 3, padding: {left: 5}}
children:
  extra: {size: 10, active: false, upright: {active: true}}
)"}}),
                IsEmpty());
    const GridLayout& grid = Template::Get("Shelf").Instantiate<GridLayout>(object);
    const std::pair<Vector2Int, const char*> screens[] = {{{900, 1600}, "200 wide, 1 columns, 5 9, true"},
                                                          {{1200, 900}, "400 wide, 3 columns, 5 0, false"},
                                                          {{900, 1600}, "200 wide, 1 columns, 5 9, true"},
                                                          {{1600, 900}, "600 wide, 3 columns, 5 0, false"}};
    for (const auto& [pixels, expected] : screens) {
        Screen::Current().Resize(pixels);
        Step();
        EXPECT_EQ(fmt::format("{} wide, {} columns, {} {}, {}", grid.Rectangle().Size().x, grid.columns,
                              grid.padding.left, grid.padding.top, grid.Object().FindChild("extra")->IsActive()),
                  expected);
    }
}

TEST_F(OtherShapes, AChangeOfAComponentThatIsNotThereIsRefused) {
    EXPECT_THAT(Pack({{"templates/Shelf.yaml", "upright: {GridLayout: {columns: 1}}"}}),
                ElementsAre(HasSubstr("has no GridLayout.columns")));
}

}  // namespace
