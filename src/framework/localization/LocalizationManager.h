#pragma once

#include "framework/assets/Assets.h"
#include "framework/localization/LocalizationModel.h"
#include "framework/localization/LocalizationTags.h"
#include "framework/modules/BaseAppModule.h"

namespace Orvalib {

// Gathers the tables of texts from the content packages and answers in the current language. Everybody asks through
// Loc. Later tables replace the rows of earlier ones.
class LocalizationManager : public BaseAppModule, public IAssetsUser {
public:
    Locale CurrentLang() const { return currentLang; }
    // Always raises Loc::LangChangeEvent, even if the language is unchanged.
    void SetCurrentLang(Locale lang);

    // The text with its arguments put in and its tags replaced. A tag's missing text is logged as a warning.
    std::string GetString(std::string_view key, std::span<const std::string> insert, const StylesMap* styles,
                          LogType ifMissing);
    std::string GetSprite(std::string_view key) const;

    std::vector<std::string_view> AssetTypes() const override { return {AssetType::Localization}; }
    void AddPackage(IAssetSource& package) override;
    Routine Init() override;
    void OnDestroyed() override;

    LocalizationModel model;
    std::vector<LocalizationTag> tags;  // each rewrites what the one before has left

protected:
    Locale currentLang = Locale::none;

private:
    int tagDepth = 0;
};

}  // namespace Orvalib
