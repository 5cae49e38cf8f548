/*
 * Turns the gallery scene to a page and a language by setting its two dropdowns, then lets one
 * frame pass.
 */
#include "devtools/gallery/Gallery.h"
#include "tests/driver/Driver.h"

namespace {

void Choose(Dropdown& choice, const std::string& option) {
    const auto found = std::ranges::find(choice.options, option);
    if (found == choice.options.end())
        throw DataError(fmt::format("the gallery has {}", fmt::join(choice.options, ", ")));
    // The dropdown takes a position, which is the distance from the first option.
    choice.SetValue(found - choice.options.begin());
}

void ShowPage(Driver& driver, const Arguments& arguments) {
    Gallery* gallery = driver.program.frame.Root().FirstInTree<Gallery>();
    if (!gallery) throw DataError("start with --scene Gallery");
    // The titles are filled in after the scene has begun, and choosing before that would fail with
    // an empty list.
    driver.WaitUntil("the gallery", [&] { return !gallery->title->options.empty(); });
    Choose(*gallery->title, arguments.Get(0));
    Choose(*gallery->language, arguments.Get<std::string>(1, "en"));
    driver.program.Advance(App::Program::virtualFrameTime);
}

const DriverCommands commands{{"page TITLE [en|de|ru]", "turns to a page of the gallery", ShowPage}};

}  // namespace
