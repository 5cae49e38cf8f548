#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/Object.h"

class Painter;

// Windows for those who make the game, drawn with Dear ImGui: the level editor, the cheat menu. A component derives
// from this and fills OnGui with calls of ImGui and of Widgets.h. Nothing of ImGui exists until the first one is
// enabled, and nothing runs while none is. They work without a window too, so the driver and the tests can use them.
class ToolWindow : public Component {
public:
    // Once a frame while it is enabled.
    virtual void OnGui() = 0;

    // An override must call the base.
    void OnEnabled() override;
    void OnDisabled() override;

    // If any enabled window sets one of these, it holds for all tool windows.
    bool aboveDialogs = false;  // else the game's dialogs and screen locks cover it
    float zoom = 1;
};

// Places are ImGui's: points from the upper left corner of the screen.
namespace Gui {

// What the last frame showed under a label. The driver clicks and types by these.
struct Item {
    std::string label, value;
    Rect rect;
    bool disabled = false;
    unsigned window = 0;
};
const std::vector<Item>& Items();
// Lists the widget that was drawn last. Those of Widgets.h do it themselves.
void NameLastItem(std::string_view label, std::string value = {});
// Scrolls its window from the next frame on.
void ScrollTo(const Item& item);
// Whether a finger in its middle would hit its window, and no other.
bool IsReachable(const Item& item);
Vector2 ToScreen(Vector2 point);

// A field that is being edited takes its text now, as it does when the user clicks beside it.
void EndTyping();

// Lets the game's painter draw at this point of the current window's order, whenever the frame becomes a picture.
void Paint(const Rect& rect, std::function<void(Painter& painter, const Rect& rect)> paint);

}  // namespace Gui
