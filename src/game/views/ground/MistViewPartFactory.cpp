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

const Sprite* MistViewPartFactory::FindPart(const std::string& mistName, int index) {
    const Orvalib::AssetLink* link = map.Find(mistName);
    if (!link) return nullptr;
    if (!palettes.Contains(mistName) && link->Get()) {
        SceneObject& owner = Orvalib::BaseResourceManager::instance->Object();
        auto& config = Template::Get(mistName).Instantiate<MistViewPartConfig>(owner);
        palettes[mistName] = config.viewParts;
        config.Object().Destroy();
    }
    const std::vector<Sprite>& parts = palettes[mistName];
    return parts.empty() ? nullptr : &parts[std::max(index, 0) % parts.size()];
}

}  // namespace Game
