#pragma once

#include "app/assets/AssetType.h"
#include "engine/render/SpriteRenderer.h"
#include "framework/assets/BaseFactory.h"

namespace Game {

// The palettes of mists with pictures of their own. A palette is a template that bears its mist's name:
//     {name: MistGazebo_01, assetType: MistViewPart, MistViewPartConfig: {viewParts: [mist-1, mist-2]}}
// Every other mist takes the pictures of its MistView at random.
class MistViewPartFactory : public Orvalib::LinkFactory {
public:
    MistViewPartFactory() : LinkFactory({App::AssetType::MistViewPart}, Packages::KeptOpen) {}

    // The picture of that cell of the mist, if it has a palette. The cells go round the palette.
    const Sprite* FindPart(const std::string& mistName, int index);

private:
    OrderedMap<std::string, std::vector<Sprite>> palettes;  // those read so far
};

}  // namespace Game
