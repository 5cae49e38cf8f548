#include "app/DebugServerTimeProvider.h"

#include "framework/persistence/PersistenceManager.h"
#include "framework/utils/TimeTools.h"

using namespace Orvalib;

namespace App {

DebugServerTimeProvider::DebugServerTimeProvider(IServerTimeProvider& wrapped) : serverTimeProvider(wrapped) {
    PersistenceManager::TryLoad(settings, persistenceKey);
    subscriptions += settings.ChangeEvent.Subscribe([this] { OnSettingsChange(); });
    subscriptions += wrapped.ActiveChangeEvent.Subscribe([this](bool active) { ActiveChangeEvent.Raise(active); });
    subscriptions += wrapped.TimeUpdatedEvent.Subscribe([this] { TimeUpdatedEvent.Raise(); });
}

ServerMoment DebugServerTimeProvider::Time() const {
    return ShowsDeviceTime() ? ServerMoment{TimeTools::Now().value} : serverTimeProvider.Time();
}

void DebugServerTimeProvider::OnSettingsChange() {
    PersistenceManager::Save(settings, persistenceKey, true);
    ActiveChangeEvent.Raise(IsActive());
}

}  // namespace App
