#include <httplib.h>

#include "engine/data/Json.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"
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
    const auto answerTo = [&](const std::string& head) {
        const int line = begin(head + "\r\n\r\n");
        char answer[13] = {};
        EXPECT_EQ(recv(line, answer, 12, MSG_WAITALL), 12);
        close(line);
        return std::string(answer);
    };
    // What no route takes is refused before its body comes.
    for (const std::string request : {"POST /nowhere", "PUT /time", "PATCH /time", "DELETE /"})
        EXPECT_EQ(answerTo(request + " HTTP/1.1\r\nContent-Length: 9"), "HTTP/1.1 404") << request;
    EXPECT_EQ(answerTo("POST /time HTTP/1.1"), "HTTP/1.1 411");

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
    const auto form = client.Post("/time", httplib::MultipartFormDataItems{{"name", "content"}});
    EXPECT_EQ(form ? form->status : 0, 415);

    std::vector<int> halfSent(20);
    for (int& line : halfSent) line = begin("POST /ti");
    EXPECT_TRUE(client.Get("/"));
    for (const int line : halfSent) {
        char answer = 0;
        EXPECT_LT(recv(line, &answer, 1, MSG_DONTWAIT), 0) << "it was given up before the next request had its answer";
        close(line);
    }
}

// Sends it packages of analytics as a game does.
struct RecordsTest : BackendTest {
    int Send(int package, std::string_view records) {
        const std::string body = fmt::format(R"({{"packageId": {}, "events": {}, "deviceId": "a"}})", package,
                                             WriteJson(std::string(records)));
        const auto answer =
            httplib::Client(server.Url())
                .Post("/analytics",
                      {{"Sign", Base64::Encode(HmacSha256(server.secretKey, body))}, {"Authorization", "Bearer token"}},
                      body, "application/json");
        return answer ? answer->status : 0;
    }
};

TEST_F(RecordsTest, WhatItCouldNotStoreItTakesWhenItComesAgain) {
    const auto send = [&](bool isDiskFull) {
        server.Stop();
        {
            const FullDisk full(isDiskFull ? 1000 : RLIM_INFINITY);
            server.Start();
        }
        return Send(1, std::string(5000, 'x'));
    };
    EXPECT_EQ(send(true), 500);
    EXPECT_EQ(send(false), 200);
    EXPECT_EQ(send(false), 200);
    EXPECT_EQ(backend.Records("analytics").size(), 1u);
}

TEST_F(RecordsTest, EachDayHasAFileAndEachRecordNamesItsPlayer) {
    const std::filesystem::path today = backend.path / "analytics.jsonl";
    std::string all;
    const auto look = [&] {
        all.clear();
        std::set<std::filesystem::path> days;
        for (const auto& entry : std::filesystem::directory_iterator(backend.path))
            if (entry.path().extension() == ".gz") days.insert(entry);
        for (const std::filesystem::path& day : days) all += GZip::Unzip(ReadFile(day));
        all += ReadFile(today);
        return days.size();
    };
    std::string expected;
    for (int day = 21; day >= 0; --day) {
        ASSERT_EQ(Send(2 * day, fmt::format("{{\"day\":{}}}\n{{\"text\":\"\\n{{\"}}", day)), 200);
        ASSERT_EQ(Send(2 * day + 1, "{}"), 200);
        const std::string player = backend.Requests().back().userId;
        expected += fmt::format("{{\"userId\":\"{0}\",\"day\":{1}}}\n{{\"userId\":\"{0}\",\"text\":\"\\n{{\"}}\n{{}}\n",
                                player, day);
        if (day > 0) last_write_time(today, last_write_time(today) - std::chrono::days(day));
    }
    EXPECT_EQ(look(), 21u);
    EXPECT_EQ(all, expected);

    // The power fails after a day was packed, and before its plain file is gone.
    const std::string packed = all.substr(0, all.size() - ReadFile(today).size());
    WriteFile(today, packed.substr(packed.rfind("{\"userId", packed.rfind("\"day\""))));
    last_write_time(today, last_write_time(today) - std::chrono::days(1));
    ASSERT_EQ(Send(100, "{}"), 200);
    EXPECT_EQ(look(), 21u);
    EXPECT_EQ(all, packed + "{}\n");
}

TEST_F(BackendTest, ASecondBackendOnAFolderSaysSoAndEnds) {
    const std::string program = Quoted(BuildFolder() / "backend") + " " + Quoted(backend.path) + " ";
    EXPECT_NE(std::system((program + "--end-with-input </dev/null 2>/dev/null").c_str()), 0);
    EXPECT_TRUE(httplib::Client(server.Url()).Get("/"));
}

TEST_F(BackendTest, AFolderInWhichOthersMayWriteIsRefusedAndLeftAsItIs) {
    using enum std::filesystem::perms;
    const std::string command = fmt::format("{} {} --end-with-input </dev/null >/dev/null 2>&1",
                                            Quoted(BuildFolder() / "backend"), Quoted(backend.path));
    server.Stop();
    permissions(backend.path, owner_all | others_write);
    EXPECT_EQ(std::system(command.c_str()), 0) << "nobody else gets there";
    permissions(data.path, owner_all | others_exec);
    EXPECT_NE(std::system(command.c_str()), 0);
    EXPECT_EQ(std::filesystem::status(backend.path).permissions(), owner_all | others_write);
    permissions(backend.path, owner_all | others_read);
    EXPECT_EQ(std::system(command.c_str()), 0);

    const std::filesystem::path link = backend.path / "analytics.jsonl";
    create_symlink(data.path / "own.txt", link);
    EXPECT_EQ(std::system(command.c_str()), 0) << "the owner's records may lie on another disk";
    constexpr uid_t stranger = 4711;
    if (lchown(link.c_str(), stranger, stranger) == 0) EXPECT_NE(std::system(command.c_str()), 0);
}

}  // namespace
