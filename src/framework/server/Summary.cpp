#include "framework/server/Summary.h"

#include "framework/modules/BaseAppManager.h"
#include "framework/server/BackendServer.h"

namespace Orvalib {
namespace {

struct SummaryDocument {
    std::string userId;
    RawJson actions, assetBundles, abTests;
    FIELDS(SummaryDocument, userId, actions, assetBundles, abTests)
};

struct SummaryAction {
    std::optional<std::string> action;
    std::optional<RawJson> data = RawJson();  // empty when it is missing, none when it is null
    FIELDS(SummaryAction, action, data)
};

template <class T>
T Read(std::string_view json, std::string_view name) {
    T value;
    ReadJson(value, json, name);
    return value;
}

// The groups go into the log and into every analytics event.
OrderedMap<std::string, int> Limited(const OrderedMap<std::string, int>& abTests) {
    constexpr int mostTests = 100, longestName = 200;
    OrderedMap<std::string, int> taken;
    for (const auto [test, group] : abTests)
        if (taken.Count() < mostTests && test.size() <= longestName) taken[test] = group;
    if (taken.Count() < abTests.Count())
        LogWarning("The summary has {} A/B tests, of which {} are taken", abTests.Count(), taken.Count());
    return taken;
}

}  // namespace

void BaseSummary::Parse(std::string_view json) try {
    const auto document = Read<std::optional<SummaryDocument>>(json, "summary");
    if (!document) throw DataError("an object is expected");
    userId = document->userId;
    for (const RawJson& action : Read<std::vector<RawJson>>(document->actions.ToJson(), "actions")) AddAction(action);
    assetBundles = Read<decltype(assetBundles)>(document->assetBundles.ToJson(), "assetBundles");
    abTests = Limited(Read<decltype(abTests)>(document->abTests.ToJson(), "abTests"));
} catch (const DataError& error) {
    LogError("Summary parse error. {}", error.what());
}

void BaseSummary::AddAction(const RawJson& json) {
    const auto [action, data] = Read<SummaryAction>(json.ToJson(), "action");
    if (!action) throw DataError("an action has no name");
    if (!data || !(data->text.empty() || data->text.starts_with('{')))
        throw DataError(fmt::format("the data of {} is no object", *action));
    dataMap[*action] = data->text;
}

const std::string* BaseSummary::GetData(std::string_view name) const {
    const std::string* data = dataMap.Find(name);
    return data && !data->empty() ? data : nullptr;
}

// On a slow line the answer is on its way while the start is busy with other things.
void BaseSummaryManager::Prepare() { StartRoutine(RequestSummary()); }

Routine BaseSummaryManager::Init() {
    while (isAwaited && BaseAppManager::connection->IsOnline()) co_await NextFrame();
    isInitialized = true;
    co_await NextFrame();
}

Routine BaseSummaryManager::RequestSummary() {
    co_await NextFrame();  // the request tells of modules that are prepared later
    ServerRequest<std::string, std::string> request(RequestKind::summary, CreateSummaryRequest());
    const Subscription failure = request.ErrorEvent.Subscribe([this](auto, auto&) { isAwaited = false; });
    co_await BaseAppManager::connection->Deliver(&request);
    isAwaited = false;
    if (!request.Success()) co_return;
    summary.emplace().Parse(request.response);
    BaseAppManager::connection->ConfirmUserId(summary->GetUserId());
    SummaryReceivedEvent.Raise();
}

}  // namespace Orvalib
