#pragma once

#include <span>

#include "sales/SaleTrigger.h"

// The conditions of which SaleForms.cpp builds the triggers:  Every(DayCount(1), AllDragonsFellAsleep())
// Those that also choose what is sold are with their offers.
namespace App::When {

template <class... More>
SaleConditions List(More... conditions) {
    SaleConditions list;
    (list.push_back(std::move(conditions)), ...);
    return list;
}

// Both check their conditions in order, and stop as soon as the answer is certain.
SaleCondition Every(SaleConditions conditions);
SaleCondition Any(SaleConditions conditions);
template <class... More>
SaleCondition Every(SaleCondition first, More... more) {
    return Every(List(std::move(first), std::move(more)...));
}
template <class... More>
SaleCondition Any(SaleCondition first, More... more) {
    return Any(List(std::move(first), std::move(more)...));
}
SaleCondition Inverse(SaleCondition condition);
// It asks the other sale's trigger, and so uses up what that has noted.
SaleCondition IfTriggerIsNotActive(SaleCondition condition, std::string_view saleId);

// ---- Activations so far. "Max" means fewer than that; a session is one run of the game. The ids are of SaleId. ----

SaleCondition DayCount(int maxCount);  // of the sale itself, today
SaleCondition MaxTotalCount(std::string_view saleId, int maxCount);
SaleCondition MinTotalCount(std::string_view saleId, int minCount);
SaleCondition SessionMaxCount(std::string_view saleId, int maxCount);
SaleCondition SessionMaxCountInSum(std::span<const std::string_view> saleIds, int maxCount);
// It is active, and began at most so many milliseconds ago.
SaleCondition SaleWasActivated(std::string_view saleId, std::int64_t inTime);
SaleCondition AnySaleWasActivated(std::int64_t inTime, std::string_view exceptId);

// ---- The player and the world ----

SaleCondition MinSessionIndex(int minNumber);   // as analytics counts sessions
SaleCondition MinSessionNumber(int minNumber);  // as the profile does
SaleCondition FeatureToggle(std::string_view featureName);
// Counts from its start, beginning with what is true already.
SaleCondition GameAction(std::string action, std::string filter = {}, int count = 1);
// The keepers have the power that the mist asks for; `otherwise` stands for a mist that the table lacks.
SaleCondition DragonForceRequired(std::string mistName, int otherwise);
SaleCondition MaxFreeHealedCells(float share);
// Starting it throws when there is no such live event.
SaleCondition ActiveEvent(std::string eventId);
// The player is on the island of an event that is active.
SaleCondition LocationEventIsActive();

// ---- Occurrences: each is true once ----

SaleCondition AllDragonsFellAsleep();
// Holds when less is left than was just spent.
SaleCondition CurrencyRanLow(std::string currency);
// With `considerNextMists`, also any mist that asks for at least as much power.
SaleCondition MistOpened(std::string mistName, bool considerNextMists);

}  // namespace App::When
