/*
 * A bush takes a pack out of its storage and offers the pieces one by one to ButterflyController,
 * which sends each to the nearest suitable target and spawns copies of one of the goods there.
 * FindSource is the core of both targeting and effect: it decides whether a target suits during
 * search and flight, and Execute asks it again for the actions and goods that are left on arrival.
 * Goods are read through a preview and not extracted. What found no target goes back into the
 * storage of the bush.
 */
#include "game/keepers/projectiles/Butterflies.h"

#include "framework/collections/ListExtender.h"
#include "game/core/EntityCreator.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/EntityZoneController.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/data/AnimationsConfig.h"
#include "game/keepers/jobs/HarvestController.h"
#include "game/land/storage/ExtractionController.h"
#include "game/land/storage/ManufactureController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/MergeController.h"

namespace Game {
namespace {

const ButterflyAnimationConfig& Tuning() { return AnimationsConfig::Current().butterflyAnimationConfig; }

// A formula may roll nothing but what is forbidden, so it gets several tries.
EntityType ChooseBonus(const IEntitySource& source, const GameEntity& target, const Butterfly& butterfly) {
    constexpr int attempts = 5;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        EntityTypeList types = source.FirstPackPreview();
        // Works on the local list: a preview of A, A, B with A forbidden leaves B.
        if (const std::optional<EntityFilter>& forbidden = butterfly.extractionBlacklist)
            std::erase_if(types, [&forbidden](EntityType type) { return forbidden->CheckEntityType(type); });
        // Duplicates stay in the list, so a type that is packed twice has two places in the draw.
        if (!types.empty()) return Orvalib::GetRandomElement(types);
    }
    LogInfo("Can't extract bonus from {} after {} attempts", target.Type(), attempts);
    // The empty type tells Execute to spawn nothing.
    return {};
}

}  // namespace

WORLD_CONTROLLER(ButterflyController)
WORLD_CONTROLLER(ButterflySpawnerController)

void ButterflyController::Prepare() {
    // IsTargetAvailable asks these locks, so things that are being merged or may not be visited
    // are passed over, and are given up when that begins during a flight.
    targetLocks.AddDependency(&manager->mergeController->ProcessLock());
    targetLocks.AddDependencies(manager->LocksAgainst(EntityUse::Visit));
}

void ButterflyController::UpdateProperties(Butterfly& butterfly, const EntityDescription& description) {
    // Zero stands for no zone, and Execute then leaves the drop area unset.
    butterfly.spawnZoneId = description.butterflySpawnZoneId.value_or(0);
    butterfly.harvestCount = description.butterflyHarvestCount;
    butterfly.tapCount = description.butterflyTapCount;
    butterfly.extractionBlacklist = description.butterflyExtractionBlacklist;
}

const IEntitySource* ButterflyController::FindSource(ButterflyAction action, const GameEntity& target,
                                                     const EntityDescription& kind) const {
    const IEntitySource* source = nullptr;
    if (action == ButterflyAction::Tap) {
        // The tap source is asked for only when there is no click source at all. A click source
        // that is empty does not fall back to it.
        source = manager->Get<ExtractionController>()->TryGetEntitySource(target, EntityMessage::click);
        if (!source) source = manager->Get<ExtractionController>()->TryGetEntitySource(target, EntityMessage::tap);
    } else if (const Harvestable* harvestable = target.Get<Harvestable>()) {
        source = harvestable->source;
    }
    if (!source || source->Amount() == 0) return nullptr;
    const std::optional<EntityFilter>& forbidden = kind.butterflyExtractionBlacklist;
    // The condition covers the whole `||`: the source is returned when nothing is forbidden, or
    // when it holds something that is not.
    return !forbidden || source->HasContentNotInBlacklist(*forbidden) ? source : nullptr;
}

bool ButterflyController::IsSuitableFor(const GameEntity& target, const EntityDescription& kind) const {
    const auto suits = [&](ButterflyAction action) { return FindSource(action, target, kind) != nullptr; };
    // One fitting action is enough, and with no targetActions nothing suits. A target with
    // auto-extract rules is refused whatever it holds.
    return std::ranges::any_of(targetActions, suits) &&
           !manager->Get<ExtractionController>()->HasAutoExtractRules(target);
}

GameEntity* ButterflyController::FindTarget(const EntityDescription& kind, Vector3 origin,
                                            const GameEntity* spawner) const {
    const std::optional<EntityFilter>& spared = kind.butterflyTargetBlacklist;
    const Entities targets = layer->GetEntities([&](const GameEntity& entity) {
        // The spawner and the target blacklist are tested in this search alone. A target given
        // through SetTarget is not measured against them, nor is one already being flown to.
        // Without a spawner the first test excludes nothing.
        return &entity != spawner && IsTargetAvailable(entity, kind) && !(spared && spared->CheckEntity(entity));
    });
    const auto distance = [origin](const GameEntity* entity) { return glm::distance(entity->Position(), origin); };
    // `min` needs at least one element, hence the test for empty. Of equally near targets the
    // first is taken.
    return targets.empty() ? nullptr : std::ranges::min(targets, {}, distance);
}

