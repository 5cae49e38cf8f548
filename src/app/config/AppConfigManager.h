#pragma once

#include <memory>

#include "app/assets/AssetType.h"
#include "app/config/AppConfig.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/tables/CsvModel.h"

namespace App {

// The game's tuning, from tables with a name and a value in each row: the general values, and a record for each
// feature that has its own. A later row wins; one that cannot be read costs only itself.
class AppConfigManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    AppConfigManager() {
        UseTables(AssetType::Configs, &AppConfigManager::AddValues);
        UseTables(AssetType::Variables, &AppConfigManager::AddVariables);
    }

    // The records that tables of Variables can fill. The first word of a table's name picks its record.
    static constexpr std::string_view variableNames[] = {
        "TimeChestsConfig",  "DoubleMergeConfig",    "WikiRewardsConfig",         "MergeComboGroups",
        "MergeComboRewards", "DailyRewardsConfig",   "HarvestFreeBehaviorConfig", "AppRaterConfig",
        "IntroDialogConfig", "EventChestsSaleConfig"};

    AppConfig appConfig;

    // Any record with FIELDS whose name is one of these; for another name Get throws and TryGet gives none. It is made
    // at the first call, so this module needs to know none of the features.
    template <class T>
    const T& Get(std::string_view name = ShortClassName<T>()) {
        if (const T* config = TryGet<T>(name)) return *config;
        throw std::out_of_range("There is no config " + std::string(name));
    }
    template <class T>
    const T* TryGet(std::string_view name = ShortClassName<T>()) {
        return static_cast<const T*>(
            Find(name, RecordOf<T>(), []() -> std::shared_ptr<void> { return std::make_shared<T>(); }));
    }

    void Prepare() override;

private:
    struct Variable {
        const RecordInfo* type = nullptr;
        std::shared_ptr<void> record;
        std::vector<Orvalib::CsvModel> unread;
    };

    void AddValues(std::string_view csv, std::string_view asset);
    void AddVariables(std::string_view csv, std::string_view asset);
    const void* Find(std::string_view name, const RecordInfo& type, std::shared_ptr<void> (*make)());

    OrderedMap<std::string, Variable> variables;
};

}  // namespace App
