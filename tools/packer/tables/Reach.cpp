#include "tools/packer/tables/Reach.h"

#include <algorithm>

#include "engine/data/Text.h"
#include "framework/collections/ListExtender.h"
#include "game/actions/GameEvent.h"
#include "game/actions/GameEventHandler.h"
#include "game/core/GameWorldState.h"
#include "game/data/EntityFactory.h"
#include "game/data/FieldArea.h"
#include "game/data/TechEntities.h"
#include "game/player/CurrencyManager.h"
#include "tools/packer/tables/Drops.h"
#include "tools/packer/tables/Levels.h"
#include "tools/packer/tables/Market.h"
#include "tools/packer/tables/Mists.h"

using namespace Game;
using Orvalib::Contains;

namespace Pack {
namespace {

constexpr int plenty = 1'000'000;

// How many things of a type a player can have on one stage.
struct Stock {
    int All() const { return std::min(lying + Made(), plenty); }
    int Made() const { return given ? plenty : merged; }

    const EntityDescription* type = nullptr;  // as it is on this stage

    int lying = 0;       // in its world from the start
    int merged = 0;      // made by merges
    bool given = false;  // by anything else, and then without end
    bool isFollowed = false;
};

// All that a roll can bring. A reward may have its price behind a $.
EntityTypeList ThingsIn(const Formula& formula) {
    EntityTypeList things;
    for (const auto& [product, count] : formula.ExpectedCounts())
        if (count > 0) things.emplace_back(Split(product.Text(), '$')[0]);
    return things;
}

struct StageSupply {
    bool hasWorld = false, isLevel = false;
    OrderedMap<EntityType, Stock> stocks;
    OrderedSet<std::string> mists;
    std::vector<CellTerrainModel> land;
};

// ---- What a condition may ask of things ----

bool UsesTap(const EntityDescription& type) {
    const auto waitsForTap = [](const ExtractionProperties& extractor) { return extractor.message.has_value(); };
    return type.healSource > 0 || type.currencySourceAmount > 0 || type.rain || type.alarmClock ||
           std::ranges::any_of(type.extractors, waitsForTap);
}

struct Deed {
    std::string_view words;
    std::vector<std::string_view> actions;  // which count only things that can do it
    bool (*isAble)(const EntityDescription& type);
    int (*count)(const Stock& stock);  // how often it can happen, at most
};

bool IsAny(const EntityDescription&) { return true; }
int AgainAndAgain(const Stock& stock) { return stock.All() > 0 ? plenty : 0; }

const Deed deeds[] = {
    {"be had", {GameEvent::collect}, IsAny, [](const Stock& stock) { return stock.All(); }},
    {"be had", {GameEvent::entity_discovered, GameEvent::buy_entities}, IsAny, AgainAndAgain},
    {"be made", {GameEvent::get, GameEvent::create}, IsAny, [](const Stock& stock) { return stock.Made(); }},
    {"be made by a merge", {GameEvent::merge_spawn}, IsAny, [](const Stock& stock) { return stock.merged; }},
    {"be harvested",
     {GameEvent::harvest, GameEvent::harvestTry, GameEvent::harvest_try_start, GameEvent::direct_harvest},
     [](const EntityDescription& type) { return type.harvestable; },
     AgainAndAgain},
    {"be merged",
     {GameEvent::merge, GameEvent::merge3only, GameEvent::dragon_book_button},
     [](const EntityDescription& type) { return type.mergeableInto.has_value(); },
     [](const Stock& stock) { return stock.All() / stock.type->mergeRules->Rules().front().size; }},
    {"be merged by fives",
     {GameEvent::merge5},
     [](const EntityDescription& type) { return type.mergeableInto && type.mergeRules->GetBestMerge(5) == 5; },
     [](const Stock& stock) { return stock.All() / 5; }},
    {"be used by a tap", {GameEvent::tap}, UsesTap, AgainAndAgain},
    {"run empty and vanish",
     {GameEvent::storage_exhausted},
     [](const EntityDescription& type) { return type.emptyStorageDestroyer; },
     AgainAndAgain},
    {"give things out",
     {GameEvent::storage_extract},
     [](const EntityDescription& type) { return !type.extractors.empty(); },
     AgainAndAgain},
};

// ---- The sum ----

class Supply {
public:
    struct Gift {
        std::string stage;
        EntityTypeList things;
        Need need;
        bool isGiven = false;
    };

