#pragma once

#include "hints/TooltipConfig.h"

namespace App {

// A hint together with the type that it would point at.
struct PriorityItem {
    std::string tooltipId;
    InteractionTypes interactionType = InteractionTypes::None;
    Game::EntityChainId chainId;
    Game::EntityType entityType;

    FIELDS(PriorityItem, tooltipId, interactionType, chainId, entityType)
};

struct PriorityInfo {
    PriorityItem item;  // without a type
    int priorityMod = 0;

    FIELDS(PriorityInfo, item, priorityMod)
};

// Picks one of the hints that could be shown; the smallest value wins. It learns, for each hint and chain, what the
// player lets pass, and takes the interaction of its last pick again only when there is no other.
class TooltipPrioritizer {
public:
    struct Candidate {
        PriorityItem item;
        int basePriority = 0;
    };

    // The index of the chosen candidate. Of equal ones the first wins; one with the largest possible priority is never
    // chosen.
    std::optional<std::size_t> GetPriorityEntity(const std::vector<Candidate>& candidates);

    int GetPriority(const PriorityItem& item) { return Modifier(item); }
    void SetDefaultPriority(const PriorityItem& item);
    void SetLowerPriority(const PriorityItem& item);
    void SetUrgentPriority(const PriorityItem& item);

    std::vector<PriorityInfo> GetAllInfo() const;
    void InitWithSaveData(const std::vector<PriorityInfo>& infos);

private:
    int& Modifier(const PriorityItem& item) { return map[item.tooltipId][item.interactionType][item.chainId]; }

    OrderedMap<std::string, OrderedMap<InteractionTypes, OrderedMap<Game::EntityChainId, int>>> map;
    InteractionTypes lastUsedType = InteractionTypes::None;
};

}  // namespace App
