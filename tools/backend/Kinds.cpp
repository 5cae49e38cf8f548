#include "tools/backend/Kinds.h"

#include <fmt/format.h>

#include "engine/core/Log.h"
#include "engine/data/StrictJson.h"
#include "engine/data/Text.h"
#include "engine/device/Encoding.h"
#include "framework/logs/LogsCache.h"
#include "framework/server/Requests.h"
#include "tools/backend/Postings.h"
#include "tools/backend/Records.h"

using namespace Orvalib;

namespace Backend {
namespace {

std::string Register(const Call& call) {
    if (Read<RegisterUserData>(call.body).clientVersion.empty()) throw DataError("client_version is missing");
    const std::string token = ToHex(SecretBytes(24));
    return WriteJson(RegisterUserResponse{call.store.AddUser(token), token});
}

// With the addresses from which this backend sends the packages.
BundlesPackDescription OfferedPack(const Call& call) {
    BundlesPackDescription pack = call.store.OfferedPack();
    for (BundleInfo& bundle : pack.bundles) bundle.url = fmt::format("{}/bundles/{}", call.url, bundle.name);
    return pack;
}

std::string LoadBundles(const Call& call) { return WriteJson(OfferedPack(call)); }

struct WrittenSummary {
    std::vector<RawJson> actions;
    RawJson assetBundles, abTests{"{}"};
    FIELDS(WrittenSummary, actions, assetBundles, abTests)
};

struct SummaryAnswer : WrittenSummary {
    std::string userId;
    FIELDS(SummaryAnswer, userId, Inherited<WrittenSummary>(*this))
};

// What was posted to the player comes last, and so holds whatever the written summary says.
std::string Summary(const Call& call) {
    SummaryAnswer summary{.userId = call.userId};
    if (const auto bundles = OfferedPack(call).bundles; !bundles.empty())
        summary.assetBundles.text = WriteJson(bundles);
    Guard([&] {
        const std::string written = call.store.Read(summaryFile).value_or("{}");
        ReadJson<WrittenSummary>(summary, written, summaryFile);
        WrittenSummary strict;
        ReadStrictJson(typeOf<WrittenSummary>, &strict, written, summaryFile);  // reports a misspelt field
    });
    std::ranges::move(ActionsFor(call), std::back_inserter(summary.actions));
    return WriteJson(summary);
}

std::string Time(const Call& call) { return fmt::format(R"({{"timestamp":{}}})", call.now); }

// Each of these lines begins with the player who sent it.
std::string NameSender(const std::string& records, const std::string& userId) {
    return ReplaceAll('\n' + records, "\n{\"", fmt::format("\n{{\"userId\":\"{}\",\"", userId)).substr(1);
}

// Its records go into KIND.jsonl, once. All but those of the analytics name their player already.
std::string KeepPackage(const Call& call) {
    const auto package = Read<LogBackendData>(call.body);
    const std::string records =
        package.compressed ? GZip::Unzip(Base64::Decode(package.events), mostBodyBytes) : package.events;
    const std::string kind = WriteText(typeOf<RequestKind>, &call.kind);
    Guard([&] { call.store.PackEarlierDay(kind); });
    call.store.AppendOnce(kind + ".jsonl",
                          call.kind == RequestKind::analytics ? NameSender(records, call.userId) : records,
                          fmt::format("{} {} {} {}", kind, package.deviceId, package.packageId, records));
    return "{}";
}

constexpr KindRow kinds[] = {
    {RequestKind::registerUser, false, Register},
    {RequestKind::loadBundles, true, LoadBundles},
    {RequestKind::summary, true, Summary},
    {RequestKind::takePresent, true, TakePresent},
    {RequestKind::gdprAccept, true, AcceptTerms},
    {RequestKind::mail, true, Mail},
    {RequestKind::time, true, Time},
    {RequestKind::analytics, false, KeepPackage},
    {RequestKind::loading, false, KeepPackage},
    {RequestKind::error, false, KeepPackage},
    {RequestKind::fps, false, KeepPackage},
};

}  // namespace

std::span<const KindRow> Kinds() { return kinds; }

}  // namespace Backend