    void Follow() {
        for (bool grows = true; grows;) {
            grows = FollowTypes();
            grows |= HandOut();
            grows |= Merge();
        }
    }

    // Whether anything that can be had on the stage passes.
    template <class Passes>
    bool Has(std::string_view stage, Passes passes) const {
        for (const auto [id, supply] : stages)
            if (stage == anyStage || stage == id)
                for (const auto [type, stock] : supply.stocks)
                    if (stock.All() > 0 && passes(stock)) return true;
        return false;
    }
    bool Has(std::string_view stage, EntityType wanted) const {
        return Has(stage, [&](const Stock& stock) { return stock.type->entityType == wanted; });
    }
    // A step may have been left out, or a world refused. What is asked there is then not judged.
    bool HasWorld(std::string_view stage) const {
        const StageSupply* supply = stages.Find(stage);
        return stage == anyStage ? hasAllWorlds : supply && supply->hasWorld;
    }

    // None for a type that the catalogue lacks.
    Stock* StockOf(EntityType type, std::string_view stage) {
        const EntityDescription* description = EntityFactory::Current().GetEntityDescription(type, stage);
        if (!description) return nullptr;
        Stock& stock = stages[stage].stocks[type];
        stock.type = description;
        return &stock;
    }

    // What keeps things from doing this so often, or nothing.
    std::string Missing(const Deed& deed, const GameCondition& condition, std::string_view stage) const;

    OrderedMap<std::string, StageSupply> stages;
    bool hasAllWorlds = false;
    std::vector<Gift> gifts;
    std::vector<std::pair<Place, Need>> questions;

private:
    bool FollowTypes() {
        bool grows = false;
        for (auto [id, supply] : stages)
            for (auto [type, stock] : supply.stocks) {
                if (!supply.hasWorld || stock.isFollowed || stock.All() == 0) continue;
                stock.isFollowed = true;
                FollowType(*stock.type, id);
                grows = true;
            }
        return grows;
    }

    void FollowType(const EntityDescription& type, const std::string& stage) {
        const auto give = [&](const std::optional<DropFormula>& formula, Need need = {}) {
            if (formula) gifts.push_back({stage, ThingsIn(*formula), std::move(need)});
        };
        const auto needs = [&](bool EntityDescription::* isAble) {
            return [this, stage, isAble] {
                return Has(stage, [&](const Stock& stock) { return stock.type->*isAble; }) ? "" : "no keeper can do it";
            };
        };
        if (!stages[stage].isLevel) give(type.growTo);  // a level is over before anything has grown
        give(type.harvestableFormula, needs(&EntityDescription::harvester));
        give(type.constructableTo, needs(&EntityDescription::engineer));
        give(type.rainDropFormula);
        for (const auto [name, storage] : type.storages)
            if (storage.initialFill.max > 0) give(storage.formula);
        for (const auto [name, manufacture] : type.manufactures) give(manufacture.formula);
        for (const auto [name, production] : type.productionConfigs)
            give(production.resultFormula, [this, stage, &wanted = production.whiteListFilter] {
                return Has(stage, [&](const Stock& stock) { return wanted.CheckEntity(*stock.type); })
                           ? ""
                           : "nothing to use";
            });
    }

    bool HandOut() {
        bool grows = false;
        for (Gift& gift : gifts) {
            if (gift.isGiven || (gift.need && !gift.need().empty())) continue;
            gift.isGiven = grows = true;
            for (const EntityType thing : gift.things)
                if (Stock* stock = StockOf(thing, gift.stage)) stock->given = true;
        }
        return grows;
    }

