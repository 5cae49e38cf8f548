#pragma once

#include "economy/purchases/ProductCsvParser.h"
#include "tools/packer/Packer.h"

namespace Pack {

// What the shop always has, of a level too: on a tab, and in an unlimited stock.
struct Good {
    const App::ProductCsvParser& product;
    Place place;
};

// What a won level offers for gems unless the roll gives it.
struct Prize {
    App::ProductCsvParser product;
    Place place;
    bool isEverFree = true;
};

// Refuses goods that bring back more money than they cost, by themselves or through another of them.
void CheckExchanges(Packer& packer, const std::vector<Good>& goods);

// Does the same for a prize. Refuses also one that is never free if the shop sells it: the map names no price.
void CheckPrize(Packer& packer, const Prize& prize, const std::vector<Good>& goods);

// Refuses a product for real money if one of the goods gives as much for less.
void CheckPack(Packer& packer, const App::ProductCsvParser& product, const Place& place,
               const std::vector<Good>& goods);

// Refuses a bag of nothing but money if a pack of gems is worth more, and costs less.
void CheckBag(Packer& packer, int price, const std::string& entities, const Place& place);

}  // namespace Pack
