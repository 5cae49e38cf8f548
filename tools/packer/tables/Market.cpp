// What can be bought: market.yaml, and the products of sales.yaml.

#include "tools/packer/tables/Market.h"
#include "app/assets/AssetType.h"
#include "app/localization/TimeFormat.h"
#include "economy/market/MarketManager.h"
#include "economy/market/MarketProductsAvailabilityManager.h"
#include "economy/purchases/ProductCsvParser.h"
#include "economy/subscriptions/SubscriptionsManager.h"
#include "engine/data/Text.h"
#include "framework/utils/DateTimeText.h"
#include "framework/utils/TimeTools.h"
#include "game/player/CurrencyManager.h"
#include "tools/packer/tables/Bargains.h"
#include "tools/packer/tables/Levels.h"
#include "tools/packer/tables/Mists.h"
#include "tools/packer/tables/Quests.h"
#include "tools/packer/tables/StoredTables.h"

using namespace App;

namespace Pack {
namespace {

struct TabRow {
    std::string id, products;
    FIELDS(TabRow, id, products)
};

struct Catalogue {
    std::vector<ProductCsvParser> rows;
    OrderedMap<std::string, std::vector<std::string>> groups;  // the ids in each
    OrderedMap<std::string, Place> places;
    OrderedMap<int, int> openedBy;  // how many products open with so many quests
};

// The rows of a group, each with what `all` says for it. A list there goes row by row.
std::vector<std::pair<YamlNode, Cells>> RowsOf(const YamlFile& file, const YamlNode& group, const Cells& defaults) {
    std::vector<std::pair<YamlNode, Cells>> rows;
    for (const auto& [id, own] : file.MapsIn(group)) {
        if (id.Scalar() == "all") continue;
        Cells cells = defaults;
        for (const auto& [column, value] : file.EntriesOf(group["all"]))
            if (!value.IsSequence()) cells.Set(file, column.Scalar(), value);
            else if (rows.size() < value.size()) cells.Set(file, column.Scalar(), value[rows.size()]);
            else file.Refuse(value, "{}: there is no value for {}", column.Scalar(), id.Scalar());
        cells.SetAll(file, own);
        rows.emplace_back(id, std::move(cells));
    }
    return rows;
}

void CheckTerms(Packer& packer, const ProductCsvParser& row, Cells& cells, bool isFree) {
    const Place place = cells["id"].place;
    if (row.currency.empty()) packer.Refuse(place, "{} needs a currency", row.id);
    else if (row.currency != CurrencyType::RealMoney)
        packer.Require(currencyKind, row.currency, cells["currency"].place);
    if (row.price < 0 || (row.price == 0 && !isFree)) packer.Judge(place, "{} needs a price, or the word free", row.id);
    if (row.refillable_max_quantity > 0 && row.refillable_period <= 0)
        packer.Judge(place, "{} is limited, and so needs a refillable_period", row.id);
    if (!row.refillable_start_time.empty() && !Orvalib::ParseDateTime(row.refillable_start_time))
        packer.Refuse(cells["refillable_start_time"].place, "refillable_start_time: a date is written as 2024-01-31");
    if (row.territories.empty()) return;
    for (const std::string_view mist : Split(row.territories, ',')) {
        packer.Provide(landPriceKind, Trim(mist));
        if (!std::ranges::count(packer.Shared<MistTable>(), Trim(mist), &FogConfig::Name))
            packer.Refuse(cells["territories"].place, "there is no mist '{}'", Trim(mist));
    }
}

ProductCsvParser ToProduct(Packer& packer, Cells& cells) {
    const bool isFree = cells.Text("price") == "free";
    if (isFree) cells["price"].text = "0";
    if (WrittenCell* period = cells.Find("refillable_period")) {
        const std::int64_t time = TryParseInt(period->text) ? 0 : TimeFormat::ParseTime(period->text);
        if (time <= 0) packer.Refuse(period->place, "refillable_period: '{}' is no time, such as 7d", period->text);
        period->text = std::to_string(time / Orvalib::TimeTools::SECOND);
    }
    auto row = cells.As<ProductCsvParser>(packer);
    CheckTerms(packer, row, cells, isFree);
    const std::string nameOfFirstThing = CheckEntities(packer, cells["entities"]);
    for (const char* column : {"loc", "keeper_name_loc_key"})
        if (cells.Contains(column)) packer.Require(NameKind::text, cells[column].text, cells[column].place);
    if (row.loc.empty() && !packer.IsProvided(NameKind::text, "product_" + row.id)) row.loc = nameOfFirstThing;
    if (row.currency == CurrencyType::RealMoney)
        for (std::string* storeId : {&row.app_store_id, &row.google_play_id})
            if (storeId->empty()) *storeId = row.id;

    packer.Provide(productKind, row.id);
    if (const std::string& event = row.battle_pass_premium; !event.empty()) {
        if (packer.IsProvided(ticketKind, event))
            packer.Refuse(cells["battle_pass_premium"].place, "{} has a ticket already", event);
        packer.Provide(ticketKind, event);
    }
    if (row.is_level_product) packer.Provide(levelProductKind, row.id);
    return row;
}

void ReadGroup(const YamlFile& file, const YamlFile::Entry& group, const Cells& defaults, Catalogue& catalogue) {
    for (auto& [id, cells] : RowsOf(file, group.second, defaults)) {
        if (catalogue.places.Contains(id.Scalar())) file.Refuse(id, "'{}' is written twice", id.Scalar());
        cells["id"] = {id.Scalar(), catalogue.places[id.Scalar()] = file.PlaceOf(id)};
        const ProductCsvParser& row = catalogue.rows.emplace_back(ToProduct(file.packer, cells));
        if (row.min_quests_to_open > 0) {
            constexpr int mostPresented = 3;  // by the dialog on new goods
            if (++catalogue.openedBy[row.min_quests_to_open] > mostPresented)
                file.packer.Refuse(cells["min_quests_to_open"].place, "{} is the fourth that opens on the same quest",
                                   row.id);
            CheckQuestsDone(file.packer, row.min_quests_to_open, cells["min_quests_to_open"].place);
        }
        catalogue.groups[group.first.Scalar()].push_back(id.Scalar());
    }
}

Catalogue ReadProducts(const YamlFile& file) {
    Catalogue catalogue;
    Cells defaults;
    defaults.SetAll(file, file.root["default"]);
    for (const auto& group : file.MapsIn(file.root["products"])) ReadGroup(file, group, defaults, catalogue);
    return catalogue;
}

// Of the sections of sales.yaml, those are groups of products whose `all` names a currency.
void ReadProductsOfSales(Packer& packer, Catalogue& catalogue) {
    if (!packer.Exists("tables/sales.yaml")) return;
    const YamlFile file(packer, "tables/sales.yaml");
    for (const auto& section : file.EntriesOf(file.root)) {
        const YamlNode all = section.second.IsMap() ? section.second["all"] : YamlNode();
        if (all && all.IsMap() && all["currency"]) ReadGroup(file, section, {}, catalogue);
    }
}

std::vector<TabRow> ReadTabs(const YamlFile& file, Catalogue& catalogue) {
    constexpr std::string_view tabs[] = {ProductSet::MAIN, ProductSet::EGGS, ProductSet::GEMS, ProductSet::TIME_LEVEL,
                                         ProductSet::EVENT_LOCATION};
    std::vector<TabRow> rows;
    for (const std::string_view tab : tabs) {
        const YamlNode groups = file.root["tabs"][tab];
        if (!groups) file.Refuse(file.root, "the tab '{}' is missing", tab);
        rows.push_back({std::string(tab)});
        for (const YamlNode& group : file.ItemsOf(groups)) {
            const std::vector<std::string>* ids = catalogue.groups.Find(group.Scalar());
            if (!ids) file.Refuse(group, "there is no group of products '{}'", group.Scalar());
            for (const std::string& id : ids ? *ids : std::vector<std::string>()) rows.push_back({"", id});
        }
    }
    const auto isOnTab = [&](const std::string& id) { return std::ranges::count(rows, id, &TabRow::products) > 0; };
    OrderedSet<std::string> unsold;
    for (const ProductCsvParser& product : catalogue.rows) {
        // The store, too, names what it sells.
        const bool isForMoney = product.currency == CurrencyType::RealMoney;
        if (product.loc.empty() && (isForMoney || isOnTab(product.id)))
            file.packer.Require(NameKind::text, "product_" + product.id, catalogue.places[product.id]);
        if (product.price > 0 && !product.is_level_product && product.battle_pass_premium.empty())
            unsold.Add(product.id);
    }
    // The groups of sales.yaml are sold by their offers.
    for (const auto& [group, products] : file.MapsIn(file.root["products"])) {
        const std::vector<std::string>* ids = catalogue.groups.Find(group.Scalar());
        if (ids && std::ranges::none_of(*ids, isOnTab) && unsold.Contains(ids->front()))
            file.packer.Refuse(catalogue.places[ids->front()], "no tab sells {}", group.Scalar());
    }
    return rows;
}

std::vector<SubscriptionConfig> ReadSubscriptions(const YamlFile& file, Catalogue& catalogue) {
    std::vector<SubscriptionConfig> rows;
    for (const auto& [id, terms] : file.MapsIn(file.root["subscriptions"])) {
        const SubscriptionConfig& row = rows.emplace_back(file.As(terms, SubscriptionConfig{id.Scalar()}));
        if (row.days < 1 || row.everyDayReward.empty()) file.Refuse(id, "{} needs days, and an everyDayReward", row.id);
        for (const std::string& product : {row.id, row.instantFirstReward, row.everyDayReward, row.endReward})
            if (!product.empty()) file.packer.Require(productKind, product, file.PlaceOf(id));
    }
    for (const ProductCsvParser& product : catalogue.rows)
        if (product.isSubscription && !std::ranges::count(rows, product.id, &SubscriptionConfig::id))
            file.packer.Refuse(catalogue.places[product.id], "{} needs a row under subscriptions", product.id);
    return rows;
}

const std::vector<MarketProductAvailabilityCondition>& ReadAvailability(const YamlFile& file) {
    auto& rows = file.packer.Shared<std::vector<MarketProductAvailabilityCondition>>();
    for (auto& [id, cells] : RowsOf(file, file.root["availability"], {})) {
        cells["productId"] = {id.Scalar(), file.PlaceOf(id)};
        file.packer.Require(productKind, id.Scalar(), file.PlaceOf(id));
        const auto& row = rows.emplace_back(cells.As<MarketProductAvailabilityCondition>(file.packer));
        CheckCondition(file.packer, {row.action, row.filter, row.count}, file.PlaceOf(id));
    }
    return rows;
}

// Its sale may still fill it.
bool IsEmpty(const ProductCsvParser& product) {
    return product.gems + product.stones + product.coins == 0 && product.entities.empty() &&
           product.territories.empty() && product.battle_pass_premium.empty() && !product.isSubscription;
}

// What the shop sells from the first day on is for a purse for which no statue has made room yet.
Need ToPayWhenItOpens(Packer& packer, const ProductCsvParser& product) {
    return [&packer, product, canEverPay = ToPay(packer, product.currency, product.price)] {
        const std::string missing = canEverPay();
        const auto& conditions = packer.Shared<std::vector<MarketProductAvailabilityCondition>>();
        const bool opensLater =
            product.min_quests_to_open > 0 || product.is_level_product ||
            std::ranges::count(conditions, product.id, &MarketProductAvailabilityCondition::productId);
        if (!missing.empty() || opensLater) return missing;
        for (const CurrencyConfig& purse : packer.Shared<std::vector<CurrencyConfig>>())
            if (purse.id == product.currency && purse.maxValue > 0 && product.price > purse.maxValue)
                return fmt::format("a new purse holds only {} {}: with min_quests_to_open, {} comes later",
                                   purse.maxValue, purse.id, product.id);
        return missing;
    };
}

// Tabs and offers sell to the garden. A level has the products that it names, and an island may have any such.
void GiveGoods(Packer& packer, Catalogue& catalogue) {
    for (const ProductCsvParser& product : catalogue.rows) {
        const Place& place = catalogue.places[product.id];
        if (IsEmpty(product))
            Ask(packer, place, [&packer, id = product.id] {
                return packer.IsProvided(filledProductKind, id) ? "" : id + " holds nothing";
            });
        if (product.currency != CurrencyType::RealMoney) Ask(packer, place, ToPayWhenItOpens(packer, product));
        // No wish may wait for real money.
        if (!product.is_level_product) Give(packer, garden, product.entities);
        if (!product.is_level_product && product.currency != CurrencyType::RealMoney)
            Give(packer, shop, product.entities);
        for (const auto [stage, notes] : packer.Shared<Stages>())
            if (product.is_level_product && (!notes.isLevel || std::ranges::count(notes.products, product.id)))
                Give(packer, stage, product.entities);
    }
}

// All that a subscription pays in so many days, as one pack.
ProductCsvParser AsPack(ProductCsvParser product, const SubscriptionConfig& terms, int days,
                        const Catalogue& catalogue) {
    product.isSubscription = false;
    for (const auto& [id, times] : {std::pair(terms.instantFirstReward, 1),
                                    {terms.everyDayReward, days},
                                    {terms.endReward, days == terms.days}}) {
        const auto paid = std::ranges::find(catalogue.rows, id, &ProductCsvParser::id);
        if (paid == catalogue.rows.end()) continue;
        product.gems += times * paid->gems;
        product.stones += times * paid->stones;
        product.coins += times * paid->coins;
        if (!paid->entities.empty()) product.entities = paid->entities;
    }
    return product;
}

// It may be meant, when the cheaper one is limited. More often a line was copied.
void WarnOfTwins(Catalogue& catalogue) {
    for (const ProductCsvParser& product : catalogue.rows)
        for (const ProductCsvParser& other : catalogue.rows)
            if (!product.entities.empty() && product.currency != CurrencyType::RealMoney &&
                product.entities == other.entities && product.currency == other.currency &&
                product.is_level_product == other.is_level_product && product.price > other.price)
                LogWarning("{}:{}: {} holds the same as {}, and costs more", catalogue.places[product.id].file,
                           catalogue.places[product.id].line, product.id, other.id);
}

void CheckBargains(Packer& packer, Catalogue& catalogue, const std::vector<TabRow>& tabs,
                   const std::vector<SubscriptionConfig>& subscriptions) {
    std::vector<Good> goods;
    for (const ProductCsvParser& product : catalogue.rows)
        if (product.refillable_max_quantity == 0 &&
            (product.is_level_product || std::ranges::count(tabs, product.id, &TabRow::products)))
            goods.push_back({product, catalogue.places[product.id]});
    std::vector<std::pair<ProductCsvParser, ProductCsvParser>> subscribed;  // the first day, and all days
    for (const SubscriptionConfig& terms : subscriptions)
        if (const auto product = std::ranges::find(catalogue.rows, terms.id, &ProductCsvParser::id);
            product != catalogue.rows.end())
            subscribed.emplace_back(AsPack(*product, terms, 1, catalogue),
                                    AsPack(*product, terms, terms.days, catalogue));
    CheckExchanges(packer, goods);
    for (const Prize& prize : packer.Shared<std::vector<Prize>>()) CheckPrize(packer, prize, goods);
    WarnOfTwins(catalogue);
    for (const auto& [firstDay, allDays] : subscribed) goods.push_back({firstDay, catalogue.places[firstDay.id]});
    for (const ProductCsvParser& product : catalogue.rows)
        if (product.currency == CurrencyType::RealMoney && !IsEmpty(product))
            CheckPack(packer, product, catalogue.places[product.id], goods);
    for (const auto& [firstDay, allDays] : subscribed) CheckPack(packer, allDays, catalogue.places[allDays.id], goods);
}

void PackMarket(Packer& packer) {
    if (!packer.Exists("tables/market.yaml")) return;
    const YamlFile file(packer, "tables/market.yaml");
    Catalogue catalogue = ReadProducts(file);
    ReadProductsOfSales(packer, catalogue);
    packer.Shared<std::vector<ProductCsvParser>>() = catalogue.rows;
    GiveGoods(packer, catalogue);
    packer.Write(AssetType::MarketProductsCSV, "products", ToCsv(catalogue.rows));
    const std::vector<TabRow> tabs = ReadTabs(file, catalogue);
    const std::vector<SubscriptionConfig> subscriptions = ReadSubscriptions(file, catalogue);
    CheckBargains(packer, catalogue, tabs, subscriptions);
    packer.Write(AssetType::MarketTabsCSV, "tabs", ToCsv(tabs));
    packer.Write(AssetType::SubscriptionsConfig, "subscriptions", ToCsv(subscriptions));
    packer.Write(AssetType::MarketProductsAvailabilityConfig, "availability", ToCsv(ReadAvailability(file)));
}

const Step step("market", 44, PackMarket);

}  // namespace

std::string CheckEntities(Packer& packer, const WrittenCell& cell) try {
    Game::EntitiesListDescription entities;
    ProductCsvParser::ParseEntities(cell.text, entities);
    for (const auto [type, count] : entities) {
        packer.Require(NameKind::entityType, type.ToString(), cell.place);
        if (!type || count < 1) packer.Refuse(cell.place, "entities: each part is written as Type or Type*2");
    }
    return entities.IsEmpty() ? "" : (*entities.begin()).key.LocKey() + "_name";
} catch (const DataError& error) {
    packer.Refuse(cell.place, "entities: {}", error.what());
    return "";
}

}  // namespace Pack
