#include "game/core/components/KeeperComponents.h"

#include "framework/utils/TimeTools.h"

namespace Game {

void Constructable::RemoveWorker(GameEntity& worker) {
    IJobTarget::RemoveWorker(worker);
    const bool aboutToComplete = resultFormula && IsFullyConstructed();
    if (!UnderConstruction() && !aboutToComplete) jobDone = 0;
}

void Harvestable::AddWorker(GameEntity& worker) {
    IJobTarget::AddWorker(worker);
    WorkerAdded.Raise(*this);
}

std::int64_t RestPlaceResident::RestTimeLeft() const { return checkOutTimestamp - Orvalib::TimeTools::Now(); }

std::int64_t RestPlaceResident::SleepLeft() const {
    return resting ? std::max<std::int64_t>(RestTimeLeft(), 0) : restRequired;
}

float RestPlaceResident::RestProgress() const {
    if (RestTimeLeft() <= 0) return 1;
    return Clamp01(1 - static_cast<float>(RestTimeLeft()) / static_cast<float>(checkOutTimestamp - checkInTimestamp));
}

int RestPlace::Resting() const {
    return static_cast<int>(std::ranges::count(residents, true, &RestPlaceResident::resting));
}

int RestPlace::TiredCount() const {
    return static_cast<int>(std::ranges::count_if(residents, [](const auto& guest) { return guest.restRequired > 0; }));
}

RestPlaceResident* RestPlace::TryFindResident(std::string_view guestId) {
    const auto found = std::ranges::find(residents, guestId, &RestPlaceResident::guestId);
    return found == residents.end() ? nullptr : &*found;
}

std::int64_t RestPlace::SleepAfter(float restProgress) const {
    return std::llrint((1.0 - restProgress) * static_cast<double>(restTime));
}

float RestPlace::ProgressBefore(std::int64_t sleep) const {
    return 1 - Clamp01(static_cast<float>(sleep) / static_cast<float>(std::max<std::int64_t>(restTime, 1)));
}

RestPlaceResident& RestPlace::AddResident(std::string guestId, EntityType guestType, float restProgress,
                                          bool isNotFit) {
    RestPlaceResident resident{.guestId = std::move(guestId),
                               .restRequired = SleepAfter(restProgress),
                               .isNotFit = isNotFit,
                               .guestType = guestType};
    const auto sleepsLonger = [&](const RestPlaceResident& other) {
        return resident.restRequired > 0 && other.SleepLeft() > resident.restRequired;
    };
    const auto place = residents.insert(std::ranges::find_if(residents, sleepsLonger), std::move(resident));
    ResidentsChangedEvent.Raise();
    return *place;
}

RestPlaceResident& RestPlace::AddResident(const GameEntity& guest, float restProgress, bool isNotFit) {
    return AddResident(guest.id, guest.Type(), restProgress, isNotFit);
}

void RestPlace::RemoveResident(std::string_view guestId) {
    const RestPlaceResident* resident = TryFindResident(guestId);
    if (!resident) return;
    residents.erase(residents.begin() + (resident - residents.data()));
    ResidentsChangedEvent.Raise();
}

void RestPlace::MoveFromBed(std::string_view guestId) {
    const RestPlaceResident* found = TryFindResident(guestId);
    if (!found) return;
    const RestPlaceResident resident = *found;
    RemoveResident(resident.guestId);
    AddResident(resident.guestId, resident.guestType, 1, true);
}

void RestPlace::OnSaved() {
    for (RestPlaceResident& resident : residents) {
        resident.savedTimeLeft = resident.RestTimeLeft();
        resident.savedProgress = resident.RestProgress();
    }
}

void HasStamina::Decrease(int amount) {
    current = std::max(current - amount, 0);
    SyncRestProgressValue();
}

void HasStamina::Set(int value) {
    current = std::max(std::min(value, currentMax), 0);
    SyncRestProgressValue();
}

void HasStamina::SyncRestProgressValue() {
    if (maxAmount > 0) restProgress = current != 0 ? 1 : 0;
}

}  // namespace Game
