#pragma once

#include <optional>

#include "engine/data/Types.h"
#include "engine/render/Layers.h"

namespace Game {

// The layers in which the game draws, from the bottom. Shadows lie in Floor, what stands on the board in Content, what
// flies or is carried in Air.
ENUM(PVSortLayer, EnvironmentBack, Ground, EnvironmentFront, Floor, Content, Middle, HealPower, Air, Overlap, UI,
     UI_TOP)

SortingLayer EngineLayer(PVSortLayer layer);
// A layer without that sub-layer logs an error and gives itself.
SortingLayer GetSubLayer(PVSortLayer layer, SortingLayer::Prefix prefix);

// By the engine's id or name of the layer.
std::optional<PVSortLayer> GetLayer(int id);
std::optional<PVSortLayer> GetLayer(std::string_view name);

}  // namespace Game
