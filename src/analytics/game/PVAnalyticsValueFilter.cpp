/*
 * Turns things of the game into the values that analytics events carry. Each ToAnalytics overload
 * gives a single value, a list or a named record, and a field that is itself a thing of the game
 * is converted by the overload for its own type. Forms that mean the same, such as a vector of
 * types or a pack, are first brought to one description and share its conversion.
 */
#include "analytics/game/PVAnalyticsValueFilter.h"

#include "game/core/components/EntitySource.h"
#include "game/core/components/KeeperComponents.h"
#include "game/core/components/LandComponents.h"
#include "game/designs/GameLevelConfig.h"
#include "game/designs/GameWorldConfig.h"
#include "game/player/Reward.h"

using Orvalib::AnalyticsValue;
using Record = AnalyticsValue::Record;

namespace Game {
namespace {

AnalyticsValue GoalOf(const GameLevelConfig& level) {
    const GameQuestData* goal = level.Goal();
    // Goal gives null for a level without one; the result is then a default value, not a map with
    // blank entries.
    return goal ? AnalyticsValue::Map{{"action", goal->action}, {"item", goal->filter}} : AnalyticsValue();
}

}  // namespace

AnalyticsValue ToAnalytics(const EntityType& type) { return type.typeId; }
AnalyticsValue ToAnalytics(const EntityChainId& chain) { return chain.value; }

AnalyticsValue ToAnalytics(const GameEntity& entity) {
    return Record{"EntityInfo", {{"type", entity.Type()}, {"level", entity.Level()}, {"cell", entity.Destination()}}};
}

AnalyticsValue ToAnalytics(const EntitiesListDescription& entities) {
    AnalyticsValue::List packs;
    for (const auto [type, count] : entities) packs.emplace_back(Record{"Pack", {{"type", type}, {"count", count}}});
    return packs;
}

AnalyticsValue ToAnalytics(const std::vector<EntityType>& types) {
    // Counting first brings equal types together: A, B, A becomes A with 2 and B with 1. The
    // return then converts the counted description through the overload above.
    EntitiesListDescription counted;
    counted.AddRange(types);
    return counted;
}

AnalyticsValue ToAnalytics(const EntityPack& pack) { return ToAnalytics(TypesOf(pack)); }

AnalyticsValue ToAnalytics(const MistGenerator& mist) { return mist.ForceLeft(); }

AnalyticsValue ToAnalytics(const RestPlaceResident& resident) {
    return Record{"ResidentInfo", {{"entityId", resident.guestId}, {"restTimeLeft", resident.RestTimeLeft()}}};
}

AnalyticsValue ToAnalytics(const GameStageConfig& stage) {
    // All six fields are set at the start, so every stage gives a record of the same shape. A
    // stage that is neither a level nor an event location keeps index 0 and the nulls.
    Record info{"StageInfo",
                {{"id", stage.id},
                 {"name", stage.title.id},
                 {"index", 0},
                 {"levelType", nullptr},
                 {"eventId", nullptr},
                 {"levelGoal", nullptr}}};
    if (const auto* level = dynamic_cast<const GameLevelConfig*>(&stage)) {
        info.fields["index"] = level->index;
        info.fields["levelType"] = level->GetStageType();
        info.fields["levelGoal"] = GoalOf(*level);
    } else if (const auto* location = dynamic_cast<const EventLocationConfig*>(&stage)) {
        // An event location is told by its eventId, so the name filled in above is taken back to
        // null.
        info.fields["name"] = nullptr;
        info.fields["eventId"] = location->eventId;
    }
    return info;
}

AnalyticsValue ToAnalytics(const GameQuestData& quest) {
    return Record{"QuestInfo", {{"action", quest.action}, {"filter", quest.filter}, {"count", quest.count}}};
}

}  // namespace Game

namespace App {

// One reward tells its level but not its amount; the list below does the opposite.
AnalyticsValue ToAnalytics(const Reward& reward) {
    return Record{"RewardInfo", {{"level", reward.level}, {"content", reward.entity}}};
}

AnalyticsValue ToAnalytics(const std::vector<Reward>& rewards) {
    AnalyticsValue::List list;
    // Equal contents are not added up here, unlike the packs: two rewards of the same entity stay
    // two entries.
    for (const Reward& reward : rewards)
        list.emplace_back(Record{"RewardNameAndCount", {{"content", reward.entity}, {"count", reward.amount}}});
    return list;
}

}  // namespace App
