#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "tests/driver/Driver.h"

// Points are pixels of the driver's pictures: from the upper left corner.
namespace {

Vector2 PointAt(const Arguments& arguments, std::size_t place) {
    return {arguments.Get<float>(place), Screen::Current().Size().y - arguments.Get<float>(place + 1)};
}

void Frames(Driver& driver, int count) { driver.program.Advance(count * App::Program::virtualFrameTime); }

// Calls `step` with the share of the time that is over, then lets a frame pass, until all of it is.
void Over(Driver& driver, double seconds, const std::function<void(float)>& step) {
    const int frames = std::max(1, RoundToInt(seconds / App::Program::virtualFrameTime));
    for (int frame = 1; frame <= frames; ++frame) {
        step(static_cast<float>(frame) / frames);
        Frames(driver, 1);
    }
}

void Tap(Driver& driver, Vector2 point, double seconds = 0.05) {
    Input::Current().Press(0, point);
    driver.program.Advance(seconds);
    Input::Current().Release(0, point);
    Frames(driver, 1);
}

void Drag(Driver& driver, const Arguments& arguments) {
    Input& input = Input::Current();
    const Vector2 from = PointAt(arguments, 0), to = PointAt(arguments, 2);
    const double rest = arguments.Get(5, 0.3);
    input.Press(0, from);
    Frames(driver, rest > 0 ? 4 : 1);
    Over(driver, arguments.Get(4, 0.3), [&](float share) { input.Move(0, Lerp(from, to, share)); });
    driver.program.Advance(rest);
    input.Release(0, to);
    Frames(driver, 1);
}

void Pinch(Driver& driver, const Arguments& arguments) {
    Input& input = Input::Current();
    const Vector2 center = PointAt(arguments, 0), reach{100, 0};
    const auto both = [&](void (Input::*act)(int, Vector2), float spread) {
        (input.*act)(0, center - reach * spread);
        (input.*act)(1, center + reach * spread);
    };
    const auto spread = arguments.Get<float>(2);
    both(&Input::Press, 1);
    Over(driver, 0.3, [&](float share) { both(&Input::Move, Lerp(1.f, spread, share)); });
    both(&Input::Release, spread);
    Frames(driver, 1);
}

void PressKeys(Driver& driver, const Arguments& arguments) {
    for (std::size_t i = 0; i < arguments.words.size(); ++i) Input::Current().PressKey(arguments.Get<Key>(i));
    Frames(driver, 1);
    for (std::size_t i = 0; i < arguments.words.size(); ++i) Input::Current().ReleaseKey(arguments.Get<Key>(i));
    Frames(driver, 1);
}

Vector2 MiddleOf(RectTransform& rectangle) { return rectangle.ScreenPoint(rectangle.LocalRect().Center()); }

// The last two names of each button that a finger can reach now.
std::vector<std::string> ButtonsInReach(Driver& driver) {
    std::vector<std::string> names;
    for (const Button* button : driver.program.frame.Root().GetInTree<Button>()) {
        const SceneObject& object = button->Object();
        const SceneObject* hit = Canvases::Current().ObjectAt(MiddleOf(*object.Get<RectTransform>()));
        if (hit && IsWithin(*hit, object)) names.push_back(object.Parent()->name + "/" + object.name);
    }
    return names;
}

// The one active rectangle whose path ends so.
RectTransform& FindRectangle(Driver& driver, const std::string& path) {
    std::vector<RectTransform*> found = driver.program.frame.Root().GetInTree<RectTransform>();
    std::erase_if(found, [&](RectTransform* each) { return !("/" + each->Object().Path()).ends_with("/" + path); });
    if (found.size() != 1)
        throw DataError(fmt::format("{} active rectangles are called {}; in reach are the buttons {}", found.size(),
                                    path, fmt::join(ButtonsInReach(driver), ", ")));
    return *found.front();
}

void Click(Driver& driver, const Arguments& arguments) {
    RectTransform& target = FindRectangle(driver, arguments.Get(0));
    const Vector2 point = MiddleOf(target);
    const SceneObject* hit = Canvases::Current().ObjectAt(point);
    if (!Screen::Current().Area().Contains(point)) throw DataError("it is off the screen");
    if (!hit || !IsWithin(*hit, target.Object()))
        throw DataError("a finger there hits " + (hit ? hit->Path() : "the board"));
    driver.WaitUntil("a look at it", [&] { return Input::Current().HasSeen(point); }, 1);
    Tap(driver, point);
}

void PrintTexts(Driver& driver, const Arguments& arguments) {
    const SceneObject& root =
        arguments.words.empty() ? driver.program.frame.Root() : FindRectangle(driver, arguments.Get(0)).Object();
    for (const Label* label : root.GetInTree<Label>()) driver.Print("{}", label->Text());
}

template <void (Input::*act)(int, Vector2)>
void OneFinger(Driver& driver, const Arguments& arguments) {
    (Input::Current().*act)(arguments.Get(2, 0), PointAt(arguments, 0));
    Frames(driver, 1);
}

const DriverCommands commands{
    {"tap X Y [SECONDS]", "taps a pixel, counted from the upper left",
     [](Driver& driver, const Arguments& arguments) { Tap(driver, PointAt(arguments, 0), arguments.Get(2, 0.05)); }},
    {"press X Y [FINGER]", "puts a finger down; -1 and -2 are the mouse's buttons", OneFinger<&Input::Press>},
    {"move X Y [FINGER]", "moves a finger, or the mouse", OneFinger<&Input::Move>},
    {"release X Y [FINGER]", "lifts a finger", OneFinger<&Input::Release>},
    {"drag X Y X Y [SECONDS [REST]]", "drags, and rests before it moves and before it lifts; a rest of 0 is a swipe",
     Drag},
    {"pinch X Y FACTOR", "spreads two fingers around a pixel", Pinch},
    {"wheel X Y NOTCHES", "turns the wheel; above 0 away from the player",
     [](Driver& driver, const Arguments& arguments) {
         Input::Current().Move(0, PointAt(arguments, 0));
         Input::Current().TurnWheel(arguments.Get<float>(2));
         Frames(driver, 1);
     }},
    {"key KEY...", "presses keys together: Escape, Control V", PressKeys},
    {"type TEXT", "types into the field that has the keyboard",
     [](Driver& driver, const Arguments& arguments) {
         Input::Current().Type(arguments.Get(0));
         Frames(driver, 1);
     }},
    {"click PATH", "taps the object of the interface whose path ends so; fails when it is covered", Click},
    {"labels [PATH]", "prints the texts that the interface shows", PrintTexts},
};

}  // namespace
