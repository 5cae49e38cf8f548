#pragma once

#include <httplib.h>

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Backend {

// The part of GitLab's REST API, version 4, that the level editor uses: branches, paged trees, blobs and commits, over
// a real Git repository. A folder that is no repository yet becomes one at the first request, with the files that lie
// in it as its first commit. The worlds of the game come from the folder `shipped`.
class Hosting {
public:
    static constexpr const char* pathPattern =
        R"(/api/v4/projects/(\d+)/repository/(branches|tree|blobs|commits)/?(.*))";

    // With an empty token it refuses everybody.
    Hosting(std::filesystem::path folder, std::filesystem::path shipped, std::string token)
        : folder(std::move(folder)), shipped(std::move(shipped)), token(std::move(token)) {}

    // For a request that matches the pattern. Sets the status and the headers, and gives the body.
    std::string Answer(const httplib::Request& request, httplib::Response& response);

private:
    struct NewCommit;

    std::string Route(const httplib::Request& request, httplib::Response& response);
    std::string Commit(const NewCommit& commit);  // its id
    // Without a content the file goes.
    void ShowInFolder(const std::string& path, const std::string& oldId,
                      const std::optional<std::string>& content) const;
    std::string HeadOf(const std::string& branch) const;  // empty when there is no such branch
    void InitRepository();
    void TakeShippedWorlds();
    bool IsShippedAs(const std::string& id, const std::string& shippedId) const;
    std::string ListingOf(const std::filesystem::path& place) const;
    std::string Keep(const std::string& content) const;  // the id under which git has it
    // The output. Throws when git fails.
    std::string Git(std::vector<std::string> arguments, std::string input = {}, bool ownIndex = false) const;

    const std::filesystem::path folder, shipped;
    const std::string token;
    bool isReady = false;
};

}  // namespace Backend
