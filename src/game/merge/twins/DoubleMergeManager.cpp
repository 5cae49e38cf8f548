#include "game/merge/twins/DoubleMergeManager.h"

#include "app/AppManager.h"
#include "app/config/FeaturesManager.h"
#include "framework/tables/CsvReader.h"
#include "framework/utils/TimeTools.h"
#include "game/data/EntityFactory.h"

using namespace Game;
using namespace Orvalib;

namespace App {

const DoubleMergeConfigCsv& DoubleMergeManager::GetConfig(const EntityDescription& description) {
    if (const DoubleMergeConfigCsv* known = doubleMergeConfigs.Find(description.entityType)) return *known;
    return doubleMergeConfigs[description.entityType] = {
               description.entityType,
               description.doubleMerge,
               description.doubleMergeProbability,
               description.doubleMergeProbabilityMerge5,
               description.doubleMergeProbabilityMerge3,
               description.doubleMergeProbabilityFree,
               description.doubleMergeLifetime,
               description.doubleMergeSellPrice,
               description.doubleMergeBuyPrice,
           };
}

Price DoubleMergeManager::GetBuyPrice(EntityType contentType) {
    const EntityDescription* description = EntityFactory::Current().GetEntityDescription(contentType);
    if (!description) throw DataError(fmt::format("There is no type {}", contentType));
    Price price = GetConfig(*description).doubleMergeBuyPrice;
    price.value *= AppManager::features->GemMultiplier();
    return price;
}

void DoubleMergeManager::AddTable(std::string_view csv, std::string_view asset) {
    for (const auto& row : CsvReader::Read<DoubleMergeConfigCsvParser>(csv, asset))
        doubleMergeConfigs[EntityType(row.id)] = {
            EntityType(row.id),
            row.double_merge,
            row.dm_probability,
            row.dm_merge5_probability,
            row.dm_merge3_probability,
            row.dm_free_probability,
            row.double_merge_lifetime * TimeTools::SECOND,
            {CurrencyType::Coin, row.double_merge_sell_price},
            {CurrencyType::Gem, row.double_merge_buy_price},
        };
}

}  // namespace App
