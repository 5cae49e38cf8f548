#pragma once

#include "engine/core/OwnerMap.h"
#include "game/merge/MergeCombination.h"

namespace Game {

class GameManager;
class MergePhantomFx;

// While a lesson waits for a merge, shows ghosts of the missing things gliding to the group that lacks them. They hide
// while the player drags, and after a merge of the type. It ends with Shutdown, or with its own end.
class MergePhantomAnimator {
public:
    // A lesson may name the group by its cells, and the cell to which the ghosts glide.
    MergePhantomAnimator(GameManager& manager, EntityType entityType, Cells hardcodedCombinationCells = {},
                         Cell hardcodedCombinationRoot = {});
    MergePhantomAnimator(const MergePhantomAnimator&) = delete;
    ~MergePhantomAnimator() { Shutdown(); }

    void Shutdown();

private:
    struct Group {
        std::vector<Ref<GameEntity>> items;
        Cell rootCell{};
        bool mergeAvailable = false;
    };

    std::optional<Group> GroupAround(GameEntity& entity) const;
    std::optional<Group> FixedGroup(Cell root) const;
    std::optional<Group> BestGroup() const;
    bool FixedGroupStands() const;
    void Restart();
    void Stop();

    GameManager& manager;
    const EntityType entityType;
    const Cells hardcodedCombinationCells;
    const std::optional<Group> hardcodedCombination;
    std::vector<Ref<MergePhantomFx>> fxAnimations;  // the first has the hand
    Contribution hand;
    Subscriptions subscriptions;
};

}  // namespace Game
