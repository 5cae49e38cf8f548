#pragma once

#include "engine/core/Event.h"
#include "framework/modules/BaseComponent.h"
#include "game/core/GameEntityComponent.h"
#include "game/data/Cell.h"
#include "game/data/EntityType.h"

namespace Game {

class GameContentLayer;
class IGameEntitySystem;
class ViewComponent;
struct EntityDescription;
struct GameEntityMetaData;
struct IsometricTransform;
struct LayerInteractionComponent;

// How the view of a removed entity leaves the board.
enum class DisappearType { Disappear, Purchase };

// Anything on the board: a flower, a keeper, an orb, a mist. It is an id, the description of its type, and one
// component for each of its abilities. The content layer makes it; who keeps it beyond a frame keeps a Ref.
class GameEntity : public Orvalib::BaseComponent {
public:
    GameEntity(std::string id, const EntityDescription& description, GameContentLayer& layer);

    EntityType Type() const { return type; }
    EntityChainId ChainType() const;
    int Level() const;
    UnixMoment CreationTime() const;

    // The position on the grid. Setting the cell keeps the altitude.
    Vector3 Position() const;
    void SetPosition(Vector3 position);
    Cell GetCell() const { return CellAt(Position()); }
    void SetCell(Cell cell);
    // Where it stands, or will once it has arrived: on the ground that is its snap target.
    Cell Destination() const;
    bool IsOnGround() const;  // else it flies, and takes no cells
    Vector3 WorldPosition() const { return Object().localPosition; }

    // Its component of exactly this class, or none. Components stay with a removed entity for as long as it is seen.
    template <class T>
    T* Get() const {
        const Slot* slot = Find(KindOf<T>());
        return slot ? static_cast<T*>(slot->component.get()) : nullptr;
    }

    // Both remove the entity from the world at once, and do nothing a second time. Its view may linger for an
    // animation.
    void Remove();
    void RemoveWithAnimation(DisappearType type = DisappearType::Disappear);

    const std::string id;  // unique in its world, and the same after loading
    const EntityDescription& description;
    bool destroyed = false;  // it has left the world

    // Every entity has these three, and a view if the world is shown and its description names one.
    GameEntityMetaData* metaData = nullptr;
    IsometricTransform* isometric = nullptr;
    LayerInteractionComponent* layerInteraction = nullptr;
    ViewComponent* view = nullptr;

    Event<GameEntity&> BeforeRemoveEvent;
    Event<GameEntity&> RemoveEvent;             // the systems and the layer have let go of it
    Event<GameEntity&> ReadyToBeDisposedEvent;  // its object is destroyed next
    // With a listener, the object is kept for it to use again: switched off, and from the end of the frame, when this
    // is raised, without components.
    Event<GameEntity&> DisposedEvent;

private:
    friend class GameContentLayer;
    friend class IGameEntitySystem;
    template <class>
    friend class GameSystem;

    struct Slot {
        int kind;
        IGameEntitySystem* system;  // none once the system has let go
        std::unique_ptr<GameEntityComponent> component;
    };

    template <class T>
    static int KindOf() {
        return TypeIndex<GameEntityComponent>::Of<T>();
    }
    const Slot* Find(int kind) const {
        for (const Slot& slot : components)
            if (slot.kind == kind) return &slot;
        return nullptr;
    }

    bool LeaveWorld();
    void Dispose();
    Routine HandBack();

    GameContentLayer& layer;
    const EntityType type;
    std::vector<Slot> components;  // in the order of their systems
    bool leaving = false;
};

// Always a copy, so that going through it may create and remove entities. Those removed meanwhile say `destroyed`.
using Entities = std::vector<GameEntity*>;

}  // namespace Game
