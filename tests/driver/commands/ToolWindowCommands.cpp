// Uses the tool windows (the editor, the cheat menu) by the labels of their widgets.
#include "engine/imgui/ToolWindow.h"
#include "engine/input/Input.h"
#include "tests/driver/Driver.h"

namespace {

// "Count@2" is the second widget of that label.
Gui::Item Find(std::string_view wanted) {
    int skipped = 0;
    if (const std::size_t at = wanted.rfind('@'); at != wanted.npos) {
        ReadText(skipped, wanted.substr(at + 1));
        wanted = wanted.substr(0, at);
    }
    for (const Gui::Item& item : Gui::Items())
        if (item.label == wanted && --skipped < 1) return item;
    throw DataError(fmt::format("no tool window shows '{}'", wanted));
}

void Click(Driver& driver, const std::string& label, float shareOfWidth = 0.5f) {
    driver.Run("frames 1");
    Gui::ScrollTo(Find(label));
    driver.Run("frames 1");
    const Gui::Item item = Find(label);
    if (item.disabled) throw DataError(fmt::format("'{}' is disabled", label));
    if (!Gui::IsReachable(item)) throw DataError(fmt::format("'{}' is covered", label));
    const Vector2 point = Gui::ToScreen(item.rect.min + item.rect.Size() * Vector2(shareOfWidth, 0.5f));
    Input::Current().Press(0, point);
    Input::Current().Release(0, point);
    driver.Run("frames 3");
}

void Type(Driver& driver, const Arguments& arguments) {
    Click(driver, arguments.Get(0));
    driver.Run("key Control A; key Backspace");
    Input::Current().Type(arguments.Get(1));
    driver.Run("frames 1; key Enter");
}

void Print(Driver& driver, const Arguments& arguments) {
    driver.Run("frames 1");
    if (!arguments.words.empty()) return driver.Print("{}", Find(arguments.Get(0)).value);
    for (const Gui::Item& item : Gui::Items())
        driver.Print("{}{}{}{}", item.label, item.value.empty() ? "" : ": ", item.value,
                     item.disabled ? " (disabled)" : "");
}

const DriverCommands commands{
    {"gui [LABEL]", "prints all widgets of the tool windows, or the value of one; LABEL@2 is the second so named",
     Print},
    {"gui-click LABEL [SHARE]", "scrolls to a widget and clicks it; a slider at this share of its width",
     [](Driver& driver, const Arguments& arguments) { Click(driver, arguments.Get(0), arguments.Get(1, 0.5f)); }},
    {"gui-type LABEL TEXT", "replaces the text of a field and presses Enter", Type},
    {"gui-choose LABEL OPTION", "opens a list and clicks an option",
     [](Driver& driver, const Arguments& arguments) {
         Click(driver, arguments.Get(0));
         Click(driver, arguments.Get(1));
     }},
};

}  // namespace
