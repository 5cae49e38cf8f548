#pragma once

#include "sales/Sale.h"
#include "sales/SaleForms.h"

namespace App {

// Each makes the Sale that chooses and delivers one kind of goods.
namespace Offers {

using Make = std::unique_ptr<Sale>(const SaleForm& form);

Make OneStarterPack, PairOfStarterPacks;  // StarterPacks.cpp
Make FirstTerritory, SecondTerritory;     // PremiumTerritories.cpp
Make Coins, Stone, Keepers;               // Bundles.cpp
Make HealOrb;                             // HealOrbSale.cpp
Make Upgrade;                             // CreatureUpgradeSale.cpp
Make NewKeeper;                           // UniqueKeeperSale.cpp
Make Chests;                              // LocationEventChestsSale.cpp

}  // namespace Offers

// The conditions that also choose what is sold. Each works only in the trigger of its own offer.
namespace When {

SaleCondition MistOpenedWithUnhealedLeftovers();
SaleCondition KeeperWasMerged();
SaleCondition KeeperWasMergedOrAnythingCreated();
SaleCondition KeeperIsMissing();

}  // namespace When
}  // namespace App
