#include "game/tools/LayerUtils.h"

#include "engine/core/Frame.h"

namespace Game::LayerUtils {
namespace {

struct Registered {
    std::vector<int> uiLayers{UILayer, GetUILayer(KeepersLayer)};
};

int Register(int layer) {
    std::vector<int>& layers = Frame::Current().Room<Registered>().uiLayers;
    if (layer >= 0 && std::ranges::find(layers, layer) == layers.end()) layers.push_back(layer);
    return layer;
}

}  // namespace

const std::vector<int>& UILayers() { return Frame::Current().Room<Registered>().uiLayers; }

int GetUILayer(int baseLayer) {
    if (baseLayer <= 0) return UILayer;
    const int companion = ObjectLayer::Find(std::string(ObjectLayer::Name(baseLayer)) + "_UI");
    return companion >= 0 ? companion : UILayer;
}

int AddUILayer(std::string_view name) { return Register(ObjectLayer::Find(name)); }

int AddLayer(std::string_view name, bool hasUiSubLayer) {
    const int layer = ObjectLayer::Find(name);
    if (hasUiSubLayer) Register(GetUILayer(layer));
    return layer;
}

std::uint32_t GetMask(std::span<const int> layers) {
    std::uint32_t mask = 0;
    for (const int layer : layers)
        if (layer >= 0) mask |= 1u << layer % 32;
    return mask;
}

void SetLayerRecursively(SceneObject& root, int layer) {
    root.layer = layer;
    for (const auto& child : root.Children()) SetLayerRecursively(*child, layer);
}

}  // namespace Game::LayerUtils
