#pragma once

#include <optional>

#include "engine/data/RawJson.h"
#include "framework/assets/BundleInfo.h"
#include "framework/modules/BaseAppModule.h"
#include "framework/server/ServerRequest.h"

namespace Orvalib {

// What the backend has to say to this player at the start: by which id it knows them, blocks of data for features, the
// content that it offers, and the groups of the A/B tests.
class BaseSummary {
public:
    // At the first thing that is wrong it logs an error and keeps what it has read so far.
    void Parse(std::string_view json);

    const std::string& GetUserId() const { return userId; }  // empty when it is not told
    // The JSON object of an action; none without the action, or without its data.
    const std::string* GetData(std::string_view name) const;
    const OrderedMap<std::string, std::string>& GetActions() const { return dataMap; }
    const std::optional<std::vector<BundleInfo>>& GetBundlesInfo() const { return assetBundles; }
    const OrderedMap<std::string, int>& GetAbTests() const { return abTests; }

private:
    void AddAction(const RawJson& json);

    std::string userId;
    OrderedMap<std::string, std::string> dataMap;
    std::optional<std::vector<BundleInfo>> assetBundles;
    OrderedMap<std::string, int> abTests;
};

// Asks for the summary once in a run, as soon as there is a connection. While the game is online its start waits for
// the answer, but not for a second request after one that got none.
class BaseSummaryManager : public BaseAppModule {
public:
    bool SummaryReceived() const { return summary.has_value(); }
    const BaseSummary* GetSummary() const { return summary ? &*summary : nullptr; }

    Event<> SummaryReceivedEvent;

    void Prepare() override;
    Routine Init() override;

private:
    // The body of the request, as JSON.
    virtual std::string CreateSummaryRequest() const = 0;

    Routine RequestSummary();

    std::optional<BaseSummary> summary;
    bool isAwaited = true;
};

}  // namespace Orvalib
