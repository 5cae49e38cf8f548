#pragma once

#include <httplib.h>

#include <filesystem>
#include <string>
#include <vector>

namespace Backend {

// The part of GitLab's REST API, version 4, that the level editor uses: branches, paged trees, blobs and commits, over
// a real Git repository. A folder that is no repository yet becomes one at the first request, with the files that lie
// in it as its first commit.
class Hosting {
public:
    static constexpr const char* pathPattern =
        R"(/api/v4/projects/(\d+)/repository/(branches|tree|blobs|commits)/?(.*))";

    // With an empty token it refuses everybody.
    Hosting(std::filesystem::path folder, std::string token) : folder(std::move(folder)), token(std::move(token)) {}

    // For a request that matches the pattern. Sets the status and the headers, and gives the body.
    std::string Answer(const httplib::Request& request, httplib::Response& response);

private:
    std::string Route(const httplib::Request& request, httplib::Response& response);
    std::string Commit(const std::string& body);
    std::string HeadOf(const std::string& branch) const;  // empty when there is no such branch
    void InitRepository() const;
    // The output. Throws when git fails.
    std::string Git(std::vector<std::string> arguments, std::string input = {}, bool ownIndex = false) const;

    const std::filesystem::path folder;
    const std::string token;
};

}  // namespace Backend
