/*
 * Creates, registers, finds and removes the entities of one world. A new or restored entity first
 * goes through Build, where the systems give it its components, and then through Initialize, which
 * enters it in the lists and tells the listeners. Removal starts at the entity and ends in
 * OnEntityRemoved, which takes it out of those lists again. Loading sorts the saved ids into
 * entities made at once, ground entities held back under closed mist, and entities whose type the
 * content lacks.
 */
#include "game/core/GameContentLayer.h"

#include "engine/core/Frame.h"
#include "engine/core/Random.h"
#include "engine/core/ScopeExit.h"
#include "game/core/EntitiesState.h"
#include "game/core/GameSystem.h"
#include "game/core/board/LayerInteractionController.h"
#include "game/core/board/MistLayer.h"
#include "game/core/board/TerrainLayer.h"
#include "game/core/view/ViewComponent.h"
#include "game/data/EntityFactory.h"
#include "game/data/TechEntities.h"

namespace Game {
namespace {

// Ids have their own random source, so that creating an entity does not change the rolls of the rules.
struct EntityIds {
    Random random{Random::SeedFor("entity ids")};
};

// Calls one system and logs its exception, so that the other systems still hear of the entity.
void Tell(const char* what, const GameEntity& entity, const IGameEntitySystem& system, const auto& call) {
    try {
        call();
    } catch (const std::exception& error) {
        LogError("{} error with {} and controller {} :{}", what, entity.Object().name, ShortClassName(typeid(system)),
                 error.what());
    }
}

// Once this many items are kept, SetUnknownAside still takes unknown items out of the caller's
// list but adds no more to the homeless.
constexpr int mostHomeless = 1000;

// What the game's own code names may be missing in the catalogue all the same, such as "Empty".
bool IsKnown(EntityType type) {
    return EntityFactory::Current().ValidateType(type) || TechEntities::All().Contains(type);
}

// A glass dome is known when the twin in it is.
EntityType DecisiveType(const std::string& id, EntityType type, const EntitiesState& entities) {
    // The saved container names the type inside, and RestoreOrHide judges the dome by it. A dome
    // without such a saved state is judged by its own type.
    const DoubleMergeContainer* dome =
        type == TechEntities::DoubleMergeContainer ? entities.doubleMergeContainer.GetState(id) : nullptr;
    return dome ? dome->contentType : type;
}

// An entity without a view counts as out of the mist, so the counts also work in a world that is
// not shown.
bool IsOutOfTheMist(const GameEntity* entity) { return !entity->view || !entity->view->IsAboveMist(); }

}  // namespace

GameEntity* GameContentLayer::Create(EntityType type, Cell cell, const EntityCallback& preInitialize) {
    GameEntity* entity = Build(type, GetNextId(), false);
    if (!entity) return nullptr;
    // The place can be set only after Build, which fills the component pointers, and must be set
    // before Initialize, whose listeners may ask where the entity stands.
    entity->SetPosition(cell);
    entity->layerInteraction->SetSnapTarget(cell);
    if (preInitialize) preInitialize(*entity);
    Initialize(*entity, false);
    return entity;
}

bool GameContentLayer::MayCreateAt(EntityType type, Cell cell) const {
    // With no lockers in the world the answer is true.
    return std::ranges::all_of(manager.CreationLockers(), [&](const IEntityCreationLocker* locker) {
        return locker->MayCreateEntityAt(type, cell);
    });
}

Entities GameContentLayer::Create(const std::vector<EntityType>& types, Cell cell) {
    Entities created;
    for (const EntityType& type : types) created.push_back(Create(type, cell));
    return created;
}

// A game that starts from the same seed as the one that saved this world draws the same ids again.
std::string GameContentLayer::GetNextId() const {
    // Hidden and unknown entities are not in entitiesById, yet their ids are taken: a hidden one
    // is restored under its id later, and an unknown one is saved in the same map as the living.
    while (true) {
        std::string id = Frame::Current().Room<EntityIds>().random.Guid();
        if (!entitiesById.Contains(id) && !hiddenEntities.Contains(id) && !unknownEntities.Contains(id)) return id;
    }
}

const std::vector<IGameEntitySystem*>& GameContentLayer::SystemsFor(const EntityDescription& description) {
    // The cache exists only during SetState. At other times all systems are returned, without
    // asking HasComponent.
    if (!systemsOfType) return manager.EntitySystems();
    std::vector<IGameEntitySystem*>& systems = (*systemsOfType)[description.entityType];
    // An empty list means that this type has not been looked up yet during this load.
    if (systems.empty())
        std::ranges::copy_if(manager.EntitySystems(), std::back_inserter(systems),
                             [&](const IGameEntitySystem* system) { return system->HasComponent(description); });
    return systems;
}

// Gives null if the layer is disabled or the catalogue lacks the type. The result has its
// components but is in none of the public lists until Initialize has run.
GameEntity* GameContentLayer::Build(EntityType type, std::string id, bool restored) {
    if (!IsEnabled()) return nullptr;
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type);
    if (!description) {
        LogWarning("Cannot find {} entity description", type);
        LogWarning("Can't create entity {}", type);
        return nullptr;
    }

