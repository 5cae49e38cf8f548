#pragma once

#include "engine/core/Math.h"

namespace Game {

class GameEntityView;

// What is seen of a view at rest, in its own space. The bounds of a model are far larger: they leave room for all its
// movements.
Rect FigureOf(const GameEntityView& view);

}  // namespace Game
