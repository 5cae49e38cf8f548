#pragma once

#include <span>

#include "game/core/components/MergeComponents.h"
#include "game/data/EntityLists.h"
#include "game/data/FieldArea.h"

namespace Game {

// forward: put down on its like; auto: put down beside it; chain: begun by the drop of a merge; book: asked for by
// type and count.
enum class MergeType { forward, automatic, chain, book };
constexpr const char* EnumText(MergeType) { return "forward, auto, chain, book"; }

// What a group turns into.
struct MergeResult {
    Entities used;   // the first of the group
    Entities lefts;  // they fly along, and are put down again
    EntitiesListDescription drop;
    EntitiesListDescription bonusDrop;
    int healPower = 0;
    std::vector<std::string> usedNames;  // of keepers, by age: those that the player gave, or else those of chance
    bool namedByChance = false;
    bool success = false;
    Cell root{};  // where they all fly, and the first drop lands
    EntityType fromEntityType;
    int numMerges = 0;
};

// The same for those who count merges: by now the used entities are gone.
struct MergeResultInfo {
    Entities lefts;
    int usedCount = 0;
    const EntitiesListDescription& drop;
    const EntitiesListDescription& bonusDrop;
    int healPower = 0;
    std::vector<std::string> usedNames;
    bool success = false;
    Cell root{};
    const EntityDescription& fromEntityDescription;
    int numMerges = 0;
};

struct MergeSourceEntitiesInfo {
    Entities used;
    Entities lefts;
};

struct MergeSpawnResult {
    Entities fullDrop;  // the main drops, then the bonus
    Entities mainDrop;
    Entities bonusDrop;
};

// The equal entities around one of them: a merge that may happen. Whoever keeps it beyond a frame takes removed
// entities out of it.
struct MergeCombination {
    std::span<GameEntity* const> GetSecondaryEntities() const { return std::span(items).subspan(1); }
    Cells MergeArea() const;  // of all, each cell once
    // Keepers whom the player has named are used only when there are no others, or if one is the target.
    void PutNamedLast();
    int Count() const { return static_cast<int>(items.size()); }

    GameEntity* target = nullptr;
    MergeType mergeType = MergeType::forward;
    Entities items;  // the target, then the others as they were found; a merge uses them from the front

    Cell rootCell{};       // where the target is, or lands
    FieldArea targetArea;  // there
    Cells rootArea;        // of the target and those under it
    Cells secondaryCells;  // of all but the target; a cell that two of them share is there twice

    bool allowAutoMerge = false;
    bool inAir = false;
    bool mergeAvailable = false;  // enough for the rules of the type
    bool mergeAllowed = false;    // and for the player's settings

    MergeResult result;
};

}  // namespace Game
