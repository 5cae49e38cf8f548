#pragma once

#include "game/designs/GameQuestData.h"
#include "tools/packer/Packer.h"

namespace Pack {

inline constexpr std::string_view stageKind = "stage", generatorKind = "generator";
inline constexpr std::string_view starReward = "Star_0";  // of each side quest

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

// Gives the main goal of a stage the text STAGE_goal, if there is one.
void NameGoalText(Packer& packer, Game::GameQuestData& goal, const std::string& stage, const Place& place);

}  // namespace Pack
