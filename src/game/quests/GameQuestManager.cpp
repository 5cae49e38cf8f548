#include "game/quests/GameQuestManager.h"

#include <algorithm>

#include "app/AppManager.h"
#include "app/assets/AssetType.h"
#include "framework/tables/CsvReader.h"
#include "game/designs/GameLevelConfig.h"
#include "game/quests/GameQuest.h"

using namespace Game;
using namespace Orvalib;

namespace App {

APP_MODULE(GameQuestManager, questManager)

std::unique_ptr<GameQuest> GameQuestManager::CreateQuest(const GameQuestData& data,
                                                         const GameStageConfig& stage) const {
    auto quest = std::make_unique<GameQuest>(data);
    if (const auto* level = dynamic_cast<const GameLevelConfig*>(&stage); level && !quest->HasRewards())
        quest->rewardFormula = level->questRewards;
    return quest;
}

void GameQuestManager::SetFromCsv(std::string_view csv, std::string_view asset) {
    gardenChains.clear();
    std::string chainId;
    for (GameQuestData& row : CsvReader::Read<GameQuestData>(csv, asset)) {
        if (row.chain.empty()) row.chain = chainId;
        chainId = row.chain;
        if (row.reward.empty()) continue;

        auto chain = std::ranges::find(gardenChains, chainId, &GameQuestChain::id);
        if (chain == gardenChains.end()) chain = gardenChains.insert(chain, {.id = chainId});
        row.index = chain->Length();
        chain->quests.push_back(std::move(row));
    }
}

std::vector<std::string_view> GameQuestManager::AssetTypes() const { return {AssetType::QuestsCSV}; }

void GameQuestManager::AddPackage(IAssetSource& package) {
    const std::vector<Asset> tables = package.ReadAll(AssetType::QuestsCSV);
    if (tables.empty()) gardenChains.clear();
    else SetFromCsv(tables.back().bytes, tables.back().name);
}

}  // namespace App
