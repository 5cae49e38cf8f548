#pragma once

#include "framework/assets/Assets.h"
#include "framework/localization/Loc.h"
#include "framework/modules/BaseAppModule.h"

namespace App {

// The names that keepers hatch with, each in every language.
class NamesManager : public Orvalib::BaseAppModule, public Orvalib::IAssetsUser {
public:
    // A random name in the player's language. Two keepers may get the same.
    std::string GetNewName() const;

    std::vector<std::string_view> AssetTypes() const override;
    void AddPackage(Orvalib::IAssetSource& package) override;

private:
    std::vector<Orvalib::LocalizationMessage> names;
};

}  // namespace App
