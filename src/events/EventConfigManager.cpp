#include "events/EventConfigManager.h"

#include "app/AppManager.h"
#include "engine/data/IsoDateTime.h"
#include "framework/tables/CsvReader.h"
#include "framework/utils/TimeTools.h"
#include "game/actions/GameEvent.h"

using namespace Orvalib;

namespace App {
namespace {

ServerMoment ParseMoment(std::string_view text) {
    IsoDateTime date;
    date.FromText(text);
    const std::int64_t written = date.UnixMilliseconds();
    if (date.kind != IsoDateTime::Kind::Unspecified) return {written};
    const std::int64_t zone = TimeTools::GetUnixMilliseconds(TimeTools::ToLocalDateTime({written})) - written;
    return {written - zone};
}

std::vector<int> ParseOffsets(std::string_view text) {
    return Trim(text).empty() ? std::vector<int>() : ParseUtils::ToIntList(text);
}

}  // namespace

APP_MODULE(EventConfigManager, eventConfigManager)

int EventConfig::RequiredLifeForce() const {
    for (const Game::GameCondition& condition : startConditions)
        if (condition.action == Game::GameEvent::got_life_force) return condition.count;
    return 0;
}

EventCommonConfig EventCommonConfigParser::ToConfig() const {
    return {eventId,
            ParseMoment(startTime),
            ParseMoment(startTimeLimit),
            duration * TimeTools::DAY,
            announcementDuration * TimeTools::DAY,
            alwaysShowWidget,
            ParseOffsets(notificationOffsetSoon),
            ParseOffsets(notificationOffsetStart),
            ParseOffsets(notificationOffsetEnd)};
}

void EventConfigManager::AddCommonTable(std::string_view csv, std::string_view asset) {
    std::vector<EventCommonConfig> rows;
    try {
        for (const auto& row : CsvReader::Read<EventCommonConfigParser>(csv, asset)) rows.push_back(row.ToConfig());
    } catch (const DataError& error) {
        LogError("{}: {}", asset, error.what());
        rows.clear();
    }
    for (const EventCommonConfig& row : rows) configs[row.eventId].common = row;
}

void EventConfigManager::AddConditions(std::string_view csv, std::string_view asset) {
    for (const auto& row : CsvReader::Read<EventStartConditionParser>(csv, asset))
        configs[row.eventId].startConditions.push_back({row.action, row.filter, row.count});
}

}  // namespace App
