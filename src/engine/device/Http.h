#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Http {

using Headers = std::vector<std::pair<std::string, std::string>>;

// One exchange with a server. It moves on at the beginning of each frame, and is given up when this object goes.
//
//     const Http::Request request = Http::Get(url);
//     co_await Until([&] { return request.IsDone(); });
//
// It always ends: after 10 s without a connection, 8 s below a kilobyte a second, or 64 MB of answer, packed or
// unpacked. On the virtual clock these times are longer.
class Request {
public:
    struct Transfer;
    explicit Request(std::unique_ptr<Transfer> transfer);
    Request(Request&&) noexcept;
    Request& operator=(Request&&) noexcept;
    ~Request();

    bool IsDone() const;
    float Progress() const;  // of the download, from 0 to 1

    // No whole answer came, or its status is 400 or more.
    bool Failed() const { return !Error().empty(); }
    const std::string& Error() const;
    int Status() const;                               // 0 without a whole answer
    std::string Header(std::string_view name) const;  // of the answer; empty when it has none
    const std::string& Body() const;                  // unpacked, if its encoding was "gzip"

private:
    std::unique_ptr<Transfer> transfer;
};

// With headers it follows no redirection, which could carry a secret among them to another host.
Request Get(const std::string& url, Headers headers = {});
Request Post(const std::string& url, Headers headers, std::string body);
// The answer goes into this file as it arrives. What the file holds already is not fetched again, so a download that
// broke off goes on where it was, also in a later run. It fails with the status `nothingMore` when the file was whole.
Request Download(const std::string& url, std::filesystem::path file);
inline constexpr int nothingMore = 416;

// Virtual time would race ahead of every real answer. So a frame on the virtual clock first waits for the requests
// that are open, for each at most this many real seconds: the answer is there in the next frame, and a run repeats
// exactly, however busy the machine is. It is 0 on the device's clock, and to see what a slow server does to the game.
void SetPatience(double seconds);
inline constexpr double usualPatience = 600;
// The same wait before a frame, for whoever measures what that frame costs.
void AwaitAnswers();
// While there is patience, requests tell the virtual time in this header, so that a local server can keep step.
inline constexpr const char* virtualTimeHeader = "X-Virtual-Time";

}  // namespace Http
