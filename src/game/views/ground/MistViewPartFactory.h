#pragma once

#include "app/assets/AssetType.h"
#include "engine/render/SpriteRenderer.h"
#include "framework/assets/BaseFactory.h"

namespace Game {

// The palettes of the mists: the pictures of their billows. A palette is a template that bears its mist's name:
//     {name: MistGazebo_01, assetType: MistViewPart, MistViewPartConfig: {viewParts: [mist-1, mist-2]}}
// All other mists share DefaultPalette, or DefaultPremiumPalette.
class MistViewPartFactory : public Orvalib::LinkFactory {
public:
    MistViewPartFactory() : LinkFactory({App::AssetType::MistViewPart}, Packages::KeptOpen) {}

    // The pictures among which that cell of the mist may choose. The cells of a mist with its own palette go round it,
    // so there is one; a default palette is all open to chance.
    std::vector<Sprite> PartsFor(const std::string& mistName, int index, bool isPremium);

private:
    const std::vector<Sprite>& Palette(const std::string& name);

    OrderedMap<std::string, std::vector<Sprite>> palettes;  // those read so far
};

}  // namespace Game
