#include "framework/assets/BundlesAssetProvider.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <map>
#include <ranges>

#include "engine/content/AssetCheck.h"
#include "engine/content/Content.h"
#include "engine/content/Package.h"
#include "engine/core/ErrorWatch.h"
#include "engine/core/Version.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/data/VersionNumber.h"
#include "engine/device/Files.h"
#include "engine/device/Http.h"
#include "engine/device/Preferences.h"
#include "framework/assets/BaseResourceManager.h"
#include "framework/assets/BundleCache.h"

namespace Orvalib {
namespace {

constexpr std::string_view logPrefix = "[BundlesAssetProvider] ";
constexpr std::string_view nextBundlesList = "NextBundlesList";
constexpr double collectorInterval = 5;
constexpr double downloadPatience = 2;
constexpr double shortestPause = 5, longestPause = 5 * 60;  // before a download that broke off goes on
constexpr int slowPackageMilliseconds = 10;

struct Stopwatch {
    using Clock = std::chrono::steady_clock;
    Clock::time_point start = Clock::now();

    std::int64_t Milliseconds() const { return (Clock::now() - start) / std::chrono::milliseconds(1); }
};

// Lines for the log by their milliseconds, the slowest first.
using Timings = std::multimap<std::int64_t, std::string, std::greater<>>;

// The same for lists that hold the same, wherever they come from.
std::string IdOf(const std::vector<BundleInfo>& list) {
    std::string identity;
    for (const BundleInfo& info : list) identity += info.name + ToLower(info.hash) + WriteJson(info.content);
    return Package::HashOf(identity);
}

int ReleaseOf(const std::vector<BundleInfo>& list) {
    int latest = 0;
    for (const BundleInfo& info : list) latest = std::max(latest, info.release);
    return latest;
}

// What the last run has downloaded for this start. No later one gets it again, for the program might hang with it.
std::vector<BundleInfo> TakeListForThisStart() {
    std::vector<BundleInfo> list;
    Preferences& store = Preferences::Current();
    Guard([&] { ReadJson(list, store.GetString(nextBundlesList, "[]"), nextBundlesList); });
    store.DeleteKey(nextBundlesList);
    store.WriteAnyway(nextBundlesList);
    return list;
}

// Test-reads the assets of a downloaded bundle that differ from those in use, and tells the first fault. A game that
// runs reads only one in each frame.
RoutineOf<std::optional<std::string>> FindFault(BundleInfo info, bool isRunning) {
    std::string place = info.name;
    try {
        const Package& package = Content::Current().Open(BundleCache::FileOf(info));
        for (const std::string& type : package.Types()) {
            const AssetCheck::Check check = AssetCheck::Find(type);
            for (const auto [name, bytes] : package.OfType(type)) {
                if (!check || Content::Current().Find(type, name) == bytes) continue;
                place = fmt::format("{}, {} {}", info.name, type, name);
                const ErrorWatch errors;
                ContentTrial::Current().Excuse([&] { check(bytes); });
                if (errors.first) co_return fmt::format("{}: {}", place, *errors.first);
                if (isRunning) co_await NextFrame();
            }
        }
        package.Release();
    } catch (const std::exception& error) {
        co_return fmt::format("{}: {}", place, error.what());
    }
    co_return std::nullopt;
}

}  // namespace

Routine BundlesAssetProvider::LoadResources() {
    Guard([this] { ReadPackDescription(); });
    Tell("[bundles list] Cache path: " + BundleCache::Folder().string());

    const std::vector<BundleInfo> downloaded = TakeListForThisStart();
    if (settings.isSummaryLate) settings.summaryBundles = downloaded;
    // The start after a refusal tries no offer at all, or a server with a new bad one each time could go on for ever.
    const bool isOfferTried = !settings.summaryBundles.empty() && ContentTrial::Current().refused.IsEmpty();
    RecallRefusals();
    const BundlesList saved = ReadSavedList();
    if (isOfferTried) {
        Tell("[bundles list] Trying to load summary bundles");
        const bool isWanted = IsOfferWanted();
        RemoveOutdated(saved, isWanted);
        bool ready = isWanted && CheckLocalBundles(settings.summaryBundles);
        if (isWanted && !ready && !settings.isSummaryLate) {
            co_await AwaitDownload(saved.bundles.empty());
            ready = CheckLocalBundles(settings.summaryBundles);
            isForNextStart = !ready;
        }
        if (TellOutcome(ready)) co_return co_await HandOut(saved);
    }
    if (LoadSavedBundles(saved) || LoadShippedBundles()) co_return co_await HandOut(saved);

    currentBundleWrappers.clear();
    LogError("{}No bundle list could be loaded!", logPrefix);
    SendPacksToAssetUsers();
}

void BundlesAssetProvider::DownloadForNextStart(std::vector<BundleInfo> summaryBundles) {
    settings.summaryBundles = std::move(summaryBundles);
    isForNextStart = true;
    if (!settings.summaryBundles.empty() && IsOfferWanted()) manager.StartRoutine(DownloadRemoteBundles(false));
}

// The packer lets no unreadable asset or row through, so in a new list even one is a sign of damage.
Routine BundlesAssetProvider::HandOut(BundlesList saved) {
    std::vector<BundleInfo> list;
    for (const BundleWrapper& wrapper : currentBundleWrappers) list.push_back(wrapper.info);
    const std::string id = IdOf(list);
    const bool isShipped = id == IdOf(ShippedMainBundles());
    const bool isNew = !isShipped && (WasUpdatedSince(saved) || id != IdOf(saved.bundles));

    ContentTrial& trial = ContentTrial::Current();
    if (!isShipped) trial.Begin(id, isNew);
    trialPassed = trial.PassedEvent.Subscribe([=, this] { SaveList(list); });

    FillInMissingTypes();
    std::optional<std::string> firstError;
    const Subscription watching = LogEvent().Subscribe([&](LogType type, std::string_view text) {
        if (type >= LogType::Error && !firstError && !trial.IsExcusing()) firstError = text;
    });
    for (const BundleWrapper& wrapper : currentBundleWrappers)
        if (isNew && !firstError && wrapper.state == BundleState::Cache)
            firstError = co_await FindFault(wrapper.info, false);
    if (!firstError) AddToContent();
    SendPacksToAssetUsers();
    if (isNew && firstError) trial.Refuse(*firstError);
}

float BundlesAssetProvider::Progress() const {
    return settings.summaryBundles.empty() ? 0 : static_cast<float>(numBundlesLoaded) / settings.summaryBundles.size();
}

void BundlesAssetProvider::ReadPackDescription() {
    const std::filesystem::path file = settings.shippedFolder / BundlesPackDescription::fileName;
    ReadJson(shipped, ReadFile(file), file.string());
    Tell("Embedded pack: " + shipped.commit);
}

const BundleInfo* BundlesAssetProvider::FindShipped(const BundleInfo& info) const {
    for (const BundleInfo& each : shipped.bundles | std::views::reverse)
        if (each.name == info.name) return EqualsIgnoringCase(each.hash, info.hash) ? &each : nullptr;
    return nullptr;
}

std::vector<BundleInfo> BundlesAssetProvider::ShippedMainBundles() const {
    std::vector<BundleInfo> main;
    std::ranges::copy_if(shipped.bundles, std::back_inserter(main), &BundleInfo::isMainBundle);
    return main;
}

BundlesList BundlesAssetProvider::ReadSavedList() const try {
    BundlesList saved;
    ReadJson(saved, Preferences::Current().GetString(LastLoadedBundlesList, "{}"), LastLoadedBundlesList);
    if (!saved.bundles.empty()) VersionNumber::Parse(saved.appVersion);  // throws for what is no version
    return saved;
} catch (const DataError& error) {
    LogWarning("{}The saved list cannot be read: {}", logPrefix, error.what());
    return {};
}

bool BundlesAssetProvider::WasUpdatedSince(const BundlesList& saved) const {
    return saved.bundles.empty() || VersionNumber::Parse(saved.appVersion) < VersionNumber::OfApplication() ||
           (!saved.shippedCommit.empty() && saved.shippedCommit != shipped.commit);
}

void BundlesAssetProvider::SaveList(const std::vector<BundleInfo>& list) const {
    if (list.empty()) return;
    Preferences::Current().SetString(LastLoadedBundlesList,
                                     WriteJson(BundlesList{applicationVersion, list, shipped.commit}));
    Tell(fmt::format("[bundles list] Saving {} with ver {}", LastLoadedBundlesList, applicationVersion));
}

void BundlesAssetProvider::RecallRefusals() const {
    RefusedLists saved;
    Guard([&] { ReadJson(saved, Preferences::Current().GetString(RefusedBundlesLists, "{}"), RefusedBundlesLists); });
    if (saved.shippedCommit == shipped.commit)
        for (const std::string& id : saved.ids) ContentTrial::Current().refused.Add(id);
    SaveRefusals();
}

void BundlesAssetProvider::SaveRefusals() const {
    const OrderedSet<std::string>& refused = ContentTrial::Current().refused;
    if (refused.IsEmpty()) return;
    Preferences::Current().SetString(RefusedBundlesLists, WriteJson(RefusedLists{shipped.commit, refused}));
    Preferences::Current().WriteAnyway(RefusedBundlesLists);
}

bool BundlesAssetProvider::IsOlderThanShipped(const std::vector<BundleInfo>& list) const {
    return ReleaseOf(list) < ReleaseOf(ShippedMainBundles());
}

bool BundlesAssetProvider::IsRefused(const std::vector<BundleInfo>& list) {
    return ContentTrial::Current().refused.Contains(IdOf(list));
}

bool BundlesAssetProvider::IsOfferWanted() const {
    const char* flaw = IsOlderThanShipped(settings.summaryBundles) ? "is of an earlier release"
                       : IsRefused(settings.summaryBundles)        ? "has been refused"
                                                                   : nullptr;
    if (flaw) Tell(fmt::format("[bundles list] The offered list {}", flaw));
    return !flaw;
}

bool BundlesAssetProvider::IsLocal(const BundleInfo& info) const {
    return BundleCache::HasSafeNames(info) && (FindShipped(info) || BundleCache::Holds(info));
}

bool BundlesAssetProvider::TryRegister(const BundleInfo& info) {
    if (!IsLocal(info)) return false;
    if (const BundleInfo* own = FindShipped(info))
        currentBundleWrappers.emplace_back(info, BundleState::Streaming,
                                           settings.shippedFolder / own->subfolder / ToLower(own->name));
    else currentBundleWrappers.emplace_back(info, BundleState::Cache, BundleCache::FileOf(info));
    return true;
}

bool BundlesAssetProvider::CheckLocalBundles(const std::vector<BundleInfo>& infos) {
    currentBundleWrappers.clear();
    return !IsRefused(infos) &&
           std::ranges::all_of(infos, [this](const BundleInfo& info) { return TryRegister(info); });
}

// Only the saved list and a wanted offer are still of use.
void BundlesAssetProvider::RemoveOutdated(const BundlesList& saved, bool isOfferWanted) const {
    std::vector<BundleInfo> needed = saved.bundles;
    if (isOfferWanted) std::ranges::copy(settings.summaryBundles, std::back_inserter(needed));
    BundleCache::KeepOnly(needed);
}

// A game that has content to play with waits only for a small download. The rest arrives while it runs, and is played
// from the next start on.
Routine BundlesAssetProvider::AwaitDownload(bool isFirstStart) {
    const RoutineRef download = manager.StartRoutine(DownloadRemoteBundles(isFirstStart));
    const EngineMoment latest = clocks.engine + downloadPatience;
    co_await Until([&] { return !download || hasBrokenOff || (!isFirstStart && clocks.engine > latest); });
}

// A list is refused with its first bundle that cannot be read, so the rest is never loaded.
Routine BundlesAssetProvider::DownloadRemoteBundles(bool isFirstStart) {
    std::vector<BundleInfo> missing;
    std::ranges::copy_if(settings.summaryBundles, std::back_inserter(missing),
                         [this](const BundleInfo& info) { return !IsLocal(info); });
    numBundlesLoaded = settings.summaryBundles.size() - missing.size();
    for (std::span<const BundleInfo> rest = missing; !rest.empty(); rest = rest.subspan(1)) {
        if (!co_await LoadRemoteBundle(rest)) co_return;
        ++numBundlesLoaded;
        if (const std::optional<std::string> fault = co_await FindFault(rest.front(), !isFirstStart || hasBrokenOff)) {
            ContentTrial::Current().Refuse(IdOf(settings.summaryBundles), *fault);
            co_return SaveRefusals();
        }
    }
    if (isForNextStart) Preferences::Current().SetString(nextBundlesList, WriteJson(settings.summaryBundles));
}

// Loads the first of the missing bundles, and goes on after each break of the line. False if it cannot be had before
// the next start.
RoutineOf<bool> BundlesAssetProvider::LoadRemoteBundle(std::span<const BundleInfo> missing) try {
    const BundleInfo& info = missing.front();
    if (!BundleCache::HasSafeNames(info)) throw DataError("its name, folder or hash cannot be used");
    Tell("Link: " + info.url);
    const Stopwatch stopwatch;
    for (double pause = shortestPause;; pause = std::min(2 * pause, longestPause)) {
        if (!BundleCache::HasRoomFor(missing)) throw DataError("the disk has no room for the whole list");
        const std::uintmax_t sizeBefore = BundleCache::ArrivedSizeOf(info);
        const Http::Request request = Http::Download(info.url, BundleCache::UnfinishedFileOf(info));
        co_await Until([&] { return request.IsDone(); });
        if (!request.Failed() || request.Status() == Http::nothingMore) break;
        if (request.Status()) throw DataError(request.Error());
        WarnOfFailure(info, request.Error());
        hasBrokenOff = true;
        if (BundleCache::ArrivedSizeOf(info) > sizeBefore) pause = shortestPause;
        co_await Seconds(pause);
    }
    BundleCache::Store(info);

    Tell(fmt::format("Loading success({})", info.name));
    if (info.url.find("gameentityviews") == std::string::npos)
        LogInfo("[*] Loading {} for {} ms", info.name, stopwatch.Milliseconds());
    co_return true;
} catch (const std::exception& failure) {
    WarnOfFailure(missing.front(), failure.what());
    co_return false;
}

void BundlesAssetProvider::WarnOfFailure(const BundleInfo& info, std::string_view reason) const {
    if (settings.console) LogWarning("{}Loading error ({}): {}", logPrefix, info.name, reason);
}

// Main bundles of an earlier release give way to the game's own; the others stay.
bool BundlesAssetProvider::LoadSavedBundles(const BundlesList& saved) {
    Tell("[bundles list] Trying to load saved bundles");
    if (saved.bundles.empty()) return false;
    if (!IsOlderThanShipped(saved.bundles)) return TellOutcome(CheckLocalBundles(saved.bundles));
    std::vector<BundleInfo> merged = ShippedMainBundles();
    std::ranges::remove_copy_if(saved.bundles, std::back_inserter(merged), &BundleInfo::isMainBundle);
    return TellOutcome(CheckLocalBundles(merged));
}

bool BundlesAssetProvider::LoadShippedBundles() {
    Tell("[bundles list] Trying to load streaming bundles");
    return TellOutcome(CheckLocalBundles(ShippedMainBundles()));
}

// Adds the shipped bundles that hold an asset type which the list lacks; without levels or entities the game could not
// start. They go before the listed bundles, whose assets therefore replace theirs.
void BundlesAssetProvider::FillInMissingTypes() {
    std::list<BundleWrapper> listed = std::move(currentBundleWrappers);
    currentBundleWrappers.clear();
    OrderedSet<std::string> names, types;
    for (const BundleWrapper& wrapper : listed) {
        names.Add(wrapper.info.name);
        for (const auto [type, assets] : wrapper.info.content) types.Add(type);
    }
    for (const BundleInfo& info : ShippedMainBundles()) {
        bool needed = false;
        for (const auto [type, assets] : info.content) needed |= !types.Contains(type);
        if (needed && !names.Contains(info.name)) TryRegister(info);
    }
    currentBundleWrappers.splice(currentBundleWrappers.end(), listed);
}

// Pictures, sounds and templates are looked up in Content, so the downloaded bundles are laid over the shipped pack
// there.
void BundlesAssetProvider::AddToContent() const {
    const auto firstDownloaded = std::ranges::find(currentBundleWrappers, BundleState::Cache, &BundleWrapper::state);
    for (const BundleWrapper& wrapper : std::ranges::subrange(firstDownloaded, currentBundleWrappers.end()))
        Guard([&] { Content::Current().Add(wrapper.file); });
}

std::vector<BundleWrapper*> BundlesAssetProvider::BundlesFor(const IAssetsUser& user) {
    std::vector<BundleWrapper*> bundles;
    for (const std::string_view type : user.AssetTypes())
        for (BundleWrapper& wrapper : currentBundleWrappers)
            if (wrapper.info.content.Contains(type) && std::ranges::count(bundles, &wrapper) == 0)
                bundles.push_back(&wrapper);
    return bundles;
}

void BundlesAssetProvider::SendPacksToAssetUsers() {
    Timings byUser;
    for (IAssetsUser* user : users) {
        Timings byBundle;
        std::int64_t total = 0;
        for (BundleWrapper* wrapper : BundlesFor(*user)) {
            const Stopwatch stopwatch;
            Guard([&] { user->AddPackage(*wrapper); });
            total += byBundle.emplace(stopwatch.Milliseconds(), wrapper->info.name)->first;
        }
        if (byBundle.empty()) continue;
        std::string lines = fmt::format("{}:\n    Total: {}\n", ShortClassName(typeid(*user)), total);
        for (const auto& [milliseconds, name] : byBundle)
            if (milliseconds > slowPackageMilliseconds) lines += fmt::format("    {} - {}\n", milliseconds, name);
        byUser.emplace(total, std::move(lines));
    }
    LogInfo("[*] Send packs to asset users:\n{}", fmt::join(byUser | std::views::values, ""));
}

void BundlesAssetProvider::OnAppInitialized() {
    for (BundleWrapper& wrapper : currentBundleWrappers) {
        if (wrapper.UsageMode() == BundleUsageMode::Static) wrapper.LoadBundleFromDisk();
        if (wrapper.UsageMode() == BundleUsageMode::DontDestroy) wrapper.Unload();
    }
    manager.StartRoutine(BundlesGarbageCollector());
}

Routine BundlesAssetProvider::BundlesGarbageCollector() {
    for (;; co_await Seconds(collectorInterval)) {
        if (!manager.IsGarbageCollectionOn()) continue;
        for (BundleWrapper& wrapper : currentBundleWrappers)
            if (wrapper.UsageMode() == BundleUsageMode::Dynamic && wrapper.Usages() == 0) wrapper.Unload();
    }
}

void BundlesAssetProvider::Tell(std::string_view line) const {
    if (settings.console) LogInfo("{}{}", logPrefix, line);
}

bool BundlesAssetProvider::TellOutcome(bool ready) const {
    Tell(fmt::format("[bundles list] Load success: {}", ready ? "True" : "False"));
    return ready;
}

}  // namespace Orvalib
