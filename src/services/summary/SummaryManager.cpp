#include "services/summary/SummaryManager.h"

#include "app/AppManager.h"
#include "engine/core/ComponentClass.h"
#include "game/player/ProfileManager.h"

namespace App {

COMPONENT(SummaryManager)
APP_MODULE(SummaryManager, summaryManager)

namespace {

struct SummaryRequestData : Orvalib::BaseRequestData {
    int sessionNumber = 0;
    FIELDS(SummaryRequestData, sessionNumber, Inherited<BaseRequestData>(*this))
};

}  // namespace

Routine SummaryManager::Init() {
    co_await BaseSummaryManager::Init();
    if (!SummaryReceived()) co_return;
    for (const auto [test, group] : GetSummary()->GetAbTests()) LogInfo("[AB] AB-Test \"{}\", group = {}", test, group);
}

// The profile counts this session only when the summary is there.
std::string SummaryManager::CreateSummaryRequest() const {
    return WriteJson(SummaryRequestData{{}, AppManager::profile->SessionNumber() + 1});
}

}  // namespace App
