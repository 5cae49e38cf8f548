/*
 * Reads the product table and builds one catalogue product per row. CsvReader fills a
 * ProductCsvParser from each row, and ToProduct converts its plain columns into resources,
 * entities, prices and refill settings. A data error in one row ends the whole read.
 */
#include "economy/purchases/ProductCsvParser.h"

#include "framework/tables/CsvReader.h"
#include "framework/utils/DateTimeText.h"

using namespace Orvalib;

namespace App {
namespace {

TimeTools::DateTime StartOfThisYear() {
    using namespace std::chrono;
    const year_month_day today(floor<days>(TimeTools::NowLocalDateTime()));
    return sys_days(today.year() / January / 1);
}

}  // namespace

std::vector<std::shared_ptr<MarketProduct>> ProductCsvParser::ReadTable(std::string_view csv, std::string_view asset) {
    const CsvModel model(csv, asset);
    std::vector<std::shared_ptr<MarketProduct>> products;
    for (const ProductCsvParser& row : CsvReader::Read<ProductCsvParser>(model)) {
        try {
            products.push_back(row.ToProduct());
        } catch (const DataError& error) {
            // Rethrown with the table and the row's id, which the inner error does not know.
            throw DataError(fmt::format("{}: {}: {}", asset, row.id, error.what()));
        }
        // A table without this column counts its periods from 0. If the column exists but the cell
        // holds no readable date, ToProduct has set the start of this year, and that stays.
        if (model.GetFieldIdx("refillable_start_time") < 0) products.back()->refillable.startTime = 0;
    }
    return products;
}

// "a*3, b" adds three of a and one of b, since a missing count means 1. A count that is not a
// number throws.
void ProductCsvParser::ParseEntities(std::string_view value, Game::EntitiesListDescription& entities) {
    if (value.empty()) return;
    for (const std::string_view part : Split(value, ',')) {
        const std::vector<std::string_view> pieces = Split(Trim(part), '*');
        const std::optional<int> count = pieces.size() > 1 ? TryParseInt(pieces[1]) : 1;
        if (!count) throw DataError(fmt::format("'{}' is no count", pieces[1]));
        entities.Add(pieces[0], *count);
    }
}

std::shared_ptr<MarketProduct> ProductCsvParser::ToProduct() const {
    auto made = std::make_shared<MarketProduct>();
    MarketProduct& product = *made;
    product.inGameId = id;
    product.loc = loc;
    product.appStoreId = app_store_id;
    product.googlePlayId = google_play_id;

    // Amounts of 0 are left out, because GetContentType counts the entries: a product with only
    // gems must have exactly one to be reported under its currency.
    if (gems > 0) product.resources[CurrencyType::Gem] = gems;
    if (stones > 0) product.resources[CurrencyType::Stone] = stones;
    if (coins > 0) product.resources[CurrencyType::Coin] = coins;
    ParseEntities(entities, product.entities);
    // Spaces are dropped everywhere before splitting, so "a, b" gives "a" and "b". An empty cell
    // leaves the list empty, which IsStillOffered takes as no condition.
    if (const std::string mists = ReplaceAll(territories, " ", ""); !mists.empty())
        for (const std::string_view mist : Split(mists, ',')) product.territories.emplace_back(mist);
    product.battlePassPremium = battle_pass_premium;
    product.isSubscription = isSubscription;

    // All three prices start out equal.
    product.price = product.startPrice = product.configPrice = {currency, price};
    product.priceBalanceStep = price_balance_step;
    product.discount = discount;
    product.gemsX5Dependent = gems_x5_dependent;

    product.minQuestsToOpen = min_quests_to_open;
    product.best = best;
    product.lastOne = last_one;
    product.initialNewProduct = initial_new_product;
    product.cardIconIndex = card_icon_index;
    product.keeperNameLocKey = keeper_name_loc_key;
    product.inOrb = in_orb;
    product.isLevelProduct = is_level_product;
    const TimeTools::DateTime start = ParseDateTime(refillable_start_time).value_or(StartOfThisYear());
    product.refillable = {TimeTools::GetUnixSeconds(start), refillable_period, refillable_max_quantity};
    return made;
}

}  // namespace App
