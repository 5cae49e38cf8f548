#include "app/localization/PVLocalizationManager.h"

#include "app/AppManager.h"
#include "app/SettingsManager.h"
#include "engine/content/Content.h"
#include "engine/core/ComponentClass.h"

using namespace Orvalib;

namespace App {
namespace {

std::string LocalizationTagChain(std::string_view text, const StylesMap*, const TagLookup& lookUp) {
    return ReplaceMarkedWords(text, "@c:", "_chain", lookUp);
}

std::string LocalizationTagEntity(std::string_view text, const StylesMap*, const TagLookup& lookUp) {
    return ReplaceMarkedWords(text, "@e:", "_name", lookUp);
}

}  // namespace

COMPONENT(PVLocalizationManager)
APP_MODULE(PVLocalizationManager, localization)

const std::vector<LocalizationTag> PVLocalizationManager::gameTags = {LocalizationTagStyle, LocalizationTagChain,
                                                                      LocalizationTagEntity};

void PVLocalizationManager::Prepare() {
    tags = gameTags;
    const Content& shipped = Content::Current();
    for (const std::string& name : shipped.Names(baseAssetType)) model.Merge(shipped.Get(baseAssetType, name), name);
}

Routine PVLocalizationManager::Init() {
    currentLang = AppManager::settingsManager->GetCurrentLocale();
    return LocalizationManager::Init();
}

}  // namespace App
