#include "tools/packer/Limits.h"

#include <algorithm>
#include <charconv>

#include "engine/data/Text.h"

namespace Pack {
namespace {

enum class Least { Zero, AboveZero };

// For a list, it holds for each of its numbers. Fields that are missing here take any number.
struct Limit {
    std::string_view record;
    Least least;
    std::string_view fields;
};

constexpr Limit limits[] = {
    {"AppConfig", Least::AboveZero, "energyReplenishSS energyInGems gemsToCoinsRate gemsToStonesRate"},
    {"AppConfig", Least::Zero, "keepersWakeUpCost randomFillCount randomFillInterval"},
    {"AppRaterConfig", Least::Zero,
     "skipDelays minGameDay minLevelsProgress triggerNewKeeperLevelDelay triggerKeyObjectRestoredDelay "
     "triggerPTMistClearedDelay triggerHighComboDelay triggerMistClearedDelay triggerEPClaimedDelay"},
    {"BattlePassStageConfig", Least::AboveZero, "skippingCost"},
    {"CurrencyConfig", Least::AboveZero, "exchangePrice"},
    {"CurrencyConfig", Least::Zero, "startValue maxValue"},
    {"DoubleMergeConfig", Least::Zero, "additionalLifetime warningTime"},
    {"EntityDescriptionCsvRow", Least::Zero,
     "sell_price unlock_price revive_price double_merge_sell_price double_merge_buy_price"},
    {"EventChestsSaleConfig", Least::Zero, "freeProductTimeout"},
    {"GameLevelConfigRecord", Least::Zero,
     "price replays_count random_fill_count coins_for_level_quantity gems_for_level_quantity"},
    {"LocationEventShopProductConfig", Least::AboveZero, "prices"},
    {"TimeChestsConfig", Least::AboveZero, "minutePrice maxChests"},
    {"WikiRewardsConfig", Least::Zero, "minReward maxReward distribution"},
};

}  // namespace

void CheckLimit(const RecordInfo& record, std::string_view field, std::string_view text) {
    double number = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), number).ec != std::errc()) return;
    for (const Limit& limit : limits) {
        if (limit.record != record.name || !std::ranges::count(Split(limit.fields, ' '), field)) continue;
        if (limit.least == Least::AboveZero && number <= 0) throw DataError("more than 0 is expected");
        if (number < 0) throw DataError("0 or more is expected");
    }
}

}  // namespace Pack
