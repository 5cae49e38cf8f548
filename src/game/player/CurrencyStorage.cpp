#include "game/player/CurrencyStorage.h"

#include <algorithm>
#include <limits>

namespace App {

int CurrencyStorage::AmountToFillUp() const {
    return baseSize == 0 ? std::numeric_limits<int>::max() : MaxAmount() - amount;
}

int CurrencyStorage::MaxAmount() const {
    if (baseSize == 0) return std::max(1, amount);
    int limit = baseSize;
    for (const auto [id, added] : expanders) limit += added;
    return limit;
}

void CurrencyStorage::SetAmount(int value) {
    const int change = value - std::exchange(amount, value);
    if (change == 0) return;
    Derive();
    UpdateEvent.Raise();
    ChangeAmountEvent.Raise(change);
}

void CurrencyStorage::SetBaseSize(int size) {
    if (std::exchange(baseSize, size) == size) return;
    Derive();
    UpdateEvent.Raise();
}

void CurrencyStorage::AddExpander(std::string_view id, int influence) {
    const int before = MaxAmount();
    expanders[id] = influence;
    OnLimitSet(before);
}

void CurrencyStorage::RemoveExpander(std::string_view id) {
    const int before = MaxAmount();
    expanders.Remove(id);
    OnLimitSet(before);
}

void CurrencyStorage::OnLimitSet(int before) {
    Derive();
    if (MaxAmount() != before) UpdateEvent.Raise();
}

void CurrencyStorage::Derive() {
    maxAmount = MaxAmount();
    amountToFillUp = AmountToFillUp();
}

}  // namespace App
