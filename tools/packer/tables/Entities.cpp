#include <algorithm>

#include "app/assets/AssetType.h"
#include "engine/data/Text.h"
#include "game/data/EntityFactory.h"
#include "game/data/PVAssert.h"
#include "game/data/TechEntities.h"
#include "game/data/tables/ChainRow.h"
#include "game/data/tables/EntityDescriptionCsvParser.h"
#include "game/player/CurrencyManager.h"
#include "tools/packer/tables/Drops.h"
#include "tools/packer/tables/Market.h"
#include "tools/packer/tables/Mists.h"
#include "tools/packer/tables/Quests.h"
#include "tools/packer/tables/Reach.h"
#include "tools/packer/tables/StoredTables.h"
#include "tools/packer/templates/Templates.h"

// The chain table and the entity table. The heads of their files tell how they are written.
namespace Pack {
namespace {

using namespace Game;
using Row = EntityDescriptionCsvRow;
using EntityTable = Orvalib::ParsedCSVListWrapper<std::optional<Row>>;

// The game takes any text in these cells, so a slip would pass unseen.
template <class T>
void CheckCells(Packer& packer, const Cells& cells, Keys columns) {
    for (const std::string_view column : columns) {
        try {
            if (T value{}; !cells.Text(column).empty()) ReadText(value, cells.Text(column));
        } catch (const DataError& error) {
            packer.Refuse(cells.Find(column)->place, "{}: {}", column, error.what());
        }
    }
}

// A range of the game may run backwards, but none in this table is meant to.
struct RisingRange : Orvalib::FloatRange {
    void FromText(std::string_view text) {
        FloatRange::FromText(text);
        if (max < min) throw DataError("the range ends before it begins");
    }
};

// ---- Chains ----

using ChainPlaces = OrderedMap<EntityChainId, Place>;
struct ChainGroups : OrderedMap<std::string, std::string> {};

void PackChains(Packer& packer) {
    const YamlFile file(packer, "tables/chains.yaml");
    std::vector<ChainRow> rows;
    for (const auto& group : file.MapsIn(file.root)) {
        packer.Provide(chainGroupKind, group.first.Scalar());
        for (const auto& chain : file.MapsIn(group.second)) {
            const std::string& id = chain.first.Scalar();
            if (id == "all") continue;
            if (packer.IsProvided(chainKind, id)) file.Refuse(chain.first, "'{}' is written twice", id);
            packer.Provide(chainKind, id);
            packer.Shared<ChainGroups>()[id] = group.first.Scalar();
            packer.Shared<ChainPlaces>()[EntityChainId(id)] = file.PlaceOf(chain.first);
            packer.Require(NameKind::text, GameEntityChain(EntityChainId(id)).title.id, file.PlaceOf(chain.first));

            Cells cells;
            cells.Set(file, "id", chain.first);
            cells.Set(file, "group", group.first);
            cells.SetAll(file, group.second["all"]);
            cells.SetAll(file, chain.second);
            CheckCells<SfxN>(packer, cells, {"mergeSound"});
            CheckCells<MergeSoundType>(packer, cells, {"mergeSoundType"});
            rows.push_back(cells.As<ChainRow>(packer));
        }
    }
    const std::string table = ToCsv(rows);
    packer.Shared<EntityFactory>().AddChainTable(table, file.file);
    packer.Write(App::AssetType::ChainsCSV, "chains", table);
}

// ---- From the lines of entities.yaml to the cells of rows ----

// Whether NAME_1 follows NAME_2.
bool IsNumberedBelow(std::string_view id, std::string_view before) {
    const std::size_t stem = id.rfind('_') + 1;
    const auto number = TryParseInt(id.substr(stem)), last = TryParseInt(before.substr(std::min(stem, before.size())));
    return id.substr(0, stem) == before.substr(0, stem) && number && last && *number < *last;
}

// The rows that go on with a type. What they do not say about a production is as in its first row.
void AddFurtherRows(const YamlFile& file, const YamlNode& more, const Cells& first, std::vector<Cells>& rows) {
    for (const YamlNode& further : file.ItemsOf(more)) {
        Cells& row = rows.emplace_back();
        for (auto [column, cell] : first)
            if (column.starts_with("production_")) row[column] = cell;
        row.SetAll(file, further);
    }
}

class EntityLines {
public:
    explicit EntityLines(const YamlFile& file) : file(file) {
        for (const auto& chain : file.MapsIn(file.root)) {
            const std::string& name = chain.first.Scalar();
            if (name != "scales" && name != "default" && name != "kinds") AddChain(chain.first, chain.second);
        }
    }