    bool Merge() {
        bool grows = false;
        for (auto [id, supply] : stages) {
            if (!supply.hasWorld) continue;
            OrderedMap<EntityType, int> merged;
            for (const auto [type, stock] : supply.stocks) {
                const EntityDescription& description = *stock.type;
                if (!description.mergeableInto || stock.All() == 0) continue;
                const int drop =
                    stock.All() == plenty ? plenty : description.mergeRules->CheckCombination(stock.All()).drop;
                const EntityTypeList things = ThingsIn(*description.mergeableInto);
                for (const Formula::Node* leaf : description.mergeableInto->Leaves())
                    if (Contains(things, EntityType(leaf->product)))
                        merged[EntityType(leaf->product)] += std::min(drop * leaf->count, plenty);
            }
            for (const auto [type, count] : merged) {
                Stock* stock = StockOf(type, id);
                if (!stock || stock->merged >= std::min(count, plenty)) continue;
                stock->merged = std::min(count, plenty);
                grows = true;
            }
        }
        return grows;
    }
};

std::string Supply::Missing(const Deed& deed, const GameCondition& condition, std::string_view stage) const {
    const EntityFilter filter = EntityFilter::Create(condition.filter);
    const auto fits = [&](const EntityDescription& type) { return filter.CheckEntity(type) && deed.isAble(type); };
    std::int64_t count = 0;
    const bool isEnough = Has(stage, [&](const Stock& stock) {
        if (fits(*stock.type)) count += deed.count(stock);
        return count >= std::max(condition.count, 1);
    });
    if (isEnough) return "";
    const std::string_view wanted = condition.filter.empty() ? "all things" : std::string_view(condition.filter);
    if (stage == shop) return fmt::format("{}: no shop sells {}", condition.action, wanted);
    if (count > 0) return fmt::format("{}: only {} of {} can {}", condition.action, count, wanted, deed.words);
    for (const auto [type, description] : EntityFactory::Current().Descriptions())
        if (fits(*EntityFactory::Current().GetEntityDescription(type, stage)))
            return fmt::format("{}: the player never gets {}", condition.action, wanted);
    return fmt::format("{}: nothing of {} can {}", condition.action, wanted, deed.words);
}

// ---- What conditions ask ----

std::string Missing(Packer& packer, const GameCondition& condition, std::string_view stage);

std::string MissingLand(Packer& packer, const GameCondition& condition, std::string_view stage) {
    if (stage == anyStage) return "";
    const bool onlyDry = condition.action == GameEvent::heal;
    const Game::Cells listed = TryParseCellFilter(condition.filter).value_or(Game::Cells());
    const auto& ground = packer.Shared<Supply>().stages.Find(stage)->land;
    for (const Cell& cell : listed)
        if (!std::ranges::count(ground, cell, &CellTerrainModel::position))
            return fmt::format("there is no land at {}:{}", cell.x, cell.y);
    const auto land = std::ranges::count_if(ground, [&](const CellTerrainModel& cell) {
        return !(onlyDry && cell.IsHealed()) && (listed.empty() || std::ranges::count(listed, cell.position));
    });
    if (condition.count <= land) return "";
    return fmt::format("the goal to heal {} cells finds only {} of them", condition.count, land);
}

std::string MissingLandmark(Packer& packer, const GameCondition& condition, std::string_view) {
    const auto isIt = [&](const Stock& stock) { return stock.type->territoryKey == condition.filter; };
    if (packer.Shared<Supply>().Has(garden, isIt)) return "";
    return fmt::format("the garden has no landmark of {}", condition.filter);
}

std::string MissingLevels(Packer& packer, const GameCondition& condition, std::string_view) {
    int levels = 0;
    for (const auto [id, notes] : packer.Shared<Stages>()) levels = std::max(levels, notes.index);
    return condition.count <= levels ? "" : fmt::format("there are only {} levels to win", levels);
}

std::string MissingMist(Packer& packer, const GameCondition& condition, std::string_view) {
    const Supply& supply = packer.Shared<Supply>();
    const MistTable& table = packer.Shared<MistTable>();
    const auto fog = std::ranges::find(table, condition.filter, &App::FogConfig::Name);
    if (fog == table.end() || !supply.HasWorld(garden)) return "";
    if (!supply.stages.Find(garden)->mists.Contains(fog->Name))
        return fmt::format("the garden has no land under {}", fog->Name);
    if (fog->KeyRequired.empty()) return "";
    const EntityDescription* gate = EntityFactory::Current().GetEntityDescription(fog->KeyRequired);
    if (!gate || gate->keyEntityType.empty()) return fmt::format("{} has no key_entity_type", fog->KeyRequired);
    for (const EntityType type : {gate->entityType, EntityType(gate->keyEntityType)})
        if (!supply.Has(garden, type))
            return fmt::format("{} opens only with {}, which nothing gives", fog->Name, type);
    const EntityDescription& key = *EntityFactory::Current().GetEntityDescription(gate->keyEntityType);
    if (key.removable) return fmt::format("{} can be sold, without which {} never opens", key.entityType, fog->Name);
    for (const ExtractionProperties& extractor : key.extractors)
        if (extractor.message == EntityMessage::click)
            return fmt::format("a tap would use up {}, without which {} never opens", gate->keyEntityType, fog->Name);
    return "";
}

// With a garden full of whatever makes room for this money.
std::int64_t LargestPurse(const Supply& supply, const App::CurrencyConfig& currency) {
    const StageSupply& home = *supply.stages.Find(garden);
    double roomOfCell = 0;
    for (const auto [type, stock] : home.stocks)
        if (const int* room = stock.All() > 0 ? stock.type->currencyPile.Find(currency.id) : nullptr)
            roomOfCell = std::max(roomOfCell, double(*room) / (stock.type->size.x * stock.type->size.y));
    return currency.maxValue + std::llround(roomOfCell * std::ssize(home.land));
}

std::string MissingMoney(Packer& packer, const GameCondition& condition, std::string_view) {
    const Supply& supply = packer.Shared<Supply>();
    const std::string& currency = condition.filter;
    const auto isIt = [&](const Stock& stock) { return stock.type->currencySourceType == currency; };
    if (!supply.HasWorld(anyStage)) return "";
    if (!Contains(App::CurrencyType::BuiltInCurrencies, currency) && !supply.Has(anyStage, isIt))
        return fmt::format("nothing that the player gets has the currency_source_type '{}'", currency);
    const auto& purse = packer.Shared<std::vector<App::CurrencyConfig>>();
    const auto config = std::ranges::find(purse, currency, &App::CurrencyConfig::id);
    if (config == purse.end() || config->maxValue == 0) return "";
    const std::int64_t most = LargestPurse(supply, *config);
    return condition.count <= most ? "" : fmt::format("the purse never holds more than {} {}", most, currency);
}

std::string MissingSurplus(Packer& packer, const GameCondition& condition, std::string_view stage) {
    const std::string counted = condition.filter.substr(0, condition.filter.find('|'));
    return Missing(packer, {GameEvent::collect, counted, condition.count}, stage);
}

std::string MissingGarden(Packer& packer, const GameCondition& condition, std::string_view stage) {
    const StageSupply* supply = packer.Shared<Supply>().stages.Find(stage);
    return supply && supply->isLevel ? condition.action + " never happens in a level" : "";
}

std::string MissingKeepers(Packer& packer, const GameCondition&, std::string_view stage) {
    const auto isKeeper = [](const Stock& stock) { return stock.type->mistRemoveForce > 0; };
    return packer.Shared<Supply>().Has(stage, isKeeper) ? "" : "no keeper lives there";
}

// What the actions take that are no deeds done with things.
struct Judgement {
    std::vector<std::string_view> actions;
    std::string (*missing)(Packer& packer, const GameCondition& condition, std::string_view stage);
};

std::string Nothing(Packer&, const GameCondition&, std::string_view) { return ""; }

// A gate asks for more power than anybody has, since only a key lifts its mist.
std::string MissingPower(Packer& packer, const GameCondition& condition, std::string_view stage) {
    int lastForce = 0;
    for (const App::FogConfig& mist : packer.Shared<MistTable>())
        if (mist.KeyRequired.empty()) lastForce = std::max(lastForce, mist.ForceRequired);
    if (lastForce > 0 && condition.count > MostPowerAfter(EntityFactory::Current(), lastForce))
        return fmt::format("nobody ever has a power of {}", condition.count);
    return MissingKeepers(packer, condition, stage);
}

const Judgement judgements[] = {
    {{GameEvent::heal, GameEvent::got_healed}, MissingLand},
    {{GameEvent::mist_ready_to_clear, GameEvent::mist_removed, GameEvent::mist_cleared}, MissingMist},
    {{GameEvent::territory_revived, GameEvent::territory_key_unlocked, GameEvent::territory_key_fixed,
      GameEvent::territory_key_revived},
     MissingLandmark},
    {{GameEvent::progress}, MissingLevels},
    {{GameEvent::currency_got}, MissingMoney},
    {{GameEvent::compareCount}, MissingSurplus},
    {{GameEvent::got_life_force}, MissingPower},
    {{GameEvent::all_keepers_sleeping, GameEvent::all_keepers_fell_asleep, GameEvent::any_keeper_checked_out,
      GameEvent::all_keepers_tired},
     MissingKeepers},
    {{GameEvent::daily_reward_claimed, GameEvent::time_chest_got, GameEvent::time_chest_state, GameEvent::mail_received,
      GameEvent::session_number, GameEvent::session_index, GameEvent::is_event_active},
     MissingGarden},
    // The player can do these at any time, or the game does them.
    {{GameEvent::trigger, GameEvent::currency_filled, GameEvent::product_bought, GameEvent::has_static_flags,
      GameEvent::dialog_open, GameEvent::dialog_close, GameEvent::quest_complete, GameEvent::quest_complete_any,
      GameEvent::quest_claim_reward, GameEvent::tutorial_complete, GameEvent::message_shown, GameEvent::no_empty_cells,
      GameEvent::rare_object_tap, GameEvent::ui_quest_button_click, GameEvent::hud_tooltips_empty},
     Nothing},
};

// None where no row has the action.
const auto* RowOf(const auto& rows, std::string_view action) {
    const auto row = std::ranges::find_if(rows, [&](const auto& row) { return Contains(row.actions, action); });
    return row == std::end(rows) ? nullptr : &*row;
}

std::string Missing(Packer& packer, const GameCondition& condition, std::string_view stage) try {
    if (!packer.Shared<Supply>().HasWorld(stage)) return "";
    if (const Deed* deed = RowOf(deeds, condition.action))
        return packer.Shared<Supply>().Missing(*deed, condition,
                                               condition.action == GameEvent::buy_entities ? shop : stage);
    const Judgement* judgement = RowOf(judgements, condition.action);
    return judgement ? judgement->missing(packer, condition, stage) : "";
} catch (const DataError&) {
    return "";  // the filter has been refused where it is written
}

void CheckTypes(Packer& packer, const Supply& supply) {
    const EntityFactory& catalogue = packer.Shared<EntityFactory>();
    TypePlaces& places = packer.Shared<TypePlaces>();
    for (auto [id, chain] : catalogue.chains.chains) {
        const EntityDescription* lacking = nullptr;
        for (const EntityDescription* type : chain.entities) {
            const EntityDescription* before = std::exchange(lacking, nullptr);
            if (!type->wikiEntityConfig.showInWiki || supply.Has(anyStage, type->entityType)) continue;
            lacking = type;
            const bool isMadeOfLacking = before && before->mergeableInto &&
                                         Contains(before->mergeableInto->GetAllPossibleProducts(), type->entityType);
            if (!isMadeOfLacking)
                packer.Judge(places[type->entityType], "nothing gives the player {}", type->entityType);
        }
    }
}

void CheckAll(Packer& packer) {
    Supply& supply = packer.Shared<Supply>();
    for (const EntityType type : TechEntities::All()) Give(packer, garden, type.ToString());
    supply.hasAllWorlds = supply.HasWorld(garden);
    for (const auto [id, notes] : packer.Shared<Stages>()) supply.hasAllWorlds &= supply.HasWorld(id);
    supply.Follow();
    for (const auto& [place, need] : supply.questions)
        if (const std::string missing = need(); !missing.empty()) packer.Judge(place, "{}", missing);
    if (supply.hasAllWorlds) CheckTypes(packer, supply);
    for (const std::string_view action : GameEvent::GetActions())
        if (!RowOf(deeds, action) && !RowOf(judgements, action))
            packer.Refuse({"../tools/packer/tables/Reach.cpp"}, "deeds or judgements: what does {} take?", action);
}

const Step step("worlds", 51, CheckAll);

bool AlwaysGivesTheFirst(const Formula::Node& node) {
    if (node.percent && node.probability < 100) return false;
    if (node.options.empty()) return true;
    const Formula::Node& first = node.options.front();
    const bool isDrawn = !first.percent && std::ranges::count(node.options, false, &Formula::Node::percent) > 1;
    return !isDrawn && AlwaysGivesTheFirst(first);
}

}  // namespace

void Ask(Packer& packer, const Place& place, Need need) {
    if (need) packer.Shared<Supply>().questions.emplace_back(place, std::move(need));
}

void Give(Packer& packer, std::string_view stage, std::string_view formula, Need need) {
    packer.Shared<Supply>().gifts.push_back({std::string(stage), ThingsIn(Formula(formula)), std::move(need)});
}

std::string PackGift(Packer& packer, const WrittenCell& formula, Need need, std::string_view stage) {
    std::string text = PackFormula(packer, formula);
    Give(packer, stage, text, std::move(need));
    return text;
}

std::string PackPrize(Packer& packer, const WrittenCell& formula, Need need, std::string_view stage) {
    std::string text = PackGift(packer, formula, std::move(need), stage);
    const Formula prize(text);
    if (!AlwaysGivesTheFirst(prize.Root()))
        packer.Refuse(
            formula.place,
            "'{}' gives one of several things, and the card shows only the first; with :100% behind each it gives all",
            formula.text);
    return text;
}

void AddWorld(Packer& packer, std::string_view stage, const GameWorldState& world) {
    StageSupply& supply = packer.Shared<Supply>().stages[stage];
    const StageNotes* notes = packer.Shared<Stages>().Find(stage);
    supply.hasWorld = true;
    supply.isLevel = notes && notes->isLevel;
    supply.land = world.terrain.models;
    for (const auto [id, mist] : world.entities.mist.map) supply.mists.Add(mist.name);
    const OrderedMap<Cell, std::string> mistOf = MistedCells(world);
    for (const auto [id, type] : world.layer.map) {
        Stock* stock = packer.Shared<Supply>().StockOf(type, stage);
        const IsometricTransform* position = world.entities.position.map.Find(id);
        const std::string* mist = position ? mistOf.Find(position->GetCell()) : nullptr;
        if (stock && mist && stock->type->InLayer())
            Give(packer, stage, type.ToString(), ToMeet(packer, {GameEvent::mist_removed, *mist}));
        else if (stock) ++stock->lying;
    }
}

OrderedMap<Cell, std::string> MistedCells(const GameWorldState& world) {
    OrderedMap<Cell, std::string> misted;
    for (const auto [id, mist] : world.entities.mist.map)
        if (const IsometricTransform* heart = world.entities.position.map.Find(id))
            for (const Cell offset : mist.influence) misted[heart->GetCell() + offset] = mist.name;
    return misted;
}

Need ToMeet(Packer& packer, const GameCondition& condition, std::string_view stage) {
    return [&packer, condition, stage = std::string(stage)] { return Missing(packer, condition, stage); };
}

Need ToPay(Packer& packer, const std::string& currency, int price) {
    return ToMeet(packer, {GameEvent::currency_got, currency, price});
}

}  // namespace Pack
