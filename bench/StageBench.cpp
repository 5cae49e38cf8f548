#include "app/assets/ResourcesProvider.h"
#include "bench/Bench.h"
#include "framework/persistence/PersistenceManager.h"
#include "game/core/GameManager.h"
#include "game/data/EntityFactory.h"
#include "game/data/GameWorldConfig.h"
#include "game/data/LevelFactory.h"
#include "game/worlds/GameStageController.h"
#include "tests/driver/Driver.h"
#include "tests/fixtures/TempFolder.h"

using namespace Game;

namespace {

// 4,000 of the game's own things on 5,000 cells.
GameWorldConfig LargeGarden() {
    const EntityFactory& catalogue = EntityFactory::Current();
    const EntityTypeList types = catalogue.GetTypes([](const EntityDescription& kind) {
        return kind.InLayer() && kind.category == EntityCategory::Item && kind.size == Vector2Int(1) && kind.level > 0;
    });
    GameWorldConfig world;
    for (int i = 0; i < 5000; ++i) {
        const Cell cell{i % 100, i / 100, 0};
        world.initialState.terrain.models.push_back({.position = cell});
        if (i % 5 > 0)
            world.initialState.AddEntity(std::to_string(i), *catalogue.GetEntityDescription(types[i % types.size()]),
                                         cell);
    }
    return world;
}

}  // namespace

// Each round saves and leaves the garden, and builds it again from that save, with its views.
BENCHMARK(StageChange) {
    const LogSink sink = SetLogSink([](LogType, std::string_view) {});
    const TempFolder data;
    Driver driver({.data = data.path, .offline = true}, [](const std::string&) {});
    const auto comeBack = [&] { driver.Run("garden"); };
    comeBack();
    Limit("leaving and entering the designed garden", comeBack, 0.1);

    driver.Run("level 1");
    GardenConfig& garden = App::ResourcesProvider::LevelFactory->Garden();
    Orvalib::PersistenceManager::Clear({garden.id});
    garden.SetWorld(LargeGarden());
    driver.Run("leave");
    Limit("leaving and entering a garden of 4,000 entities", comeBack, 0.5);
    if (GameStageController::current->gameManager->contentLayer->Count() < 4000)
        throw std::runtime_error("Entities are missing");
    SetLogSink(sink);
}