    std::string name;
    // The 4 is the length of " id:". A type name of 5 characters and an id of 36 need 45.
    name.reserve(type.ToString().size() + id.size() + 4);
    name.append(type.ToString()).append(" id:").append(id);
    GameEntity& entity = Object().AddChild(std::move(name)).Add<GameEntity>(std::move(id), *description, *this);
    // Until Initialize, GetEntityEvenIfUnfinished finds the entity only through this list.
    unfinished.push_back(&entity);
    for (IGameEntitySystem* system : SystemsFor(*description))
        Tell("OnEntityCreated", entity, *system, [&] { system->OnEntityCreated(entity, restored); });
    // The loop above has attached the components, so these shortcuts cannot be filled any earlier.
    entity.metaData = entity.Get<GameEntityMetaData>();
    entity.isometric = entity.Get<IsometricTransform>();
    entity.layerInteraction = entity.Get<LayerInteractionComponent>();
    return &entity;
}

// Registers the entity before telling anyone, so that a listener can already find it by id, type
// or chain. A restored entity raises EntityRestoredEvent and then the same two events as a new
// one.
void GameContentLayer::Initialize(GameEntity& entity, bool restored) {
    std::erase(unfinished, Ref(&entity));
    children.push_back(&entity);
    // The key is a view into the entity's own id, so this entry has to be removed before the
    // entity is destroyed.
    entitiesById[entity.id] = &entity;
    entitiesByType.Add(entity.Type(), &entity);
    entitiesByChain[entity.ChainType()].push_back(&entity);

    // A listener may remove the entity at once; the remaining listeners are then skipped.
    for (const GameEntity::Slot& slot : entity.components) {
        if (entity.destroyed) break;
        Tell("OnEntityInitialized", entity, *slot.system, [&] { slot.system->OnEntityInitialized(*slot.component); });
    }
    // Each event is checked separately, because a handler of the one before may have removed the
    // entity.
    if (restored && !entity.destroyed) EntityRestoredEvent.Raise(entity);
    if (!entity.destroyed) EntityCreatedEvent.Raise(entity);
    if (!entity.destroyed) EntityCreatedLateEvent.Raise(entity);
}

