// What the wind brings: the `generators` of drops.yaml and levels.yaml, with the stages whose `wind` they are.

#include "app/assets/AssetType.h"
#include "engine/data/Text.h"
#include "game/land/goods/EntityGeneratorsManager.h"
#include "tools/packer/tables/Drops.h"
#include "tools/packer/tables/Levels.h"
#include "tools/packer/tables/Reach.h"
#include "tools/packer/tables/StoredTables.h"

using namespace App;

namespace Pack {
namespace {

void Follow(Packer& packer, const EntityGeneratorConfigCSVParser& row, const Place& place) try {
    const EntityGeneratorConfig config = row.Parse();
    if (config.timeGap.min <= 0) packer.Refuse(place, "a generator needs a timeGap");
    for (const std::string& stage : config.stages) {
        const bool isGarden = stage == "Garden";
        if (!stage.empty() && !isGarden && !packer.Shared<Stages>().Contains(stage))
            packer.Refuse(place, "there is no stage {}", stage);
        Give(packer, isGarden ? garden : stage, row.dropFormula);
    }
} catch (const DataError& error) {
    packer.Refuse(place, "{}", error.what());
}

void PackGenerators(Packer& packer) {
    std::vector<EntityGeneratorConfigCSVParser> rows;
    for (const char* name : {"tables/drops.yaml", "tables/levels.yaml"}) {
        const YamlFile file(packer, name);
        const YamlNode defaults = file.root["default"];
        const std::string usualWind = defaults ? file.As<std::string>(defaults["wind"]) : "";
        for (const auto& entry : file.EntriesOf(file.root["generators"])) {
            const Place place = file.PlaceOf(entry.first);
            auto& row = rows.emplace_back(file.As<EntityGeneratorConfigCSVParser>(entry.second));
            row.id = entry.first.Scalar();
            packer.Provide(generatorKind, row.id);
            for (const auto [stage, notes] : packer.Shared<Stages>())
                if (notes.wind == row.id) row.stages += (row.stages.empty() ? "" : ",") + stage;
            if (row.stages.empty()) packer.Refuse(place, "{} blows nowhere", row.id);
            row.dropFormula = PackFormula(packer, {row.dropFormula, place});
            Follow(packer, row, place);
            if (row.id == usualWind) row.stages += fmt::format(",{}", EntityGeneratorsManager::newLevels);
        }
    }
    packer.Write(AssetType::EntityGeneratorVSV, "generators", ToCsv(rows));
}

const Step step("catalogue", 42, PackGenerators);

}  // namespace
}  // namespace Pack
