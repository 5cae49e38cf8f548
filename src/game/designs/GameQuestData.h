#pragma once

#include "engine/data/UnknownMembers.h"
#include "framework/localization/LocalizationKey.h"
#include "game/data/GameCondition.h"

namespace Game {

// Names a quest: its chain and its place in it.
struct GameQuestUID {
    // From "main/0". Throws DataError for any other form.
    static GameQuestUID FromString(std::string_view text);
    std::string ToString() const;

    bool operator==(const GameQuestUID&) const = default;

    std::string ChainId;
    int Index = 0;
};

// One goal of a chain.
struct GameQuestData : GameCondition {
    GameQuestUID UID() const { return {chain, index}; }
    // Asserts that its reward and its picture exist.
    void Validate() const;

    std::string chain;
    int index = 0;
    std::string reward;  // a drop formula
    int skip_cost = 0;   // gems; 0: it cannot be skipped
    std::string desc_override;
    std::string entity_to_show;
    UnknownMembers unknown;

    FIELDS(GameQuestData, Inherited<GameCondition>(*this), chain, index, reward, skip_cost, desc_override,
           entity_to_show, unknown)
};

// Goals that come one after the other. A level ends with its chain "main".
struct GameQuestChain {
    int Length() const { return static_cast<int>(quests.size()); }

    std::string id;
    Orvalib::LocalizationKey name;
    std::vector<GameQuestData> quests;
    UnknownMembers unknown;

    FIELDS(GameQuestChain, id, name, quests, unknown)
};

}  // namespace Game
