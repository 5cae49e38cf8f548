#pragma once

#include "engine/core/Event.h"
#include "engine/data/Types.h"

namespace App {

// What the player holds of one currency, and how much fits. It is saved with the profile.
struct CurrencyStorage {
    // The room that is left; negative when the amount is above the limit.
    int AmountToFillUp() const;
    int MaxAmount() const;

    // Sets the amount without limit or floor.
    void SetAmount(int value);
    void SetBaseSize(int size);
    // Replaces an expander of the same id.
    void AddExpander(std::string_view id, int influence);
    void RemoveExpander(std::string_view id);

    OrderedMap<std::string, int> expanders;  // what each of them adds to the limit
    int maxAmount = 20;                      // the limit, for whoever reads the save; the game ignores it
    int baseSize = 20;                       // 0: unlimited
    int amount = 0;                          // may be above the limit
    std::string type;
    int amountToFillUp = 20;  // the room that is left, likewise

    FIELDS(CurrencyStorage, expanders, maxAmount, baseSize, amount, type, Named("AmountToFillUp", amountToFillUp))

    Event<> UpdateEvent;           // the amount or the limit has changed
    Event<int> ChangeAmountEvent;  // after it, by how much

private:
    void Derive();
    void OnLimitSet(int before);
};

}  // namespace App