// Called by GameEntity::LeaveWorld. The systems hear of the removal while the entity is still in
// the lists, whereas EntityRemovedEvent comes after it has left them all. The components stay with
// the entity, so its view can still play an animation.
void GameContentLayer::OnEntityRemoved(GameEntity& entity) {
    for (const GameEntity::Slot& slot : entity.components) {
        IGameEntitySystem& system = *slot.system;
        Tell("OnEntityRemoved", entity, system, [&] { system.OnEntityRemoved(*slot.component); });
        system.Forget(*slot.component);
        system.OnForgotten(*slot.component);
    }
    std::erase(children, &entity);
    entitiesById.Remove(entity.id);
    entitiesByType.Remove(entity.Type(), &entity);
    std::erase(entitiesByChain[entity.ChainType()], &entity);
    EntityRemovedEvent.Raise(entity);
}

GameEntity* GameContentLayer::GetEntity(std::string_view id) const {
    GameEntity* const* entity = entitiesById.Find(id);
    return entity ? *entity : nullptr;
}

GameEntity* GameContentLayer::GetEntityEvenIfUnfinished(std::string_view id) const {
    // A Ref whose entity is gone is empty and is passed over.
    for (const Ref<GameEntity>& entity : unfinished)
        if (entity && entity->id == id) return entity.Get();
    return GetEntity(id);
}

Entities GameContentLayer::GetEntities(EntityChainId chain) const {
    const Entities* entities = entitiesByChain.Find(chain);
    return entities ? *entities : Entities();
}

Entities GameContentLayer::GetEntities(const std::function<bool(const GameEntity&)>& accepts) const {
    Entities found;
    std::ranges::copy_if(children, std::back_inserter(found), [&](GameEntity* entity) { return accepts(*entity); });
    return found;
}

GameEntity* GameContentLayer::TryFindGameEntity(const EntityFilter& filter) const {
    // The entity created first wins if several match.
    for (GameEntity* entity : children)
        if (filter.CheckEntity(entity->description)) return entity;
    return nullptr;
}

bool GameContentLayer::HasEntities(EntityChainId chain) const {
    const Entities* entities = entitiesByChain.Find(chain);
    // Removing the last entity of a chain leaves its empty list in the map, so finding a list is
    // not enough.
    return entities && !entities->empty();
}

int GameContentLayer::EntitiesCount(EntityType type) const {
    return static_cast<int>(std::ranges::count_if(entitiesByType[type], IsOutOfTheMist));
}

int GameContentLayer::HealedEntitiesCount(EntityType type) const {
    // One dry cell is enough to leave an entity out. Of three entities, one above the mist, one
    // with a dry cell among its four and one wholly on healed ground, only the last is counted.
    const auto looksDry = [this](Cell cell) { return manager.terrainLayer->VisuallyLockContent(cell); };
    return static_cast<int>(std::ranges::count_if(entitiesByType[type], [&](const GameEntity* entity) {
        const Cells area = LayerInteractionController::GetAreaInField(*entity).GetCells();
        return IsOutOfTheMist(entity) && std::ranges::none_of(area, looksDry);
    }));
}

// Each Remove takes the entity out of `children` by way of OnEntityRemoved, and that is what ends
// the loop. The last element is read anew every time, since listeners may change the list.
void GameContentLayer::Clear() {
    while (!children.empty()) children.back()->Remove();
    hiddenEntities.Clear();
    hiddenByMist.Clear();
    unknownEntities.Clear();
    homeless.clear();
}

void GameContentLayer::SetState(const State& state, const EntitiesState& entities) {
    Clear();
    systemsOfType.emplace();
    // Drops the cache however the load ends, also by an exception.
    const ScopeExit loaded([this] { systemsOfType.reset(); });
    // This has to follow Clear, which empties the homeless.
    homeless = state.homeless;
    // Mists come first, because they decide which other entities stay hidden.
    for (auto [id, type] : state.map)
        if (loadsEverything || type == TechEntities::Mist) Restore(id, type);
    // With loadsEverything the first pass has restored the whole map, and this one does nothing.
    for (auto [id, type] : state.map)
        if (!loadsEverything && type != TechEntities::Mist) RestoreOrHide(id, type, entities);
}

