/*
 * Decides which keepers of the garden may be up, and marks the others as not fit. Rests,
 * check-ins, check-outs and keepers added or removed just set nextEvaluation, and OnWorldUpdate
 * runs HandleKeepers once that moment has come. HandleKeepers sorts the keepers, trims the
 * additional limit and gives two ranges to SetFit, which holds or frees them and reports those
 * whose state changed. The additional limit is what this controller saves.
 */
#include "game/keepers/rest/KeepersCountRestrictController.h"

#include "engine/data/StableSort.h"
#include "framework/persistence/PersistenceManager.h"
#include "framework/utils/TimeTools.h"
#include "game/data/StageUtils.h"
#include "game/keepers/rest/RestController.h"
#include "game/keepers/rest/StaminaController.h"

using namespace Orvalib;

namespace Game {
namespace {

// Seconds of quiet before the keepers are counted, so that a burst of changes counts once.
constexpr double HandleTimerTimeout = 0.2;

PKey PersistenceKey() { return PKey::Create("KeepersCountRestrictControllerState", PKeyType::Game); }

const KeepersCountRestrictController* Instance() {
    return GameManager::current ? GameManager::current->Get<KeepersCountRestrictController>() : nullptr;
}

}  // namespace

WORLD_CONTROLLER(KeepersCountRestrictController)

int KeepersCountRestrictController::KLimit() { return Instance() ? Instance()->Limit() : 0; }
int KeepersCountRestrictController::KAdditionalLimit() { return Instance() ? Instance()->AdditionalLimit() : 0; }

bool KeepersCountRestrictController::HasComponent(const EntityDescription& description) const {
    // Every keeper is an item of this system, fit or not; isNotFit tells which.
    return EntityFilter::Keepers().CheckEntity(description);
}

void KeepersCountRestrictController::Prepare() {
    PersistenceManager::TryLoad(state, PersistenceKey());
    // A negative saved value would push Limit() below DefaultLimit.
    state.additionalLimit = std::clamp(state.additionalLimit, 0, SavedNumbers::largestCount);
}

void KeepersCountRestrictController::SetAdditionalLimit(int value) {
    // HandleKeepers relies on this floor: with 12 keepers able to work it passes 12 - 15 = -3,
    // which becomes 0.
    value = std::max(value, 0);
    if (std::exchange(state.additionalLimit, value) != value) PersistenceManager::Save(state, PersistenceKey(), true);
}

void KeepersCountRestrictController::Activate() {
    GameSystem::Activate();
    // Outside the garden ScheduleHandleKeepers does nothing either, so no count takes place there.
    if (!StageUtils::IsGarden()) return;
    RestController& homes = *manager->restController;
    whileActive += homes.CheckInEvent.Subscribe([this](auto&...) { ScheduleHandleKeepers(); });
    whileActive += homes.CheckOutEvent.Subscribe([this](auto&...) { ScheduleHandleKeepers(); });
    whileActive +=
        homes.RestEvent.Subscribe([this](RestPlace&, GameEntity& keeper, bool forced) { OnRested(keeper, forced); });
}

// Whether the keeper could work: it has stamina and owes no rest.
bool KeepersCountRestrictController::IsRestPlaceFree(const NotFit& keeper) const {
    return manager->staminaController->HasSomeEnergy(*keeper.entity) &&
           !manager->restController->NeedsRest(*keeper.entity);
}

int KeepersCountRestrictController::CountRestPlaceFree() const {
    return static_cast<int>(GetItems([this](const NotFit& keeper) { return IsRestPlaceFree(keeper); }).size());
}

void KeepersCountRestrictController::OnRested(const GameEntity& keeper, bool forced) {
    if (NotFit* item = GetItem(keeper)) item->lastRestTime = TimeTools::Now();
    // With 16 able to work, a forced wake-up raises an additional limit of 0 to 1; with 15 it
    // stays at 0.
    if (forced && CountRestPlaceFree() > DefaultLimit) SetAdditionalLimit(AdditionalLimit() + 1);
    ScheduleHandleKeepers();
}

void KeepersCountRestrictController::ScheduleHandleKeepers() {
    // Each call pushes the moment back: changes at 10.0 and 10.1 lead to one count at 10.3.
    if (StageUtils::IsGarden()) nextEvaluation = clocks.game + HandleTimerTimeout;
}

void KeepersCountRestrictController::OnWorldUpdate() {
    if (!nextEvaluation || clocks.game < *nextEvaluation) return;
    // Cleared before the count, so that a change caused by HandleKeepers can schedule another one.
    nextEvaluation.reset();
    HandleKeepers();
}

void KeepersCountRestrictController::HandleKeepers() {
    // Sorts tired keepers before those that could work, and each group by its last rest. The last Limit() are fit.
    std::vector<NotFit*> line = GetItems();
    StableSortBy(line,
                 [this](NotFit* keeper) { return std::pair(IsRestPlaceFree(*keeper), keeper->SortingAttribute()); });
    // This can lower the limit but not raise it: 5 extra with 18 able to work become 3. It comes
    // first because Limit() is read below.
    SetAdditionalLimit(std::min(AdditionalLimit(), CountRestPlaceFree() - DefaultLimit));

    // Of 20 keepers with a limit of 16, the first 4 are not fit. With 10 keepers the range begins
    // at the start of the line, and all are fit.
    const auto firstFit = line.end() - std::min(Limit(), NumItems());
    SetFit({line.begin(), firstFit}, false);
    SetFit({firstFit, line.end()}, true);
}

void KeepersCountRestrictController::SetFit(const std::vector<NotFit*>& keepers, bool fit) {
    Entities changed;
    for (NotFit* keeper : keepers) {
        if (fit) MakeFree(*keeper->entity);
        else MakeBusy(*keeper->entity);
        // `exchange` gives the old flag, which equals `fit` exactly when the flag flips. Unchanged
        // keepers are thus left out of the event.
        if (std::exchange(keeper->isNotFit, !fit) == fit) changed.push_back(keeper->entity);
    }
    if (!changed.empty()) (fit ? BecomeFitEvent : BecomeNotFitEvent).Raise(changed);
}

}  // namespace Game
