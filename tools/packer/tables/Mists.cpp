// The tables of mists and of territories.

#include "tools/packer/tables/Mists.h"

#include "app/assets/AssetType.h"
#include "game/actions/GameEvent.h"
#include "tools/packer/tables/Reach.h"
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
    for (const auto& [name, formula] : file.EntriesOf(file.root["rewards"])) {
        const WrittenCell rewards{file.As<std::string>(formula), file.PlaceOf(formula)};
        const Need revived = ToMeet(packer, {Game::GameEvent::territory_key_revived, name.Scalar()});
        rows.push_back({name.Scalar(), rewards.text.empty() ? "" : PackGift(packer, rewards, revived)});
        packer.Provide(territoryKind, rows.back().name);
        if (!rewards.text.empty()) Ask(packer, rewards.place, revived);
    }
    packer.Write(AssetType::TerritoriesCSV, "territories", ToCsv(rows));
}

void CheckForce(Packer& packer, const FogConfig& mist, int lastForce, const Place& place) {
    const int most = MostPowerAfter(packer.Shared<Game::EntityFactory>(), lastForce);
    if (mist.ForceRequired < lastForce)
        packer.Judge(place, "{} asks for less than the mist before it, {}", mist.Name, lastForce);
    else if (mist.KeyRequired.empty() && most > lastForce && mist.ForceRequired > most)
        packer.Judge(place, "{} asks for a power of {}, and the keepers who lift the mist before it grow to {} at most",
                     mist.Name, mist.ForceRequired, most);
}

void PackMists(Packer& packer) {
    if (!packer.Exists("tables/mists.yaml")) return;
    const YamlFile file(packer, "tables/mists.yaml");
    std::vector<FogConfig>& rows = packer.Shared<MistTable>();
    int lastForce = 0;
    for (const auto& [territory, mists] : file.MapsIn(file.root)) {
        packer.Require(territoryKind, territory.Scalar(), file.PlaceOf(territory));
        for (const auto& [mist, terms] : file.MapsIn(mists)) {
            const auto fog = file.As(terms, FogConfig{mist.Scalar(), territory.Scalar()});
            if (std::ranges::count(rows, fog.Name, &FogConfig::Name))
                file.Refuse(mist, "'{}' is written twice", fog.Name);
            if (fog.ForceRequired < 1) file.Refuse(mist, "{} needs its ForceRequired", fog.Name);
            else if (!fog.Premium) CheckForce(packer, fog, lastForce, file.PlaceOf(mist));
            if (!fog.Premium && fog.KeyRequired.empty()) lastForce = fog.ForceRequired;
            if (!fog.KeyRequired.empty() && packer.IsProvided(gatedMistKind, fog.KeyRequired))
                file.Refuse(mist, "{} opens another mist already", fog.KeyRequired);
            packer.Provide(gatedMistKind, fog.KeyRequired);
            if (fog.Premium) packer.Require(landPriceKind, fog.Name, file.PlaceOf(mist));
            packer.Provide(mistKind, fog.Name);
            Ask(packer, file.PlaceOf(mist), ToMeet(packer, {Game::GameEvent::mist_removed, fog.Name}));
            rows.push_back(fog);
        }
    }
    packer.Write(AssetType::FogOFWarCSV, "mists", ToCsv(rows));
}

const Step territories("catalogue", 42, PackTerritories);
const Step mists("catalogue", 42, PackMists);

}  // namespace

int MostPowerAfter(const Game::EntityFactory& catalogue, int power) {
    double growth = 1;
    int strongest = 0;
    for (const auto [id, keeper] : catalogue.Descriptions()) {
        if (keeper.mistRemoveForce == 0) continue;
        strongest = std::max(strongest, keeper.mistRemoveForce);
        if (!keeper.mergeableInto) continue;
        for (const Game::EntityType older : keeper.mergeableInto->GetAllPossibleProducts())
            if (const Game::EntityDescription* next = catalogue.GetEntityDescription(older))
                growth = std::max(growth, double(next->mistRemoveForce) / keeper.mistRemoveForce);
    }
    return static_cast<int>(power * growth) + strongest;
}

}  // namespace Pack
