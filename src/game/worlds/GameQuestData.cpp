/*
 * Checks a quest's data and turns a DataError from its reward formula into an assertion that names
 * the quest, as "Quest main/2" for chain main and index 2.
 */
#include "game/worlds/GameQuestData.h"

#include "game/data/EntityFactory.h"
#include "game/data/Validator.h"

namespace Game {

void GameQuestData::Validate() const {
    if (reward.empty()) return;
    const std::string source = fmt::format("Quest {}/{}", chain, index);
    try {
        DropFormula::Create(reward).Validate(source);
    } catch (const DataError&) {
        PVAssert::IsTrue(false, source + ": invalid rewards formula");
    }
    PVAssert::IsTrue(entity_to_show.empty() || EntityFactory::Current().ValidateType(entity_to_show),
                     source + ": invalid entity to show");
}

}  // namespace Game
