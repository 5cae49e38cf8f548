#include "game/land/LifeForceController.h"

#include <limits>

#include "analytics/game/PVAnalyticsEvent.h"
#include "game/data/EntityDescription.h"

namespace Game {

WORLD_CONTROLLER(LifeForceController)

static constexpr int mostForce = std::numeric_limits<int>::max();

int LifeForceController::GetForce(const GameEntity& entity) const {
    const LifeForceSource* source = GetItem(entity);
    return source ? source->force : 0;
}

void LifeForceController::SetForceToMax() {
    totalForce = mostForce;
    UpdateEvent.Raise();
}

bool LifeForceController::HasComponent(const EntityDescription& description) const {
    return description.mistRemoveForce > 0;
}

void LifeForceController::UpdateProperties(LifeForceSource& source, const EntityDescription& description) {
    source.force = description.mistRemoveForce;
}

void LifeForceController::Change(const LifeForceSource& source, int difference, Event<int>& changeEvent) {
    totalForce = static_cast<int>(std::clamp<std::int64_t>(std::int64_t{totalForce} + difference, 0, mostForce));
    if (IsActive())
        App::PVAnalyticsEvent(App::AEvent::dragonForce, {{"force", totalForce}, {"item", *source.entity}}).Send();
    changeEvent.Raise(source.force);
    UpdateEvent.Raise();
}

}  // namespace Game
