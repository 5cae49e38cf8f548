#pragma once

#include <imgui/imgui.h>

#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Math.h"
#include "engine/render/Sprite.h"

// The widgets of tool windows, in one look and known to the driver by their labels. Layout is plain ImGui. A field has
// its label on the left and gives true when the user has set its value. What follows "##" in a label is not shown; a
// label that begins so is known to the driver by the rest.
namespace Gui {

namespace Colors {
constexpr ImU32 Rgb(unsigned rgb) { return IM_COL32(rgb >> 16, rgb >> 8 & 0xFF, rgb & 0xFF, 255); }
constexpr ImU32 ground = Rgb(0x1E2029), panel = Rgb(0x282B37), card = Rgb(0x323646), field = Rgb(0x1B1D25);
constexpr ImU32 text = Rgb(0xE4E6EE), faint = Rgb(0x9096AB), good = Rgb(0x8FD19E), bad = Rgb(0xF08A8A);
constexpr ImU32 plain = Rgb(0x3C4155), chosen = Rgb(0x33544F), accent = Rgb(0x6FC7B0);
constexpr ImU32 proceed = Rgb(0x3E8F7A), danger = Rgb(0x7A3B44);
}  // namespace Colors

void ApplyStyle();
Rect LastItemRect();

void Text(const std::string& text, ImU32 color = Colors::text);  // wraps
void Bold(const std::string& text);
// For the last widget, also a disabled one.
void Tooltip(const std::string& text);
// A bar across the window that folds what follows; true while that is open.
bool Section(const std::string& label, bool openAtFirst = true);
bool Folder(const std::string& label);  // the same without a bar

// A width of 0 fits the label, and -1 fills the line.
bool Button(const std::string& label, float width = 0, ImU32 color = Colors::plain);
bool Selectable(const std::string& label, bool selected);
// An empty button with a frame while it is selected. The caller draws into LastItemRect.
bool Tile(const std::string& name, Vector2 size, bool selected);
// Draws it as large as fits into the rectangle.
void Picture(const Sprite& sprite, const Rect& rect, Color tint = {});

bool Checkbox(const std::string& label, bool& value);
bool Slider(const std::string& label, int& value, int min, int max);
// A value that is not among the options selects none of them.
bool Choice(const std::string& label, std::string& value, const std::vector<std::string>& options);

// These take the text once, when the editing ends. A number is clamped, and what is no number is rejected.
bool TextField(const std::string& label, std::string& value, ImGuiInputTextFlags flags = 0, const char* hint = "");
bool IntField(const std::string& label, int& value, int min = std::numeric_limits<int>::min(),
              int max = std::numeric_limits<int>::max());
bool FloatField(const std::string& label, float& value, float min = std::numeric_limits<float>::lowest(),
                float max = std::numeric_limits<float>::max());
// Changes the value with every keystroke, and returns true for Enter.
bool LiveTextField(const std::string& label, std::string& value, ImGuiInputTextFlags flags = 0, const char* hint = "");

}  // namespace Gui
