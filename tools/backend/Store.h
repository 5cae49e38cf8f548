#pragma once

#include <filesystem>
#include <optional>
#include <set>
#include <string>

#include "engine/data/OrderedMap.h"
#include "framework/assets/BundleInfo.h"

namespace Backend {

// What the backend knows, as plain files in one folder.
class Store {
public:
    // A folder that is missing is made.
    explicit Store(std::filesystem::path folder);
    // Keeps other backends from the folder until this program ends. False if one is there, also a tenth of a second
    // after each try but the last.
    static bool TryOccupy(const std::filesystem::path& folder, int tries = 1);
    // Whether a backend has ever run there.
    static bool IsIn(const std::filesystem::path& folder);

    // Gives the new player's id. It follows from the token, so it is the same on every backend and after every loss of
    // this folder, and never becomes another player's. Only the hash of a token is kept.
    std::string AddUser(std::string_view token);
    std::string UserOf(std::string_view token) const;  // empty for a stranger
    bool HasUser(std::string_view userId) const { return PresentId(userId) == userId; }
    // Earlier backends counted their players. Whom such a number in the files of this folder means; empty for nobody.
    std::string PresentId(std::string_view userId) const;

    // The content that it offers: what the packer has written into the folder "bundles".
    Orvalib::BundlesPackDescription OfferedPack() const;
    std::optional<std::string> ReadBundle(std::string_view name) const;  // none unless it is offered

    // Whether the offered content or that of this build has it. The kinds are the packer's: "currency", "product".
    bool HasName(std::string_view kind, std::string_view name) const;

    std::optional<std::string> Read(std::string_view name) const;
    // For files that only people and tests read: one that has grown large becomes NAME.old.
    void AppendLines(std::string_view name, std::string_view lines) const;
    // Records stay for good. Those in NAME.jsonl that came on an earlier day, by UTC, go to NAME-DAY.jsonl.gz.
    void PackEarlierDay(std::string_view name) const;
    // A client that never got the answer sends the same again, with the same fingerprint.
    void AppendOnce(std::string_view name, std::string_view lines, std::string_view fingerprint);

    const std::filesystem::path folder;

private:
    OrderedMap<std::string, std::string> presentIds;  // by themselves and by earlier ones
    std::set<std::string, std::less<>> seen;
};

}  // namespace Backend
