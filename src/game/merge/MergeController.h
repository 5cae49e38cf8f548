#pragma once

#include "game/core/GameSystem.h"
#include "game/core/LazyEntity.h"
#include "game/data/EntityFilter.h"
#include "game/data/formulas/DropFormula.h"
#include "game/merge/MergeCombinationHandler.h"
#include "game/merge/MergeDragHandler.h"

namespace Game {

class MergeRules;
class EntityAnimationAwaiter;
struct MergeAnimationConfig;

// For as long as a tutorial wants it, some types merge into something else.
class MergeOverrideRules {
public:
    std::string AddRule(EntityFilter from, DropFormula to);  // gives its id
    void RemoveRule(std::string_view id);
    // The formula of the oldest rule that matches the type, or none.
    const DropFormula* TryGetMergeFormula(EntityType type) const;

private:
    struct Rule {
        std::string id;
        EntityFilter from;
        DropFormula to;
    };

    std::vector<Rule> rules;
};

// Holds the members of a merge while they fly together, so that butterflies and alarm clocks choose other targets.
class MergeProcessEntityLock final : public IEntityLock {
public:
    explicit MergeProcessEntityLock(MergeController& controller);

    std::string AnalyticsName() const override { return "mergeProcess"; }
    Entities GetLockedEntities() const override;

    void Release(const Entities& entities);

private:
    std::vector<Ref<GameEntity>> lockedEntities;
    Subscriptions subscriptions;
};

// Merges equal entities into the next of their chain. The group flies to one cell and vanishes; its drops and its heal
// come out there. Several merges may run at a time; their members, and those of a group under the finger, are busy.
class MergeController : public GameSystem<Mergeable> {
public:
    bool IsMergeable(const GameEntity& entity) const { return HasItem(entity); }
    static bool IsMergeable(EntityType type);
    // The rules in force; none for a type that does not merge.
    const MergeRules* TryGetMergeRules(EntityType type) const;
    // Finds the group that the entity would merge with, and changes nothing.
    std::optional<MergeCombination> TryCreateCombination(GameEntity& entity);

    void TryMergeWithNearest(GameEntity& entity);
    // For the keeper book: merges so many of the entity's type, wherever they are.
    Routine MergeAny(Ref<GameEntity> entity, int count, const MergeAnimationConfig* animation = nullptr);
    // Does nothing unless the group may merge.
    void StartMergeCoroutine(MergeCombination combination, const MergeAnimationConfig* animation = nullptr);

    // The player's merge settings, on stages that apply them.
    static bool MergeOnlyByOverlap();
    static bool PreferMergeFive();
    static bool ChainMerge();

    MergeCombinationHandler& CombinationHandler() { return *combinationHandler; }
    MergeDragHandler& DragHandler() { return *dragHandler; }
    MergeProcessEntityLock& ProcessLock() { return *processLock; }

    GameControllerId Id() const override { return GameControllerId::Merge; }
    void Prepare() override;
    void Activate() override;
    void Deactivate() override;

    // Each merge raises these, in this order. All but the first and the last come in one frame.
    Event<const Entities&> MergeBeginEvent;
    Event<const MergeCombination&> MergeArrivedEvent;  // the group has flown together: the moment of its sound
    Event<const MergeSourceEntitiesInfo&> MergeBeforeRemoveEvent;
    Event<const MergeResultInfo&> MergeEvent;
    Event<const MergeSpawnResult&> DropsAppearedEvent;  // on the root, before they go to their cells
    Event<GameEntity&> MainDropPlacedEvent;             // left out when it goes into an orb
    Event<const MergeSpawnResult&> MergeSpawnEvent;     // the drops have landed and are free

    Event<GameEntity&> BookMergeEvent;  // a frame before the book merges it: the time to get it out of bed

    bool autoMerge = false;  // an entity put down beside its like merges too
    Cells NeighbourRules{{0, -1, 0}, {-1, 0, 0}, {0, 1, 0}, {1, 0, 0}};
    bool allowBookMerge = false;  // a scenario lets the book merge a keeper that is locked
    MergeOverrideRules OverrideRules;

    FIELDS(MergeController, autoMerge, NeighbourRules)

private:
    using Refs = std::vector<Ref<GameEntity>>;

    bool HasComponent(const EntityDescription& description) const override;
    void UpdateProperties(Mergeable& item, const EntityDescription& description) override;

    Routine MergeCoroutine(MergeCombination combination, const MergeAnimationConfig* animation);
    void ClearGround(const MergeCombination& combination);
    Routine MoveToRoot(Refs members, Cell root, const MergeAnimationConfig* animation);
    void CallOff(const Refs& members);
    MergeSpawnResult Consume(const MergeCombination& combination, bool forceHeal);
    MergeSpawnResult SpawnMergeResult(const MergeResult& result);
    std::vector<EntityAnimationAwaiter> Place(const MergeCombination& combination, const MergeSpawnResult& spawn,
                                              std::vector<LazyEntity> held);
    bool TakeRoot(GameEntity& drop, Cell root);
    void Introduce(const MergeSpawnResult& spawn, const MergeResult& result);
    void TryStartChainMerge(const Entities& lastMergeDrop, Cell root);

    EntitiesLockObserver dependencies;
    std::optional<MergeProcessEntityLock> processLock;
    std::optional<MergeCombinationHandler> combinationHandler;
    std::optional<MergeDragHandler> dragHandler;
};

}  // namespace Game
