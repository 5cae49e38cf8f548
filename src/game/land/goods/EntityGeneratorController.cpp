#include "game/land/goods/EntityGeneratorController.h"

#include <ranges>

#include "app/AppManager.h"
#include "engine/core/Random.h"
#include "game/camera/CameraController.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameContentLayer.h"
#include "game/core/GameYield.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/PlacementComponents.h"
#include "game/data/StageUtils.h"
#include "game/merge/MergeController.h"
#include "game/touch/DragController.h"
#include "game/touch/SelectionController.h"

namespace Game {
namespace {

constexpr float windSpeed = 1.5f;  // cells a second

constexpr int mostWaiting = 5;  // of a kind
// More than a player gathers in a level or on an island without the wind. These were once saved with hundreds, under
// which no land was seen.
constexpr int mostRestored = 10;

}  // namespace

WORLD_CONTROLLER(EntityGeneratorController)

void EntityGeneratorController::LoadFrom(const GameWorldState&) {
    const GameStageConfig* stage = StageUtils::CurrentConfig();
    if (!stage) return;
    for (App::EntityGeneratorConfig& config : App::AppManager::entityGenerators->GetGeneratorConfigs(*stage))
        tasks.push_back({std::move(config)});
}

void EntityGeneratorController::Activate() {
    BaseGameController::Activate();
    for (const GeneratorTask& task : tasks) {
        for (const EntityType type : task.config.dropFormula.GetAllPossibleProducts()) Restore(type);
        StartRoutine(Generate(&task));
    }
}

// What was saved on its way in goes on. The garden keeps everything, for there it may have been won or bought.
void EntityGeneratorController::Restore(EntityType type) {
    if (!StageUtils::IsGarden())
        for (GameEntity* surplus : Waiting(type) | std::views::drop(mostRestored)) surplus->Remove();
    const float middle = manager->isometricWorld->GridToGlobal({manager->terrainLayer->Bounds().Center(), 0}).x;
    for (GameEntity* entity : Waiting(type)) {
        if (entity->IsOnGround() || manager->terrainLayer->HasCell(entity->GetCell())) continue;
        const Vector3 ground = manager->isometricWorld->GridToGlobal(entity->isometric->GroundedPosition());
        entity->isometric->SetGroundedPosition(
            manager->isometricWorld->GlobalToGrid({ground.x, OverLand(ground.y), 0}));
        StartRoutine(BlowIn(entity, middle));
    }
}

// Fluffs leave by themselves; anything else stays until somebody wants it.
Entities EntityGeneratorController::Waiting(EntityType type) const {
    return manager->contentLayer->GetEntities(
        [type](const GameEntity& entity) { return entity.Type() == type && !entity.description.fluffy; });
}

void EntityGeneratorController::Deactivate() {
    StopRoutines();
    tasks.clear();
    BaseGameController::Deactivate();
}

void EntityGeneratorController::Lock(Owner responsible, std::string_view generatorId) {
    for (GeneratorTask& task : tasks)
        if (task.config.id == generatorId) task.locks.Add(responsible);
}

void EntityGeneratorController::Unlock(Owner responsible, std::string_view generatorId) {
    for (GeneratorTask& task : tasks)
        if (generatorId.empty() || task.config.id == generatorId) task.locks.Remove(responsible);
}

Routine EntityGeneratorController::Generate(const GeneratorTask* task) {
    while (true) {
        co_await GameYield::WaitFor([task] { return task->locks.IsEmpty(); });
        co_await GameYield::WaitFor(task->config.timeGap.GetRandomValue());
        if (task->locks.IsEmpty()) Spawn(task->config.dropFormula);
        co_await NextFrame();
    }
}

void EntityGeneratorController::Spawn(const DropFormula& formula) {
    const Rect screen = StageUtils::CurrentCamera()->GetWorldSpaceBounds();
    EntityTypeList types = formula.GenerateResult();
    std::erase_if(types, [this](EntityType type) { return std::ssize(Waiting(type)) >= mostWaiting; });
    for (GameEntity* entity : EntityCreator().Spawn(types).result) {
        entity->isometric->SetGroundedPosition(DrawSpawnPosition(screen, entity->description.altitude));
        if (entity->IsOnGround()) entity->layerInteraction->SnapToGrid();
        else if (!entity->description.fluffy)
            StartRoutine(BlowIn(entity, screen.min.x + screen.Size().x * Random::Global().Range(0.3f, 0.7f)));
    }
}

// Far from the edge and near it in turn, so that two of one roll do not come as one.
Vector3 EntityGeneratorController::DrawSpawnPosition(Rect screen, float altitude) {
    Random& random = Random::Global();
    const float shift = random.Range(MIN_X_SHIFT, MAX_X_SHIFT) * (invertShift ? -1.f : 1.f);
    invertShift = !invertShift;
    const float y = random.Range(OverLand(screen.min.y + SPAWN_HEIGHT_MARGIN - altitude),
                                 OverLand(screen.max.y - SPAWN_HEIGHT_MARGIN - altitude));
    return manager->isometricWorld->GlobalToGrid({screen.min.x - (MAX_X_SHIFT + shift), y, 0});
}

// The nearest height, in the world, at which there is land. What hung below a level's island would lie under the
// interface for good.
float EntityGeneratorController::OverLand(float y) const {
    const Rect& land = manager->terrainLayer->Bounds();
    return std::clamp(y, manager->isometricWorld->GridToGlobal({land.min, 0}).y,
                      manager->isometricWorld->GridToGlobal({land.max, 0}).y);
}

// A fluff drifts by itself. Anything else that flies, such as a cloud, would stay out of sight without this.
Routine EntityGeneratorController::BlowIn(Ref<GameEntity> entity, float targetX) {
    const IsometricWorld& world = *manager->isometricWorld;
    const Vector2 rightwards = glm::normalize(Vector2(world.GlobalToGrid({1, 0, 0}) - world.GlobalToGrid({})));
    return EntityYield::MoveWhile(entity, rightwards * windSpeed, true, [this, targetX](GameEntity& moving) {
        const bool caught = manager->selectionController->IsEntityBusy(moving) ||
                            manager->dragController->IsEntityBusy(moving) ||
                            manager->mergeController->IsEntityBusy(moving);
        return !caught && moving.WorldPosition().x < targetX;
    });
}

}  // namespace Game
