#pragma once

#include <mutex>

#include "tools/backend/Hosting.h"
#include "tools/backend/HttpServer.h"
#include "tools/backend/Kinds.h"
#include "tools/backend/Records.h"

namespace Backend {

// The game's backend for one computer: it speaks the real protocol, on the loopback only.
class Server {
public:
    // Port 0 is any free one. Throws when it is taken. A server for one game believes its virtual clock.
    Server(std::filesystem::path folder, int port, std::string secretKey, std::string levelsToken, bool isForOneGame);

    const std::string& Url() const { return url; }

    void Serve() { http.listen_after_bind(); }
    // Ends the program between two calls, and waits for no slow answer.
    [[noreturn]] void Exit();

private:
    struct Answer {
        int status;
        std::string body;
    };

    void AcceptPosts(const std::string& path, httplib::Server::Handler handle);
    void RefuseOtherBodies();
    void Handle(const KindRow* row, const httplib::Request& request, httplib::Response& response);
    void ServeLevels(const httplib::Request& request, httplib::Response& response);
    void SendBundle(const httplib::Request& request, httplib::Response& response) const;
    Answer AnswerTo(const KindRow& row, const httplib::Request& request, const Behaviour& behaviour);
    Behaviour BehaviourAt(const std::string& path) const;
    std::int64_t Now(const httplib::Request& request, const Behaviour& behaviour) const;
    void Record(const httplib::Request& request, int status) const;

    Hosting hosting;
    Store store;
    const std::string secretKey;
    const bool isForOneGame;
    std::string url;
    std::mutex oneAtATime;
    bool hasToldOfKey = false;
    HttpServer http;
};

}  // namespace Backend
