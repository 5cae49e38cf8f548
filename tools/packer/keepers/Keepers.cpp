// The species and clips of content/keepers become meshes and tracks.

#include "engine/render/keepers/KeeperRenderer.h"
#include "tools/packer/YamlNode.h"
#include "tools/packer/keepers/Rig.h"

namespace Pack {
namespace {

// Most meshes come from the cache, and then nobody asks for their names: so these are no YamlNodes.
struct KeeperFile {
    KeeperFile(Packer& packer, const std::string& name) : packer(packer), name(name), text(packer.Read(name)) {
        if (!YamlNode::Parse(packer, name, text).empty()) root = YAML::Load(text);
    }

    // What fails is refused at the line of its entry.
    template <class Callback>
    void ForEntries(const char* key, Callback callback) const {
        for (const auto& entry : root[key]) {
            const auto own = entry.first.as<std::string>();
            try {
                callback(own, entry.second);
            } catch (const std::exception& error) {
                packer.Refuse({name, entry.first.Mark().line + 1}, "{}: {}", own, error.what());
            }
        }
    }

    Packer& packer;
    const std::string name, text;
    YAML::Node root;
};

void CheckColour(const std::string&, const YAML::Node& shades) {
    const auto isShade = [](const std::string& text) {
        return text.size() == 6 && text.find_first_not_of("0123456789ABCDEFabcdef") == text.npos;
    };
    const auto texts = shades.as<std::vector<std::string>>();
    if (texts.size() != 4 || !std::ranges::all_of(texts, isShade))
        throw std::runtime_error("four shades like FFB8BE are expected");
}

void PackKeepers(Packer& packer) {
    if (!packer.Exists("keepers/species.yaml")) return;
    const KeeperFile speciesFile(packer, "keepers/species.yaml"), clipsFile(packer, "keepers/clips.yaml");
    const std::size_t refusalsBefore = packer.Refusals().size();
    speciesFile.ForEntries("colours", CheckColour);
    if (packer.Refusals().size() > refusalsBefore) return packer.StopAfterThisStep();
    const Rig rig(speciesFile.root["rig"]);

    speciesFile.ForEntries("species", [&](const std::string& species, const YAML::Node& node) {
        packer.Provide(NameKind::keeperSpecies, species);
        packer.Write("KeeperSpecies", species, "");
        for (const int age : {1, 2, 3})
            for (const KeeperModel::Mesh& mesh : KeeperModel::meshes) {
                const std::string name = KeeperModel::NameOf(species, age, mesh);
                const auto build = [&] { return BuildKeeper(speciesFile.root, rig, node, age, mesh.fineness); };
                packer.Write("KeeperModel", name, Cached({"keeper 4", name, speciesFile.text}, build));
            }
    });
    clipsFile.ForEntries("clips", [&](const std::string& name, const YAML::Node& node) {
        packer.Provide(NameKind::keeperClip, name);
        packer.Write("KeeperClip", name, BuildClip(clipsFile.root, rig, node));
    });
}

const Step step("keepers", 15, PackKeepers);

}  // namespace
}  // namespace Pack
