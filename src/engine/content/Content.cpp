/*
 * Looks assets up in a stack of packages, from the top down. `opened` owns every package and only
 * grows, while `packages` points to those that count at present. So bytes handed out earlier stay
 * valid when the stack is cleared or changed.
 */
#include "engine/content/Content.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "engine/content/Package.h"
#include "engine/core/Frame.h"
#include "engine/data/TypeTable.h"
#include "engine/device/Files.h"

namespace fs = std::filesystem;

Content::Content() {
    std::error_code missing;
    // The set sorts the files by path, as a directory has no fixed order: b.zip always comes to
    // lie above a.zip. A missing folder gives an empty set.
    const std::set<fs::path> files(fs::directory_iterator(ShippedFolder(), missing), {});
    for (const fs::path& file : files)
        if (file.extension() == ".zip") Guard([&] { Add(file); });
}

Content::~Content() = default;

Content& Content::Current() { return Frame::Current().Room<Content>(); }

fs::path Content::ShippedFolder() { return ProgramFolder() / "bundles"; }

std::optional<std::string_view> Content::Find(std::string_view type, std::string_view name) const {
    for (const Package* package : packages | std::views::reverse)
        if (const std::string_view* bytes = package->OfType(type).Find(name)) return *bytes;
    return std::nullopt;
}

std::string_view Content::Get(std::string_view type, std::string_view name) const {
    if (const auto bytes = Find(type, name)) return *bytes;
    throw DataError(fmt::format("The content has no {} '{}'", type, name));
}

std::vector<std::string> Content::Names(std::string_view type) const {
    OrderedSet<std::string> seen;
    std::vector<std::string> names;
    for (const Package* package : packages)
        for (const auto [name, bytes] : package->OfType(type)) seen.Add(name);
    for (const std::string& name : seen) names.push_back(name);
    return names;
}

void Content::Release() const {
    for (const Package* package : packages) package->Release();
}

const Package& Content::Open(const fs::path& file) {
    const auto known = std::ranges::find(opened, file, &Package::file);
    // The package is built before the list grows, so a file that throws leaves no entry.
    return known != opened.end() ? **known : *opened.emplace_back(std::make_unique<Package>(file));
}

void Content::Add(const fs::path& file) {
    // Opened first: if that throws, the stack is unchanged and no event is raised.
    const Package* package = &Open(file);
    // A package that is already in the stack moves to the top instead of standing there twice.
    std::erase(packages, package);
    packages.push_back(package);
    ChangedEvent.Raise();
}

void Content::Clear() {
    packages.clear();
    ChangedEvent.Raise();
}
