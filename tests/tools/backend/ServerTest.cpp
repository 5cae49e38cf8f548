#include <httplib.h>

#include "engine/device/Encoding.h"
#include "tests/fixtures/FullDisk.h"
#include "tests/support/BackendTest.h"

namespace {

TEST_F(BackendTest, WhatNobodyHasSignedCostsLittleAndBlocksNobody) {
    httplib::Client client(server.Url());
    client.set_read_timeout(std::chrono::hours(1));
    const auto statusOf = [&](int megabytes) {
        const auto result = client.Post("/time", {{"Content-Encoding", "gzip"}},
                                        GZip::Zip(std::string(megabytes << 20, ' ')), "application/json");
        return result ? result->status : 0;
    };
    EXPECT_THAT(statusOf(200), testing::AnyOf(413, 0));  // the server may hang up before the client reads the answer
    EXPECT_EQ(statusOf(15), 403);
    EXPECT_LT(file_size(backend.path / Backend::Received::fileName), 1000u);

    const int port = std::stoi(server.Url().substr(server.Url().rfind(':') + 1));
    const sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    const auto begin = [&](std::string_view request) {
        const int line = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        EXPECT_EQ(connect(line, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
        EXPECT_EQ(send(line, request.data(), request.size(), MSG_NOSIGNAL), std::ssize(request));
        return line;
    };
    // What no route takes is refused before its body comes.
    for (const std::string request : {"POST /nowhere", "PUT /time", "PATCH /time", "DELETE /"}) {
        const int line = begin(request + " HTTP/1.1\r\nContent-Length: 9\r\n\r\n");
        char answer[13] = {};
        EXPECT_EQ(recv(line, answer, 12, MSG_WAITALL), 12);
        EXPECT_STREQ(answer, "HTTP/1.1 404") << request;
        close(line);
    }

    const int endless = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    EXPECT_EQ(connect(endless, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    std::string headers = "GET / HTTP/1.1\r\n";
    for (int line = 0; line < 100'000; ++line) headers += "A: b\r\n";
    send(endless, headers.data(), headers.size(), MSG_NOSIGNAL);
    char answer = 0;
    EXPECT_LE(recv(endless, &answer, 1, 0), 0) << "it hangs up";
    close(endless);
    const auto ranges = client.Get("/", {{"Range", "bytes=0-1,0-1"}});
    EXPECT_EQ(ranges ? ranges->status : 0, 416);

    std::vector<int> halfSent(20);
    for (int& line : halfSent) line = begin("POST /ti");
    EXPECT_TRUE(client.Get("/"));
    for (const int line : halfSent) {
        char answer = 0;
        EXPECT_LT(recv(line, &answer, 1, MSG_DONTWAIT), 0) << "it was given up before the next request had its answer";
        close(line);
    }
}

TEST_F(BackendTest, WhatItCouldNotStoreItTakesWhenItComesAgain) {
    const std::string body =
        fmt::format(R"({{"packageId": 1, "events": "{}", "deviceId": "a"}})", std::string(5000, 'x'));
    const auto send = [&](bool isDiskFull) {
        server.Stop();
        {
            const FullDisk full(isDiskFull ? 1000 : RLIM_INFINITY);
            server.Start();
        }
        const auto answer = httplib::Client(server.Url())
                                .Post("/analytics", {{"Sign", Base64::Encode(HmacSha256(server.secretKey, body))}},
                                      body, "application/json");
        return answer ? answer->status : 0;
    };
    EXPECT_EQ(send(true), 500);
    EXPECT_EQ(send(false), 200);
    EXPECT_EQ(send(false), 200);
    EXPECT_EQ(backend.Records("analytics").size(), 1u);
}

TEST_F(BackendTest, ASecondBackendOnAFolderSaysSoAndEnds) {
    const std::string program = Quoted(BuildFolder() / "backend") + " " + Quoted(backend.path) + " ";
    EXPECT_NE(std::system((program + "--end-with-input </dev/null 2>/dev/null").c_str()), 0);
    EXPECT_TRUE(httplib::Client(server.Url()).Get("/"));
}

}  // namespace
