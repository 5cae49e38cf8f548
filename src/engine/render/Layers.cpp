/*
 * Keeps the fixed table of sorting layers and the short list of object layers, and turns names,
 * ids and positions into one another. A SortingLayer holds only its row number in the table, which
 * is built on first use and stays unchanged, so comparing layers needs no lookup. Searches by name
 * or id walk the rows from the bottom, while Name, Id and SubLayer read the row straight from the
 * index.
 */
#include "engine/render/Layers.h"

#include <algorithm>
#include <array>
#include <vector>

#include "engine/data/TypeTable.h"

namespace {

struct LayerRow {
    std::string name;
    int id = 0;
    bool hasSubLayers = false;
};

// The product wraps at 32 bits and the cast may give a negative id. Changing a layer's name
// changes its id.
int IdOf(std::string_view name) {
    std::uint32_t hash = 2166136261u;  // FNV-1a
    for (const unsigned char letter : name) hash = (hash ^ letter) * 16777619u;
    return static_cast<int>(hash);
}

const std::vector<LayerRow>& Layers() {
    static const std::vector<LayerRow> layers = [] {
        const std::pair<std::string, bool> named[] = {{"EnvironmentBack", false},
                                                      {"Ground", false},
                                                      {"EnvironmentFront", false},
                                                      {"Floor", true},
                                                      {"Content", true},
                                                      {"Middle", false},
                                                      {"HealPower", true},
                                                      {"Air", true},
                                                      {"Overlap", false},
                                                      {"UI", true},
                                                      {"UI_Top", true}};
        // Default is added by hand so that it keeps id 0 instead of a hash.
        std::vector<LayerRow> rows{{"Default"}};
        // A layer with sub-layers takes four neighbouring rows, the others one: Default is 0,
        // EnvironmentBack 1, Ground 2, EnvironmentFront 3, then Floor_Particles_Back 4, Floor 5,
        // Floor_Particles_Front 6 and Floor_UI 7. Only the plain row is marked as having
        // sub-layers.
        for (const auto& [name, hasSubLayers] : named)
            for (const std::string suffix : {"_Particles_Back", "", "_Particles_Front", "_UI"})
                if (hasSubLayers || suffix.empty())
                    rows.push_back({name + suffix, IdOf(name + suffix), hasSubLayers && suffix.empty()});
        return rows;
    }();
    return layers;
}

constexpr std::pair<std::string_view, int> objectLayers[] = {{"Default", ObjectLayer::Default},
                                                             {"UI", ObjectLayer::UI},
                                                             {"Keepers", ObjectLayer::Keepers},
                                                             {"Keepers_UI", ObjectLayer::Keepers_UI}};

}  // namespace

std::optional<SortingLayer> SortingLayer::Find(std::string_view name) {
    const auto row = std::ranges::find(Layers(), name, &LayerRow::name);
    if (row == Layers().end()) return {};
    SortingLayer layer;
    layer.index = static_cast<int>(row - Layers().begin());
    return layer;
}

SortingLayer SortingLayer::Named(std::string_view name) {
    if (const auto layer = Find(name)) return *layer;
    throw DataError("there is no sorting layer " + std::string(name));
}

SortingLayer SortingLayer::WithId(int id) {
    const auto row = std::ranges::find(Layers(), id, &LayerRow::id);
    SortingLayer layer;
    // An unknown id leaves the index at 0, which is Default.
    if (row != Layers().end()) layer.index = static_cast<int>(row - Layers().begin());
    return layer;
}

std::vector<SortingLayer> SortingLayer::All() {
    std::vector<SortingLayer> all(Layers().size());
    for (int i = 0; i < std::ssize(all); ++i) all[i].index = i;
    return all;
}

std::string_view SortingLayer::Name() const { return Layers()[index].name; }

int SortingLayer::Id() const { return Layers()[index].id; }

SortingLayer SortingLayer::SubLayer(Prefix prefix) const {
    SortingLayer layer = *this;
    // Sprites stands for the row itself, so Floor (5) with UI gives 5 + 3 - 1 = 7. This works only
    // while the suffixes in the table have the order of Prefix.
    if (Layers()[index].hasSubLayers) layer.index += static_cast<int>(prefix) - static_cast<int>(Prefix::Sprites);
    return layer;
}

int ObjectLayer::Find(std::string_view name) {
    for (const auto& [known, layer] : objectLayers)
        if (known == name) return layer;
    return -1;
}

std::string_view ObjectLayer::Name(int layer) {
    for (const auto& [name, known] : objectLayers)
        if (known == layer) return name;
    return {};
}
