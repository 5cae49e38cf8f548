#pragma once

#include <yaml-cpp/yaml.h>

#include <regex>

#include "tools/packer/Yaml.h"

namespace Pack {

// The entries of view-extras.yaml: what views get because of what the catalogue lets their things do.
class ViewExtras {
public:
    explicit ViewExtras(Packer& packer);

    // The text of a view's template, with all that fits the view of this name.
    std::string AddTo(const std::string& yaml, const std::string& viewName) const;

private:
    struct Extra {
        std::set<std::string> views;
        YAML::Node view;
    };

    std::vector<Extra> extras;
};

}  // namespace Pack
