#pragma once

#include <list>
#include <span>

#include "framework/assets/AssetProvider.h"
#include "framework/assets/BundleWrapper.h"
#include "framework/assets/ContentTrial.h"

namespace Orvalib {

class BaseResourceManager;

// The latest bundles on which a stage has run.
struct BundlesList {
    std::string appVersion;
    std::vector<BundleInfo> bundles;
    std::string shippedCommit;  // of the pack that was shipped then: it may change while the version stays

    FIELDS(BundlesList, appVersion, bundles, shippedCommit)
};

// The lists that this program has refused.
struct RefusedLists {
    std::string shippedCommit;  // tells one program from another
    OrderedSet<std::string> ids;

    FIELDS(RefusedLists, shippedCommit, ids)
};

// Lets the backend change the content. It takes the first list of bundles that is whole on this device: that of the
// server's summary; that of the last run; the main bundles of the shipped pack. It never takes a list that it has
// refused before, or one of an earlier release than the shipped pack. A type of asset of which the list has nothing at
// all comes from the shipped pack.
//
// What the summary's list lacks here is downloaded. Only the first start waits for all of it. Later ones soon go on
// with the list of the last run; the download continues during the game, and its list counts from the next start on,
// even if no summary comes in time for that. The same goes for all that a summary offers that comes late.
//
// A list is saved only when it has passed its ContentTrial. Each start deletes the downloads of all lists but the saved
// one and that of the summary.
class BundlesAssetProvider : public AbstractAssetProvider {
public:
    static constexpr std::string_view LastLoadedBundlesList = "LastLoadedBundlesList";
    static constexpr std::string_view RefusedBundlesLists = "RefusedBundlesLists";

    struct Settings {
        std::vector<BundleInfo> summaryBundles;  // none offline, and in builds that download nothing
        std::filesystem::path shippedFolder;
        bool console = false;        // tell the log how it went
        bool isSummaryLate = false;  // until it comes, what the last run has downloaded takes its place
    };
    BundlesAssetProvider(std::vector<IAssetsUser*> users, Settings settings, BaseResourceManager& manager)
        : AbstractAssetProvider(std::move(users)), settings(std::move(settings)), manager(manager) {}

    // For a summary that comes when the content has been chosen already.
    void DownloadForNextStart(std::vector<BundleInfo> summaryBundles);

    Routine LoadResources() override;
    void OnAppInitialized() override;
    float Progress() const override;

    const std::list<BundleWrapper>& Bundles() const { return currentBundleWrappers; }

private:
    void ReadPackDescription();
    const BundleInfo* FindShipped(const BundleInfo& info) const;
    std::vector<BundleInfo> ShippedMainBundles() const;
    BundlesList ReadSavedList() const;
    bool WasUpdatedSince(const BundlesList& saved) const;
    void SaveList(const std::vector<BundleInfo>& list) const;
    void RecallRefusals() const;
    void SaveRefusals() const;
    bool IsOlderThanShipped(const std::vector<BundleInfo>& list) const;
    static bool IsRefused(const std::vector<BundleInfo>& list);
    bool IsOfferWanted() const;

    // Each is false when a bundle is not on this device. The last is also false for a list that is refused.
    bool IsLocal(const BundleInfo& info) const;
    bool TryRegister(const BundleInfo& info);
    bool CheckLocalBundles(const std::vector<BundleInfo>& infos);

    void RemoveOutdated(const BundlesList& saved, bool isOfferWanted) const;
    Routine AwaitDownload(bool isFirstStart);
    Routine DownloadRemoteBundles(bool isFirstStart);
    RoutineOf<bool> LoadRemoteBundle(std::span<const BundleInfo> missing);
    void WarnOfFailure(const BundleInfo& info, std::string_view reason) const;
    bool LoadSavedBundles(const BundlesList& saved);
    bool LoadShippedBundles();
    void FillInMissingTypes();

    Routine HandOut(BundlesList saved);
    void AddToContent() const;
    std::vector<BundleWrapper*> BundlesFor(const IAssetsUser& user);
    void SendPacksToAssetUsers();
    Routine BundlesGarbageCollector();

    void Tell(std::string_view line) const;
    bool TellOutcome(bool ready) const;

    Settings settings;
    BaseResourceManager& manager;
    BundlesPackDescription shipped;
    std::list<BundleWrapper> currentBundleWrappers;
    std::size_t numBundlesLoaded = 0;  // of the summary's, by the download
    bool hasBrokenOff = false;         // the download, at least once
    bool isForNextStart = false;       // the download
    Subscription trialPassed;
};

}  // namespace Orvalib
