#pragma once

#include "engine/content/AssetName.h"
#include "engine/core/Object.h"
#include "engine/data/MathFields.h"
#include "engine/render/Sprite.h"

namespace UI {

// What differs between the letters on two buttons.
struct FontMaterial {
    Color outlineColor;
    FIELDS(FontMaterial, outlineColor)
};

// Pictures, colours and font materials by name: the icons of the currencies, the looks of the colour codes, the style
// of an event's screens. Each palette is a template with this component; the shared ones are in Palettes.yaml.
class Palette : public Component {
public:
    // Throws DataError when there is none.
    static const Palette& Get(Symbol name);

    Sprite GetSprite(std::string_view key) const;  // empty for a missing key
    Sprite GetIconFor(int index) const;            // of `sortedIcons`, the nearest one

    OrderedMap<std::string, Sprite> sprites;
    OrderedMap<std::string, Color> colors;
    OrderedMap<std::string, FontMaterial> materials;
    std::vector<Sprite> sortedIcons;

    FIELDS(Palette, sprites, colors, materials, sortedIcons)
};

}  // namespace UI
