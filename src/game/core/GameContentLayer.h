#pragma once

#include <functional>

#include "game/core/LazyEntity.h"
#include "game/data/EntityLists.h"

namespace Game {

class EntityFilter;
class GameManager;
class IGameEntitySystem;
struct EntitiesState;
struct MistGenerator;

// A controller of the world that may refuse things a place. Who spawns them then treats that place as taken.
class IEntityCreationLocker {
public:
    virtual bool MayCreateEntityAt(EntityType type, Cell cell) const = 0;

protected:
    ~IEntityCreationLocker() = default;
};

// The register of a world's entities: all are created here, found here, and struck off here when they remove
// themselves. Ground entities that a save or design has under closed mist are not created until that mist opens.
//
// A start may run on content that lacks what the player got with another. Such entities are not created either: they
// wait in the save, as they are, for the next start that knows them.
class GameContentLayer : public Orvalib::BaseComponent {
public:
    struct State {
        OrderedMap<std::string, EntityType> map;  // by id
        std::vector<LazyEntity> homeless;         // the player's, but without a place of their own

        FIELDS(State, map, UnlessDefault(homeless))
    };
    using EntityCallback = std::function<void(GameEntity& entity)>;

    // Off the board: where entities wait that are stored, or not yet placed.
    static constexpr Cell buffer{0, 0, -1};

    explicit GameContentLayer(GameManager& manager) : manager(manager) {}

    // None for a type that the catalogue lacks. It does not look whether the cell is free: EntityCreator does.
    // `preInitialize` gets the entity with its components and its place, before any system has heard of it.
    GameEntity* Create(EntityType type, Cell cell, const EntityCallback& preInitialize = {});
    // False if an IEntityCreationLocker of this world refuses.
    bool MayCreateAt(EntityType type, Cell cell) const;
    // Creates all on one cell. The result has a null for each that could not be created.
    Entities Create(const std::vector<EntityType>& types, Cell cell);

    GameEntity* GetEntity(std::string_view id) const;
    // All entities, in the order of their creation.
    Entities GetEntities() const { return children; }
    Entities GetEntities(EntityType type) const { return entitiesByType[type]; }
    Entities GetEntities(EntityChainId chain) const;
    Entities GetEntities(const std::function<bool(const GameEntity&)>& accepts) const;
    GameEntity* TryFindGameEntity(const EntityFilter& filter) const;
    template <class T>
    std::vector<T*> GetItems(const std::function<bool(const T&)>& accepts = {}) const;

    int Count() const { return static_cast<int>(children.size()); }
    bool HasEntities(EntityType type) const { return entitiesByType.Count(type) > 0; }
    bool HasEntities(EntityChainId chain) const;
    // Entities that only show above the mist are not counted; the second function also skips those on dry ground.
    int EntitiesCount(EntityType type) const;
    int HealedEntitiesCount(EntityType type) const;

    // Removes every entity, the last one first.
    void Clear();
    // The systems have their saved components by now. Entities without a saved place are left out.
    void SetState(const State& state, const EntitiesState& entities);
    // Hidden entities are left out: the next load takes those from the world's design.
    State GetState() const;
    // Those that wait for other content, by id.
    const OrderedMap<std::string, EntityType>& UnknownEntities() const { return unknownEntities; }

    // Takes the items out that the catalogue lacks, and keeps them among the homeless.
    void SetUnknownAside(std::vector<LazyEntity>& items);
    // Packs those of the homeless that the catalogue has into one orb.
    void HandOutHomeless();

    void ReleaseEntitiesHiddenByMist(const MistGenerator& generator);
    // Creates one hidden entity before its mist opens.
    GameEntity* TryCreateAboveMist(std::string_view id);

    // Set by the controller that keeps containers: creates an orb with these items in it. In a world without one, what
    // finds no place stays where it is.
    std::function<GameEntity*(EntityType orbType, const std::vector<LazyEntity>& items, Cell cell)> packIntoOrb;
    // For the editor: loading hides nothing and leaves nothing out.
    bool loadsEverything = false;

    Event<GameEntity&> EntityRestoredEvent;  // it comes from a save or out of the mist, and is created next
    Event<GameEntity&> EntityCreatedEvent;
    Event<GameEntity&> EntityCreatedLateEvent;  // right after it
    Event<GameEntity&> EntityRemovedEvent;
    // Raised when a spawned batch held heal or money, which never stand on the board: the amount, and the cell it comes
    // from.
    Event<int, Cell> HealSpawnedEvent;
    Event<const std::string&, int, Cell> CurrencySpawnedEvent;

private:
    friend class GameEntity;
    friend class IGameEntitySystem;

    GameEntity* GetEntityEvenIfUnfinished(std::string_view id) const;
    std::string GetNextId() const;
    const std::vector<IGameEntitySystem*>& SystemsFor(const EntityDescription& description);
    GameEntity* Build(EntityType type, std::string id, bool restored);
    void Initialize(GameEntity& entity, bool restored);
    GameEntity* Restore(const std::string& id, EntityType type);
    void RestoreOrHide(const std::string& id, EntityType type, const EntitiesState& entities);
    void OnEntityRemoved(GameEntity& entity);

    GameManager& manager;
    Entities children;
    // Cache of the systems that handle each type, kept only while a world loads.
    std::optional<OrderedMap<EntityType, std::vector<IGameEntitySystem*>>> systemsOfType;
    std::vector<Ref<GameEntity>> unfinished;  // built, but not yet initialised
    OrderedMap<std::string_view, GameEntity*> entitiesById;
    EntitiesByTypeList<GameEntity*> entitiesByType;
    OrderedMap<EntityChainId, Entities> entitiesByChain;
    OrderedMap<std::string, EntityType> hiddenEntities, unknownEntities;
    std::vector<LazyEntity> homeless;
    OrderedMap<std::string, std::vector<std::string>> hiddenByMist;  // ids, by the id of the mist's entity
};

template <class T>
std::vector<T*> GameContentLayer::GetItems(const std::function<bool(const T&)>& accepts) const {
    std::vector<T*> items;
    for (const GameEntity* entity : children)
        if (T* item = entity->Get<T>(); item && (!accepts || accepts(*item))) items.push_back(item);
    return items;
}

}  // namespace Game
