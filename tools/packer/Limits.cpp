#include "tools/packer/Limits.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "engine/data/Text.h"
#include "engine/data/Types.h"

namespace Pack {
namespace {

struct Range {
    double least, most;
    std::string_view words;
};

constexpr double infinity = std::numeric_limits<double>::infinity();
constexpr Range any{-infinity, infinity, ""}, minusOneOrMore{-1, infinity, "-1 or more"},
    zeroOrMore{0, infinity, "0 or more"}, aboveZero{std::numeric_limits<double>::min(), infinity, "more than 0"},
    aboveOne{1 + std::numeric_limits<double>::epsilon(), infinity, "more than 1"},
    anHour{3'600'000, infinity, "an hour or more, in milliseconds,"},
    upToADay{3'600'000, 86'400'000, "from an hour to a day, in milliseconds,"},
    upToADayOfSeconds{1, 86'400, "more than 0, and up to a day, in seconds,"},
    upToAWeek{0, 604'800, "up to a week, in seconds,"}, upToACentury{0, 36'500, "up to a hundred years, in days,"},
    tenSeconds{10, infinity, "ten seconds or more"}, anHourOfMinutes{60, infinity, "an hour or more, in minutes,"},
    minuteOfTheDay{0, 1439, "from 0 to 1439"}, share{0, 1, "from 0 to 1"}, percent{0, 100, "from 0 to 100"};

// For a list, it holds for each of its numbers.
struct Limit {
    std::string_view record;
    Range range;
    std::string_view columns;
};

constexpr Limit limits[] = {
    {"AppConfig", aboveZero, "energyInGems gemsToStonesRate"},
    {"AppConfig", upToADayOfSeconds, "energyReplenishSS"},
    {"AppConfig", minuteOfTheDay, "gameDayStartOffsetMinutes"},
    {"AppConfig", aboveOne, "gemsToCoinsRate"},  // a gem is never as cheap as a coin
    {"BattlePassStageConfig", aboveZero, "skippingCost"},
    {"CurrencyConfig", aboveZero, "exchangePrice"},
    {"DailyRewardsConfig", upToADay, "timeGapBetweenRewards"},
    {"DoubleMergeConfigCsvParser", share,
     "dm_probability dm_merge5_probability dm_merge3_probability dm_free_probability"},
    {"DoubleMergeConfigCsvParser", aboveZero, "double_merge_lifetime"},
    {"EntityDescriptionCsvRow", share,
     "double_merge_probability dm_merge5_probability dm_merge3_probability dm_free_probability"},
    {"EntityDescriptionCsvRow", aboveZero,
     "rest_place_beds_count rain_amount butterfly_harvest_count experience_amount harvest_to_revive"},
    {"EntityDescriptionCsvRow", upToADayOfSeconds, "rest_place_time"},
    {"EntityDescriptionCsvRow", upToAWeek, "manufacture_interval grow_time production_time"},
    {"EntityDescriptionCsvRow", percent, "upgrade_sale_probability upgrade_sale_first_probability"},
    {"EventChestsSaleConfig", anHour, "freeProductTimeout"},
    {"EventCommonConfigParser", upToACentury, "duration announcementDuration"},
    {"EventCommonConfigParser", any, "notificationOffsetSoon notificationOffsetStart notificationOffsetEnd"},
    {"GameLevelConfigRecord", any, "index"},
    {"GameLevelConfigRecord", minusOneOrMore, "time_chest_level"},
    {"GameLevelConfigRecord", tenSeconds, "challenge_time"},
    {"HarvestFreeBehaviorConfig", {-1, 1, "from -1 to 1"}, "C"},
    {"HarvestFreeBehaviorConfig", aboveZero, "B"},
    {"LocationEventShopProductConfig", aboveZero, "prices"},
    {"ProductCsvParser", percent, "discount"},
    {"SaleRow", anHourOfMinutes, "duration"},
    {"SaleRow", aboveZero, "days_interval"},
    {"TimeChestsConfig", aboveZero, "minutePrice maxChests"},
};

const Range& RangeOf(std::string_view record, std::string_view column) {
    for (const Limit& limit : limits)
        if (limit.record == record && std::ranges::count(Split(limit.columns, ' '), column)) return limit.range;
    return zeroOrMore;
}

}  // namespace

void CheckLimit(std::string_view record, std::string_view column, std::string_view text) {
    const Range& range = RangeOf(record, column);
    for (const std::string_view part : Split(text, ',')) {
        double number = 0;
        const char* end = part.data() + part.size();
        const auto [rest, error] = std::from_chars(part.data(), end, number);
        if (error == std::errc() && rest == end && (number < range.least || number > range.most))
            throw DataError(fmt::format("{} is expected", range.words));
    }
}

}  // namespace Pack
