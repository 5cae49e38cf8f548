#pragma once

#include "app/TimeSyncManager.h"
#include "framework/persistence/ContractState.h"
#include "framework/persistence/PKey.h"

namespace App {

// The server's clock of a development build. Two saved switches put the device's clock in its place.
class DebugServerTimeProvider final : public IServerTimeProvider {
public:
    struct SettingsData {
        bool useSystemTime = false;
        bool ignoreSyncLost = false;  // it always counts as active, and goes by the device's clock too
        FIELDS(SettingsData, useSystemTime, ignoreSyncLost)
    };

    explicit DebugServerTimeProvider(IServerTimeProvider& serverTimeProvider);

    ServerMoment Time() const override;
    bool IsUpToDate() const override { return ShowsDeviceTime() || serverTimeProvider.IsUpToDate(); }
    bool IsActive() const override { return settings.Read().ignoreSyncLost || serverTimeProvider.IsActive(); }

    Orvalib::ContractState<SettingsData> settings;

private:
    bool ShowsDeviceTime() const { return settings.Read().useSystemTime || settings.Read().ignoreSyncLost; }
    void OnSettingsChange();

    const Orvalib::PKey persistenceKey =
        Orvalib::PKey::Create("DebugServerTimeProviderSaveKey", Orvalib::PKey::Type::Tech);
    IServerTimeProvider& serverTimeProvider;
    Subscriptions subscriptions;
};

}  // namespace App
