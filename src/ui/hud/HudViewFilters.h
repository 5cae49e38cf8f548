#pragma once

#include <string>

#include "engine/core/OwnerMap.h"
#include "ui/hud/HudViewId.h"

namespace UI {

// The views that all owners allow.
class HudViewFilters {
public:
    void SetFilter(HudViewId filter, Owner responsible) { filters.Set(responsible, filter); }
    void ClearFilter(Owner responsible) { filters.Remove(responsible); }
    HudViewId VisibleViewsId() const { return filters.Composed(); }

private:
    OwnerMap<HudViewId, std::bit_and<>> filters{HudViewId::Any};
};

// Named sets of filters, of which the one that was asked for last is current.
class HudViewLayers {
public:
    void SetLayer(const std::string& id, Owner responsible) {
        CancelLayer(id, responsible);
        layersStack.emplace_back(id, responsible);
    }
    void CancelLayer(const std::string& id, Owner responsible) { std::erase(layersStack, std::pair(id, responsible)); }

    HudViewFilters& GetLayer(const std::string& id) { return layersMap[id]; }
    // None while nobody asks for a layer.
    const std::string* CurrentLayerId() const { return layersStack.empty() ? nullptr : &layersStack.back().first; }
    HudViewFilters* CurrentLayer() { return layersStack.empty() ? nullptr : &GetLayer(*CurrentLayerId()); }

private:
    OrderedMap<std::string, HudViewFilters> layersMap;
    std::vector<std::pair<std::string, Owner>> layersStack;
};

}  // namespace UI
