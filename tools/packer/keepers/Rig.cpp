#include "tools/packer/keepers/Rig.h"

#include <stdexcept>

namespace Pack {

Rig::Rig(const YAML::Node& rows) {
    for (const auto& row : rows) {
        const YAML::Node data = row.second;
        const std::vector<int> parents = data["on"] ? Find(data["on"].as<std::string>()) : std::vector{-1};
        const auto name = row.first.as<std::string>();
        Bone bone{{parents.front(), data["at"].as<glm::vec3>(glm::vec3(0)), data["turn"].as<glm::vec3>(glm::vec3(0)),
                   data["size"].as<glm::vec3>(glm::vec3(1)), data["hidden"].as<bool>(false) ? 0.f : 1.f},
                  name};
        const bool pair = bone.at.x != 0 || bone.turn.y != 0 || parents.size() > 1;
        if (pair) bone.name = name + 'L';
        bones.push_back(bone);
        if (!pair) continue;
        bone.name = name + 'R';
        bone.parent = parents.back();
        bone.at.x *= -1;
        bone.turn *= glm::vec3(1, -1, -1);
        bone.mirrored = true;
        bones.push_back(bone);
    }
    if (bones.size() > KeeperPose::maxBones) throw std::runtime_error("there are too many bones");
}

std::vector<int> Rig::Find(std::string_view name) const {
    std::vector<int> found;
    for (int i = 0; i < int(bones.size()); ++i) {
        const std::string_view bone = bones[i].name, side = bone.starts_with(name) ? bone.substr(name.size()) : "no";
        if (side == "" || side == "L" || side == "R") found.push_back(i);
    }
    if (found.empty()) throw std::runtime_error("there is no bone " + std::string(name));
    return found;
}

}  // namespace Pack
