#pragma once

#include "game/designs/GameQuestData.h"
#include "tools/packer/Packer.h"

namespace Pack {

inline constexpr std::string_view stageKind = "stage", generatorKind = "generator";

// What tables/levels.yaml says about the world of a stage.
struct StageNotes {
    Place place;
    bool isLevel = false;
    int index = 0;
    std::string wind;                   // the generator that blows here, if it is the name of one
    std::vector<std::string> products;  // that are sold there
    Game::GameQuestChain mainQuest{.id = "main"};
    std::vector<Game::GameQuestChain> quests;
    OrderedMap<std::string, std::vector<std::string>> holds;  // by type: a formula for each pack inside
};

// By the id of the stage, which is also the name of its world.
struct Stages : OrderedMap<std::string, StageNotes> {};

}  // namespace Pack
