/*
 * Turns quest names to and from the form "main/0" and checks what a quest with a reward refers to.
 */
#include "game/designs/GameQuestData.h"

#include "engine/data/Text.h"
#include "game/data/EntityFactory.h"
#include "game/data/PVAssert.h"

namespace Game {

GameQuestUID GameQuestUID::FromString(std::string_view text) {
    const std::vector<std::string_view> parts = Split(text, '/');
    // Text without exactly one slash, such as "main" or "a/b/0", gets no index and so fails like a
    // bad number.
    const std::optional<int> index = parts.size() == 2 ? TryParseInt(parts[1]) : std::nullopt;
    if (!index) throw DataError("Invalid quest uid format");
    return {std::string(parts[0]), *index};
}

std::string GameQuestUID::ToString() const { return fmt::format("{}/{}", ChainId, Index); }

void GameQuestData::Validate() const {
    if (reward.empty()) return;
    const std::string source = fmt::format("Quest {}/{}", chain, index);
    try {
        // A DataError from an unreadable reward becomes an assertion that names the quest, and the
        // check of the entity below still follows.
        DropFormula::Create(reward).Validate(source);
    } catch (const DataError&) {
        PVAssert::IsTrue(false, source + ": invalid rewards formula");
    }
    PVAssert::IsTrue(entity_to_show.empty() || EntityFactory::Current().ValidateType(entity_to_show),
                     source + ": invalid entity to show");
}

}  // namespace Game
