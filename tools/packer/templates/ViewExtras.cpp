#include "tools/packer/templates/ViewExtras.h"

#include <algorithm>

#include "game/data/EntityFactory.h"

using namespace Game;

namespace Pack {
namespace {

using Type = const EntityDescription&;
using Catalogue = const EntityFactory&;

// The resource of some line, or a producer that turns into its own result.
bool IsWorkedOn(Type type, Catalogue catalogue) {
    for (const auto [id, producer] : catalogue.Descriptions())
        for (const auto [name, row] : producer.productionConfigs)
            if (row.selfDestroyAfterProduce ? &producer == &type : row.whiteListFilter.CheckEntity(type)) return true;
    return false;
}

struct Ability {
    std::string_view name;
    bool (*has)(Type type, Catalogue catalogue);
};

constexpr Ability abilities[] = {
    {"harvestable", [](Type type, Catalogue) { return type.harvestable; }},
    {"ripens", [](Type type, Catalogue) { return !type.harvestableStorage.empty() && !type.manufactures.IsEmpty(); }},
    {"constructable", [](Type type, Catalogue) { return type.constructableTo.has_value(); }},
    {"expander", [](Type type, Catalogue) { return !type.currencyPile.IsEmpty(); }},
    {"worked-on", IsWorkedOn},
};

// Maps are joined key by key; anything else replaces what was there.
void LayOver(YAML::Node view, const YAML::Node& extra) {
    for (const auto& entry : extra) {
        YAML::Node held = view[entry.first.Scalar()];
        if (held.IsMap() && entry.second.IsMap()) LayOver(held, entry.second);
        else held = YAML::Clone(entry.second);
    }
}

}  // namespace

ViewExtras::ViewExtras(Packer& packer) {
    const YamlFile file(packer, "view-extras.yaml");
    const EntityFactory& catalogue = packer.Shared<EntityFactory>();
    for (const YamlNode& node : file.ItemsOf(file.root)) {
        const auto ability = std::ranges::find(abilities, file.As<std::string>(node["is"]), &Ability::name);
        if (ability == std::end(abilities)) {
            file.Refuse(node, "there is no such ability");
            continue;
        }
        const std::regex names(node["views"] ? file.As<std::string>(node["views"]) : ".*");
        Extra& extra = extras.emplace_back(Extra{{}, YAML::Load(node["view"].ToYaml())});
        for (const auto [id, type] : catalogue.Descriptions())
            if (std::regex_match(type.view, names) && ability->has(type, catalogue)) extra.views.insert(type.view);
    }
}

std::string ViewExtras::AddTo(const std::string& yaml, const std::string& viewName) const {
    const YAML::Node view = YAML::Load(yaml);
    for (const Extra& extra : extras)
        if (extra.views.contains(viewName)) LayOver(view, extra.view);
    return YAML::Dump(view);
}

}  // namespace Pack
