#pragma once

#include "game/merge/MergeCombination.h"

namespace Game {

class MergeRules;
class ContentLayerController;
class EntitiesLockObserver;
class GameManager;
class MergeController;

// Finds the group that merges with an entity, and works out what it gives. Rebuilding a group allocates nothing once
// its lists have been that long.
class MergeCombinationHandler {
public:
    MergeCombinationHandler(GameManager& manager, const EntitiesLockObserver& dependencies);

    // None for an entity that cannot lead a merge now. A group that is too small to merge is still returned.
    std::optional<MergeCombination> TryCreateCombination(GameEntity& entity, MergeType type);
    // Builds the group anew around the place where the target lands.
    void UpdateCombination(MergeCombination& combination, MergeType type);

    // The merge rules of the type, unless the player wants keepers to merge in fives only.
    const MergeRules& GetActualRules(const EntityDescription& description) const;
    // Applies the setting that things merge only when one is put down on top of another, where that can be done.
    bool CheckForOverlap(const MergeCombination& combination) const;

    // Fills in the combination's result, rolling its drops.
    void CalculateResult(MergeCombination& combination) const;
    // Where the merge is shown. For an entity dropped on dry ground, that is the first member on healed ground.
    Cell CalculateAnimationRoot(const MergeCombination& combination) const;

private:
    const ContentLayerController& LayerOf(const MergeCombination& combination) const;
    bool IsPutBesideSleepers(const MergeCombination& combination) const;
    bool MayJoin(const MergeCombination& combination, const GameEntity& entity) const;
    FieldArea AreaOf(const GameEntity& entity) const;
    void Join(MergeCombination& combination, GameEntity& entity) const;
    void CollectOverlap(MergeCombination& combination) const;
    void CollectNeighbours(MergeCombination& combination, std::size_t areaBegin);

    GameManager& manager;
    const MergeController& controller;
    const EntitiesLockObserver& dependencies;

    std::uint64_t search = 0;  // members of the group being built bear this number
    Cells areas;               // a stack: the cells from which each level of the search goes on
};

}  // namespace Game
