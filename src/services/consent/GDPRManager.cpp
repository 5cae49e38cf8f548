#include "services/consent/GDPRManager.h"

#include "analytics/BaseAnalyticsManager.h"
#include "analytics/SessionTracker.h"
#include "analytics/adapters/OutsideServices.h"
#include "app/AppManager.h"
#include "app/assets/ResourcesProvider.h"
#include "framework/server/BackendServer.h"
#include "game/player/ProfileManager.h"
#include "services/Protocol.h"
#include "ui/dialogs/DialogManager.h"

using namespace Orvalib;

namespace App {

APP_MODULE(GDPRManager, gdprManager, dialogManager, profile, connectionStarter, analytics, session, resourceProvider)

Routine GDPRManager::Init() {
    while (!AppManager::profile->GdprAccepted()) {
        ShowDialog(0);
        co_await NextFrame();
    }
    isInitialized = true;
    NotifyServer();
}

void GDPRManager::AllowReports() {
    const bool accepted = AppManager::profile->GdprAccepted() && LastGDPRUpdatedTimestamp() >= askedTimestamp;
    AppManager::connection->reportsAllowed = accepted;
    OutsideServices::Current().Hold(!accepted);
}

Notice GDPRManager::ShowDialog(std::int64_t gdprUpdatedTimestamp) {
    if (dialog.IsOpen()) return dialog;
    askedTimestamp = gdprUpdatedTimestamp;
    AllowReports();
    return dialog = Notice::Consent([this] { AcceptGDPR(askedTimestamp); });
}

void GDPRManager::AcceptGDPR(std::int64_t gdprUpdatedTimestamp) {
    AppManager::profile->AcceptGDPR(gdprUpdatedTimestamp);
    AllowReports();
    Preferences::Current().SetInt(NEED_NOTIFY_SERVER_KEY, 1);
    GDPRAcceptEvent.Raise();
    NotifyServer();
}

void GDPRManager::AcceptUnasked() {
    if (!dialog.IsOpen() && AppManager::profile->GdprAccepted()) return;
    AcceptGDPR(askedTimestamp);
    dialog.Hide();
}

std::int64_t GDPRManager::LastGDPRUpdatedTimestamp() const { return AppManager::profile->GdprUpdatedTimestamp(); }

bool GDPRManager::NeedToNotifyServer() const { return Preferences::Current().HasKey(NEED_NOTIFY_SERVER_KEY); }

void GDPRManager::NotifyServer() {
    if (isInitialized && !reporting && NeedToNotifyServer()) reporting = StartRoutine(Report());
}

// The key goes only when the backend has the latest consent. A report that it refuses is repeated at the next start.
Routine GDPRManager::Report() {
    for (std::optional<UnixMoment> reported; reported != AppManager::profile->GdprAcceptedTimestamp();) {
        reported = AppManager::profile->GdprAcceptedTimestamp();
        ServerRequest<SuccessResponse, GDPRAcceptData> request(RequestKind::gdprAccept, {{}, *reported});
        co_await AppManager::connection->Deliver(&request);
        if (!request.Success()) co_return;
    }
    Preferences::Current().DeleteKey(NEED_NOTIFY_SERVER_KEY);
}

}  // namespace App
