// The species and clips of content/keepers become meshes and tracks.

#include "engine/render/keepers/KeeperRenderer.h"
#include "tools/packer/Yaml.h"
#include "tools/packer/keepers/Rig.h"

namespace Pack {
namespace {

// What fails is refused at the line of its entry.
template <class Callback>
void ForEntries(const YamlFile& file, const char* key, Callback callback) {
    for (const auto& entry : file.root[key]) {
        const auto name = entry.first.as<std::string>();
        try {
            callback(name, entry.second);
        } catch (const std::exception& error) {
            file.Refuse(entry.first, "{}: {}", name, error.what());
        }
    }
}

void PackKeepers(Packer& packer) {
    if (!packer.Exists("keepers/species.yaml")) return;
    const YamlFile speciesFile(packer, "keepers/species.yaml"), clipsFile(packer, "keepers/clips.yaml");
    const std::string speciesText = packer.Read(speciesFile.file);
    const Rig rig(speciesFile.root["rig"]);

    ForEntries(speciesFile, "species", [&](const std::string& species, const YAML::Node& node) {
        packer.Provide(NameKind::keeperSpecies, species);
        packer.Write("KeeperSpecies", species, "");
        for (const int age : {1, 2, 3})
            for (const KeeperModel::Mesh& mesh : KeeperModel::meshes) {
                const std::string name = KeeperModel::NameOf(species, age, mesh);
                const auto build = [&] { return BuildKeeper(speciesFile.root, rig, node, age, mesh.fineness); };
                packer.Write("KeeperModel", name, Cached({"keeper 4", name, speciesText}, build));
            }
    });
    ForEntries(clipsFile, "clips", [&](const std::string& name, const YAML::Node& node) {
        packer.Provide(NameKind::keeperClip, name);
        packer.Write("KeeperClip", name, BuildClip(clipsFile.root, rig, node));
    });
}

const Step step("keepers", 15, PackKeepers);

}  // namespace
}  // namespace Pack
