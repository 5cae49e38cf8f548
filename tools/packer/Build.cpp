#include <algorithm>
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

BuildInfo DescribeBuild(const Packer& packer) {
    BuildInfo info;
    const std::unique_ptr<FILE, decltype(&pclose)> git(popen("git rev-parse --verify -q HEAD 2>/dev/null", "r"),
                                                       pclose);
    if (char commit[41]; git && std::fgets(commit, sizeof commit, git.get())) info.commit = commit;
    for (const std::string& package : packer.Packages()) info.bundlePacks.push_back(package);
    std::ranges::sort(info.bundlePacks);
    return info;
}

void PackConfig(Packer& packer) {
    if (!packer.Exists(sharedFile)) return;
    const BuildConfig config = ReadConfig(packer);
    packer.release = config.release;
    packer.Write(GameConfig::assetType, "GameConfig", WriteJson(config));
}

void PackInfo(Packer& packer) {
    if (packer.Exists(sharedFile)) packer.Write(GameConfig::assetType, "BuildInfo", WriteJson(DescribeBuild(packer)));
}

const Step config("build", 40, PackConfig);
const Step info("build", 96, PackInfo);  // when all packages are there

}  // namespace
}  // namespace Pack
