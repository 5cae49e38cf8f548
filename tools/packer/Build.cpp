#include <cstdio>

#include "engine/data/Json.h"
#include "framework/GameConfig.h"
#include "tools/packer/Yaml.h"

using namespace Orvalib;

namespace Pack {
namespace {

constexpr const char* sharedFile = "build.yaml";
constexpr const char* localFile = "build.local.yaml";

void ReadOver(BuildConfig& config, Packer& packer, const char* name) {
    if (!packer.Exists(name)) return;
    const YamlFile file(packer, name);
    file.Read(config, file.root);
}

BuildConfig ReadConfig(Packer& packer) {
    BuildConfig config;
    ReadOver(config, packer, sharedFile);
    if (!config.backendSecretKey.empty()) packer.Refuse({sharedFile}, "the signing key belongs in {}", localFile);
    ReadOver(config, packer, localFile);
    for (const std::string& url : {config.serverUrl, config.analyticsUrl, config.systemLogUrl})
        if (!config.DevBuild() && url.starts_with("http:"))
            packer.Refuse({sharedFile}, "a release would send the player's token to {} in the clear", url);
    return config;
}

BuildInfo DescribeBuild() {
    BuildInfo info;
    const std::unique_ptr<FILE, decltype(&pclose)> git(popen("git rev-parse --verify -q HEAD 2>/dev/null", "r"),
                                                       pclose);
    if (char commit[41]; git && std::fgets(commit, sizeof commit, git.get())) info.commit = commit;
    std::set<std::string> packages;
    for (const Step* step : Step::All()) packages.emplace(step->package);
    info.bundlePacks.assign(packages.begin(), packages.end());
    return info;
}

void PackBuild(Packer& packer) {
    if (!packer.Exists(sharedFile)) return;
    const BuildConfig config = ReadConfig(packer);
    packer.release = config.release;
    packer.Write(GameConfig::assetType, "GameConfig", WriteJson(config));
    packer.Write(GameConfig::assetType, "BuildInfo", WriteJson(DescribeBuild()));
}

const Step step("build", 40, PackBuild);

}  // namespace
}  // namespace Pack
