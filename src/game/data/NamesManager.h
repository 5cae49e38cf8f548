#pragma once

#include "app/assets/AssetType.h"
#include "framework/localization/Loc.h"
#include "framework/modules/BaseAppModule.h"

namespace App {

// The names that keepers hatch with, each in every language.
class NamesManager : public Orvalib::BaseAppModule, public Orvalib::TablesUser {
public:
    NamesManager() { UseTables(AssetType::EntitiesNamesCSV, &NamesManager::AddTable); }

    // A random name in the player's language. Two keepers may get the same.
    std::string GetNewName() const;

private:
    void AddTable(std::string_view csv, std::string_view asset);

    std::vector<Orvalib::LocalizationMessage> names;
};

}  // namespace App
