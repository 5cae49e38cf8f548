// The tables of mists and of territories.

#include "tools/packer/tables/Mists.h"

#include "app/assets/AssetType.h"
#include "tools/packer/tables/Drops.h"
#include "tools/packer/tables/StoredTables.h"

using namespace App;

namespace Pack {
namespace {

struct TerritoryRow {
    std::string name, rewards;
    FIELDS(TerritoryRow, name, rewards)
};

void PackTerritories(Packer& packer) {
    if (!packer.Exists("tables/territories.yaml")) return;
    const YamlFile file(packer, "tables/territories.yaml");
    std::vector<TerritoryRow> rows;
    for (const auto& line : file.root["rewards"]) {
        const WrittenCell rewards{file.As<std::string>(line.second), file.PlaceOf(line.second)};
        rows.push_back({line.first.Scalar(), rewards.text.empty() ? "" : PackFormula(packer, rewards)});
        packer.Provide(territoryKind, rows.back().name);
    }
    packer.Write(AssetType::TerritoriesCSV, "territories", ToCsv(rows));
}

void PackMists(Packer& packer) {
    if (!packer.Exists("tables/mists.yaml")) return;
    const YamlFile file(packer, "tables/mists.yaml");
    std::vector<FogConfig>& rows = packer.Shared<MistTable>();
    for (const auto& territory : file.root) {
        packer.Require(territoryKind, territory.first.Scalar(), file.PlaceOf(territory.first));
        for (const auto& mist : territory.second) {
            const auto fog = file.As(mist.second, FogConfig{mist.first.Scalar(), territory.first.Scalar()});
            if (std::ranges::count(rows, fog.Name, &FogConfig::Name))
                file.Refuse(mist.first, "'{}' is written twice", fog.Name);
            if (!fog.KeyRequired.empty()) packer.Require(gateKind, fog.KeyRequired, file.PlaceOf(mist.first));
            if (fog.Premium) packer.Require(landPriceKind, fog.Name, file.PlaceOf(mist.first));
            packer.Provide(mistKind, fog.Name);
            packer.Require(mistedLandKind, fog.Name, file.PlaceOf(mist.first));
            rows.push_back(fog);
        }
    }
    packer.Write(AssetType::FogOFWarCSV, "mists", ToCsv(rows));
}

const Step territories("catalogue", 42, PackTerritories);
const Step mists("catalogue", 42, PackMists);

}  // namespace
}  // namespace Pack
