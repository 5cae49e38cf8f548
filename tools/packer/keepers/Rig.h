#pragma once

#include <yaml-cpp/yaml.h>

#include <string>
#include <vector>

#include "engine/render/keepers/KeeperModel.h"

// Vectors in data are lists; a single number stands for all of their values.
template <int N>
struct YAML::convert<glm::vec<N, float>> {
    static bool decode(const Node& node, glm::vec<N, float>& vector) {
        if (!node.IsScalar() && int(node.size()) > N) return false;
        for (int i = 0; i < N; ++i)
            vector[i] = node.IsScalar() ? node.as<float>() : i < int(node.size()) ? node[i].as<float>() : 0;
        return true;
    }
};

namespace Pack {

// The bones that all keepers share. What stands beside the middle or looks aside is a pair, and so is what sits on
// one: "ear" means both "earL" and "earR". Left is the keeper's own left.
class Rig {
public:
    struct Bone : KeeperModel::Bone {
        std::string name;
        bool mirrored = false;  // the right one of a pair: its sideways moves are those of the left one reversed
    };

    explicit Rig(const YAML::Node& rows);

    std::vector<int> Find(std::string_view name) const;  // throws when there is none

    std::vector<Bone> bones;
};

// The asset of a KeeperModel. Ages are 1 hatchling, 2 young, 3 grown.
std::string BuildKeeper(const YAML::Node& file, const Rig& rig, const YAML::Node& species, int age, float fineness);

// The asset of a KeeperClip.
std::string BuildClip(const YAML::Node& file, const Rig& rig, const YAML::Node& clip);

}  // namespace Pack
