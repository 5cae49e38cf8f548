// What the purse holds: currencies.yaml.

#include "app/assets/AssetType.h"
#include "game/player/CurrencyManager.h"
#include "tools/packer/Yaml.h"
#include "tools/packer/tables/Market.h"
#include "tools/packer/tables/StoredTables.h"

using namespace App;

namespace Pack {
namespace {

void PackCurrencies(Packer& packer) {
    const YamlFile file(packer, "tables/currencies.yaml");
    auto& rows = packer.Shared<std::vector<CurrencyConfig>>();
    for (const auto& [id, row] : file.MapsIn(file.root)) {
        rows.push_back(file.As<CurrencyConfig>(row));
        rows.back().id = id.Scalar();
        if (rows.back().maxValue > 0 && rows.back().startValue > rows.back().maxValue)
            file.Refuse(id, "the startValue of {} is above its maxValue", id.Scalar());
        packer.Provide(currencyKind, rows.back().id);
    }
    for (const std::string& currency : CurrencyType::BuiltInCurrencies)
        if (!file.root[currency]) packer.Refuse({file.file}, "{} is missing", currency);
    packer.Write(AssetType::CurrenciesConfig, "currencies", ToCsv(rows));
}

const Step step("settings", 40, PackCurrencies);

}  // namespace
}  // namespace Pack
