#pragma once

#include <fmt/format.h>

#include <atomic>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/content/AssetName.h"
#include "framework/assets/BundleInfo.h"
#include "tools/packer/PackageWriter.h"

namespace Pack {

class Packer;

// Where something is written.
struct Place {
    std::string file;  // from the content folder: "tables/quests.yaml"
    int line = 0;      // from 1; 0 for the file as a whole

    FIELDS(Place, file, line)
};

// One kind of content on its way into the game. Each step is a file in or below this folder that ends with
//
//     const Step step("sounds", 20, PackSounds);
//
// Steps run by rising order: 10 pictures and font, 20 sounds, 30 texts, 40 tables, 50 worlds, 60 clips, 90 templates,
// 95 files that nothing has read, 96 what the game tells about its build.
// What a step writes becomes the package of its name; steps may share one.
struct Step {
    Step(std::string_view package, int order, void (*run)(Packer& packer));
    static std::vector<const Step*>& All();

    // Media are large, and are not packed again when only the game's code has changed. Their steps therefore call
    // nothing above framework/, and leave later steps nothing but names.
    bool IsMedia() const { return order < 30; }

    std::string_view package;
    int order;
    void (*run)(Packer& packer);
};

// Turns the sources under content/ into the packages that the game reads. It goes on after a refusal, so that one run
// tells all that is wrong; with any refusal nothing is written.
class Packer {
public:
    explicit Packer(std::filesystem::path sourceFolder) : sourceFolder(std::move(sourceFolder)) {}

    // Before Run: leaves the media packages in `folder` as they are, if they are those that the memo tells of and
    // their sources have not changed. Save writes the memo; whoever changes the code of their steps removes it.
    void KeepMedia(std::filesystem::path memo, const std::filesystem::path& folder);
    // Runs the steps of these packages, or all, and then checks the names, and the assets as the game does. What a step
    // throws is a refusal.
    void Run(const std::set<std::string_view>& onlyPackages = {});
    // "FILE:LINE: problem"
    const std::vector<std::string>& Refusals() const { return refusals; }
    // The packages and their description; those that did not change are left alone, those that are no more go. All
    // names go into names.json, with which the backend checks what is posted.
    void Save(const std::filesystem::path& folder) const;

    // ---- For steps ----

    // The files in a folder and below it, sorted, as paths from the content folder:  List("pictures", ".svg")
    std::vector<std::string> List(std::string_view folder, std::string_view extension) const;
    bool Exists(std::string_view file) const { return std::filesystem::exists(sourceFolder / file); }
    // Takes absolute paths too. Throws when the file cannot be read. Any thread may call it.
    std::string Read(std::string_view file);
    bool WasRead(std::string_view file) const { return filesRead.contains(file); }

    // A second asset of the same type and name is refused. NAME@EVENT goes into the package of that live event.
    void Write(std::string_view type, std::string_view name, std::string bytes);
    // A world as the level editor has it. It lies in worlds/ beside the packages, and no player downloads it.
    void WriteDesign(std::string_view world, std::string text) { designs[world] = std::move(text); }

    // Any thread may call it.
    template <class... Args>
    void Refuse(const Place& place, fmt::format_string<Args...> format, Args&&... args) {
        AddRefusal(place, fmt::format(format, std::forward<Args>(args)...));
    }

    // For what follows from several lines or tables. It is told only when nothing else is refused, since it might be no
    // more than an echo of that.
    template <class... Args>
    void Judge(const Place& place, fmt::format_string<Args...> format, Args&&... args) {
        judgements.emplace_back(place, fmt::format(format, std::forward<Args>(args)...));
    }

    // For a table that could not be read at all: whatever builds on it would only echo that, hundreds of times. So
    // nothing more is refused. A step that throws stops too.
    void StopAfterThisStep() { stopped = true; }

    // For what can only be judged when every step has run.
    void AtTheEnd(std::function<void()> check) { lastChecks.push_back(std::move(check)); }

    // Names of a NameKind. Whatever is required must be provided by some step, earlier or later.
    void Provide(std::string_view kind, std::string_view name);
    void Require(std::string_view kind, std::string_view name, Place place);
    bool IsProvided(std::string_view kind, std::string_view name) const;  // so far

    // The names of those that hold something so far.
    OrderedSet<std::string> Packages() const;

    // What one step leaves for later ones; made at the first call.
    template <class T>
    T& Shared() {
        std::shared_ptr<void>& held = shared[typeid(T)];
        if (!held) held = std::make_shared<T>();
        return *static_cast<T*>(held.get());
    }

    const std::filesystem::path sourceFolder;
    int release = 0;  // of the content, for the games that are offered it

private:
    struct Requirement {
        std::string kind, name;
        Place place;

        FIELDS(Requirement, kind, name, place)
    };
    // All that the media steps leave behind.
    struct Media {
        OrderedMap<std::string, OrderedSet<std::string>> provided;
        std::vector<Requirement> required;
        OrderedSet<std::string> packages;
        std::vector<Orvalib::BundleInfo> bundles;  // none unless they are kept
        std::string sources;                       // a hash of the names, sizes and times of their source files

        FIELDS(Media, provided, required, packages, bundles, sources)
    };

    std::string HashOfMediaSources() const;
    void TellJudgements();
    void TryAssets();
    void AddRefusal(const Place& place, std::string_view problem);

    std::string package;  // of the running step
    std::map<std::string, PackageAssets> packages;
    OrderedMap<std::string, std::string> designs;
    OrderedMap<std::string, OrderedSet<std::string>> provided;
    std::vector<Requirement> required;
    Media media;
    std::filesystem::path mediaMemo;
    std::string mediaSources;
    std::map<std::type_index, std::shared_ptr<void>> shared;
    std::vector<std::function<void()>> lastChecks;
    std::atomic<bool> stopped = false;
    std::mutex noting;  // what any thread may add
    std::set<std::string, std::less<>> filesRead;
    std::vector<std::string> refusals;
    std::vector<std::pair<Place, std::string>> judgements;
};

// "pictures/ui/coin.svg" is "coin".
inline std::string NameOf(std::string_view file) { return std::filesystem::path(file).stem(); }

// What `make` gives, made only once for the same inputs: results are kept in the user's cache folder under the hash of
// the inputs, for all checkouts and profiles. The inputs are all that the result depends on, the first of them a word
// for the recipe, which is changed together with the recipe. Any thread may call it; a failure is not kept.
//
//     Cached({"raster 1", svg, styleSheet}, [&] { return Rasterise(svg, styleSheet); })
std::string Cached(const std::vector<std::string_view>& inputs, const std::function<std::string()>& make);

// Removes the results that have not been used for a month.
void PruneCache();

// Does work(0) to work(count - 1) on all cores, and then throws the first failure.
void InParallel(std::size_t count, const std::function<void(std::size_t index)>& work);

}  // namespace Pack
