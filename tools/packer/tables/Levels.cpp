#include "tools/packer/tables/Levels.h"

#include <algorithm>

#include "app/assets/AssetType.h"
#include "engine/data/Text.h"
#include "game/actions/GameEvent.h"
#include "game/data/EntityFactory.h"
#include "game/data/PVAssert.h"
#include "game/data/tables/TableRows.h"
#include "game/designs/LevelRows.h"
#include "levels/GameLevelControllers.h"
#include "tools/packer/tables/Bargains.h"
#include "tools/packer/tables/Drops.h"
#include "tools/packer/tables/Market.h"
#include "tools/packer/tables/Quests.h"
#include "tools/packer/tables/StoredTables.h"

// The tables of levels and of event locations. The head of their file tells how it is written.
namespace Pack {
namespace {

using namespace Game;

constexpr std::string_view rareStarReward = "PurpleStar_0";

void AddQuest(const YamlFile& file, const std::string& stage, GameQuestChain& chain, const YamlNode& node) {
    GameQuestData& quest = chain.quests.emplace_back(file.As<GameQuestData>(node));
    if (chain.id == GameLevelControllerBase::MAIN_QUEST_CHAIN)
        NameGoalText(file.packer, quest, stage, file.PlaceOf(node));
    quest.chain = chain.id;
    quest.index = chain.Length() - 1;
    PackQuest(file.packer, quest, file.PlaceOf(node), stage);
}

// What a goal asks for is never used up by a tap, by a merge too far or inside a chest.
std::string WasteOf(const GameQuestData& goal, const EntityDescription& type, const std::string& level) try {
    const GameAction* action = GameEvent::Find(goal.action);
    if (!action || action->filter != GameAction::Filter::Entities || goal.filter.empty()) return "";
    const EntityFilter wanted = EntityFilter::Create(goal.filter);
    const EntityDescription* made = EntityFactory::Current().GetEntityDescription(wanted.GetPreview(), level);
    const bool isCounted = wanted.CheckEntity(type), countsTaps = goal.action == GameEvent::tap;
    if (made && (type.chainType || isCounted) && type.chainType == made->chainType && type.level <= made->level &&
        type.currencySourceAmount > 0 && !(isCounted && countsTaps))
        return "a tap takes what the goal is made of";
    const bool mustStay = countsTaps || goal.action == GameEvent::collect || goal.action == GameEvent::harvest;
    if (mustStay && isCounted && type.mergeableInto && !wanted.CheckEntityType(type.mergeableInto->GetPreview()))
        return "it merges into what the goal does not count";
    return "";
} catch (const DataError&) {
    return "";  // the filter has been refused where it is written
}

void CheckWaste(Packer& packer, const StageNotes& notes, const std::string& level, const Place& goalPlace) {
    const auto refuse = [&](const Place& place, EntityType type, std::string_view why) {
        packer.Judge(place, "{}: {}. In overrides.yaml it can differ here", type, why);
    };
    for (const auto [type, usual] : EntityFactory::Current().Descriptions()) {
        const EntityDescription& here = *EntityFactory::Current().GetEntityDescription(type, level);
        for (const GameQuestData& goal : notes.mainQuest.quests)
            if (const std::string waste = WasteOf(goal, here, level); !waste.empty()) refuse(goalPlace, type, waste);
        if (notes.holds.Contains(type.ToString()) && here.emptyStorageDestroyer && here.mergeableInto)
            refuse(notes.place, type, "a merge loses what it holds");
    }
}

void ReadNotes(const YamlFile& file, const std::string& id, const YamlNode& stage, StageNotes& notes) {
    if (stage["main"]) AddQuest(file, id, notes.mainQuest, stage["main"]);
    for (const YamlNode& wish : file.ItemsOf(stage["stars"])) {
        GameQuestChain& chain = notes.quests.emplace_back();
        chain.id = fmt::format("star_{}", notes.quests.size());
        AddQuest(file, id, chain, wish);
        if (chain.quests[0].reward.empty()) chain.quests[0].reward = starReward;
    }
    for (const auto& written : file.EntriesOf(stage["chains"])) {
        GameQuestChain& chain = notes.quests.emplace_back();
        chain.id = written.first.Scalar();
        for (const YamlNode& goal : file.ItemsOf(written.second)) AddQuest(file, id, chain, goal);
    }
    file.Read(notes.holds, stage["holds"]);
    for (auto [type, packs] : notes.holds)
        for (std::string& pack : packs) pack = PackGift(file.packer, {pack, file.PlaceOf(stage["holds"])}, {}, id);
}

// By the game's own rules. Types that are missing have been refused where they are named.
void Validate(Packer& packer, const GameLevelConfigRecord& row, Cells& cells) try {
    GameLevelConfig level;
    row.Fill(level);
    level.Validate();
    for (const std::string& problem : PVAssert::TakeLogs())
        if (!problem.starts_with("Entity type")) packer.Refuse(cells["id"].place, "{}", problem);

    // The first win is to be easy, and each further one asks for more.
    if (!std::ranges::is_sorted(level.timeLevelConfig.timers, std::greater_equal()))
        packer.Refuse(cells["challenge_time"].place, "challenge_time: each win asks for a shorter time than the last");

    const std::vector<FillLevelChainConfig>& fills = level.fillLevelConfig.chains;
    if (!row.random_fill.empty() && fills.size() != Split(row.random_fill, ',').size())
        packer.Refuse(cells["random_fill"].place, "random_fill: each part is written as Chain:first:last");
    for (const FillLevelChainConfig& fill : fills) {
        packer.Require(chainKind, fill.chain.ToString(), cells["random_fill"].place);
        const GameEntityChain* chain = EntityFactory::Current().chains.TryGetChain(fill.chain);
        if (chain && (fill.chainLevelMin > fill.chainLevelMax || fill.chainLevelMax >= std::ssize(chain->entities)))
            packer.Judge(cells["random_fill"].place, "random_fill: {} has no types from {} to {}", fill.chain,
                         fill.chainLevelMin, fill.chainLevelMax);
    }
} catch (const CellError& error) {
    packer.Refuse(cells[error.column].place, "{}", error.what());
}

// The numbers by which the map finds levels. A gap would lock all that lie behind it.
class LevelNumbers {
public:
    // A level without an index follows the last one. A race has that of the level before which it stands, and the
    // lessons before the garden have one below 1.
    void Add(Packer& packer, Cells& cells) {
        const Place place = cells["id"].place;
        const bool isRace = cells.Contains("challenge_time");
        if (!isRace && !cells.Contains("index")) cells["index"] = {std::to_string(last + 1), place};
        const int index = TryParseInt(cells.Text("index")).value_or(0);
        if (isRace && races.Contains(index)) packer.Refuse(place, "another race stands before level {}", index);
        else if (isRace) races[index] = place;
        else if (index > 0 && index != ++last) packer.Refuse(place, "index: {} is the next", last);
        else if (index < 1 && !followers.Contains(cells.Text("id")) &&
                 (!cells.Contains("next_level") || std::exchange(hasFirstLesson, true)))
            packer.Refuse(cells["index"].place, "index: the map shows no level {}, and no next_level leads to it",
                          index);
        earlier.Add(cells.Text("id"));
        if (earlier.Contains(cells.Text("next_level")))
            packer.Refuse(cells["next_level"].place, "next_level: only a level further down may follow");
        followers.Add(cells.Text("next_level"));
    }