    std::vector<Cells> rows;

private:
    void AddChain(const YamlNode& chain, const YamlNode& lines) {
        std::vector<YamlFile::Entry> types;
        for (const auto& line : file.MapsIn(lines))
            if (line.first.Scalar() != "all") types.push_back(line);

        for (std::size_t index = 0; index < types.size(); ++index) {
            const auto& [id, line] = types[index];
            if (index > 0 && IsNumberedBelow(id.Scalar(), types[index - 1].first.Scalar()))
                file.Refuse(id, "{} would merge into {}", types[index - 1].first.Scalar(), id.Scalar());
            Cells cells;
            cells.Set(file, "id", id);
            cells.Set(file, "chain", chain);
            if (!chain.Scalar().empty()) {
                cells["level"] = {std::to_string(index), file.PlaceOf(id)};
                if (index + 1 < types.size()) cells.Set(file, "merge_to", types[index + 1].first);
            }
            Apply(cells, file.root["default"]);
            ApplyAll(cells, lines["all"], index);
            Apply(cells, line);
            Finish(cells);
            AddType(cells, line);
        }
    }

    void Apply(Cells& cells, const YamlNode& line, int depth = 0) const {
        if (line && line.IsMap()) ApplyKinds(cells, line["is"], depth);
        cells.SetAll(file, line, {"is", "more", "tiers"});
    }

    void ApplyKinds(Cells& cells, const YamlNode& names, int depth) const {
        for (const std::string& name : file.As<std::vector<std::string>>(names)) {
            const YamlNode kinds = file.root["kinds"];
            if (!kinds || !kinds[name]) file.Refuse(names, "there is no kind '{}'", name);
            else if (depth > static_cast<int>(kinds.size())) file.Refuse(names, "the kind '{}' is itself", name);
            else Apply(cells, kinds[name], depth + 1);
        }
    }

    // A list goes type by type.
    void ApplyAll(Cells& cells, const YamlNode& all, std::size_t index) const {
        if (!all || !all.IsMap()) return;
        ApplyKinds(cells, all["is"], 0);
        for (const auto& entry : file.EntriesOf(all)) {
            const std::string& column = entry.first.Scalar();
            const YamlNode& value = entry.second;
            if (column == "is") continue;
            if (!value.IsSequence()) cells.Set(file, column, value);
            else if (index < value.size()) cells.Set(file, column, value[index]);
            else file.Refuse(entry.first, "{}: the list has nothing for {}", column, cells.Text("id"));
        }
    }

    void Finish(Cells& cells) const {
        for (auto [column, cell] : cells) {
            if (!cell.text.starts_with('=')) continue;
            if (const WrittenCell* other = cells.Find(cell.text.substr(1))) cell = *other;
            else
                file.packer.Refuse(cell.place, "{} has no {}", cells.Text("id"),
                                   std::exchange(cell.text, TechEntities::_Empty.ToString()).substr(1));
        }
        if (!cells.Text("harvestable_formula").empty() || !cells.Text("harvestable_storage").empty())
            cells["harvestable"] = {"yes", cells["id"].place};
    }

