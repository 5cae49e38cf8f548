#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// One of the fixed sheets on which things are drawn, from the bottom:
//
//     Default, EnvironmentBack, Ground, EnvironmentFront, Floor*, Content*, Middle, HealPower*, Air*, Overlap, UI*,
//     UI_Top*
//
// Those with a star have NAME_Particles_Back below them, and NAME_Particles_Front and NAME_UI above.
class SortingLayer {
public:
    SortingLayer() = default;
    static std::optional<SortingLayer> Find(std::string_view name);
    static SortingLayer Named(std::string_view name);  // throws DataError when there is none
    static SortingLayer WithId(int id);                // Default when there is none
    static std::vector<SortingLayer> All();            // from the bottom

    std::string_view Name() const;
    // Saved worlds hold the id, so it comes from the name and never from the order. That of Default is 0.
    int Id() const;
    int Index() const { return index; }  // higher is drawn above

    enum class Prefix { Particles_Back, Sprites, Particles_Front, UI };
    // The layer itself where it has no such sub-layer.
    SortingLayer SubLayer(Prefix prefix) const;

    bool operator==(const SortingLayer&) const = default;
    std::string ToText() const { return std::string(Name()); }
    void FromText(std::string_view name) { *this = Named(name); }

private:
    int index = 0;
};

constexpr const char* EnumText(SortingLayer::Prefix) { return "Particles_Back, Sprites, Particles_Front, UI"; }

// The values of SceneObject::layer, by which cameras choose what they see. An object that is left on Default is seen
// by whoever sees its parent.
struct ObjectLayer {
    static constexpr int Default = 0, UI = 5, Keepers = 8, Keepers_UI = 9;

    static int Find(std::string_view name);  // -1 when there is none
    static std::string_view Name(int layer);

    static constexpr std::uint32_t interfaceMask = 1u << UI | 1u << Keepers_UI;
    static constexpr std::uint32_t worldMask = ~interfaceMask;
};
