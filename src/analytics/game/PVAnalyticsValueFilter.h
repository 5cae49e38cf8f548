#pragma once

#include <vector>

#include "analytics/AnalyticsValue.h"

// What the things of the game become in an event. AnalyticsValue finds these by the type's namespace; a new type
// declares its own beside itself.
namespace Game {

class GameEntity;
struct EntitiesListDescription;
struct EntityChainId;
struct EntityType;
struct GameQuestData;
struct GameStageConfig;
struct LazyEntity;
struct MistGenerator;
struct RestPlaceResident;

Orvalib::AnalyticsValue ToAnalytics(const EntityType& type);      // its id
Orvalib::AnalyticsValue ToAnalytics(const EntityChainId& chain);  // its id
// {type, level, cell}; on the ground the cell is where it belongs, not where it is on its way.
Orvalib::AnalyticsValue ToAnalytics(const GameEntity& entity);
// Each a list of {type, count}, with each type once.
Orvalib::AnalyticsValue ToAnalytics(const EntitiesListDescription& entities);
Orvalib::AnalyticsValue ToAnalytics(const std::vector<EntityType>& types);
Orvalib::AnalyticsValue ToAnalytics(const std::vector<LazyEntity>& pack);
Orvalib::AnalyticsValue ToAnalytics(const MistGenerator& mist);          // the force that it still asks for
Orvalib::AnalyticsValue ToAnalytics(const RestPlaceResident& resident);  // {entityId, restTimeLeft}
Orvalib::AnalyticsValue ToAnalytics(const GameQuestData& quest);         // {action, filter, count}
// {id, name, index, levelType, eventId, levelGoal}, each where it has one.
Orvalib::AnalyticsValue ToAnalytics(const GameStageConfig& stage);

}  // namespace Game

namespace App {

class Reward;

Orvalib::AnalyticsValue ToAnalytics(const Reward& reward);                // {level, content}
Orvalib::AnalyticsValue ToAnalytics(const std::vector<Reward>& rewards);  // a list of {content, count}

}  // namespace App
