#pragma once

#include <memory>

#include "framework/modules/BaseAppModule.h"
#include "framework/modules/IPlayerAwaiter.h"

namespace App {

class IServerActionHandler;

// Carries out what the server's summary asks: a ban, a forced update, a renewed consent, a present. The first three
// keep the game on its loading screen.
class ServerActionsManager : public Orvalib::BaseAppModule, public Orvalib::IPlayerAwaiter {
public:
    ServerActionsManager();
    ~ServerActionsManager() override;

    bool HandlersBlockLoading() const;

    Routine Init() override;
    bool AwaitsPlayer() const override { return HandlersBlockLoading(); }

private:
    void ReportUnknownActions() const;

    std::vector<std::unique_ptr<IServerActionHandler>> handlers;
};

}  // namespace App
