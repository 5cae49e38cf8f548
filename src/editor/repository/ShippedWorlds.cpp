#include "editor/repository/ShippedWorlds.h"

#include "app/assets/AssetType.h"
#include "engine/content/Content.h"
#include "engine/data/Json.h"
#include "engine/device/Files.h"
#include "game/designs/GameWorldConfig.h"

namespace Editor {

void EmptyStorages(Game::GameWorldConfig& world) {
    auto& storages = world.initialState.entities.storage;
    for (const std::string& id : storages.Ids()) {
        Game::Storehouse& storage = storages.map[id];
        storage.storageMap.Clear();
        if (storage.contentFormulaOverrides.IsEmpty()) storages.map.Remove(id);
    }
}

void WriteShippedWorlds(const std::filesystem::path& folder) {
    create_directories(folder);
    const Content& content = Content::Current();
    for (const std::string& name : content.Names(App::AssetType::LevelAsset)) {
        Game::GameWorldConfig world;
        ReadJson(world, content.Get(App::AssetType::LevelAsset, name), name);
        EmptyStorages(world);
        WriteFile(folder / (name + ".json"), WriteJson(world));
    }
}

}  // namespace Editor