    void CheckRaces(Packer& packer) const {
        for (const auto& [index, place] : races)
            if (index < 1 || index > last) packer.Refuse(place, "index: there is no level {} for the race", index);
    }

private:
    int last = 0;
    bool hasFirstLesson = false;
    OrderedSet<std::string> earlier;
    OrderedSet<std::string> followers;  // of a level before them
    OrderedMap<int, Place> races;
};

Need ToWin(Packer& packer, const std::string& level) {
    return [&packer, level]() -> std::string {
        for (const GameQuestData& goal : packer.Shared<Stages>()[level].mainQuest.quests)
            if (std::string missing = ToMeet(packer, goal, level)(); !missing.empty()) return missing;
        return "";
    };
}

void NotePrize(Packer& packer, const Formula::Node& reward, const Place& place) {
    const std::vector<std::string_view> parts = Split(reward.product.Text(), '$');
    if (parts.size() < 2) return;
    Prize& prize = packer.Shared<std::vector<Prize>>().emplace_back();
    prize.place = place;
    prize.isEverFree = reward.probability > 0;
    prize.product.id = parts[0];
    prize.product.price = TryParseInt(parts[1]).value_or(0);
    prize.product.currency = App::CurrencyType::Gem;
    prize.product.entities = fmt::format("{}*{}", parts[0], reward.count);
}

// The player is offered also what the roll leaves out.
std::string PackRewards(Packer& packer, const WrittenCell& rewards, const std::string& level) {
    std::string text = PackFormula(packer, rewards);
    const Formula formula(text);
    for (const Formula::Node* reward : formula.Leaves()) {
        NotePrize(packer, *reward, rewards.place);
        Give(packer, garden, reward->product.Text(), ToWin(packer, level));
    }
    return text;
}

GameLevelConfigRecord ToLevel(Packer& packer, Cells& cells) {
    for (auto [column, cell] : cells) {
        if (column.find("reward") != column.npos) cell.text = PackRewards(packer, cell, cells.Text("id"));
        const bool isOneThing =
            column == "rewards" || column == "replays_rewards" || column.starts_with("challenge_reward");
        if (isOneThing && Formula(cell.text).Leaves().size() > 1)
            packer.Refuse(cell.place, "{}: one kind of thing is expected, for only the first would ever come", column);
        if (column == "next_level") packer.Require(stageKind, cell.text, cell.place);
        if (column != "products") continue;
        for (const std::string_view id : Split(cell.text, ',')) packer.Require(levelProductKind, id, cell.place);
    }
    const auto row = cells.As<GameLevelConfigRecord>(packer);
    Validate(packer, row, cells);
    for (const char* column : {"coins_for_level_quantity", "gems_for_level_quantity"})
        if (row.index > 0 && cells.Contains(column))
            packer.Refuse(cells[column].place, "{}: only the lessons before the garden pay it", column);
    for (const char* column : {"products", "challenge_reward_1", "challenge_reward_2", "challenge_reward_3"})
        if (row.challenge_time.empty() && cells.Contains(column))
            packer.Refuse(cells[column].place, "{}: only a level with a challenge_time has it", column);
    Ask(packer, cells["price"].place, ToPay(packer, App::CurrencyType::Energy, row.price));
    if (row.index > 0 && row.possible_rewards.empty())
        packer.Judge(cells["id"].place, "without possible_rewards a win offers nothing");
    return row;
}

void PackLevels(Packer& packer) {
    const YamlFile file(packer, "tables/levels.yaml");
    Orvalib::ParsedCSVListWrapper<GameLevelConfigRecord> levels;
    Orvalib::ParsedCSVListWrapper<EventLocationConfigRecord> locations;
    LevelNumbers numbers;
    Give(packer, garden, rareStarReward);
    for (const auto& entry : file.MapsIn(file.root)) {
        const std::string& id = entry.first.Scalar();
        const YamlNode& stage = entry.second;
        if (id == "default" || id == "generators") continue;
        const Place place = file.PlaceOf(entry.first);
        packer.Provide(stageKind, id);

        const bool isLocation = static_cast<bool>(stage["event_id"]);
        Cells cells;
        cells["id"] = cells["asset"] = {id, place};
        cells["title"] = {id + "_title", place};
        cells["description"] = {id + "_desc", place};
        if (!isLocation) cells.SetAll(file, file.root["default"]);
        cells.SetAll(file, stage, {"main", "stars", "chains", "holds"});
        const std::string wind = cells.Text("wind");
        cells.Remove("wind");
        if (isLocation && wind.empty()) packer.Refuse(place, "an island needs its wind: a generator, or no");
        if (!wind.empty() && wind != "no") packer.Require(generatorKind, wind, place);
        if (!isLocation) numbers.Add(packer, cells);
        for (const char* column : {"title", "description"}) packer.Require(NameKind::text, cells.Text(column), place);
        if (isLocation && packer.IsProvided(islandKind, cells.Text("event_id")))
            packer.Refuse(place, "{} has an island already", cells.Text("event_id"));
        if (isLocation) packer.Provide(islandKind, cells.Text("event_id"));
        if (isLocation) locations.rows.push_back(cells.As<EventLocationConfigRecord>(packer));
        else levels.rows.push_back(ToLevel(packer, cells));

        const int index = isLocation ? 0 : levels.rows.back().index;
        StageNotes& notes = packer.Shared<Stages>()[id] = {place, !isLocation, index, wind};
        const std::string products = cells.Text("products");
        for (const std::string_view product : Split(products, ',')) notes.products.emplace_back(product);
        ReadNotes(file, id, stage, notes);
        if (isLocation) continue;
        // A goal that was made in the editor comes with the world.
        const Place goalPlace = notes.mainQuest.quests.empty() ? Place{"worlds/" + id + ".json"} : place;
        packer.AtTheEnd([&packer, id, goalPlace] { CheckWaste(packer, packer.Shared<Stages>()[id], id, goalPlace); });
    }
    numbers.CheckRaces(packer);
    packer.Write(App::AssetType::LevelsCSV, "levels", ToMessagePack(levels));
    packer.Write(App::AssetType::EventLocationsCSV, "event-locations", ToMessagePack(locations));
}

const Step step("catalogue", 41, PackLevels);

}  // namespace

void NameGoalText(Packer& packer, GameQuestData& goal, const std::string& stage, const Place& place) {
    const std::string text = stage + "_goal";
    if (!packer.IsProvided(NameKind::text, text)) return;
    if (!goal.desc_override.empty() && goal.desc_override != text)
        packer.Refuse(place, "the goal has two texts, {} and {}", goal.desc_override, text);
    goal.desc_override = text;
}

}  // namespace Pack
