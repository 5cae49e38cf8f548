/*
 * Builds the part of a backend record that is the same for all events: build, platform, connection
 * and session. The caller adds the event's own data afterwards.
 */
#include "analytics/adapters/AnalyticsEventData.h"

#include "analytics/adapters/OutsideServices.h"
#include "engine/core/Version.h"
#include "framework/GameConfig.h"
#include "framework/modules/BaseAppManager.h"
#include "framework/server/BackendServer.h"
#include "framework/utils/Constants.h"

namespace Orvalib {

// Reads the state at the time of the call, so call it when the event happens and not when it is
// uploaded.
AnalyticsEventData AnalyticsEventData::OfThisMoment(std::string category, std::string name) {
    AnalyticsEventData record;
    record.clientVersion = applicationVersion;
    record.versionCode = BaseAppManager::versionCode;
    record.installTrackingId = OutsideServices::Current().installTrackingId;
    record.connectionType = BaseAppManager::connection->GetConnectionType();
    // Every target other than ios is reported as Android.
    record.platform =
        GameConfig::buildConfig.target == BuildTarget::ios ? Constants::Platform::IOS : Constants::Platform::Android;
    record.eventType = std::move(category);
    record.eventName = std::move(name);
    if (const SessionTracker* session = BaseAppManager::session) {
        record.lifespanStatus = session->Lifespan();
        // An empty id stays unset, while start and index may already be those loaded from the
        // earlier run.
        if (!session->Id().empty()) record.sessionId = session->Id();
        record.sessionStartTime = session->StartTimestamp().value;
        record.sessionIndex = session->Index();
    }
    return record;
}

}  // namespace Orvalib
