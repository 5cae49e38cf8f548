#include "engine/device/Http.h"

#include <curl/curl.h>

#include <algorithm>
#include <chrono>

#include "engine/core/Frame.h"
#include "engine/device/Device.h"
#include "engine/device/Encoding.h"
#include "engine/device/Files.h"

using namespace std::chrono;

namespace Http {
namespace {

constexpr long connectSeconds = 10;
constexpr long stalledSeconds = 8;
constexpr long stalledBytesPerSecond = 1024;
constexpr long longestSeconds = 600;
constexpr std::size_t mostAnswerBytes = 64 << 20;

// All open transfers of the running game.
class Client : public Referable {
public:
    static Client& Current() { return Frame::Current().Room<Client>(); }

    explicit Client(Frame& frame) : turn(frame.InputEvent.Subscribe([this] { Poll(); })) {}
    ~Client() override;

    void Add(Request::Transfer& transfer);
    void Remove(Request::Transfer& transfer);
    void Poll();

    double patience = usualPatience;

private:
    void Advance();

    CURLM* multi = nullptr;  // made for the first request
    std::vector<Request::Transfer*> open;
    Subscription turn;
};

}  // namespace

struct Request::Transfer {
    Transfer(const std::string& url, Headers headers);
    ~Transfer();

    void Start();
    bool Receive(std::string_view bytes);
    void Finish(CURLcode result);
    int Code() const;
    std::string Header(std::string_view name) const;

    CURL* const easy = curl_easy_init();
    curl_slist* headerLines = nullptr;
    Ref<Client> client = &Client::Current();
    const steady_clock::time_point began = steady_clock::now();
    std::filesystem::path file;  // of a download
    std::size_t keptSize = 0;    // of what it held before and the answer continues
    std::size_t receivedSize = 0;
    std::string upload, body, error;
    int status = 0;
    bool done = false;
};

Request::Transfer::Transfer(const std::string& url, Headers headers) {
    if (!easy) throw std::runtime_error("HTTP is not available");
    if (client->patience > 0) headers.emplace_back(virtualTimeHeader, std::to_string(clocks.unixTime.value));
    for (const auto& [name, value] : headers)
        headerLines = curl_slist_append(headerLines, (name + ": " + value).c_str());
    headerLines = curl_slist_append(headerLines, "Expect:");  // saves a round trip before large bodies

    const curl_write_callback receive = [](char* bytes, std::size_t, std::size_t count, void* to) -> std::size_t {
        return static_cast<Transfer*>(to)->Receive({bytes, count}) ? count : 0;
    };
    curl_easy_setopt(easy, CURLOPT_URL, url.c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headerLines);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, receive);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    // On a busy machine a local server may take as long as a virtual frame waits for it.
    const long patience = static_cast<long>(client->patience);
    curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, std::max(connectSeconds, patience));
    curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, stalledBytesPerSecond);
    curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, std::max(stalledSeconds, patience));
    curl_easy_setopt(easy, CURLOPT_TIMEOUT, longestSeconds);
    if (url.starts_with("http://127.0.0.1:") || url.starts_with("http://localhost:"))
        curl_easy_setopt(easy, CURLOPT_PROXY, "");  // a proxy's loopback is not ours
}

Request::Transfer::~Transfer() {
    if (client) client->Remove(*this);
    curl_easy_cleanup(easy);
    curl_slist_free_all(headerLines);
}

void Request::Transfer::Start() {
    if (Device::Current().internetReachability == NetworkReachability::NotReachable) Finish(CURLE_COULDNT_CONNECT);
    else client->Add(*this);
}

// False ends the transfer.
bool Request::Transfer::Receive(std::string_view bytes) try {
    constexpr int partialContent = 206;
    const bool isForFile = !file.empty() && Code() < 400;
    if (isForFile && keptSize > 0 && Code() != partialContent) {
        remove(file);  // the server sends all of it again
        keptSize = 0;
    }
    receivedSize += bytes.size();
    if (keptSize + receivedSize > mostAnswerBytes) throw DataError("The answer is too large");
    if (isForFile) AppendToFile(file, bytes);
    else body.append(bytes);
    return true;
} catch (const std::exception& failure) {
    error = failure.what();
    return false;
}