bool ButterflyController::Move(GameEntity& butterfly, const GameEntity& target, float deltaTime) const {
    const Vector3 way = target.Position() - butterfly.Position();
    // The setting is compared with the squared distance, so a value of 0.25 means arrival at 0.5
    // from the target.
    if (glm::dot(way, way) <= Tuning().minDistanceToTarget) return true;
    FlyTowards(butterfly, target.Position(), Tuning().speed * deltaTime);
    return false;
}

Routine ButterflyController::OnFlownToTargetRoutine(Butterfly* butterfly) {
    // The target may go during the waits, so it is tested again before TouchEvent, and
    // ExecuteIfSuitable looks it up anew by its id.
    const Ref<GameEntity> target = layer->GetEntity(butterfly->targetId);
    if (target) CirclingEvent.Raise(*target);
    co_await Seconds(Tuning().cyclingDuration);
    FadingEvent.Raise(*butterfly->entity);
    co_await Seconds(Tuning().delayBeforeTargetFx);
    if (target) TouchEvent.Raise(*target);
    co_await Seconds(Tuning().delayBeforeTargetAction);
    // Suitability is judged at this late moment: if the goods ran out while the butterfly circled,
    // the animation has played but nothing drops.
    ExecuteIfSuitable(*butterfly);
    butterfly->entity->Remove();
}

void ButterflyController::Execute(GameEntity& target, const Butterfly& butterfly) {
    const EntityDescription& kind = butterfly.entity->description;
    std::vector<ButterflyAction> suitable = targetActions;
    // ExecuteIfSuitable has just found at least one fitting action, so the list cannot end up
    // empty before the draw. It is a copy, and targetActions stays as it was.
    std::erase_if(suitable, [&](ButterflyAction action) { return !FindSource(action, target, kind); });
    const ButterflyAction action = Orvalib::GetRandomElement(suitable);
    // A count of zero or less skips the choice of a bonus, and nothing is spawned.
    const int count = action == ButterflyAction::Tap ? butterfly.tapCount : butterfly.harvestCount;
    const EntityType bonus =
        count > 0 ? ChooseBonus(*FindSource(action, target, kind), target, butterfly) : EntityType();
    if (!bonus) return;

    EntityCreator creator{.position = Vector3(target.GetCell()), .useOrbForLefts = true};
    if (butterfly.spawnZoneId != 0) {
        creator.dropArea = manager->Get<EntityZoneController>()->TryGetAreaRelativeTo(*butterfly.entity, target,
                                                                                      butterfly.spawnZoneId);
        // The goods are still spawned in this case, just without a drop area.
        if (!creator.dropArea) LogError("Butterfly {} has invalid spawn zone id", butterfly.entity->Object().name);
    }
    creator.Spawn(EntityTypeList(count, bonus));
}

// ---- The bush ----

bool ButterflySpawnerController::OnMessage(const Message& message, GameEntity& entity) {
    if (message != EntityMessage::click || !HasItem(entity) || fieldController->IsEntityLocked(entity)) return false;
    // When nothing flies, the click is not counted as handled and TapEvent stays silent, though
    // TrySpawn may have raised StillInProductionEvent or FailedToSpawnEvent.
    if (!TrySpawn(entity)) return false;
    TapEvent.Raise(entity);
    return true;
}

bool ButterflySpawnerController::TrySpawn(GameEntity& spawner) {
    IEntitySource& source =
        manager->storehouseController->GetSource(spawner, spawner.description.butterflySpawnerStorageId);
    std::optional<EntityPack> pack = source.TryExtract();
    if (!pack) {
        if (manager->Get<ManufactureController>()->HasProcess(spawner)) StillInProductionEvent.Raise(spawner);
        return false;
    }

    const std::size_t packed = pack->size();
    // Goes backwards because pieces are erased on the way. Of A, B, C, erasing B moves just C,
    // which has had its turn, and A is still at index 0.
    for (std::size_t i = packed; i-- > 0;) {
        // TrySpawnBy runs this before it returns, and so before the erase, while index `i` still
        // names this piece.
        const auto release = [&] {
            const EntityCreator creator{.position = spawner.Position(), .airDropPositionNoise = 0};
            const Entities created = creator.Spawn(EntityPack{(*pack)[i]}).result;
            return created.empty() ? nullptr : created.front();
        };
        if (manager->Get<ButterflyController>()->TrySpawnBy(spawner, (*pack)[i].type, release))
            pack->erase(pack->begin() + i);
    }
    // Must be read before the pack is moved away below. If 1 of 3 flew, 2 are restored and the
    // result is true; if none did, the whole pack goes back.
    const bool anyFlew = pack->size() < packed;
    if (!pack->empty()) source.Restore(std::move(*pack));
    return anyFlew;
}

}  // namespace Game