void GameContentLayer::RestoreOrHide(const std::string& id, EntityType type, const EntitiesState& entities) {
    const LayerInteractionComponent* place = entities.layerInteraction.GetState(id);
    if (!place || !entities.position.GetState(id)) return LogError("{} has no place, and is left out", type);
    // This check comes before the one for mist, because unknown entities are written into the next
    // save and hidden ones are not.
    if (!IsKnown(DecisiveType(id, type, entities))) {
        unknownEntities[id] = type;
        return;
    }

    // Use the snap target, not the position: the player may have been dragging the entity over the mist.
    const MistGenerator* mist = manager.mistLayer->TryGetMistGeneratorByCell(place->SnapTarget());
    // Flying entities are restored even over closed mist. If mist "m" covers "a" and "b",
    // hiddenByMist holds both ids under "m", while hiddenEntities holds the type of each under its
    // own id.
    if (place->LayerChild() && mist && !mist->opened) {
        hiddenByMist[mist->entity->id].push_back(id);
        hiddenEntities[id] = type;
    } else {
        Restore(id, type);
    }
}

// Keeps the saved id and, unlike Create, sets no place, since the place comes with the saved
// components. Gives null where Build does.
GameEntity* GameContentLayer::Restore(const std::string& id, EntityType type) {
    GameEntity* entity = Build(type, id, true);
    if (entity) Initialize(*entity, true);
    return entity;
}

GameContentLayer::State GameContentLayer::GetState() const {
    State state;
    for (const GameEntity* entity : children) state.map[entity->id] = entity->Type();
    // Without this, a save made on content that lacks these types would lose the entities for
    // good.
    for (const auto [id, type] : unknownEntities) state.map[id] = type;
    state.homeless = homeless;
    return state;
}

void GameContentLayer::SetUnknownAside(std::vector<LazyEntity>& items) {
    std::erase_if(items, [this](const LazyEntity& item) {
        if (IsKnown(item.type)) return false;
        LogWarning("Can't create entity {}", item.type);
        if (std::ssize(homeless) < mostHomeless) homeless.push_back(item);
        return true;
    });
}

void GameContentLayer::HandOutHomeless() {
    std::vector<LazyEntity> known, unknown;
    // A known type is not enough: an item whose id is still among the unknown entities stays
    // homeless too.
    for (const LazyEntity& item : homeless)
        (IsKnown(item.type) && !unknownEntities.Contains(item.id) ? known : unknown).push_back(item);
    // The list is shortened only when an orb was really made. Without packIntoOrb, or if it
    // returns null, everybody stays homeless.
    if (packIntoOrb && packIntoOrb(OrbType::Standard, known, {})) homeless = unknown;
}

void GameContentLayer::ReleaseEntitiesHiddenByMist(const MistGenerator& generator) {
    std::vector<std::string>* hidden = hiddenByMist.Find(generator.entity->id);
    if (!hidden) return;
    // The ids are moved out and the entry is removed before anything is restored, because Restore
    // raises events whose listeners may change these maps.
    const std::vector<std::string> ids = std::move(*hidden);
    hiddenByMist.Remove(generator.entity->id);

    LogWarning("Mist {} revealed {} entities", generator.name, ids.size());
    for (const std::string& id : ids) {
        // An id that is no longer hidden was created earlier by TryCreateAboveMist and must not be
        // made twice.
        if (const EntityType* type = hiddenEntities.Find(id)) Restore(id, *type);
        hiddenEntities.Remove(id);
    }
}

GameEntity* GameContentLayer::TryCreateAboveMist(std::string_view id) {
    const EntityType* type = hiddenEntities.Find(id);
    GameEntity* entity = type ? Restore(std::string(id), *type) : nullptr;
    // The id stays in hiddenByMist, where ReleaseEntitiesHiddenByMist later skips it. If creation
    // failed, the entity remains hidden and can be tried again.
    if (entity) hiddenEntities.Remove(id);
    return entity;
}

}  // namespace Game
