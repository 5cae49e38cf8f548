#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Event.h"

class Package;

// All packed content of the running game: the bytes of an asset by its type and name. It begins with the packages that
// are shipped beside the program; what a later package holds hides what earlier ones have under the same name.
// Bytes begin on a multiple of 16 and stay where they are until the game ends.
//
//     ReadJson(record, Content::Current().Get("Animations", "Egg"), "Egg");
class Content {
public:
    Content();
    ~Content();
    static Content& Current();

    static std::filesystem::path ShippedFolder();

    std::optional<std::string_view> Find(std::string_view type, std::string_view name) const;
    // Throws DataError when there is none.
    std::string_view Get(std::string_view type, std::string_view name) const;
    // In the order in which they were packed.
    std::vector<std::string> Names(std::string_view type) const;
    // Gives the memory of all packages back to the system. Whatever is read later comes from the files again.
    void Release() const;

    // A file is opened only once, and is no part of the content until it is added. Both throw DataError.
    const Package& Open(const std::filesystem::path& file);
    // Puts its package above all others.
    void Add(const std::filesystem::path& file);
    // Hides all packages until they are added again.
    void Clear();

    // Raised when packages change, for caches of what was made from assets. An asset that was not replaced keeps its
    // address.
    Event<> ChangedEvent;

private:
    std::vector<std::unique_ptr<const Package>> opened;
    std::vector<const Package*> packages;  // the topmost last
};
