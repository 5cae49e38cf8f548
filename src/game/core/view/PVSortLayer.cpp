#include "game/core/view/PVSortLayer.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "framework/utils/EnumTools.h"

namespace Game {

static const std::vector<SortingLayer>& EngineLayers() {
    static const auto layers = [] {
        std::vector<SortingLayer> all;
        for (const auto& [name, value] : NamesOf<PVSortLayer>())
            all.push_back(SortingLayer::Named(name == "UI_TOP" ? "UI_Top" : name));
        return all;
    }();
    return layers;
}

SortingLayer EngineLayer(PVSortLayer layer) { return EngineLayers()[static_cast<int>(layer)]; }

SortingLayer GetSubLayer(PVSortLayer layer, SortingLayer::Prefix prefix) {
    const SortingLayer own = EngineLayer(layer), sub = own.SubLayer(prefix);
    if (sub == own && prefix != SortingLayer::Prefix::Sprites)
        LogError("SubLayer not exist: {}_{}", own.Name(), Orvalib::EnumTools::NameOf(prefix));
    return sub;
}

std::optional<PVSortLayer> GetLayer(int id) { return GetLayer(SortingLayer::WithId(id).Name()); }

std::optional<PVSortLayer> GetLayer(std::string_view name) {
    const auto found = std::ranges::find(EngineLayers(), name, &SortingLayer::Name);
    if (found == EngineLayers().end()) return {};
    return static_cast<PVSortLayer>(found - EngineLayers().begin());
}

}  // namespace Game
