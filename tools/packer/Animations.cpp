#include "engine/animation/AnimationSet.h"
#include "engine/data/Json.h"
#include "tools/packer/Yaml.h"

namespace Pack {
namespace {

void PackAnimations(Packer& packer) {
    for (const std::string& path : packer.List("animations", ".yaml")) {
        const YamlFile file(packer, path);
        const auto set = file.As<AnimationSet>(file.root);
        try {
            set.Check();
        } catch (const DataError& error) {
            packer.Refuse({path}, "{}", error.what());
        }
        packer.Provide(AnimationSet::assetType, NameOf(path));
        packer.Write(AnimationSet::assetType, NameOf(path), WriteJson(set));
    }
}

const Step step("templates", 60, PackAnimations);

}  // namespace
}  // namespace Pack
