#include "framework/server/BackendConnection.h"

#include "engine/core/Task.h"
#include "engine/core/Version.h"
#include "engine/data/Text.h"
#include "engine/device/Encoding.h"
#include "framework/server/Requests.h"

namespace Orvalib {
namespace {

struct Payload {
    std::string bytes;
    std::string signature;  // of the body before it was packed
};

Task<Payload> PackOnWorker(std::string body, bool zip, std::string key) {
    return RunOnWorker([body = std::move(body), zip, key = std::move(key)] {
        return Payload{zip ? GZip::Zip(body) : body, Base64::Encode(HmacSha256(key, body))};
    });
}

void WarnOfFailure(const std::string& url, const Http::Request& exchange, const std::optional<std::string>& shown) {
    ErrorResponse refusal{.message = exchange.Error()};
    try {
        if (!exchange.Failed()) ReadJson(refusal, shown.value_or(""), "response");
        LogWarning("[{}] Server responded with error: \n {}", url, refusal.message);
    } catch (const DataError& error) {
        LogWarning("[{}] Unable to parse server error: \n {}", url, shown.value_or(""));
        LogInfo("{}", error.what());
    }
}

}  // namespace

Routine BackendConnection::SendRequest(BaseServerRequest* request) {
    const BackendProtocol::RequestConfig* entry = protocol.requests.Find(request->type);
    if (!entry) co_return request->HandleFailedResponse(request->invalid, "Request method unknown");
    const std::string url = GetUrl(*entry);

    Payload payload;
    try {
        const Task<Payload> packing = PackOnWorker(request->GetData(), request->zip, config.backendSecretKey);
        co_await Until([&] { return packing.IsDone(); });
        payload = std::move(packing.Result());
    } catch (const std::exception& failure) {
        LogException();
        co_return request->HandleFailedResponse(request->invalid, failure.what());
    }

    const Http::Request exchange = Http::Post(url, HeadersOf(*request, payload.signature), std::move(payload.bytes));
    co_await Until([&] { return exchange.IsDone(); });
    const std::optional<std::string> shown = ForLogs(request->type, exchange.Body());
    if (exchange.Status() == 200) co_return request->ParseResponse(exchange.Body(), shown);
    WarnOfFailure(url, exchange, shown);
    request->HandleFailedResponse(exchange.Status(), exchange.Error());
}

std::string BackendConnection::GetUrl(const BackendProtocol::RequestConfig& requestConfig) const {
    switch (requestConfig.host) {
    case BackendHost::analytics: return config.analyticsUrl + requestConfig.path;
    case BackendHost::systemLog: return config.systemLogUrl + requestConfig.path;
    default: return config.serverUrl + requestConfig.path;
    }
}

bool BackendConnection::HasToken() const { return !Trim(token).empty(); }

Http::Headers BackendConnection::HeadersOf(const BaseServerRequest& request, std::string signature) const {
    Http::Headers headers{{"Sign", std::move(signature)},
                          {"ClientVersion", applicationVersion},
                          {"Content-Type", request.contentType},
                          {"Accept-Encoding", std::string(GZip::ContentEncoding)}};
    if (request.zip) headers.emplace_back("Content-Encoding", GZip::ContentEncoding);
    if (HasToken()) headers.emplace_back("Authorization", "Bearer " + token);
    return headers;
}

// Logs are written to the disk and uploaded. A registration's answer holds a token, and any other may quote ours.
std::optional<std::string> BackendConnection::ForLogs(RequestKind kind, const std::string& answer) const {
    if (kind == RequestKind::registerUser || (HasToken() && answer.find(token) != answer.npos)) return {};
    return fmt::format("{:.2000}", answer);
}

}  // namespace Orvalib
