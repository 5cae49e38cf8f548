/*
 * Finds the pictures for a mist's billows: one by index from the mist's own palette, or a whole
 * default palette if the mist has no link. A palette read from its template is kept by name for
 * later calls.
 */
#include "game/views/ground/MistViewPartFactory.h"

#include "engine/core/ComponentClass.h"
#include "engine/scene/Template.h"
#include "framework/assets/BaseResourceManager.h"

namespace Game {

struct MistViewPartConfig : Component {
    std::vector<Sprite> viewParts;
    FIELDS(MistViewPartConfig, viewParts)
};
COMPONENT(MistViewPartConfig)

std::vector<Sprite> MistViewPartFactory::PartsFor(const std::string& mistName, int index, bool isPremium) {
    if (!map.Contains(mistName)) return Palette(isPremium ? "DefaultPremiumPalette" : "DefaultPalette");
    const std::vector<Sprite>& own = Palette(mistName);
    if (own.empty()) return {};
    // The index goes round the palette: with 2 pictures, 5 gives the second. A negative index
    // counts as 0.
    return {own[std::max(index, 0) % own.size()]};
}

const std::vector<Sprite>& MistViewPartFactory::Palette(const std::string& name) {
    const Orvalib::AssetLink* link = map.Find(name);
    if (link && !palettes.Contains(name) && link->Get()) {
        SceneObject& owner = Orvalib::BaseResourceManager::instance->Object();
        auto& config = Template::Get(name).Instantiate<MistViewPartConfig>(owner);
        palettes[name] = config.viewParts;
        // The pictures are copied out by now, so their bearer can go.
        config.Object().Destroy();
    }
    return palettes[name];
}

}  // namespace Game
