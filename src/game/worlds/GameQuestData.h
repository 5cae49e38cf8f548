#pragma once

#include "framework/localization/LocalizationKey.h"

namespace Game {

// Something that the player is to do so many times.
struct GameCondition {
    std::string action;
    std::string filter;  // of entities, or cells or a name, as the action wants
    int count = 1;       // 0 counts without end

    FIELDS(GameCondition, action, filter, count)
};

// One goal of a chain.
struct GameQuestData : GameCondition {
    // Asserts that its reward and its picture exist.
    void Validate() const;

    std::string chain;
    int index = 0;
    std::string reward;  // a drop formula
    int skip_cost = 0;   // gems; 0: it cannot be skipped
    std::string desc_override;
    std::string entity_to_show;

    FIELDS(GameQuestData, Inherited<GameCondition>(*this), chain, index, reward, skip_cost, desc_override,
           entity_to_show)
};

// Goals that come one after the other. A level ends with its chain "main".
struct GameQuestChain {
    int Length() const { return static_cast<int>(quests.size()); }

    std::string id;
    Orvalib::LocalizationKey name;
    std::vector<GameQuestData> quests;

    FIELDS(GameQuestChain, id, name, quests)
};

}  // namespace Game
