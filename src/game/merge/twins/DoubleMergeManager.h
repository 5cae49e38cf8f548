#pragma once

#include "app/assets/AssetType.h"
#include "framework/modules/BaseAppModule.h"
#include "game/data/EntityDescription.h"

namespace UI {
class BaseDialog;
}

namespace App {

// How often a type gets a twin under a dome, for how long, and at what price.
struct DoubleMergeConfigCsv {
    Game::EntityType entityType;
    bool doubleMerge = false;
    float doubleMergeProbability = 0;
    float doubleMergeProbabilityMerge5 = 0;
    float doubleMergeProbabilityMerge3 = 0;
    float doubleMergeProbabilityFree = 0;
    std::int64_t doubleMergeLifetime = 0;  // ms
    Price doubleMergeSellPrice;
    Price doubleMergeBuyPrice;
};

// The same in the module's own table.
struct DoubleMergeConfigCsvParser {
    std::string id;
    bool double_merge = false;
    float dm_probability = 0, dm_merge5_probability = 0, dm_merge3_probability = 0, dm_free_probability = 0;
    int double_merge_sell_price = 0;  // coins
    int double_merge_buy_price = 0;   // gems
    int double_merge_lifetime = 0;    // seconds

    FIELDS(DoubleMergeConfigCsvParser, id, double_merge, dm_probability, dm_merge5_probability, dm_merge3_probability,
           dm_free_probability, double_merge_sell_price, double_merge_buy_price, double_merge_lifetime)
};

// Knows the settings of domes for each type, and makes the offer when one is clicked. What deals with the dialog is in
// ui/DoubleMergeOffer.cpp.
class DoubleMergeManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    DoubleMergeManager() { UseTables(AssetType::DoubleMergeConfigsCSV, &DoubleMergeManager::AddTable); }

    // A row of this module's own table overrides the entity table. A type's settings are read once and then cached.
    const DoubleMergeConfigCsv& GetConfig(const Game::EntityDescription& description);
    Price GetBuyPrice(Game::EntityType contentType);

    // Replaces an offer that is open. The dialog stays while the player buys gems for it.
    void ShowDialog(Game::EntityType contentType, const std::string& containerId, UnixMoment creationTime,
                    UnixMoment destroyTime, bool isFree);

    // A later row of the same type replaces the earlier one.
    void AddTable(std::string_view csv, std::string_view asset);

    Routine Init() override;

    Event<bool> ChangeDestroyEnabledEvent;  // false when an offer opens, true when it is gone

private:
    OrderedMap<Game::EntityType, DoubleMergeConfigCsv> doubleMergeConfigs;
    Ref<UI::BaseDialog> dialog;
    Subscriptions whileOffering;
};

}  // namespace App
