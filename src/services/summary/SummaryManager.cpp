#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "framework/server/BackendServer.h"
#include "framework/server/Summary.h"
#include "game/player/ProfileManager.h"

namespace App {
namespace {

struct SummaryRequestData : Orvalib::BaseRequestData {
    int sessionNumber = 0;
    FIELDS(SummaryRequestData, sessionNumber, Inherited<BaseRequestData>(*this))
};

}  // namespace

// Asks the backend for the summary of the session that is beginning.
class SummaryManager : public Orvalib::BaseSummaryManager {
    Routine Init() override {
        co_await BaseSummaryManager::Init();
        if (!SummaryReceived()) co_return;
        for (const auto [test, group] : GetSummary()->GetAbTests())
            LogInfo("[AB] AB-Test \"{}\", group = {}", test, group);
    }

    // The profile counts this session only when the summary is there.
    std::string CreateSummaryRequest() const override {
        return WriteJson(SummaryRequestData{{}, AppManager::profile->SessionNumber() + 1});
    }
};

COMPONENT(SummaryManager)
APP_MODULE(SummaryManager, summaryManager, connectionStarter)

}  // namespace App
