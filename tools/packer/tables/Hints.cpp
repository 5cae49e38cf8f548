// The tables of hints and of goals, both from hints.yaml.
#include <fmt/ranges.h>

#include "app/assets/AssetType.h"
#include "framework/utils/EnumTools.h"
#include "hints/GoalsManager.h"
#include "hints/Tooltip.h"
#include "tools/packer/tables/Drops.h"
#include "tools/packer/tables/StoredTables.h"
#include "tools/packer/worlds/WorldText.h"

using namespace App;

namespace Pack {
namespace {

// The game reads a name that it does not know as the column's default, so a typing error would go unnoticed.
template <class Enum>
void CheckName(Packer& packer, const Cells& cells, std::string_view column) {
    const WrittenCell* cell = cells.Find(column);
    if (cell && !Orvalib::EnumTools::Named<Enum>(cell->text))
        packer.Refuse(cell->place, "{}: there is no '{}'", column, cell->text);
}

CsvTooltipParser ReadHint(Packer& packer, Cells cells, const Place& place) {
    for (auto [column, cell] : cells) {
        if (cell.text == "yes" || cell.text == "no") cell.text = cell.text == "yes" ? "true" : "false";
        if (column.starts_with("entityFilter")) CheckFilter(packer, cell);
    }
    CheckName<InteractionTypes>(packer, cells, "interactionAvailable");
    CheckName<CountMode>(packer, cells, "countMode");
    CheckName<TargetSelectionMode>(packer, cells, "selectionMode");
    if (!cells.Contains("triggeringTime")) packer.Refuse(place, "without a triggeringTime no other hint would follow");

    const auto row = cells.As<CsvTooltipParser>(packer);
    try {
        const Tooltip hint(row.ToConfig({"interactionCount", "levelProgress"}));
        if (!hint.ArrowFor(hint.config.interactionAvailable))
            packer.Refuse(place, "the game has no arrow for '{}' with this interaction", row.id);
    } catch (const DataError& error) {
        packer.Refuse(place, "{}", error.what());
    }
    return row;
}

std::vector<CsvTooltipParser> ReadHints(Packer& packer, const YamlFile& file) {
    std::vector<CsvTooltipParser> rows;
    const YamlNode hints = file.root["hints"];
    for (const auto& [groupName, group] : file.MapsIn(hints)) {
        if (groupName.Scalar() == "default") continue;
        for (const auto& [id, hint] : file.MapsIn(group)) {
            if (id.Scalar() == "default") continue;
            Cells cells;
            for (const YamlNode& part : {hints["default"], group["default"], hint}) cells.SetAll(file, part);
            cells.Set(file, "id", id);
            cells.Set(file, "group", groupName);
            rows.push_back(ReadHint(packer, std::move(cells), file.PlaceOf(id)));
        }
    }
    return rows;
}

std::vector<GoalConfigParser> ReadGoals(Packer& packer, const YamlFile& file) {
    std::vector<GoalConfigParser> rows;
    for (const auto& [id, goal] : file.MapsIn(file.root["goals"])) {
        Cells cells;
        cells.SetAll(file, goal);
        CheckName<Game::GameArrowType>(packer, cells, "arrow_type");

        GoalConfigParser& row = rows.emplace_back(cells.As<GoalConfigParser>(packer));
        row.id = row.interactive_id = id.Scalar();
        row.arrow_loc = fmt::format("goal_{}_arrow", row.id);
        packer.Require(NameKind::text, row.arrow_loc, file.PlaceOf(id));
        packer.Require(goalKind, row.id, file.PlaceOf(id));

        std::vector<std::string> lines;
        const auto nextKey = [&] { return fmt::format("goal_{}_narrative_{}", row.id, lines.size() + 1); };
        while (packer.IsProvided(NameKind::text, nextKey())) lines.push_back(nextKey());
        row.narrative_loc = fmt::to_string(fmt::join(lines, ","));
    }
    return rows;
}

void PackHints(Packer& packer) {
    if (!packer.Exists("tables/hints.yaml")) return;
    const YamlFile file(packer, "tables/hints.yaml");
    packer.Write(AssetType::TooltipConfig, "hints", ToCsv(ReadHints(packer, file)));
    packer.Write(AssetType::GoalsCSV, "goals", ToCsv(ReadGoals(packer, file)));
}

const Step step("catalogue", 43, PackHints);

}  // namespace
}  // namespace Pack
