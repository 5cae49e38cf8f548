#include "editor/repository/ShippedWorlds.h"

#include "app/assets/AssetType.h"
#include "engine/content/Content.h"
#include "engine/data/Json.h"
#include "engine/device/Files.h"
#include "game/data/stages/GameWorldConfig.h"

namespace Editor {
namespace {

// What the storages hold comes from the packer, and is no part of the design.
void EmptyStorages(Game::GameSystemState<Game::Storehouse>& storages) {
    for (const std::string& id : storages.Ids()) {
        Game::Storehouse& storage = storages.map[id];
        storage.storageMap.Clear();
        if (storage.contentFormulaOverrides.IsEmpty()) storages.map.Remove(id);
    }
}

}  // namespace

void WriteShippedWorlds(const std::filesystem::path& folder) {
    create_directories(folder);
    const Content& content = Content::Current();
    for (const std::string& name : content.Names(App::AssetType::LevelAsset)) {
        Game::GameWorldConfig world;
        ReadJson(world, content.Get(App::AssetType::LevelAsset, name), name);
        EmptyStorages(world.initialState.entities.storage);
        WriteFile(folder / (name + ".json"), WriteJson(world));
    }
}

}  // namespace Editor
