#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/render/Layers.h"

class SceneObject;

// The object layers, by which cameras choose what they see. What is shown inside the interface, such as a keeper on a
// card, moves to the companion of its layer there.
namespace Game::LayerUtils {

constexpr int UILayer = ObjectLayer::UI;
constexpr int KeepersLayer = ObjectLayer::Keepers;

const std::vector<int>& UILayers();
// The layer with "_UI" appended to its name, or else UILayer.
int GetUILayer(int baseLayer);

// Both give the layer of that name, or -1. The first counts it among the UILayers, the second its companion.
int AddUILayer(std::string_view name);
int AddLayer(std::string_view name, bool hasUiSubLayer);

std::uint32_t GetMask(std::span<const int> layers);  // a missing layer adds nothing
void SetLayerRecursively(SceneObject& root, int layer);

}  // namespace Game::LayerUtils
