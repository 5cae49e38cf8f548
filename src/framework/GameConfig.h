#pragma once

#include <string>
#include <vector>

#include "engine/data/Types.h"

namespace Orvalib {

ENUM(BuildTarget, ios, android, windows)
ENUM(AssetPacking, embeded, localBundles, remoteBundles)
ENUM(PhoneBuildType, dev, adhoc, release)
ENUM(DesktopBuildType, dev, release)
ENUM(TargetEnvironment, stage, prod, prod_polygon)

// What kind of build this is: whom it talks to, and what is switched on. It is written in content/build.yaml.
struct BuildConfig {
    using Target = BuildTarget;
    using AssetPacking = Orvalib::AssetPacking;

    struct Phone {
        PhoneBuildType type = PhoneBuildType::dev;
        FIELDS(Phone, type)
    };
    struct Windows {
        DesktopBuildType type = DesktopBuildType::dev;
        FIELDS(Windows, type)
    };

    bool DevBuild() const;
    // Points all three hosts at one address, such as "http://127.0.0.1:4000". Without one the game has no backend.
    void UseBackend(std::string_view url);

    Target target = Target::ios;
    bool rebuildBundles = false;
    AssetPacking resources = AssetPacking::embeded;
    Phone android, ios;
    Windows windows;
    std::string serverUrl = "http://localhost";
    std::string analyticsUrl;
    std::string systemLogUrl = "http://localhost:9900/";
    bool debug = false;
    bool console = false;       // aids for developers, and more in the log
    bool savingEnabled = true;  // else every start wipes all saves
    bool realPayments = true;
    bool tutorial = true;
    bool productionAnalytics = false;
    TargetEnvironment socialAppId = TargetEnvironment::stage;
    std::string backendSecretKey;  // signs every request; never shown, never logged
    std::string projectCode;
    std::string packageName;
    std::string productName;
    std::string privacyPolicyUrl, termsOfUseUrl;
    std::string formerPrivacyPolicyUrl;  // where a text links to this, it leads to privacyPolicyUrl
    std::string helpCentreUrl;           // it ends in a slash
    TargetEnvironment environment = TargetEnvironment::stage;
    std::string defines;
    std::string additionalBundlesNames;
    std::string json;
    int release = 0;  // of the content; a game plays none of an earlier release than its own

    FIELDS(BuildConfig, target, rebuildBundles, resources, android, ios, windows, serverUrl, analyticsUrl, systemLogUrl,
           debug, console, savingEnabled, realPayments, tutorial, productionAnalytics, socialAppId, backendSecretKey,
           projectCode, packageName, productName, privacyPolicyUrl, termsOfUseUrl, formerPrivacyPolicyUrl,
           helpCentreUrl, environment, defines, additionalBundlesNames, json, release)
};

struct BuildInfo {
    std::string commit = "000000";  // labels show the first six letters
    std::vector<std::string> bundlePacks;

    FIELDS(BuildInfo, commit, bundlePacks)
};

// The settings of this build. They are set as the program starts and only read from then on.
struct GameConfig {
    static constexpr std::string_view assetType = "Temp";

    // Reads the settings from the content, with defaults for what it lacks. They hold until the running game ends.
    static void Load();

    static BuildConfig buildConfig;
    static BuildInfo buildInfo;
};

}  // namespace Orvalib
