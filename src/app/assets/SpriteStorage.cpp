#include "app/assets/SpriteStorage.h"

#include "app/AppManager.h"
#include "app/assets/AssetType.h"
#include "engine/core/Log.h"

using namespace Orvalib;

namespace App {

APP_MODULE(SpriteStorage, spriteStorage)

std::vector<std::string_view> SpriteStorage::AssetTypes() const { return {AssetType::Image}; }

void SpriteStorage::AddPackage(IAssetSource& package) {
    for (const AssetLink& link : package.LoadList(AssetType::Image)) map[link.assetName] = link;
}

void SpriteStorage::LoadImage(std::string_view name, const std::function<void(Sprite)>& callback) {
    const AssetLink* link = map.Find(name);
    if (!link) return;
    Loaded& image = loaded[name];
    if (image.uses++ == 0 && !image.texture.LoadPng(link->Get().value_or(""))) {
        LogError("The image {} cannot be read", name);
        return UnloadImage(name);
    }
    callback(Sprite(image.texture));
}

void SpriteStorage::UnloadImage(std::string_view name) {
    Loaded* image = loaded.Find(name);
    if (!image || --image->uses > 0) return;
    map[name].Unload();
    loaded.Remove(name);
}

}  // namespace App
