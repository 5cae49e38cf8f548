#pragma once

#include "economy/purchases/MarketProduct.h"

namespace App {

// A row of the product table, and the product that it stands for.
struct ProductCsvParser {
    // Throws DataError, and gives nothing, when a count in a list of things is no number.
    static std::vector<std::shared_ptr<MarketProduct>> ReadTable(std::string_view csv, std::string_view asset);
    // Reads a list such as "Egg_1*2, Basket".
    static void ParseEntities(std::string_view value, Game::EntitiesListDescription& entities);

    std::shared_ptr<MarketProduct> ToProduct() const;

    std::string id, loc, app_store_id, google_play_id;
    int price = 0;
    std::string currency;
    int discount = 0, gems = 0, stones = 0, coins = 0;
    std::string entities, keeper_name_loc_key, territories;
    bool best = false, last_one = false;
    Decimal price_balance_step;
    int min_quests_to_open = 0;
    bool in_orb = false, initial_new_product = false, is_level_product = false;
    std::string battle_pass_premium;
    int card_icon_index = 0;
    bool isSubscription = false;
    std::string refillable_start_time;
    int refillable_period = 0, refillable_max_quantity = 0;
    bool gems_x5_dependent = false;

    FIELDS(ProductCsvParser, id, loc, app_store_id, google_play_id, price, currency, discount, gems, stones, coins,
           entities, keeper_name_loc_key, territories, best, last_one, price_balance_step, min_quests_to_open, in_orb,
           initial_new_product, is_level_product, battle_pass_premium, card_icon_index, isSubscription,
           refillable_start_time, refillable_period, refillable_max_quantity, gems_x5_dependent)
};

// What is saved of the catalogue: the stocks.
}  // namespace App
