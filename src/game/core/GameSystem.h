#pragma once

#include <optional>

#include "framework/utils/RandomUtility.h"
#include "game/core/BaseGameController.h"

namespace Game {

class EntityFilter;
class IGameSystemState;

// What the content layer and scenarios know of a GameSystem, whatever its component is.
class IGameEntitySystem : public BaseGameController {
public:
    // Locks the entities that the filter accepts, for this system only.
    void SetExternalLock(Owner responsible, const EntityFilter& filter);
    void RemoveExternalLocks(Owner responsible);
    // The external locks, for the system to add to its lock observers.
    IEntityLock* ExternalDependencies() { return &*externalDependencies; }

    // True from the entity's creation until this system has handled its removal.
    bool HasItem(const GameEntity& entity) const;

    // The type of the component, or none if it has no FIELDS.
    const TypeInfo* SavedType() const { return savedType; }

    // Overrides call these first.
    void LoadFrom(const GameWorldState& state) override;
    void SaveTo(GameWorldState& state) override;

protected:
    IGameEntitySystem(int kind, const TypeInfo* savedType) : kind(kind), savedType(savedType) {}

    // Whether entities of this type have the component.
    virtual bool HasComponent(const EntityDescription& description) const = 0;

    void PreInit(GameManager& manager) override;
    GameEntityComponent* ComponentOf(const GameEntity* entity) const;
    GameEntityComponent* ComponentOf(std::string_view id) const;

    std::vector<GameEntityComponent*> items;  // in the order in which they came

private:
    friend class GameContentLayer;
    template <class>
    friend class GameSystem;

    void OnEntityCreated(GameEntity& entity, bool restored);
    void Forget(GameEntityComponent& component);

    virtual std::unique_ptr<GameEntityComponent> Make() const = 0;
    virtual void Configure(GameEntityComponent& component, bool isNew) = 0;
    virtual void OnEntityInitialized(GameEntityComponent& component) = 0;
    virtual void OnEntityRemoved(GameEntityComponent& component) = 0;
    virtual void OnForgotten(GameEntityComponent& component) = 0;

    const int kind;
    const TypeInfo* const savedType;
    const IGameSystemState* loadedState = nullptr;
    std::optional<SmartEntityLocker> externalDependencies;
};

// The controller of one kind of component. It gives it to the entities that should have it, new or as it was saved,
// hears when they come and go, and saves it with the world if EntitiesState has a place for it.
template <class T>
class GameSystem : public IGameEntitySystem {
public:
    GameSystem() : IGameEntitySystem(GameEntity::KindOf<T>(), TypeIfSaved()) {}

    int NumItems() const { return static_cast<int>(items.size()); }
    T* GetItem(const GameEntity& entity) const { return static_cast<T*>(ComponentOf(&entity)); }
    T* GetItem(std::string_view id) const { return static_cast<T*>(ComponentOf(id)); }

    // Entities that `visit` adds are visited too. A visit that may remove entities must go backwards.
    void ForEach(auto visit) const {
        for (int i = 0; i < NumItems(); ++i) visit(Item(i));
    }
    void ForEachInverse(auto visit) const {
        for (int i = NumItems() - 1; i >= 0; i = std::min(i, NumItems()) - 1) visit(Item(i));
    }

    T* Find(auto accepts) const {
        for (int i = 0; i < NumItems(); ++i)
            if (accepts(Item(i))) return &Item(i);
        return nullptr;
    }
    T* FindInCell(Cell cell) const {
        return Find([cell](const T& item) { return item.entity->GetCell() == cell; });
    }
    T* FindRandom(auto accepts) const {
        const std::vector<T*> found = GetItems(accepts);
        return found.empty() ? nullptr : found[Orvalib::RandomUtility::Range(0, static_cast<int>(found.size()))];
    }

    std::vector<T*> GetItems(auto accepts) const {
        std::vector<T*> found;
        ForEach([&](T& item) {
            if (accepts(item)) found.push_back(&item);
        });
        return found;
    }
    std::vector<T*> GetItems() const {
        return GetItems([](const T&) { return true; });
    }

    Event<T&> ItemAddedEvent;
    Event<T&> ItemRemovedEvent;

protected:
    // Gives a component, new or loaded, what the description says. The entity may still lack its other components.
    virtual void UpdateProperties(T&, const EntityDescription&) {}
    // Called after UpdateProperties, for a new component only.
    virtual void SetInitialState(T&, const EntityDescription&) {}
    // Called when the entity has all its components and its place.
    virtual void OnItemAdded(T&) {}
    virtual void OnItemRemoved(T&) {}

private:
    static const TypeInfo* TypeIfSaved() {
        if constexpr (requires(const T& item) { item.DescribeFields(); }) return &typeOf<T>;
        else return nullptr;
    }

    T& Item(int index) const { return static_cast<T&>(*items[index]); }

    std::unique_ptr<GameEntityComponent> Make() const final { return std::make_unique<T>(); }
    void Configure(GameEntityComponent& component, bool isNew) final {
        UpdateProperties(static_cast<T&>(component), component.entity->description);
        if (isNew) SetInitialState(static_cast<T&>(component), component.entity->description);
    }
    void OnEntityInitialized(GameEntityComponent& component) final {
        OnItemAdded(static_cast<T&>(component));
        ItemAddedEvent.Raise(static_cast<T&>(component));
    }
    void OnEntityRemoved(GameEntityComponent& component) final { OnItemRemoved(static_cast<T&>(component)); }
    void OnForgotten(GameEntityComponent& component) final { ItemRemovedEvent.Raise(static_cast<T&>(component)); }
};

}  // namespace Game
