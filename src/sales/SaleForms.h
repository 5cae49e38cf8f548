#pragma once

#include <span>

#include "game/data/GameLevelType.h"
#include "sales/SaleTables.h"
#include "sales/SaleTrigger.h"

namespace App {

class MarketProduct;

// One way to run a sale. Several forms share an id, and the version in the table of sales picks among them. Saves hold
// the position in the trigger, so a form whose steps change needs a new version.
struct SaleForm {
    static std::span<const SaleForm> All();  // in the order in which sales are scheduled and saved

    bool IsCompatible(int savedVersion) const { return savedVersion == version || savedVersion == alsoCompatible; }

    std::string_view id;
    int version;
    std::unique_ptr<Sale> (*make)(const SaleForm& form);
    SaleConditions (*conditions)(std::string_view id);  // the steps of its trigger
    std::string_view dialog;                            // the name of the template
    std::optional<int> alsoCompatible = {};             // another version whose saves it can go on with
    Game::GameLevelType stages = Game::GameLevelType::Garden;
    bool allowDeactivateWhenDialogIsOpen = false;
};

// A saved sale names something that the tables no longer have.
struct SaleDataError : std::runtime_error {
    using runtime_error::runtime_error;
};

// Collects what is wrong with the products that a sale could offer, for the packer and the game's validator.
struct SaleCheck {
    // A product that the catalogue lacks is a problem.
    const MarketProduct* Product(std::string_view id);
    // Both exist, and the prices agree with the discount to one percent. The discount is the catalogue's unless given.
    void Offer(std::string_view actualId, std::string_view originalId, std::optional<int> discount = {});
    // The sale delivers the things itself, so the product must hold none, or they would come twice.
    void HoldsNoThings(std::string_view id);

    const SaleTables& tables;
    const std::vector<MarketProduct*>& catalogue;
    const EventChestsSaleConfig& chests;
    std::string source;                                        // what the problems are about
    OrderedSet<std::string> problems = {}, filledBySale = {};  // the products that must hold no things
};

}  // namespace App
