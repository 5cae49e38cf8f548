#pragma once

#include <string_view>

#include "engine/core/Math.h"

namespace Editor {

// Into the current ImGui window, by the name of a tab or the PreviewSpriteName of a tool.
void DrawIcon(std::string_view name, const Rect& rect, bool selected);

}  // namespace Editor
