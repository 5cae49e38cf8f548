#pragma once

#include "framework/localization/LocalizationManager.h"

namespace App {

// The game's texts: in the language of the player's settings, with tags for the names of things and their chains.
class PVLocalizationManager : public Orvalib::LocalizationManager {
public:
    // The few texts that are shown before any package is handed out. They always come from the shipped content.
    static constexpr const char* baseAssetType = "BaseLocalization";
    static const std::vector<Orvalib::LocalizationTag> gameTags;

    void Prepare() override;
    Routine Init() override;
};

}  // namespace App
