#include "hints/TooltipPrioritizer.h"

#include <limits>

#include "engine/core/Log.h"
#include "framework/utils/EnumTools.h"

using Orvalib::EnumTools::NameOf;

namespace App {

std::optional<std::size_t> TooltipPrioritizer::GetPriorityEntity(const std::vector<Candidate>& candidates) {
    constexpr std::int64_t never = std::numeric_limits<int>::max(), lastResort = never - 1;
    std::optional<std::size_t> best;
    std::int64_t bestValue = never;
    for (std::size_t i = 0; i < candidates.size(); ++i) {
        const auto& [item, basePriority] = candidates[i];
        const std::int64_t modifier = Modifier(item);
        const std::int64_t value = item.interactionType == lastUsedType ? lastResort : modifier + basePriority;
        if (value >= bestValue) continue;
        best = i;
        bestValue = value;
    }
    const PriorityItem pick = best ? candidates[*best].item : PriorityItem();
    lastUsedType = pick.interactionType;
    LogInfo("Most prioritized item: {} with pr {}", pick.entityType, bestValue);
    return best;
}

void TooltipPrioritizer::SetDefaultPriority(const PriorityItem& item) {
    Modifier(item) = 0;
    LogInfo("tip {}/{}/{}/{} was set to default", item.tooltipId, NameOf(item.interactionType), item.chainId.ToString(),
            item.entityType);
}

void TooltipPrioritizer::SetLowerPriority(const PriorityItem& item) {
    int& modifier = Modifier(item);
    if (modifier < std::numeric_limits<int>::max()) ++modifier;
    LogInfo("tip {} {} {} was lowered to {}", item.tooltipId, NameOf(item.interactionType), item.chainId.ToString(),
            modifier);
}

void TooltipPrioritizer::SetUrgentPriority(const PriorityItem& item) {
    Modifier(item) = std::numeric_limits<int>::min();
}

std::vector<PriorityInfo> TooltipPrioritizer::GetAllInfo() const {
    std::vector<PriorityInfo> infos;
    for (const auto [id, interactions] : map)
        for (const auto [interaction, chains] : interactions)
            for (const auto [chain, modifier] : chains) infos.push_back({{id, interaction, chain}, modifier});
    return infos;
}

void TooltipPrioritizer::InitWithSaveData(const std::vector<PriorityInfo>& infos) {
    for (const PriorityInfo& info : infos) Modifier(info.item) = info.priorityMod;
}

}  // namespace App
