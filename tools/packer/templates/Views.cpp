#include <regex>

#include "engine/data/Json.h"
#include "game/data/AnimationsConfig.h"
#include "game/data/EntityFactory.h"
#include "game/views/ground/Tiles.h"
#include "tools/packer/templates/Templates.h"
#include "tools/packer/templates/ViewExtras.h"

namespace Pack {
namespace {

struct ViewRule {
    std::regex pictures;
    std::string name;  // none: these pictures get no view
    std::string view;
    Place place;
};

std::vector<ViewRule> ReadRules(const YamlFile& file) {
    std::vector<ViewRule> rules;
    for (const YamlNode& node : file.ItemsOf(file.root)) try {
            rules.push_back({std::regex(file.As<std::string>(node["pictures"])), file.As<std::string>(node["name"]),
                             node["view"] ? node["view"].ToYaml() : "", file.PlaceOf(node)});
        } catch (const std::regex_error& error) {
            file.Refuse(node, "{}", error.what());
            file.packer.StopAfterThisStep();
        }
    return rules;
}

// Things are drawn 128 wide for each cell.
int CellsWide(const std::string& svg) {
    float width = 0;
    const std::size_t box = svg.find("viewBox=\"");
    if (box != svg.npos) std::sscanf(svg.c_str() + box, "viewBox=\"%*f %*f %f", &width);
    return width > 200 ? 2 : 1;
}

// A thing's own picture would lie over its neighbours, or be lost in its cells. One that it borrows may be smaller.
void CheckWidth(Packer& packer, const std::string& path, const std::string& name, int cells) {
    const Game::EntityDescription* thing = packer.Shared<Game::EntityFactory>().GetEntityDescription(name);
    if (thing && thing->view == name && path.starts_with("pictures/things/") && thing->size.x != cells)
        packer.Refuse({path}, "{} has the size {}x{}, and so a picture {} units wide", name, thing->size.x,
                      thing->size.y, 128 * thing->size.x);
}

void GenerateViews(Packer& packer) {
    const std::vector<ViewRule> rules = ReadRules(YamlFile(packer, "views.yaml"));
    const ViewExtras extras(packer);
    const std::regex cells("CELLS");
    for (const std::string& path : packer.List("pictures", ".svg")) {
        const std::string picture = std::filesystem::path(path).parent_path().filename() / NameOf(path);
        std::smatch match;
        const auto rule = std::ranges::find_if(
            rules, [&](const ViewRule& each) { return std::regex_match(picture, match, each.pictures); });
        if (rule == rules.end() || rule->name.empty() || HasTemplate(packer, match.format(rule->name))) continue;
        const std::string name = match.format(rule->name);
        const std::string view = extras.AddTo(match.format(rule->view), name);
        const int width = CellsWide(packer.Read(path));
        CheckWidth(packer, path, name, width);
        AddTemplate(packer, name, rule->place, std::regex_replace(view, cells, std::to_string(width)));
    }
}

void PackGround(Packer& packer) {
    using Config = Game::TilemapDrawerConfig;
    const YamlFile file(packer, "ground.yaml");
    for (const auto [name, config] : file.As<OrderedMap<std::string, Config>>(file.root)) {
        packer.Provide(Config::assetType, name);
        packer.Write(Config::assetType, name, WriteJson(config));
    }
}

void PackViews(Packer& packer) {
    const YamlFile tuning(packer, "tuning.yaml");
    using Tuning = Game::AnimationsConfig;
    packer.Write(Tuning::assetType, Tuning::assetType, WriteJson(tuning.As<Tuning>(tuning.root)));
    PackGround(packer);
    GenerateViews(packer);
}

const Step step("views", 70, PackViews);

}  // namespace
}  // namespace Pack
