#pragma once

#include "framework/assets/Assets.h"
#include "framework/modules/BaseAppModule.h"
#include "game/designs/GameQuestData.h"

namespace Game {
class GameQuest;
struct GameStageConfig;
}  // namespace Game

namespace App {

// Holds the garden's quest chains, from content/tables/quests.yaml, and makes the running quests of every stage.
class GameQuestManager : public Orvalib::BaseAppModule, public Orvalib::IAssetsUser {
public:
    // In the order in which the table first names them.
    std::vector<Game::GameQuestChain> GetGardenQuests() const { return gardenChains; }
    // A level's quest without a reward of its own gets the level's.
    std::unique_ptr<Game::GameQuest> CreateQuest(const Game::GameQuestData& data,
                                                 const Game::GameStageConfig& stage) const;

    // Replaces all chains. A row without a chain continues the one above; a row without a reward is dropped.
    void SetFromCsv(std::string_view csv, std::string_view asset);

    std::vector<std::string_view> AssetTypes() const override;
    void AddPackage(Orvalib::IAssetSource& package) override;

private:
    std::vector<Game::GameQuestChain> gardenChains;
};

}  // namespace App
