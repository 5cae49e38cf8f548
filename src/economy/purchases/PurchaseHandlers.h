#pragma once

namespace App {

class MarketProduct;

// How the contents of a catalogue product reach the player.
namespace PurchaseHandlers {

void Apply(const MarketProduct& product);
// Whether all of it has somewhere to go now: a world runs, for mists and offers that world is the garden, and the
// content knows what was sold.
bool CanApply(const MarketProduct& product);

}  // namespace PurchaseHandlers
}  // namespace App
