#include "sales/SaleTables.h"

#include "app/assets/AssetType.h"
#include "economy/purchases/ProductCsvParser.h"
#include "framework/collections/ListExtender.h"
#include "framework/tables/CsvReader.h"
#include "framework/utils/TimeTools.h"
#include "game/data/PVAssert.h"

using namespace Orvalib;

namespace App {
namespace {

bool IsBlank(const CsvModel::Line& line) { return line.empty() || (line.size() == 1 && Trim(line[0]).empty()); }

std::optional<Decimal> TryParseDecimal(std::string_view cell) try {
    return Decimal::Parse(Trim(CsvReader::Unquoted(cell)));
} catch (const DataError&) {
    return {};
}

BundleSalePriceConfig::Value ParsePrices(std::string_view cell) {
    const std::vector<std::string_view> parts = Split(CsvReader::Unquoted(cell), ',');
    if (parts.size() != 3) throw DataError("Invalid cell format");
    const std::optional<int> actual = TryParseInt(parts[0]), original = TryParseInt(parts[1]),
                             discount = TryParseInt(parts[2]);
    if (!actual || !original || !discount) throw DataError("Invalid cell values format");
    return {*actual, *original, *discount};
}

void AddConfigs(SaleTables& tables, const CsvModel& table) {
    for (const auto& row : CsvReader::Read<SaleConfigCsvParser>(table))
        Guard([&] { tables.configMap[row.sale_id] = row.ToConfig(); });
}

void AddHealOrbBundles(SaleTables& tables, const CsvModel& table) {
    for (const auto& row : CsvReader::Read<CsvBundleHealOrbContentParser>(table)) {
        if (row.id.empty()) continue;
        Guard([&] {
            tables.healOrbBundlesMap[row.id] = {Game::SimpleRewardGenerator(row.content), row.root,
                                                ParseUtils::ToIntList(row.costs)};
        });
    }
}

// Each column but "Id" is a profile, and each row gives one sale's weight in all of them.
void AddWeights(SaleTables& tables, const CsvModel& table) {
    if (std::ranges::all_of(table.lines, IsBlank)) throw DataError(table.asset + " has no rows");
    const std::size_t idColumn = table.GetFieldIdx("Id");
    for (const CsvModel::Line& line : table.lines) {
        if (IsBlank(line)) continue;
        const std::string_view id = idColumn < line.size() ? CsvReader::Unquoted(line[idColumn]) : "";
        for (std::size_t i = 0; i < std::min(line.size(), table.header.size()); ++i)
            if (i != idColumn)
                tables.lastBoughtWeightMap[table.header[i]][id] = TryParseDecimal(line[i]).value_or(0).ToFloat();
    }
}

struct TableReader {
    std::string_view assetType;
    void (*read)(SaleTables& tables, const CsvModel& table);
};
constexpr TableReader readers[] = {
    {AssetType::SalesConfigCSV, AddConfigs},
    {AssetType::BundleSalePriceConfigCSV,
     [](SaleTables& tables, const CsvModel& table) { tables.bundlePrices = BundleSalePriceConfig::Parse(table); }},
    {AssetType::BundleSaleContentConfigCSV,
     [](SaleTables& tables, const CsvModel& table) { tables.bundleContents = BundleSaleContentConfig::Parse(table); }},
    {AssetType::BundleHealOrbContentConfig, AddHealOrbBundles},
    {AssetType::BundleHealOrbSettingsConfig,
     [](SaleTables& tables, const CsvModel& table) {
         tables.healOrbSettings = ParseUtils::ToObject<BundleHealOrbSettingsConfig>(table);
     }},
    {AssetType::CreatureUpgradeSaleConfigCSV,
     [](SaleTables& tables, const CsvModel& table) {
         tables.creatureUpgrade = ParseUtils::ToObject<CreatureUpgradeSaleConfig>(table);
     }},
    {AssetType::SaleSelectorCSV, AddWeights},
};

}  // namespace

bool SaleConfig::IncludesDay(int day) const {
    if (Contains(daysInitialSequence, day)) return true;
    const std::int64_t last = daysInitialSequence.empty() ? 1 : daysInitialSequence.back();
    return daysInterval > 0 && day >= last && (day - last) % daysInterval == 0;
}

SaleConfig SaleConfigCsvParser::ToConfig() const try {
    return {duration * TimeTools::MINUTE, disposable, days_interval,
            days_initial_sequence.empty() ? std::vector<int>() : ParseUtils::ToIntList(days_initial_sequence),
            version == 0 ? 1 : version};
} catch (const DataError& error) {
    throw DataError(fmt::format("The days of the sale {}: {}", sale_id, error.what()));
}

BundleSalePriceConfig BundleSalePriceConfig::Parse(const CsvModel& table) {
    BundleSalePriceConfig config;
    for (const CsvModel::Line& line : table.lines) {
        if (line.size() < 2) break;
        Row row;
        for (std::size_t i = 1; i < line.size(); ++i) row.push_back(ParsePrices(line[i]));
        const std::optional<Decimal> threshold = TryParseDecimal(line[0]);
        (threshold ? config.rows[*threshold] : config.lastRow) = std::move(row);
        if (!threshold) return config;
    }
    throw DataError("Invalid table format");
}

BundleSalePriceConfig::Value BundleSalePriceConfig::GetData(Decimal avgCheck, int showNumber) const {
    const auto fitting = rows.lower_bound(avgCheck);
    const Row& row = fitting == rows.end() ? lastRow : fitting->second;
    if (showNumber < 1 || showNumber > MaxShowNumber() || showNumber > std::ssize(row))
        throw std::invalid_argument("Show number is out of range");
    return row[showNumber - 1];
}

std::vector<BundleSalePriceConfig::Value> BundleSalePriceConfig::AllValues() const {
    Row all = lastRow;
    for (const auto& [threshold, row] : rows) all.insert(all.end(), row.begin(), row.end());
    return all;
}

BundleSaleContentConfig BundleSaleContentConfig::Parse(const CsvModel& table) {
    BundleSaleContentConfig config;
    for (std::size_t i = 1; i < table.header.size(); ++i) config.configMap[table.header[i]];
    for (const CsvModel::Line& line : table.lines) {
        if (IsBlank(line)) continue;
        const std::optional<int> price = TryParseInt(CsvReader::Unquoted(line[0]));
        if (!price) throw DataError(fmt::format("{}: '{}' is no price", table.PlaceOf(line), line[0]));
        for (std::size_t i = 1; i < table.header.size(); ++i) {
            Game::EntitiesListDescription& entities = config.configMap[table.header[i]][*price] = {};
            if (i < line.size()) ProductCsvParser::ParseEntities(CsvReader::Unquoted(line[i]), entities);
        }
    }
    return config;
}

Game::EntitiesListDescription BundleSaleContentConfig::GetEntities(std::string_view saleId, int price) const {
    const auto* contentMap = configMap.Find(saleId);
    if (!contentMap) throw std::invalid_argument(fmt::format("Sale {} is missing in the config", saleId));
    if (const Game::EntitiesListDescription* entities = contentMap->Find(price)) return *entities;
    LogWarning("No data in the bundle content config for sale {} and price {}", saleId, price);
    return {};
}

void BundleSaleContentConfig::Validate() const {
    for (const auto [saleId, contentMap] : configMap) {
        Game::PVAssert::IsTrue(Contains(SaleId::All, saleId),
                               "Not all sale ids presented in bundles config are defined");
        for (const auto [price, entities] : contentMap)
            for (const auto [type, count] : entities)
                type.Validate(fmt::format("bundles content config, sale {}, price {}", saleId, price));
    }
}

std::vector<std::string_view> SaleTables::AssetTypes() {
    std::vector<std::string_view> types;
    for (const TableReader& reader : readers) types.push_back(reader.assetType);
    return types;
}

void SaleTables::AddTable(std::string_view assetType, std::string_view csv, std::string_view asset) {
    const CsvModel table(csv, asset);
    for (const TableReader& reader : readers)
        if (reader.assetType == assetType && !table.isInvalid) Guard([&] { reader.read(*this, table); });
}

}  // namespace App
