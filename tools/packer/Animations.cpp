#include "engine/animation/AnimationSet.h"
#include "engine/data/Json.h"
#include "tools/packer/Yaml.h"

namespace Pack {
namespace {

void Extend(AnimationSet& set, const AnimationSet& more) {
    const auto append = [](auto& list, const auto& added) { list.insert(list.end(), added.begin(), added.end()); };
    append(set.triggers, more.triggers);
    append(set.bools, more.bools);
    append(set.numbers, more.numbers);
    append(set.transitions, more.transitions);
    for (const auto [name, clip] : more.clips) {
        if (!set.clips.Contains(name)) set.clips[name] = clip;
        for (const auto [field, curve] : clip.tracks) set.clips[name].tracks[field] = curve;
    }
}

AnimationSet ReadSet(Packer& packer, const std::string& path, bool mayExtend = true) {
    const YamlFile file(packer, path);
    AnimationSet own;
    file.Read(own, file.root, {"like"});
    if (!file.root.IsMap() || !file.root["like"]) return own;

    const std::string base =
        std::filesystem::path(path).replace_filename(file.As<std::string>(file.root["like"]) + ".yaml");
    if (!mayExtend || !packer.Exists(base)) {
        file.Refuse(file.root["like"], "a set can only be like one beside it that is like no other");
        return own;
    }
    AnimationSet set = ReadSet(packer, base, false);
    Extend(set, own);
    return set;
}

void PackAnimations(Packer& packer) {
    for (const std::string& path : packer.List("animations", ".yaml")) {
        const AnimationSet set = ReadSet(packer, path);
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
