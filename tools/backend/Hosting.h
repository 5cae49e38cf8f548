#pragma once

#include <httplib.h>

#include "tools/backend/Repository.h"

namespace Backend {

// The repository of the level editor, as the editor speaks with it: branches, paged trees, files, blobs and commits,
// over a real Git repository. The worlds of the game come from the folder `shipped`.
class Hosting {
public:
    static constexpr const char* pathPattern =
        R"(/api/v4/projects/(\d+)/repository/(branches|tree|files|blobs|commits)/?(.*))";

    // With an empty token it refuses everybody.
    Hosting(std::filesystem::path folder, std::filesystem::path shipped, std::string token)
        : repository(std::move(folder)), shipped(std::move(shipped)), token(std::move(token)) {}

    // For a request that matches the pattern. Sets the status and the headers, and gives the body.
    std::string Answer(const httplib::Request& request, httplib::Response& response);

private:
    void Open();
    std::string Route(const httplib::Request& request, httplib::Response& response) const;

    const Repository repository;
    const std::filesystem::path shipped;
    const std::string token;
    bool isOpen = false;
};

}  // namespace Backend
