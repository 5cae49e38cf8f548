#pragma once

#include <functional>

#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"
#include "framework/assets/Assets.h"
#include "framework/modules/BaseAppModule.h"

namespace App {

// Large pictures that are shown for a while, such as the banner of an offer: they are in memory only while in use.
class SpriteStorage : public Orvalib::BaseAppModule, public Orvalib::IAssetsUser {
public:
    // Calls back at once, or never when there is no such image. The image stays loaded until it is unloaded as often as
    // it was loaded.
    void LoadImage(std::string_view name, const std::function<void(Sprite)>& callback);
    void UnloadImage(std::string_view name);

    std::vector<std::string_view> AssetTypes() const override;
    void AddPackage(Orvalib::IAssetSource& package) override;

private:
    struct Loaded {
        Texture texture;
        int uses = 0;
    };

    Orvalib::AssetMap map;
    OrderedMap<std::string, Loaded> loaded;
};

}  // namespace App
