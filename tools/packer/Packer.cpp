#include "tools/packer/Packer.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <bit>
#include <fstream>
#include <future>
#include <thread>

#include "app/assets/AssetType.h"
#include "engine/content/AssetCheck.h"
#include "engine/content/Package.h"
#include "engine/core/ScopeExit.h"
#include "engine/core/Version.h"
#include "engine/data/Json.h"
#include "engine/device/Files.h"
#include "engine/scene/Template.h"

namespace fs = std::filesystem;

namespace Pack {
namespace {

std::optional<std::string> ReadIfThere(const fs::path& file) try {
    return ReadFile(file);
} catch (const std::system_error&) {
    return std::nullopt;
}

// A running game may have the old file mapped, and another packer may be writing the same one.
void Replace(const fs::path& file, std::string_view bytes) {
    fs::create_directories(fs::absolute(file).parent_path());
    const fs::path fresh = fmt::format("{}.{}", file.string(), gettid());
    if (!std::ofstream(fresh, std::ios::binary).write(bytes.data(), std::ssize(bytes)).flush())
        throw std::runtime_error("Cannot write " + fresh.string());
    fs::rename(fresh, file);
}

fs::path CacheFolder() {
    const char* home = std::getenv("HOME");
    return (home ? fs::path(home) / ".cache" : fs::temp_directory_path()) / "isle-of-dew" / "packer";
}

Orvalib::BundleInfo Describe(const std::string& name, const PackageAssets& assets, std::string_view bytes) {
    Orvalib::BundleInfo info{.name = name,
                             .hash = Package::HashOf(bytes),
                             .isMainBundle = true,
                             .compatibleVersion = applicationVersion,
                             .size = std::ssize(bytes)};
    for (const auto [type, ofType] : assets)
        for (const auto [asset, unused] : ofType) info.content[type][asset] = asset;
    return info;
}

// What the last run has written; other files in the folder are not ours.
Orvalib::BundlesPackDescription LastPackIn(const fs::path& folder) {
    Orvalib::BundlesPackDescription last;
    ReadJson(last, ReadIfThere(folder / last.fileName).value_or("{}"), last.fileName);
    return last;
}

std::map<std::string, std::string> HashesOf(const Orvalib::BundlesPackDescription& pack) {
    std::map<std::string, std::string> hashes;
    for (const Orvalib::BundleInfo& bundle : pack.bundles) hashes[fs::path(bundle.name).filename()] = bundle.hash;
    return hashes;
}

bool HoldsMedia(std::string_view package) {
    return std::ranges::any_of(Step::All(),
                               [&](const Step* step) { return step->package == package && step->IsMedia(); });
}

// Large packages come in parts, so that a player downloads little when one picture has changed. What begins with the
// same word often changes together, and so shares a part.
std::map<std::string, PackageAssets> CutIntoParts(const std::string& package, const PackageAssets& assets) {
    constexpr std::size_t wantedSize = 2 << 20;
    std::size_t size = 0;
    for (const auto [type, ofType] : assets)
        for (const auto [name, bytes] : ofType) size += bytes.size();
    if (!HoldsMedia(package) || size <= wantedSize) return {{package, assets}};

    const std::size_t count = std::bit_ceil(size / wantedSize + 1);  // seldom changes, for that changes all parts
    std::map<std::string, PackageAssets> parts;
    for (const auto [type, ofType] : assets)
        for (const auto [name, bytes] : ofType) {
            const std::string hash = Package::HashOf(name.substr(0, name.find('_')));
            parts[fmt::format("{}-{}", package, std::stoul(hash.substr(0, 8), nullptr, 16) % count)][type][name] =
                bytes;
        }
    return parts;
}

void SaveDesigns(const OrderedMap<std::string, std::string>& designs, const fs::path& folder,
                 const Orvalib::BundlesPackDescription& last) {
    for (const auto [world, text] : designs)
        if (const fs::path file = folder / (world + ".json"); ReadIfThere(file) != text) Replace(file, text);
    for (const Orvalib::BundleInfo& bundle : last.bundles)
        if (const auto* worlds = bundle.content.Find(App::AssetType::LevelAsset))
            for (const auto [world, unused] : *worlds)
                if (!designs.Contains(world)) fs::remove(folder / (world + ".json"));
}

}  // namespace

Step::Step(std::string_view package, int order, void (*run)(Packer&)) : package(package), order(order), run(run) {
    All().insert(std::ranges::upper_bound(All(), order, {}, &Step::order), this);
}

std::vector<const Step*>& Step::All() {
    static std::vector<const Step*> all;
    return all;
}

std::string Packer::HashOfMediaSources() const {
    std::string listing;
    for (const char* folder : {"pictures", "images", "keepers", "sounds"})
        for (const std::string& file : List(folder, ""))
            listing += fmt::format("{} {} {}\n", file, fs::file_size(sourceFolder / file),
                                   fs::last_write_time(sourceFolder / file).time_since_epoch().count());
    return Package::HashOf(listing);
}

void Packer::KeepMedia(fs::path memo, const fs::path& folder) {
    mediaMemo = std::move(memo);
    Media last;
    ReadJson(last, ReadIfThere(mediaMemo).value_or("{}"), mediaMemo.string());
    mediaSources = HashOfMediaSources();
    if (last.sources != mediaSources) return;
    auto hashes = HashesOf(LastPackIn(folder));
    for (const Orvalib::BundleInfo& bundle : last.bundles)
        if (hashes[bundle.name] != bundle.hash || !fs::exists(folder / bundle.name)) return;
    if (last.bundles.empty()) return;
    media = std::move(last);
    provided = media.provided;
    required = media.required;
}

void Packer::Run(const std::set<std::string_view>& onlyPackages) {
    for (const Step* step : Step::All()) {
        if (!onlyPackages.empty() && !onlyPackages.contains(step->package)) continue;
        if (step->IsMedia() && !media.bundles.empty()) continue;
        package = step->package;
        try {
            step->run(*this);
        } catch (const std::exception& failure) {
            Refuse({package}, "{}", failure.what());
            stopped = true;
        }
        if (stopped) return;
        if (step->IsMedia()) media = {provided, required, Packages()};
    }
    for (const auto& check : lastChecks) check();
    for (const auto& [kind, name, place] : required) {
        const bool stepWasLeftOut = !onlyPackages.empty() && !provided.Contains(kind);
        if (!stepWasLeftOut && !IsProvided(kind, name)) Refuse(place, "there is no {} '{}'", kind, name);
    }
    if (refusals.empty()) TellJudgements();
    TryAssets();
}

// What is wrong in one place, such as the size of a purse, may trouble a hundred others.
void Packer::TellJudgements() {
    OrderedMap<std::string, std::vector<Place>> troubled;
    for (const auto& [place, problem] : judgements) troubled[problem].push_back(place);
    for (const auto& [problem, places] : troubled)
        AddRefusal(places.front(), places.size() == 1
                                       ? problem
                                       : fmt::format("{} (the first of {} such lines)", problem, places.size()));
}

// A game that downloads the assets tries each of them too, and with one that it cannot use it refuses all.
void Packer::TryAssets() {
    for (const auto& [package, assets] : packages) {
        if (!HoldsMedia(package) && !refusals.empty()) continue;  // what is wrong by now would only be told again
        for (const auto [type, ofType] : assets) {
            const AssetCheck::Check check = AssetCheck::Find(type);
            // These are many, and the game's own code has made or read them in their steps.
            if (!check || type == "Picture" || type == Template::assetType) continue;
            for (const auto [name, bytes] : ofType) {
                try {
                    check(bytes);
                } catch (const std::exception& error) {
                    Refuse({package}, "the game cannot use the {} '{}': {}", type, name, error.what());
                }
            }
        }
    }
}

void Packer::Save(const fs::path& folder) const {
    // Two who publish into one folder take turns. Else the packages of one could lie under the list of the other.
    fs::create_directories(folder);
    const int lock = open(folder.c_str(), O_RDONLY | O_CLOEXEC);
    const ScopeExit unlock([lock] { close(lock); });
    if (flock(lock, LOCK_EX) != 0) throw std::runtime_error("Cannot lock " + folder.string());

    const auto now = std::chrono::system_clock::now().time_since_epoch() / std::chrono::milliseconds(1);
    Orvalib::BundlesPackDescription description{.created = now, .clientVersion = applicationVersion};
    Media memo = media;
    memo.sources = mediaSources;
    for (const auto& [package, whole] : packages)
        for (const auto& [name, assets] : CutIntoParts(package, whole)) {
            const std::string bytes = WritePackage(assets);
            const fs::path file = folder / (name + ".zip");
            if (ReadIfThere(file) != bytes) Replace(file, bytes);
            auto& bundles = HoldsMedia(package) ? memo.bundles : description.bundles;
            bundles.push_back(Describe(file.filename(), assets, bytes));
        }
    // The large media come last: a game that cannot use this pack finds out before it has loaded them.
    std::ranges::copy(memo.bundles, std::back_inserter(description.bundles));

    const Orvalib::BundlesPackDescription last = LastPackIn(folder);
    auto outdated = HashesOf(last);
    std::string identity = std::to_string(now);
    for (Orvalib::BundleInfo& bundle : description.bundles) {
        bundle.release = release;
        outdated.erase(bundle.name);
        identity += bundle.hash;
    }
    description.commit = Package::HashOf(identity);
    SaveDesigns(designs, folder / "worlds", last);
    Replace(folder / "names.json", WriteJson(provided));
    Replace(folder / description.fileName, WriteJson(description));
    for (const auto& [name, hash] : outdated) fs::remove(folder / name);
    if (!mediaMemo.empty()) Replace(mediaMemo, WriteJson(memo));
}

std::vector<std::string> Packer::List(std::string_view folder, std::string_view extension) const {
    std::vector<std::string> files;
    std::error_code missing;
    for (const fs::path& file : fs::recursive_directory_iterator(sourceFolder / folder, missing))
        if (file.native().ends_with(extension) && fs::is_regular_file(file))
            files.push_back(file.lexically_relative(sourceFolder));
    std::ranges::sort(files);
    return files;
}

std::string Packer::Read(std::string_view file) {
    {
        const std::lock_guard lock(noting);
        filesRead.emplace(file);
    }
    constexpr std::string_view utf8Mark = "\uFEFF";  // some programs put it before a text
    std::string bytes = ReadFile(sourceFolder / file);
    if (bytes.starts_with(utf8Mark)) bytes.erase(0, utf8Mark.size());
    return bytes;
}

void Packer::Write(std::string_view type, std::string_view name, std::string bytes) {
    if (name.empty() || name.find('\n') != name.npos) return Refuse({package}, "a {} has no proper name", type);
    for (const auto& [other, assets] : packages)
        if (const auto* ofType = assets.Find(type); ofType && ofType->Contains(name))
            return Refuse({package}, "two assets of the type {} are called '{}'", type, name);
    const std::size_t mark = name.find('@');
    packages[mark == name.npos ? package : std::string(name.substr(mark + 1))][type][name] = std::move(bytes);
}

void Packer::AddRefusal(const Place& place, std::string_view problem) {
    if (stopped) return;  // it would only echo what has stopped the step
    const std::string line = place.line ? fmt::format(":{}", place.line) : "";
    std::string refusal = fmt::format("{}{}: {}", place.file, line, problem);
    const std::lock_guard lock(noting);
    // What is wrong in a template is found again wherever it is nested.
    if (std::ranges::find(refusals, refusal) == refusals.end()) refusals.push_back(std::move(refusal));
}

void Packer::Provide(std::string_view kind, std::string_view name) { provided[kind].Add(name); }

void Packer::Require(std::string_view kind, std::string_view name, Place place) {
    if (!IsProvided(kind, name)) required.push_back({std::string(kind), std::string(name), std::move(place)});
}

bool Packer::IsProvided(std::string_view kind, std::string_view name) const {
    const auto* names = provided.Find(kind);
    return names && names->Contains(name);
}

OrderedSet<std::string> Packer::Packages() const {
    OrderedSet<std::string> names = media.packages;
    for (const auto& [name, assets] : packages) names.Add(name);
    return names;
}

std::string Cached(const std::vector<std::string_view>& inputs, const std::function<std::string()>& make) {
    std::string hashes;
    for (const std::string_view input : inputs) hashes += Package::HashOf(input);
    const fs::path file = CacheFolder() / Package::HashOf(hashes);
    if (auto kept = ReadIfThere(file)) {
        std::error_code ignored;
        fs::last_write_time(file, fs::file_time_type::clock::now(), ignored);  // marks it as used, for PruneCache
        return std::move(*kept);
    }
    std::string made = make();
    Replace(file, made);
    return made;
}

// Ages count from the latest use of any result, so a long break costs nothing. Other packers may be pruning too.
void PruneCache() {
    constexpr std::chrono::days longestUnused{30};
    std::multimap<fs::file_time_type, fs::path> byLastUse;
    std::error_code gone;
    for (const fs::directory_entry& entry : fs::directory_iterator(CacheFolder(), gone))
        if (const fs::file_time_type used = entry.last_write_time(gone); !gone) byLastUse.emplace(used, entry);
    for (const auto& [used, file] : byLastUse)
        if (byLastUse.rbegin()->first - used > longestUnused) fs::remove(file, gone);
}

void InParallel(std::size_t count, const std::function<void(std::size_t)>& work) {
    std::atomic<std::size_t> next = 0;
    const auto serve = [&] {
        for (std::size_t index; (index = next++) < count;) work(index);
    };
    std::vector<std::future<void>> threads(std::max(1u, std::thread::hardware_concurrency()));
    for (auto& thread : threads) thread = std::async(std::launch::async, serve);
    for (auto& thread : threads) thread.get();
}

}  // namespace Pack