void Request::Transfer::Finish(CURLcode result) {
    done = true;
    try {
        if (result == CURLE_WRITE_ERROR) throw DataError(error);
        if (result != CURLE_OK) throw DataError(curl_easy_strerror(result));
        if (file.empty() && Header("Content-Encoding") == GZip::ContentEncoding)
            body = GZip::Unzip(body, mostAnswerBytes);
    } catch (const DataError& failure) {
        error = failure.what();
        body.clear();
        return;
    }
    status = Code();
    if (status >= 400) error = fmt::format("HTTP {}", status);
}

int Request::Transfer::Code() const {
    long code = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &code);
    return static_cast<int>(code);
}

std::string Request::Transfer::Header(std::string_view name) const {
    curl_header* header = nullptr;
    if (curl_easy_header(easy, std::string(name).c_str(), 0, CURLH_HEADER, -1, &header) != CURLHE_OK) return {};
    return header->value;
}

Client::~Client() {
    while (!open.empty()) Remove(*open.back());
    if (multi) curl_multi_cleanup(multi);
}

void Client::Add(Request::Transfer& transfer) {
    if (!multi) multi = curl_multi_init();
    if (curl_multi_add_handle(multi, transfer.easy) == CURLM_OK) open.push_back(&transfer);
    else transfer.Finish(CURLE_FAILED_INIT);
}

void Client::Remove(Request::Transfer& transfer) {
    if (std::erase(open, &transfer)) curl_multi_remove_handle(multi, transfer.easy);
}

void Client::Poll() {
    if (open.empty()) return;
    const auto isAwaited = [this](const Request::Transfer* transfer) {
        return steady_clock::now() - transfer->began < duration<double>(patience);
    };
    for (Advance(); std::ranges::any_of(open, isAwaited); Advance()) curl_multi_poll(multi, nullptr, 0, 10, nullptr);
}

void Client::Advance() {
    int count = 0;
    curl_multi_perform(multi, &count);
    while (const CURLMsg* message = curl_multi_info_read(multi, &count)) {
        Request::Transfer& transfer = **std::ranges::find(open, message->easy_handle, &Request::Transfer::easy);
        transfer.Finish(message->data.result);
        Remove(transfer);
    }
}

Request::Request(std::unique_ptr<Transfer> made) : transfer(std::move(made)) { transfer->Start(); }
Request::Request(Request&&) noexcept = default;
Request& Request::operator=(Request&&) noexcept = default;
Request::~Request() = default;

bool Request::IsDone() const { return transfer->done; }
const std::string& Request::Error() const { return transfer->error; }
int Request::Status() const { return transfer->status; }
std::string Request::Header(std::string_view name) const { return transfer->Header(name); }
const std::string& Request::Body() const { return transfer->body; }

float Request::Progress() const {
    if (IsDone()) return 1;
    curl_off_t length = 0;
    curl_easy_getinfo(transfer->easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    return length > 0 ? static_cast<float>(transfer->receivedSize) / static_cast<float>(length) : 0;
}

static void FollowRedirections(const Request::Transfer& transfer) {
    curl_easy_setopt(transfer.easy, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(transfer.easy, CURLOPT_MAXREDIRS, 5L);
}

Request Get(const std::string& url, Headers headers) {
    auto transfer = std::make_unique<Request::Transfer>(url, headers);
    if (headers.empty()) FollowRedirections(*transfer);
    return Request(std::move(transfer));
}

Request Download(const std::string& url, std::filesystem::path file) {
    auto transfer = std::make_unique<Request::Transfer>(url, Headers{});
    FollowRedirections(*transfer);
    std::error_code missing;
    if (const auto size = file_size(file, missing); !missing && size > 0) {
        transfer->keptSize = size;
        curl_easy_setopt(transfer->easy, CURLOPT_RANGE, fmt::format("{}-", size).c_str());
    }
    transfer->file = std::move(file);
    return Request(std::move(transfer));
}

Request Post(const std::string& url, Headers headers, std::string body) {
    auto transfer = std::make_unique<Request::Transfer>(url, std::move(headers));
    transfer->upload = std::move(body);
    curl_easy_setopt(transfer->easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(transfer->upload.size()));
    curl_easy_setopt(transfer->easy, CURLOPT_POSTFIELDS, transfer->upload.data());
    return Request(std::move(transfer));
}

void SetPatience(double seconds) { Client::Current().patience = seconds; }
void AwaitAnswers() { Client::Current().Poll(); }

}  // namespace Http
