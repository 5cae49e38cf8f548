#include "game/merge/ScoreController.h"

#include "engine/core/Random.h"
#include "game/core/board/TerrainLayer.h"
#include "game/data/EntityFactory.h"
#include "game/land/HealPowerController.h"
#include "game/merge/MergeController.h"

namespace Game {
namespace {

constexpr int pointsPerLevel = 10;
constexpr int pointsPerCell = 20;

Vector3 Near(Cell cell) {
    constexpr float scatter = 0.2f;
    const float x = Random::Cosmetic().Range(-scatter, scatter), y = Random::Cosmetic().Range(-scatter, scatter);
    return Vector3(cell) + Vector3(x, y, 0);
}

}  // namespace

WORLD_CONTROLLER(ScoreController)

void ScoreController::Activate() {
    BaseGameController::Activate();
    whileActive += manager->mergeController->MergeEvent.Subscribe([this](const MergeResultInfo& merge) {
        for (const EntitiesListDescription* drops : {&merge.drop, &merge.bonusDrop})
            for (const EntityType type : drops->ToPlainList())
                if (const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type))
                    AddScore(description->level * pointsPerLevel, Near(merge.root));
    });
    whileActive +=
        manager->terrainLayer->CellUnlockedEvent.Subscribe([this](Cell cell) { AddScore(pointsPerCell, cell); });
    whileActive += manager->healPowerController->HealPowerDiesUnused.Subscribe(
        [this](Vector3 position, int heal) { AddScore(heal, position); });
}

void ScoreController::AddScore(int points, Vector3 position) {
    if (points > 0) PointsEarnedEvent.Raise(points, position);
    totalScore += points;
    ScoreUpdateEvent.Raise(totalScore);
}

}  // namespace Game
