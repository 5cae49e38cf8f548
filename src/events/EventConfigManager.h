#pragma once

#include "app/assets/AssetType.h"
#include "engine/core/Clock.h"
#include "framework/modules/BaseAppModule.h"
#include "game/data/GameCondition.h"

namespace App {

struct EventCommonConfig {
    bool HasDate() const { return startTime.value > 0; }

    std::string eventId;
    ServerMoment startTime;       // without one, it begins for each player when the conditions are met
    ServerMoment startTimeLimit;  // from then on, an event with a start time no longer begins
    std::int64_t duration = 0, announcementDuration = 0;  // milliseconds
    bool alwaysShowWidget = false;
    std::vector<int> notificationOffsetSoon, notificationOffsetStart, notificationOffsetEnd;  // days
};

struct EventConfig {
    int RequiredLifeForce() const;  // 0 without such a condition

    EventCommonConfig common;
    std::vector<Game::GameCondition> startConditions;
};

// A row of "EventConfigCommonCSV", in dates and days.
struct EventCommonConfigParser {
    // Throws DataError for a date or an offset that is none. A date without a zone is the device's local time.
    EventCommonConfig ToConfig() const;

    std::string eventId, startTime, startTimeLimit;
    int duration = 0, announcementDuration = 0;
    bool alwaysShowWidget = false;
    std::string notificationOffsetSoon, notificationOffsetStart, notificationOffsetEnd;  // days, between commas

    FIELDS(EventCommonConfigParser, eventId, startTime, startTimeLimit, duration, announcementDuration,
           alwaysShowWidget, notificationOffsetSoon, notificationOffsetStart, notificationOffsetEnd)
};

// A row of "EventStartConditionsCSV".
struct EventStartConditionParser {
    std::string eventId, action, filter;
    int count = 0;

    FIELDS(EventStartConditionParser, eventId, action, filter, count)
};

// When live events take place, and what a player needs for them: content/tables/events.yaml.
class EventConfigManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    EventConfigManager() {
        UseTables(AssetType::EventConfigCommonCSV, &EventConfigManager::AddCommonTable);
        UseTables(AssetType::EventStartConditionsCSV, &EventConfigManager::AddConditions);
    }

    const OrderedMap<std::string, EventConfig>& Configs() const { return configs; }

    // A later row replaces that of the same event. A table with a bad date or offset is logged and gives no row at
    // all.
    void AddCommonTable(std::string_view csv, std::string_view asset);

private:
    void AddConditions(std::string_view csv, std::string_view asset);

    OrderedMap<std::string, EventConfig> configs;
};

// What a map by event id holds for an event; an empty value for one that it lacks.
template <class Value>
const Value& OfEvent(const OrderedMap<std::string, Value>& map, std::string_view eventId) {
    static const Value none{};
    const Value* found = map.Find(eventId);
    return found ? *found : none;
}

}  // namespace App