    void AddType(Cells cells, const YamlNode& line) {
        const std::vector<YamlNode> tiers = file.ItemsOf(line["tiers"]);
        if (!tiers.empty()) cells.Set(file, "storage_formula", tiers[0]);
        rows.push_back(cells);

        AddFurtherRows(file, line["more"], cells, rows);
        for (int tier = 0; const YamlNode& content : tiers) {
            Cells& chest = rows.emplace_back(cells);
            if (!chest.Contains("view")) chest["view"] = cells["id"];
            chest["id"].text += fmt::format("_{}", tier++);
            chest["wiki"].text = "no";
            chest.Set(file, "storage_formula", content);
        }
    }

    const YamlFile& file;
};

// ---- From cells to the stored table ----

Row ToRow(Packer& packer, Cells& cells) {
    for (auto [column, cell] : cells) {
        if (cell.text.empty()) continue;
        if (column.ends_with("_to") || column.ends_with("_formula")) {
            if (cell.text.find('$') != cell.text.npos)
                packer.Refuse(cell.place, "{}: only rewards have prices", column);
            cell.text = PackFormula(packer, cell);
            if (cell.text.empty()) cell.text = TechEntities::_Empty.ToString();  // it was refused, but is not missing
        }
        if (column.ends_with("list") || column.ends_with("_filter")) CheckFilter(packer, cell);
        if (column == "key_entity_type") packer.Require(NameKind::entityType, cell.text, cell.place);
    }
    CheckCells<int>(packer, cells,
                    {"sell_price", "unlock_price", "revive_price", "double_merge_sell_price", "double_merge_buy_price",
                     "harvestable_extraction_job", "harvestable_max_harvesters", "storage_size"});
    CheckCells<Orvalib::IntRange>(packer, cells, {"mergeable_spawn_heal_power", "storage_fill", "manufacture_limit"});
    CheckCells<RisingRange>(packer, cells,
                            {"free_behaviour_cooldown", "free_fly_travel_distance", "grow_time", "cryptic_trace_delay",
                             "manufacture_interval"});
    CheckCells<SfxN>(packer, cells, {"production_sound"});
    for (const char* column : {"currency_source_type", "resource_limit_expand_type"}) {
        const std::string currency = cells.Text(column);
        const bool ofEvent = currency.starts_with("Currency_");
        if (!currency.empty() && !ofEvent && !std::ranges::count(App::CurrencyType::BuiltInCurrencies, currency))
            packer.Refuse(cells[column].place, "{}: there is no currency '{}'", column, currency);
    }
    for (const auto& [column, kind] :
         {std::pair("experience_event_id", festivalKind), {"territory_key", territoryKind}})
        if (const WrittenCell* cell = cells.Find(column); cell && !cell->text.empty())
            packer.Require(kind, cell->text, cell->place);
    return cells.As<Row>(packer);
}

// Zones and storages are known by their hashes in the game, where a wrong name only makes nothing happen.
void CheckOwnNames(Packer& packer, const EntityDescription& description, Cells& cells) {
    const auto check = [&](const auto& own, std::string_view what, Keys columns) {
        for (const std::string_view column : columns)
            if (const std::string name = cells.Text(column); !name.empty() && !own.Contains(name))
                packer.Refuse(cells[column].place, "{}: {} has no {} '{}'", column, description.entityType, what, name);
    };
    check(description.zones, "zone",
          {"transmitter_zone", "extraction_zone", "production_check_zone", "butterfly_spawn_zone"});
    check(description.storages, "storage", {"production_storage_name", "empty_destroyer_storage"});
    check(description.manufactures, "manufacture", {"empty_destroyer_manufacture"});
}

// The game's own rules. Types that are missing have been refused where they are named.
void Validate(Packer& packer, const EntityDescription& description, const Place& place) {
    description.Validate();
    for (const std::string& problem : PVAssert::TakeLogs())
        if (!problem.starts_with("Entity type")) packer.Refuse(place, "{}", problem);
    if (description.size.x < 1 || description.size.y < 1) packer.Refuse(place, "size: at least 1x1 is expected");
    if (!TechEntities::SkipValidation(description.entityType)) packer.Require(viewKind, description.view, place);
    if (!description.NeedsTexts()) return;
    for (const char* ending : {"_name", "_desc"})
        packer.Require(NameKind::text, description.entityType.LocKey() + ending, place);
}

// What the player has of a thing, whatever else it can do.
OrderedMap<std::string, double> WorthOf(const EntityDescription& type) {
    OrderedMap<std::string, double> worth;
    worth["dew"] = type.healSource;
    worth["power"] = type.mistRemoveForce;
    worth[type.currencySourceType] = type.currencySourceAmount;
    for (const auto [currency, room] : type.currencyPile) worth["room for " + currency] = room;
    return worth;
}

// Within a chain, nobody loses any of that by a merge. What merges into money brings no less than by a sale.
void CheckMergedWorth(Packer& packer, const EntityDescription& type, const Place& place) {
    if (!type.mergeableInto) return;
    const auto [size, drop] = type.mergeRules->Rules().front();
    OrderedMap<std::string, double> before = WorthOf(type), after;
    for (const auto& [product, count] : type.mergeableInto->ExpectedCounts()) {
        const EntityDescription* result = packer.Shared<EntityFactory>().GetEntityDescription(product);
        if (!result) return;
        if (result->chainType != type.chainType) {
            if (result->currencySourceType != type.sellPrice.currency) return;
            before[type.sellPrice.currency] = type.sellPrice.IntValue();
        }
        for (const auto [what, amount] : WorthOf(*result)) after[what] += drop * count * amount;
    }
    for (const auto [what, amount] : before)
        if (size * amount > after[what])
            packer.Judge(place, "{} {} bring {} {}, and merge into what brings {:.0f}", size, type.entityType,
                         size * amount, what, after[what]);
}

bool NeverRests(const EntityDescription& type) {
    constexpr int unlimited = std::numeric_limits<int>::max();  // a blank cell
    for (const auto [name, manufacture] : type.manufactures)
        if (manufacture.interval.max <= 0 && (manufacture.limit.max == 0 || manufacture.limit.max == unlimited))
            return true;
    return false;
}

bool HasNoRoom(const EntityDescription& type) {
    for (const auto [name, storage] : type.storages)
        if (storage.size < 1) return true;
    return false;
}

bool ComesOutOn(const EntityDescription& type, EntityMessage message) {
    return std::ranges::any_of(type.extractors, [&](const auto& extractor) { return extractor.message == message; });
}

// An older thing that grows young again takes away what the player has made.
bool GrowsIntoLess(Packer& packer, const EntityDescription& type) {
    if (!type.growTo) return false;
    return std::ranges::all_of(type.growTo->GetAllPossibleProducts(), [&](EntityType product) {
        const EntityDescription* grown = packer.Shared<EntityFactory>().GetEntityDescription(product);
        return grown && grown->chainType == type.chainType && grown->level < type.level;
    });
}

// A full purse leaves the rest of the money on the board, as a pile.
bool LacksPile(Packer& packer, const EntityDescription& type) {
    const auto& purse = packer.Shared<std::vector<App::CurrencyConfig>>();
    const auto money = std::ranges::find(purse, type.currencySourceType, &App::CurrencyConfig::id);
    return money != purse.end() && money->maxValue > 0 &&
           !packer.Shared<EntityFactory>().GetEntityDescription(money->id + "Pile");
}

// Without these, a thing could never do what it is for.
void CheckAbilities(Packer& packer, const EntityDescription& type, const Place& place) {
    const auto isOdd = [](const MergeRules::Rule& rule) { return rule.size < 2 || rule.drop > rule.size; };
    const std::pair<bool, std::string_view> gaps[] = {
        {type.growTo && (!type.growTime || type.growTime->max <= 0), "what grows needs a grow_time"},
        {!type.currencySourceType.empty() && type.currencySourceAmount < 1, "money needs a currency_source_amount"},
        {LacksPile(packer, type), "a purse with a maxValue needs a pile for the rest, as CoinPile is"},
        {!type.experienceEventId.empty() && type.experienceAmount < 1,
         "what gives experience needs an experience_amount"},
        {HasNoRoom(type), "what holds things needs a storage_size of 1 or more"},
        {GrowsIntoLess(packer, type), "what grows becomes no smaller"},
        {type.harvester && std::min(type.stamina, type.staminaInitial) < type.harvesterStaminaConsumption,
         "who harvests needs a stamina, and a stamina_initial"},
        {type.harvester && type.harvesterStorage.empty(), "who harvests needs a harvester_storage"},
        {type.harvester && type.harvesterHarvestSpeed < 1, "who harvests needs a harvester_harvest_speed"},
        {type.harvester && type.baseSpeed <= 0, "who harvests needs a base_speed"},
        {type.engineer && type.engineerConstructSpeed < 1, "who builds needs an engineer_construct_speed"},
        {type.constructableTo && type.constructableMaxEngineers < 1,
         "what is to be built needs constructable_max_engineers"},
        {NeverRests(type), "what makes things without end needs a manufacture_interval"},
        {ComesOutOn(type, EntityMessage::unlock) && type.unlockPrice.IsZero(),
         "what is unlocked needs an unlock_price"},
        {type.mergeRules && std::ranges::any_of(type.mergeRules->Rules(), isOdd),
         "a merge takes two things or more, and gives no more than it takes"},
    };
    for (const auto& [isLacking, words] : gaps)
        if (isLacking) packer.Judge(place, "{}", words);
}

// A price that the purse never holds would lock the thing for good.
void AskForPrices(Packer& packer, const EntityDescription& type, const Place& place) {
    for (const App::Price& price : {type.unlockPrice, type.territoryKeyRevivePrice, type.doubleMergeBuyPrice})
        if (!price.IsZero()) Ask(packer, place, ToPay(packer, price.currency, price.IntValue()));
}

// Whether a list of types, $chains and #groups names the type of a row.
bool IsNamedIn(Packer& packer, std::string_view names, const Cells& row) {
    const std::string* group = packer.Shared<ChainGroups>().Find(row.Text("chain"));
    return std::ranges::any_of(Split(names, ','), [&](std::string_view name) {
        return name == row.Text("id") || name == "$" + row.Text("chain") || (group && name == "#" + *group);
    });
}

// "=merge_to,Chestnut_0:30%" adds to the formula that the type has in that column. A type without one stays as it is.
void ApplyChange(const YamlFile& file, Cells& row, const YamlNode& change) {
    const Cells own = row;
    row.SetAll(file, change, {"more"});
    for (auto [column, cell] : row) {
        const std::size_t comma = cell.text.find(',');
        if (!cell.text.starts_with('=') || comma == cell.text.npos) continue;
        const std::string formula = own.Text(cell.text.substr(1, comma - 1));
        cell.text = formula.empty() ? "" : fmt::format("({}{})", formula, cell.text.substr(comma));
    }
}

// The rows of the named types, with the columns that a level changes. A row without an id goes on with the one before
// it, unless the level has further rows of its own.
std::vector<Cells> OverriddenRows(const YamlFile& file, const std::vector<Cells>& all, const YamlNode& changes) {
    std::vector<Cells> rows;
    OrderedSet<std::string> used;
    const std::vector<YamlFile::Entry> entries = file.MapsIn(changes);
    for (bool goesOn = false; Cells row : all) {
        if (!row.Contains("id")) {
            if (goesOn) rows.push_back(std::move(row));
            continue;
        }
        std::optional<YamlNode> more;
        goesOn = false;
        for (const auto& [names, change] : entries) {
            if (!IsNamedIn(file.packer, names.Scalar(), row)) continue;
            ApplyChange(file, row, change);
            used.Add(names.Scalar());
            goesOn = true;
            if (const YamlNode own = change["more"]) more.emplace(own);
        }
        if (!goesOn) continue;
        rows.push_back(row);
        if (more) AddFurtherRows(file, *more, row, rows);
        goesOn = !more;
    }
    for (const auto& [names, change] : entries)
        if (!used.Contains(names.Scalar())) file.Refuse(names, "there is no type '{}'", names.Scalar());
    return rows;
}

// One table for each level that has types of its own.
void PackOverrides(Packer& packer, const std::vector<Cells>& all) {
    if (!packer.Exists("tables/overrides.yaml")) return;
    const YamlFile file(packer, "tables/overrides.yaml");
    for (const auto& level : file.MapsIn(file.root)) {
        const Place place = file.PlaceOf(level.first);
        packer.Require("stage", level.first.Scalar(), place);
        EntityTable table;
        for (Cells& cells : OverriddenRows(file, all, level.second)) table.rows.emplace_back(ToRow(packer, cells));
        // What is wrong in the table of entities would be told again for each level.
        const auto refuse = [&](std::size_t, const CellError& error) { packer.Judge(place, "{}", error.what()); };
        for (EntityDescription& description : EntityDescriptionCsvParser::Read(table.rows, refuse))
            packer.Shared<EntityFactory>().Register(std::move(description), level.first.Scalar());
        packer.Write(App::AssetType::EntitiesCSV, "entities#" + level.first.Scalar(), ToMessagePack(table));
    }
}

// Makes the catalogue that later steps ask, with what levels override, and refuses what the game's own rules would not
// accept. `written` has the cells of each row of the table.
void FillCatalogue(Packer& packer, const EntityTable& table, std::vector<Cells>& written) {
    TypePlaces& places = packer.Shared<TypePlaces>();
    for (Cells& cells : written)
        if (cells.Contains("id")) places[cells.Text("id")] = cells["id"].place;

    const auto refuse = [&](std::size_t row, const CellError& error) {
        const WrittenCell* cell = written[row].Find(error.column);
        packer.Refuse(cell ? cell->place : (*written[row].begin()).value.place, "{}", error.what());
    };
    EntityFactory& catalogue = packer.Shared<EntityFactory>();
    for (EntityDescription& description : EntityDescriptionCsvParser::Read(table.rows, refuse))
        if (!description.chainType || catalogue.chains.TryGetChain(description.chainType))
            catalogue.Register(std::move(description));
        else packer.Refuse(places[description.entityType], "there is no chain '{}'", description.chainType);
    catalogue.Complete();

    for (auto [type, description] : catalogue.Descriptions()) {
        Validate(packer, description, places[type]);
        CheckAbilities(packer, description, places[type]);
        CheckMergedWorth(packer, description, places[type]);
        AskForPrices(packer, description, places[type]);
        if (description.draggable) packer.Provide("thing to give", type.ToString());
    }
    const EntityDescription* owner = nullptr;
    for (Cells& cells : written) {
        if (cells.Contains("id")) owner = catalogue.GetEntityDescription(cells.Text("id"));
        if (owner) CheckOwnNames(packer, *owner, cells);
    }
    for (auto [id, chain] : catalogue.chains.chains)
        if (!chain.TitleEntity())
            packer.Judge(packer.Shared<ChainPlaces>()[id], "{} has no type at its titleEntityIndex", id);
}

void PackEntities(Packer& packer) {
    const YamlFile file(packer, "tables/entities.yaml");
    if (file.documents.empty()) return;
    const std::vector<Cells> lines = EntityLines(file).rows;
    std::vector<Cells> written = lines;
    EntityTable table;
    OrderedSet<std::string> ids;
    for (Cells& cells : written) {
        const std::string& id = table.rows.emplace_back(ToRow(packer, cells))->id;
        if (id.empty()) continue;
        if (ids.Contains(id)) packer.Refuse(cells["id"].place, "'{}' is written twice", id);
        ids.Add(id);
        packer.Provide(NameKind::entityType, id);
    }
    PackOverrides(packer, lines);
    FillCatalogue(packer, table, written);
    packer.Write(App::AssetType::EntitiesCSV, "entities", ToMessagePack(table));
}

const Step chains("catalogue", 39, PackChains);
const Step entities("catalogue", 40, PackEntities);

}  // namespace

}  // namespace Pack
