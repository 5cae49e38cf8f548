#include "game/merge/MergeController.h"

#include <ranges>

#include "analytics/game/PVAnalyticsEvent.h"
#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/data/StableSort.h"
#include "game/camera/CameraController.h"
#include "game/camera/FarLanding.h"
#include "game/core/EntityCreator.h"
#include "game/core/EntityMetaDataController.h"
#include "game/core/GameContentLayer.h"
#include "game/core/board/CellConflictSolver.h"
#include "game/core/board/GameFieldContentController.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/components/PlacementComponents.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityFactory.h"
#include "game/data/StageUtils.h"
#include "game/land/HealPowerController.h"
#include "game/land/TerrainController.h"
#include "game/land/storage/StorehouseController.h"
#include "game/merge/ScoreController.h"
#include "game/touch/DragController.h"

using App::SettingType;

namespace Game {
namespace {

constexpr float bookMergeZoom = 6;
constexpr float bookMergeGlance = 3;  // seconds, in which the group has gathered and shown what comes of it

bool IsSet(SettingType setting) { return App::AppManager::settingsManager->TryGetBoolSettingValue(setting); }

bool IsIn(GameLevelType stage) { return StageUtils::CurrentLevelType() == stage; }

// Neither removed nor packed away.
bool IsOnBoard(const Ref<GameEntity>& entity) {
    return entity && !entity->destroyed && !GameManager::current->storehouseController->IsEntityBusy(*entity);
}

Entities Remaining(const std::vector<Ref<GameEntity>>& entities) {
    Entities remaining;
    for (const Ref<GameEntity>& entity : entities)
        if (entity && !entity->destroyed) remaining.push_back(entity.Get());
    return remaining;
}

// A flying entity keeps its altitude, unless it comes from the buffer cell below the ground.
void PutAt(GameEntity& entity, Vector3 ground) {
    entity.SetPosition({ground.x, ground.y, entity.IsOnGround() ? 0 : std::max(entity.Position().z, 0.f)});
    if (!entity.IsOnGround()) entity.layerInteraction->SetSnapTarget(CellAt(ground));
}

}  // namespace

// ---- Override rules ----

std::string MergeOverrideRules::AddRule(EntityFilter from, DropFormula to) {
    rules.push_back({Random::Cosmetic().Guid(), std::move(from), std::move(to)});
    return rules.back().id;
}

void MergeOverrideRules::RemoveRule(std::string_view id) {
    std::erase_if(rules, [id](const Rule& rule) { return rule.id == id; });
}

const DropFormula* MergeOverrideRules::TryGetMergeFormula(EntityType type) const {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    for (const Rule& rule : rules)
        if (description && rule.from.CheckEntity(*description)) return &rule.to;
    return nullptr;
}

// ---- The process lock ----

MergeProcessEntityLock::MergeProcessEntityLock(MergeController& controller) {
    subscriptions += controller.MergeBeginEvent.Subscribe([this](const Entities& members) {
        std::erase_if(lockedEntities, [](const Ref<GameEntity>& entity) { return !entity; });
        for (GameEntity* member : members) {
            lockedEntities.push_back(member);
            OnLocked.Raise(*member, *this);
        }
    });
    subscriptions += controller.MergeBeforeRemoveEvent.Subscribe([this](const MergeSourceEntitiesInfo& members) {
        Release(members.used);
        Release(members.lefts);
    });
}

Entities MergeProcessEntityLock::GetLockedEntities() const { return Remaining(lockedEntities); }

void MergeProcessEntityLock::Release(const Entities& entities) {
    for (GameEntity* entity : entities)
        if (std::erase(lockedEntities, Ref(entity)) > 0) OnUnlocked.Raise(*entity, *this);
}

// ---- The system ----

COMPONENT(MergeController)
WORLD_CONTROLLER(MergeController, mergeController)

bool MergeController::MergeOnlyByOverlap() {
    return IsIn(GameLevelType::Garden) && IsSet(SettingType::OverlapOnlyMerge);
}

bool MergeController::PreferMergeFive() { return IsIn(GameLevelType::Garden) && IsSet(SettingType::PreferMergeFive); }

bool MergeController::ChainMerge() {
    return !(IsIn(GameLevelType::Garden) || IsIn(GameLevelType::EventLocation)) ||
           IsSet(SettingType::ChainMergeAvailable);
}

bool MergeController::IsMergeable(EntityType type) {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    return description && description->mergeableInto;
}

const MergeRules* MergeController::TryGetMergeRules(EntityType type) const {
    if (!IsMergeable(type)) return nullptr;
    return &combinationHandler->GetActualRules(*EntityFactory::Current().GetEntityDescription(type));
}

bool MergeController::HasComponent(const EntityDescription& description) const {
    return description.mergeableInto.has_value();
}

void MergeController::UpdateProperties(Mergeable& item, const EntityDescription& description) {
    if (!description.mergeRules) LogError("empty merge rules of {}", description.entityType);
    item.mergeInto = &*description.mergeableInto;
    item.mergeRules = description.mergeRules ? description.mergeRules.get() : &CommonMergeRules();
    item.mergeRestrictions = description.mergeRestrictions;
    item.spawnHealPower = description.mergeableSpawnHealPower.GetRandomValue();
}

void MergeController::Prepare() {
    dependencies.AddDependencies(manager->LocksAgainst(EntityUse::Merge));
    dependencies.AddDependency(ExternalDependencies());
    processLock.emplace(*this);
    combinationHandler.emplace(*manager, dependencies);
    dragHandler.emplace(*manager, *combinationHandler);

    untilDisposed += dragHandler->CompleteEvent.Subscribe([this](const MergeCombination& combination) {
        if (combination.mergeAllowed) StartMergeCoroutine(combination);
    });
}

void MergeController::Activate() {
    GameSystem::Activate();
    dragHandler->Activate();
}

void MergeController::Deactivate() {
    dragHandler->Deactivate();
    GameSystem::Deactivate();
}

// ---- Beginning a merge ----

std::optional<MergeCombination> MergeController::TryCreateCombination(GameEntity& entity) {
    return combinationHandler->TryCreateCombination(entity, MergeType::forward);
}

void MergeController::TryMergeWithNearest(GameEntity& entity) {
    if (!IsActive()) return;
    if (std::optional<MergeCombination> combination = TryCreateCombination(entity))
        StartMergeCoroutine(std::move(*combination));
}

// While an earlier merge is under way, the book still shows its members. It keeps them, and others take their place.
Routine MergeController::MergeAny(Ref<GameEntity> entity, int count, const MergeAnimationConfig* animation) {
    const auto isFree = [this](GameEntity* other) {
        return IsOnBoard(other) && !fieldController->IsEntityLocked(*other) && !IsEntityBusy(*other);
    };
    if (entity && IsEntityBusy(*entity)) {
        const Entities& others = layer->GetEntities(entity->Type());
        const auto other = std::ranges::find_if(others, isFree);
        entity = other == others.end() ? nullptr : *other;
    }
    if (entity) BookMergeEvent.Raise(*entity);
    co_await NextFrame();
    if (!entity) co_return;
    std::optional<MergeCombination> combination = combinationHandler->TryCreateCombination(*entity, MergeType::book);
    if (!combination) co_return;
    // Keepers who hover over one cell make it a forward merge, which is refused while they are fewer than three.
    combination->mergeType = MergeType::book;

    if (CameraController* camera = StageUtils::CurrentCamera())
        camera->GlanceAt(entity->WorldPosition(), bookMergeZoom, bookMergeGlance);

    Entities& items = combination->items;
    std::reverse(items.begin() + 1, items.end());
    for (GameEntity* other : layer->GetEntities(entity->Type()))
        if (isFree(other) && std::ranges::count(items, other) == 0) items.push_back(other);
    if (combination->Count() < count)
        co_return LogWarning("Couldn't find entities to merge: {} * {}", entity->Type(), count);
    combination->PutNamedLast();
    items.resize(count);
    StartMergeCoroutine(std::move(*combination), animation);
}

void MergeController::TryStartChainMerge(const Entities& lastMergeDrop, Cell root) {
    for (GameEntity* entity : fieldController->GetEntities(root)) {
        if (std::ranges::count(lastMergeDrop, entity) == 0 || manager->dragController->IsEntityBusy(*entity)) continue;
        std::optional<MergeCombination> combination = TryCreateCombination(*entity);
        if (!combination) continue;
        combination->mergeType = MergeType::chain;
        return StartMergeCoroutine(std::move(*combination));
    }
}

void MergeController::StartMergeCoroutine(MergeCombination combination, const MergeAnimationConfig* animation) {
    combinationHandler->CalculateResult(combination);
    if (combination.result.success) StartRoutine(MergeCoroutine(std::move(combination), animation));
}

// ---- The merge ----

// From the arrival until the drops have their cells no frame passes, so a save finds either the group or its result.
Routine MergeController::MergeCoroutine(MergeCombination combination, const MergeAnimationConfig* animation) {
    const Refs members(combination.items.begin(), combination.items.end());
    const MergeResult& result = combination.result;

    MergeBeginEvent.Raise(combination.items);
    for (GameEntity* member : combination.items) MakeBusy(*member);
    const bool forceHeal = std::ranges::any_of(combination.items, [this](const GameEntity* member) {
        return manager->Get<TerrainController>()->IsEntityBusy(*member);
    });
    if (!combination.inAir) ClearGround(combination);
    co_await NextFrame();
    co_await MoveToRoot(members, result.root, animation);
    if (!std::ranges::all_of(members, IsOnBoard)) co_return CallOff(members);

    EntityPack held;
    for (const GameEntity* used : result.used)
        std::ranges::move(manager->storehouseController->TakeGathered(*used), std::back_inserter(held));
    const MergeSpawnResult spawn = Consume(combination, forceHeal);
    const Refs lefts(result.lefts.begin(), result.lefts.end());
    const Refs mainDrop(spawn.mainDrop.begin(), spawn.mainDrop.end()),
        bonusDrop(spawn.bonusDrop.begin(), spawn.bonusDrop.end());
    for (GameEntity* drop : spawn.fullDrop) MakeBusy(*drop);
    const std::vector<EntityAnimationAwaiter> landings = Place(combination, spawn, std::move(held));
    for (const EntityAnimationAwaiter& landing : landings) co_await landing.TaskStopped();

    MergeSpawnResult landed{Remaining(mainDrop), Remaining(mainDrop), Remaining(bonusDrop)};
    std::ranges::copy(landed.bonusDrop, std::back_inserter(landed.fullDrop));
    for (GameEntity* left : Remaining(lefts)) MakeFree(*left);
    for (GameEntity* drop : landed.fullDrop) MakeFree(*drop);
    MergeSpawnEvent.Raise(landed);
    if (ChainMerge()) TryStartChainMerge(landed.fullDrop, result.root);
}

// A merge heals the ground under its members, however dry that is.
void MergeController::ClearGround(const MergeCombination& combination) {
    manager->terrainLayer->ForceHeal(combination.secondaryCells);
    manager->Get<CellConflictSolver>()->Solve(combination.rootArea,
                                              {.keepLast = false, .keep = combination.items, .keepExtras = true});
}

Routine MergeController::MoveToRoot(Refs members, Cell root, const MergeAnimationConfig* animation) {
    const MergeAnimationConfig& config = animation ? *animation : AnimationsConfig::Current().defaultMergeAnimation;
    if (config.delayBefore > 0) co_await Seconds(config.delayBefore);

    std::vector<EntityAnimationAwaiter> flights;
    for (GameEntity* member : Remaining(members)) {
        if (!member->view || !IsOnBoard(member)) continue;
        if (config.lookToRoot) member->view->LookAt(root);
        flights.push_back(member->view->MoveTo(root, config.moveToRoot.duration, config.moveToRoot.moveCurve));
    }
    co_await Seconds(config.moveToRoot.duration);
    for (const EntityAnimationAwaiter& flight : flights) flight.Kill();
}

// Cancels a merge that lost a member in mid flight: the others return to their cells and nothing drops.
void MergeController::CallOff(const Refs& members) {
    const Entities remaining = Remaining(members);
    processLock->Release(remaining);
    for (GameEntity* member : remaining) {
        MakeFree(*member);
        if (member->IsOnGround() && IsOnBoard(member)) member->layerInteraction->SnapToGrid();
    }
    for (GameEntity* member : remaining)
        if (IsOnBoard(member)) manager->Get<CellConflictSolver>()->SolveNewEntity(*member);
}

MergeSpawnResult MergeController::Consume(const MergeCombination& combination, bool forceHeal) {
    const MergeResult& result = combination.result;
    const EntityDescription& description = combination.target->description;

    MergeArrivedEvent.Raise(combination);
    for (GameEntity* left : result.lefts) {
        left->SetCell(result.root);
        left->layerInteraction->SetSnapTarget(GameContentLayer::buffer);
    }
    MergeBeforeRemoveEvent.Raise({result.used, result.lefts});
    for (GameEntity* used : result.used) used->Remove();
    MergeSpawnResult spawn = SpawnMergeResult(result);

    const int usedCount = static_cast<int>(result.used.size());
    MergeEvent.Raise({result.lefts, usedCount, result.drop, result.bonusDrop, result.healPower, result.usedNames,
                      result.success, result.root, description, result.numMerges});
    App::PVAnalyticsEvent(App::AEvent::merge, {{"item", description.entityType},
                                               {"itemLevel", description.level},
                                               {"count", usedCount},
                                               {"type", combination.mergeType},
                                               {"score", manager->Get<ScoreController>()->TotalScore()},
                                               {"drop", result.drop},
                                               {"additionalDrop", result.bonusDrop},
                                               {"forceHeal", forceHeal},
                                               {"cells", combination.MergeArea()}})
        .Send();
    return spawn;
}

MergeSpawnResult MergeController::SpawnMergeResult(const MergeResult& result) {
    manager->healPowerController->SpawnHealPowers(result.healPower, result.root);
    const auto create = [this](const EntitiesListDescription& types) {
        Entities created = layer->Create(types.ToPlainList(), GameContentLayer::buffer);
        std::erase_if(created, [](const GameEntity* entity) { return !entity || entity->destroyed; });
        return created;
    };
    MergeSpawnResult spawn;
    spawn.fullDrop = spawn.mainDrop = create(result.drop);
    spawn.bonusDrop = create(result.bonusDrop);
    std::ranges::copy(spawn.bonusDrop, std::back_inserter(spawn.fullDrop));
    return spawn;
}

// The first drop has the best place: the root, or else the first choice among the free cells. Then come the leftover
// members and the other drops, and last what the members held.
std::vector<EntityAnimationAwaiter> MergeController::Place(const MergeCombination& combination,
                                                           const MergeSpawnResult& spawn, EntityPack held) {
    const Cell root = combination.result.root;
    GameEntity* first = spawn.mainDrop.empty() ? nullptr : spawn.mainDrop.front();
    Entities waiting(spawn.fullDrop.rbegin(), spawn.fullDrop.rend());  // the last is placed first
    const Entities& lefts = combination.result.lefts;
    waiting.insert(waiting.end() - (first ? 1 : 0), lefts.begin(), lefts.end());
    for (GameEntity* entity : waiting) PutAt(*entity, root);
    if (first && (!first->IsOnGround() || (!combination.inAir && TakeRoot(*first, root)))) waiting.pop_back();
    Introduce(spawn, combination.result);

    std::ranges::move(PackOf(waiting), std::back_inserter(held));
    const SpawnResult landed = EntityCreator{.position = root, .useOrbForLefts = true}.Spawn(std::move(held));
    FarLanding::Notice(root, landed.result);
    if (first && IsOnBoard(first)) MainDropPlacedEvent.Raise(*first);
    for (GameEntity* orb : landed.result)
        if (orb->description.orb) fieldController->DispatchNoPlace(*orb);
    return landed.ways;
}

// A drop may be larger than what it came from. It then takes the place that covers the root and pushes the least aside.
bool MergeController::TakeRoot(GameEntity& drop, Cell root) {
    Cells places;
    for (const Cell cell : LayerInteractionController::GetArea(root, drop)) places.push_back(root + root - cell);
    StableSortBy(places, [&](Cell place) {
        int pushed = 0;
        const Cells area = LayerInteractionController::GetArea(place, drop).GetCells();
        for (const GameEntity* other : fieldController->GetEntities(area))
            pushed += other->layerInteraction->SizeInCells();
        return pushed;
    });
    for (const Cell place : places) {
        if (!fieldController->CanLand(drop, place)) continue;
        PutAt(drop, place);
        drop.layerInteraction->SetSnapTarget(place);
        manager->Get<CellConflictSolver>()->SolveNewEntity(drop);
        return true;
    }
    return false;
}

// Keepers pass their names on.
void MergeController::Introduce(const MergeSpawnResult& spawn, const MergeResult& result) {
    auto name = result.usedNames.begin();
    for (GameEntity* drop : spawn.fullDrop)
        if (name != result.usedNames.end() && drop->description.canHaveName)
            manager->Get<EntityMetaDataController>()->ApplyName(*drop, *name++, result.namedByChance);
    DropsAppearedEvent.Raise(spawn);
}

}  // namespace Game
