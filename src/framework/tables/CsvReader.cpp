#include "framework/tables/CsvReader.h"

#include <algorithm>

#include "engine/content/Content.h"
#include "engine/data/MemoryBudget.h"

namespace Orvalib::CsvReader {
namespace {

template <class Number>
std::optional<Number> AsNumber(std::string_view text) try {
    Number number = 0;
    ReadText(number, text);
    return number;
} catch (const DataError&) {
    return {};
}

Cell ToCell(std::string_view text) {
    if (text.find_first_of("0123456789") == text.npos) return std::string(text);
    if (const auto whole = AsNumber<int>(text)) return *whole;
    if (const auto number = AsNumber<float>(ReplaceAll(text, ",", ""))) return *number;
    return std::string(text);
}

// Whether so many bytes for each of so many records are in proportion to the table's text.
bool IsAffordable(const CsvModel& model, std::size_t count, std::size_t bytesEach) try {
    std::size_t textSize = 0;
    for (const CsvModel::Line& line : model.lines)
        for (const std::string& cell : line) textSize += cell.size() + 1;
    MemoryBudget(textSize).Spend(count * bytesEach);
    return true;
} catch (const DataError& error) {
    LogError("{}: {} rows: {}", model.asset, count, error.what());
    return false;
}

}  // namespace

std::vector<OrderedMap<std::string, Cell>> Read(std::string_view text, std::string_view asset) {
    const CsvModel model(text, asset);
    std::vector<OrderedMap<std::string, Cell>> records;
    if (!IsAffordable(model, model.lines.size(), model.header.size() * (sizeof(std::string) + sizeof(Cell))))
        return records;
    for (const CsvModel::Line& line : model.lines) {
        auto& record = records.emplace_back();
        for (std::size_t i = 0; i < model.header.size(); ++i)
            record[model.header[i]] = ToCell(i < line.size() ? Unquoted(line[i]) : "");
    }
    return records;
}

std::vector<OrderedMap<std::string, Cell>> ReadFromFile(std::string_view path) { return Read(TextOfFile(path), path); }

std::string_view TextOfFile(std::string_view path) {
    const std::size_t slash = path.find('/');
    return Content::Current().Find(path.substr(0, slash), path.substr(slash + 1)).value_or("");
}

std::string_view Unquoted(std::string_view cell) {
    while (cell.starts_with('"')) cell.remove_prefix(1);
    while (cell.ends_with('"')) cell.remove_suffix(1);
    return cell;
}

std::vector<const CsvModel::Line*> LinesOfRecords(const CsvModel& model, std::size_t recordSize) {
    std::vector<const CsvModel::Line*> lines;
    for (const CsvModel::Line& line : model.lines)
        if (!std::ranges::all_of(line, &std::string::empty)) lines.push_back(&line);
    if (!IsAffordable(model, lines.size(), recordSize)) lines.clear();
    return lines;
}

void FillRecord(const CsvModel& model, const CsvModel::Line& line, const RecordInfo& record, void* object) {
    const std::string place = model.PlaceOf(line);
    for (std::size_t i = 0; i < std::min(line.size(), model.header.size()); ++i)
        ParseUtils::FillField(record, object, model.header[i], Unquoted(line[i]), place);
}

}  // namespace Orvalib::CsvReader
