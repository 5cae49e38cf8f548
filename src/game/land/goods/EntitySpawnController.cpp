/*
 * Puts new entities on the board and then stages their appearance. Spawn and SpawnInOrb create and
 * save first; Reveal then hides the entities, marks them busy, moves the camera if needed and
 * uncovers one per frame, with a glow a moment later. Show undoes both the hiding and the busy
 * mark, so an entity that leaves the list early has to pass through it too. SpawnAtPosition plays
 * just the glow, and SpawnSingle plays nothing.
 */
#include "game/land/goods/EntitySpawnController.h"

#include "game/camera/CameraController.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameYield.h"
#include "game/core/IsometricWorld.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/GameTools.h"
#include "game/data/StageUtils.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"

namespace Game {

WORLD_CONTROLLER(EntitySpawnController)

Entities EntitySpawnController::Spawn(const EntityTypeList& types) {
    if (types.empty()) return {};
    const Entities created = EntityCreator{.useOrbForLefts = true}.Spawn(types).result;
    // Saved before the reveal, so that leaving the game during the animation loses nothing.
    StageUtils::SaveWorld();
    Spawn(created);
    return created;
}

bool EntitySpawnController::SpawnInOrb(const EntityTypeList& types, EntityType orbType) {
    const Vector3 middle = CameraController::GetIsometricPositionUnderCamera();
    const EntityCreator creator{
        .position = GameTools::RandomGroundedPositionAround(middle, EntityCreator::DEFAULT_POSITION_NOISE),
        .useOrbType = orbType};
    const Entities orbs = creator.SpawnOrb(PackOf(types)).result;
    if (orbs.empty()) return false;
    StageUtils::SaveWorld();
    StartRoutine(Reveal({orbs.front()}));
    return true;
}

void EntitySpawnController::Spawn(const Entities& entities) {
    // Reveal reads the first entity without a check, so an empty list must not reach it.
    if (!entities.empty()) StartRoutine(Reveal({entities.begin(), entities.end()}));
}

Entities EntitySpawnController::SpawnSingle(EntityType type, Vector3 position) const {
    return EntityCreator{.position = position}.SpawnSingle(type).result;
}

void EntitySpawnController::SpawnAtPosition(const EntityTypeList& types, Vector3 position) {
    // With 2 free cells and 3 things, all 3 go into one orb; with 3 free cells they are spawned
    // separately.
    if (fieldController->EmptyCellsLeft(true) < std::ssize(types)) {
        EntityCreator{.position = glm::floor(position)}.SpawnOrb(PackOf(types));
        return;
    }
    // Free cells are not yet room for something large.
    const EntityCreator creator{.position = position, .useOrbForLefts = true};
    for (GameEntity* entity : creator.Spawn(types).result) StartRoutine(Glow(entity));
}

Routine EntitySpawnController::Reveal(std::vector<Ref<GameEntity>> entities) {
    // Read now, because the flag may have changed by the time the waits below are over.
    const bool wereBought = shouldAnimateProductSpawn;
    const Cell place = entities.front()->GetCell();
    // What is merged or removed before the reveal leaves the list here, and is shown and freed at
    // once.
    const auto drop = [&](GameEntity& entity) {
        if (std::erase(entities, Ref(&entity))) Show(entity);
    };
    Subscriptions watches;
    watches += manager->mergeController->OnLocked.Subscribe([&](GameEntity& entity, IEntityLock&) { drop(entity); });
    for (const Ref<GameEntity>& entity : entities) {
        watches += entity->RemoveEvent.Subscribe(drop);
        if (entity->view) entity->view->SetVisible(false);
        MakeBusy(*entity);
    }
    co_await GameYield::Next();
    // The loop below walks the same list across several frames, and a drop during it would erase
    // from the list under the loop.
    watches.Clear();

    if (CameraController* camera = StageUtils::CurrentCamera(); camera && !camera->SeesClearly(place))
        camera->SetPosition({Vector2(manager->isometricWorld->GridToGlobal(Vector3(place))), camera->Position().z});
    for (const Ref<GameEntity>& entity : entities) {
        if (!entity || entity->destroyed) continue;
        if (wereBought) FallEvent.Raise(*entity);
        StartRoutine(Glow(entity));
        co_await NextFrame();
        // The entity may have gone during the frame just waited.
        if (entity) Show(*entity);
    }
}

Routine EntitySpawnController::Glow(Ref<GameEntity> entity) {
    co_await Seconds(0.2);
    if (entity && !entity->destroyed) GlowEvent.Raise(*entity);
}

// An entity stays hidden if it was pushed off a full board into an orb while it waited.
void EntitySpawnController::Show(GameEntity& entity) {
    MakeFree(entity);
    if (entity.view) entity.view->SetVisible(!manager->storehouseController->IsEntityBusy(entity));
}

}  // namespace Game
