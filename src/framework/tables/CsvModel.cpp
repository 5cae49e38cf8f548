#include "framework/tables/CsvModel.h"

#include "engine/core/Log.h"
#include "engine/data/Tables.h"
#include "framework/collections/ListExtender.h"

namespace Orvalib {
namespace {

template <class Line>
auto* CellOf(Line& line, int index) {
    return index >= 0 && index < std::ssize(line) ? &line[index] : nullptr;
}

}  // namespace

CsvModel::CsvModel(std::string_view text, std::string_view asset) : asset(asset) {
    try {
        CsvText csv(text, asset);
        std::vector<std::string_view> cells;
        csv.NextRow(cells);
        header.assign(cells.begin(), cells.end());
        while (csv.NextRow(cells)) lines.emplace_back(cells.begin(), cells.end());
    } catch (const DataError& error) {
        LogError("{}", error.what());
        header = {};
        lines = {};
        isInvalid = true;
    }
}

Task<CsvModel> CsvModel::CreateAsync(std::string text, std::string asset) {
    return RunOnWorker([text = std::move(text), asset = std::move(asset)] { return CsvModel(text, asset); });
}

int CsvModel::GetFieldIdx(std::string_view field) const {
    return TryFindIndex(header, [field](const std::string& name) { return name == field; });
}

CsvModel::Line CsvModel::GetColumn(int index) const {
    Line column;
    for (const Line& line : lines) {
        const std::string* cell = CellOf(line, index);
        column.push_back(cell ? *cell : "");
    }
    return column;
}

std::string CsvModel::PlaceOf(const Line& line) const {
    return fmt::format("{}: row {}", asset, &line - lines.data() + 2);
}

std::optional<CsvTemplateModel> CsvTemplateModel::TryCreateByField(
    const CsvModel& source, std::string_view fieldName, const std::function<bool(const std::string&)>& fits) {
    const int column = source.GetFieldIdx(fieldName);
    const Line* pattern =
        TryFind(source.lines, [&](const Line& line) { return CellOf(line, column) && fits(line[column]); });
    if (!pattern) return {};
    CsvTemplateModel model;
    model.asset = source.asset;
    model.header = source.header;
    model.templateValues = *pattern;
    return model;
}

void CsvTemplateModel::AddVariant(const OrderedMap<std::string, std::string>& overrides) {
    Line& line = lines.emplace_back(templateValues);
    for (const auto [name, text] : overrides)
        if (std::string* cell = CellOf(line, GetFieldIdx(name))) *cell = text;
}

}  // namespace Orvalib
