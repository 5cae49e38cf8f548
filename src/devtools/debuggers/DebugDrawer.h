#pragma once

#include "engine/core/Math.h"

// Lines in the world for developers, drawn above the board. Each lasts for the frame in which it is asked for.
namespace Utils::DebugDrawer {

void DrawLine(Vector3 from, Vector3 to, Color color);
void DrawRect(Vector3 leftTop, Vector3 rightTop, Vector3 leftBottom, Vector3 rightBottom, Color color);
void DrawRect(Vector3 leftTop, Vector3 rightBottom, Color color);
void DrawCircle(Vector3 center, float radius, Color color);

}  // namespace Utils::DebugDrawer
