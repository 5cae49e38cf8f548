// What a tapped keeper says: speeches.yaml, with the keys of each group found among the texts.

#include <fmt/format.h>

#include "app/assets/AssetType.h"
#include "engine/content/AssetName.h"
#include "game/keepers/behaviour/SpeechManager.h"
#include "tools/packer/Yaml.h"
#include "tools/packer/tables/StoredTables.h"

using namespace App;

namespace Pack {
namespace {

void PackSpeeches(Packer& packer) {
    const YamlFile file(packer, "tables/speeches.yaml");
    std::vector<SelectionTalkConfig> rows;
    for (const auto& [name, weight] : file.EntriesOf(file.root)) {
        const std::string& group = name.Scalar();
        std::vector<std::string> keys;
        const auto nextKey = [&] { return fmt::format("keepers_tap_{}_{}", group, keys.size()); };
        while (packer.IsProvided(NameKind::text, nextKey())) keys.push_back(nextKey());
        if (keys.empty()) packer.Refuse({file.file}, "there is no text {}", nextKey());
        if (file.As<int>(weight) < 0) file.Refuse(weight, "a weight of 0 or more is expected");
        rows.push_back({group, file.As<int>(weight), fmt::to_string(fmt::join(keys, ","))});
    }
    packer.Write(AssetType::KeepersSelectionSpeeches, "speeches", ToCsv(rows));
}

const Step step("settings", 40, PackSpeeches);

}  // namespace
}  // namespace Pack
