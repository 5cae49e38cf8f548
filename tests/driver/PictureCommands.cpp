/*
 * Gives the driver one command that saves the screen as a picture and one that resizes it.
 */
#include "engine/render/Screen.h"
#include "engine/render/Screenshot.h"
#include "tests/driver/Driver.h"

namespace {

void SetScreen(Driver& driver, const Arguments& arguments) {
    // Edges left out are 0.
    const Rect hidden{{arguments.Get(2, 0.f), arguments.Get(3, 0.f)}, {arguments.Get(4, 0.f), arguments.Get(5, 0.f)}};
    Screen::Current().Resize({arguments.Get<int>(0), arguments.Get<int>(1)}, hidden);
    // Without this frame a picture taken next could still show the old layout.
    driver.program.Advance(App::Program::virtualFrameTime);
}

const DriverCommands commands{
    {"picture FILE", "writes what the screen shows as a PNG file",
     [](Driver&, const Arguments& arguments) { Screenshot::Take().Save(arguments.Get(0)); }},
    {"screen WIDTH HEIGHT [LEFT BOTTOM RIGHT TOP]", "sets the screen's pixels and its unsafe edges, and steps a frame",
     SetScreen},
};

}  // namespace
