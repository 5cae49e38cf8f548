#pragma once

namespace App {

class MarketProduct;

// A product that asks for quests is locked until they are done, and then waits for the player to open it.
namespace Tools {

int CompletedQuests();  // on the current stage
bool EnoughQuests(const MarketProduct& product);
bool ExactlyEnoughQuests(const MarketProduct& product);
bool AlreadyOpened(const MarketProduct& product);
inline bool WaitsToBeOpened(const MarketProduct& product) { return EnoughQuests(product) && !AlreadyOpened(product); }

}  // namespace Tools
}  // namespace App
