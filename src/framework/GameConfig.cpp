/*
 * Loads the build's settings into static fields and answers questions about them. Load must run
 * before they are read, or they hold only defaults.
 */
#include "framework/GameConfig.h"

#include "engine/content/Content.h"
#include "engine/core/Frame.h"
#include "engine/data/Json.h"

namespace Orvalib {
namespace {

template <class T>
T GetConfig(std::string_view name) {
    T config;
    if (const auto json = Content::Current().Find(GameConfig::assetType, name)) ReadJson(config, *json, name);
    return config;
}

// The settings are static and would outlive a game, so the end of its frame puts the defaults
// back.
struct LoadedConfig {
    ~LoadedConfig() {
        GameConfig::buildConfig = {};
        GameConfig::buildInfo = {};
    }
};

}  // namespace

BuildConfig GameConfig::buildConfig;
BuildInfo GameConfig::buildInfo;

void GameConfig::Load() {
    Frame::Current().Room<LoadedConfig>();
    buildConfig = GetConfig<BuildConfig>("GameConfig");
    buildInfo = GetConfig<BuildInfo>("BuildInfo");
}

// Relies on the order of the enums: whatever stands before release, such as adhoc, is a
// development build.
bool BuildConfig::DevBuild() const {
    switch (target) {
    case Target::android: return android.type < PhoneBuildType::release;
    case Target::ios: return ios.type < PhoneBuildType::release;
    case Target::windows: return windows.type < DesktopBuildType::release;
    }
    return false;
}

void BuildConfig::UseBackend(std::string_view url) {
    if (url.ends_with('/')) url.remove_suffix(1);
    serverUrl = analyticsUrl = url;
    systemLogUrl = serverUrl + '/';
}

}  // namespace Orvalib
