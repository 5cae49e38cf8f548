/*
 * Reads the world of a stage on demand: the source function gives its text, and the parsed result
 * stays shared in the stage.
 */
#include "game/designs/GameStageConfig.h"

#include "app/assets/AssetType.h"
#include "engine/content/AssetCheck.h"
#include "engine/data/Json.h"
#include "game/designs/GameWorldConfig.h"

namespace Game {

static const AssetCheck check(App::AssetType::LevelAsset, AssetCheck::IsJsonOf<GameWorldConfig>);

const GameWorldConfig* GameStageConfig::World() const {
    if (worldSource) {
        // The source is cleared before it runs, so a text that fails to parse is not read a second
        // time.
        const std::string text = std::exchange(worldSource, nullptr)();
        auto read = std::make_shared<GameWorldConfig>();
        ReadJson(*read, text, "the world of " + id);
        world = std::move(read);
    }
    return world.get();
}

void GameStageConfig::SetWorld(GameWorldConfig made) {
    worldSource = nullptr;
    world = std::make_shared<GameWorldConfig>(std::move(made));
}

}  // namespace Game
