/*
 * Controls time and the life of the program, and prints its clocks and its tree of objects. Time
 * passes only as far as a command advances it, in frames of a fixed virtual length. Away is the
 * one that may come back to a program started anew, and then it restores the screen and the stage.
 */
#include <fmt/format.h>

#include <csignal>

#include "engine/device/Device.h"
#include "engine/render/Screen.h"
#include "tests/driver/Driver.h"

namespace {

void PrintTree(Driver& driver, const SceneObject& object, int depth, int mostDepth) {
    std::vector<std::string> classes;
    for (const auto& owned : object.Components()) {
        const Component& component = *owned;
        // Asks through a reference to the base class, so the name is that of the actual component.
        classes.push_back(ShortClassName(typeid(component)));
    }
    // Pads an empty text to twice the depth: an object at depth 3 is indented by 6 spaces.
    driver.Print("{:{}}{}{} [{}]", "", 2 * depth, object.name, object.IsActive() ? "" : " (off)",
                 fmt::join(classes, ", "));
    // The depth counts up from 0, so the default of -1 is never met and the whole tree is printed,
    // while 0 prints the object alone.
    if (depth == mostDepth) return;
    for (const auto& child : object.Children()) PrintTree(driver, *child, depth + 1, mostDepth);
}

void Tree(Driver& driver, const Arguments& arguments) {
    const std::string path = arguments.Get<std::string>(0, "");
    const SceneObject* object = driver.program.frame.Root().FindChild(path);
    if (!object) throw DataError("there is no object " + path);
    PrintTree(driver, *object, 0, arguments.Get(1, -1));
}

void Away(Driver& driver, const Arguments& arguments) {
    // Read before the program leaves, because a new start would not keep them.
    const Vector2 size = Screen::Current().Size();
    const Rect safe = Screen::Current().SafeArea();
    Device::GoToBackground();
    driver.program.ReturnAt(clocks.unixTime + std::llround(arguments.Get<double>(0) * 1000));
    // A count above 0 means the same program went on, with its screen and stage in place.
    if (clocks.frameCount > 0) return;
    // Resize wants margins, not the safe area: on a width of 1600 that is safe from 48 to 1552,
    // both margins are 48.
    Screen::Current().Resize(size, {safe.min, size - safe.max});
    driver.Run("start");
}

// The kill command raises SIGKILL, which cannot be caught, so no destructor or exit handler runs.
const DriverCommands commands{
    {"wait SECONDS", "lets time pass",
     [](Driver& driver, const Arguments& arguments) { driver.program.Advance(arguments.Get<double>(0)); }},
    {"frames COUNT", "steps this many frames",
     [](Driver& driver, const Arguments& arguments) {
         driver.program.Advance(arguments.Get<int>(0) * App::Program::virtualFrameTime);
     }},
    {"rate FRAMES", "from now on shows this many frames a second: 60, 30, 20 or 10",
     [](Driver& driver, const Arguments& arguments) {
         // With frames of a sixtieth of a second, a rate of 20 shows every third one. The maximum
         // keeps at least one frame for rates above that.
         driver.program.framesAtOnce =
             std::max(1, RoundToInt(1 / App::Program::virtualFrameTime / arguments.Get<int>(0)));
     }},
    {"away SECONDS", "puts the game into the background for a time; after a night it starts anew", Away},
    {"clock", "prints the frame and the clocks",
     [](Driver& driver, const Arguments&) {
         driver.Print("frame {}, real {:.3f} s, game {:.3f} s, unix {} ms", clocks.frameCount, clocks.real.value,
                      clocks.game.value, clocks.unixTime.value);
     }},
    {"tree [PATH [DEPTH]]", "prints the objects of the scene", Tree},
    {"echo WORD...", "prints the words",
     [](Driver& driver, const Arguments& arguments) { driver.Print("{}", fmt::join(arguments.words, " ")); }},
    {"kill", "ends the program as a power cut would", [](Driver&, const Arguments&) { std::raise(SIGKILL); }},
};

}  // namespace
