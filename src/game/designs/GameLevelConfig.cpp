/*
 * Reads the chains that rain onto a won level from text, works out a level's price and goal, and
 * checks its config against the catalogue. Validate looks at the rewards and the time chest of
 * each level, and at the races only for a time level.
 */
#include "game/designs/GameLevelConfig.h"

#include "engine/data/Text.h"
#include "game/data/EntityFactory.h"
#include "game/data/PVAssert.h"
#include "game/data/TechEntities.h"
#include "game/designs/GameWorldConfig.h"

namespace Game {
namespace {

// The number at the end of TimeChest_0_2; none when the catalogue has no time chest.
std::optional<int> HighestTimeChestLevel() {
    std::optional<int> highest;
    for (auto [type, description] : EntityFactory::Current().Descriptions()) {
        const std::string& id = type.ToString();
        if (!TechEntities::IsTimeChest(type)) continue;
        // Takes the number after the last underscore, 2 for TimeChest_0_2; a tail that is no
        // number counts as 0. An empty optional is less than a filled one, so the first chest
        // found replaces it.
        highest = std::max(highest, std::optional(TryParseInt(id.substr(id.rfind('_') + 1)).value_or(0)));
    }
    return highest;
}

}  // namespace

void FillLevelConfig::AddChains(std::string_view text) {
    // The pieces below are views into this string, so it has to stay alive through the loop.
    const std::string bare = ReplaceAll(text, " ", "");
    for (const std::string_view piece : Split(bare, ',')) {
        const std::vector<std::string_view> parts = Split(piece, ':');
        if (parts.size() != 3) continue;
        const std::optional<int> min = TryParseInt(parts[1]), max = TryParseInt(parts[2]);
        if (min && max) chains.push_back({EntityChainId(parts[0]), *min, *max});
    }
}

App::Price GameLevelConfig::GetPrice(int attempts, int wins) const {
    // With the flag set, one attempt and no win give a price of 0 energy. The first attempt, and
    // those after a win, cost the initial price.
    const bool free = freeFurtherPrice && attempts > 0 && wins == 0;
    return free ? App::Price(App::CurrencyType::Energy, 0) : initialLevelPrice;
}

const GameQuestData* GameLevelConfig::Goal() const {
    return World() && !World()->mainQuest.quests.empty() ? &World()->mainQuest.quests.back() : nullptr;
}

void GameLevelConfig::Validate() const {
    rewardEntities.Validate(id + ".rewardEntities");
    firstTimePossibleRewards.Validate(id + ".firstTimePossibleRewards");
    possibleRewards.Validate(id + ".possibleRewards");
    replaysRewards.Validate(id + ".replaysRewards");
    if (questRewards) questRewards->Validate(id + ".questRewards");

    const std::optional<int> highest = HighestTimeChestLevel();
    // An empty `highest` compares below every number, so the check fails when the catalogue has no
    // time chest.
    PVAssert::IsTrue(highest >= timeChestLevel, fmt::format("{}: invalid time chest level ({} > {})", id,
                                                            timeChestLevel, highest ? std::to_string(*highest) : ""));
    if (!IsTimeLevel()) return;

    const auto& [timers, challengeRewards, products] = timeLevelConfig;
    PVAssert::IsTrue(timers.size() == MAX_TIME_LEVEL_COMPLETIONS,
                     fmt::format("{}: cannot have more or less then {} timer values", id, MAX_TIME_LEVEL_COMPLETIONS));
    PVAssert::IsTrue(challengeRewards.size() == timers.size(),
                     id + ": it isn't allowed to have more rewards then timers");
    for (std::size_t race = 0; race < challengeRewards.size(); ++race) {
        challengeRewards[race].Validate(
            fmt::format("Level config: {} has an error with generating challenge {} reward", id, race));
    }
}

}  // namespace Game
