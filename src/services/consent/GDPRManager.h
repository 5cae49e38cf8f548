#pragma once

#include "engine/core/Event.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/modules/IPlayerAwaiter.h"
#include "services/ui/Notices.h"

namespace App {

// The player's consent to the privacy terms. The first start waits for it on the loading screen, and until then no
// analytics leave the device. The backend is told about it as soon as it can be reached.
class GDPRManager : public Orvalib::BaseAppModule, public Orvalib::IPlayerAwaiter {
public:
    static constexpr const char* NEED_NOTIFY_SERVER_KEY = "GDPR_Need_Notify_Server";

    // `gdprUpdatedTimestamp` is when the terms changed, or 0 for the first consent. If the dialog is open already, that
    // one is returned.
    Notice ShowDialog(std::int64_t gdprUpdatedTimestamp);
    void AcceptGDPR(std::int64_t gdprUpdatedTimestamp);
    // Gives the consent that is being asked for or is still missing, if any. For runs without a person.
    void AcceptUnasked();

    std::int64_t LastGDPRUpdatedTimestamp() const;
    bool NeedToNotifyServer() const;

    Event<> GDPRAcceptEvent;

    void Prepare() override { AllowReports(); }
    Routine Init() override;
    bool AwaitsPlayer() const override { return dialog.IsOpen(); }

private:
    void AllowReports();
    void NotifyServer();
    Routine Report();

    Notice dialog;
    std::int64_t askedTimestamp = 0;
    RoutineRef reporting;
};

}  // namespace App
