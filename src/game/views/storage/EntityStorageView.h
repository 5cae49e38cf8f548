#pragma once

#include "engine/animation/Tween.h"
#include "engine/core/Event.h"
#include "game/data/EntityType.h"
#include "game/views/entity/GameEntityViewComponent.h"

namespace Game {

class GameEntityView;

// Shows in small what would come out of an entity next. Several kinds of things take turns, a second each.
class EntityStorageView : public GameEntityViewComponent, public ICarryContainer {
public:
    Ref<SceneObject> container;     // switched on only while there is something to show
    Vector2 size{0.5f};             // the box into which a thing is fitted, around the container
    Vector2 additionalShift{};      // of the thing's middle, from the container
    bool naturalTransform = false;  // a thing keeps its own size and place; keepers are fitted all the same
    float directionMultiplier = 1;  // -1 mirrors what is shown
    // True keeps the goods upright and at their size however the holder is scaled, turned or mirrored. False is for
    // holders whose goods are a part of their picture.
    bool staysLevel = true;
    FIELDS(EntityStorageView, container, size, additionalShift, naturalTransform, directionMultiplier, staysLevel)

    EntityType ShownType() const { return shown ? currentType : EntityType(); }

    void Clear(bool removePool) override;
    // The position of the thing that is shown, or was shown last.
    Vector3 GetPosition(const SceneObject& space) const override;
    Vector3 GetScale(const SceneObject& space) const override;

    void Subscribe() override;
    void Unsubscribe() override;
    void Reset() override;
    void CheckAssertions() const override;
    void OnEnabled() override;

private:
    void UpdateContent();
    Routine Cycle(EntityTypeList types);
    void ShowView(EntityType type);
    GameEntityView& MakeView(EntityType type) const;
    void UpdateMaterial() const;
    void RestoreContainerTransform() const;

    EntityTypeList content;  // each once
    OrderedMap<EntityType, Ref<GameEntityView>> pool;
    EntityType currentType;
    Ref<GameEntityView> shown;
    Tween appearance;
    float appeared = 1;  // the scale of the goods, which rises from 0 when they change
};

}  // namespace Game
