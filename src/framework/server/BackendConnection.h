#pragma once

#include "engine/device/Http.h"
#include "framework/modules/BaseComponent.h"
#include "framework/server/ServerRequest.h"

namespace Orvalib {

struct ConnectionConfig {
    std::string serverUrl;
    std::string analyticsUrl;
    std::string systemLogUrl;
    std::string backendSecretKey;
    std::string connectionCheckerUrl;
};

// Carries a request to the backend and its answer back: a signed POST of JSON. It sends whatever it is handed, once.
class BackendConnection : public BaseComponent {
public:
    void Init(ConnectionConfig connectionConfig) { config = std::move(connectionConfig); }

    // Ends when the request has its answer or its failure.
    Routine SendRequest(BaseServerRequest* request);

    std::string GetUrl(const BackendProtocol::RequestConfig& requestConfig) const;
    bool HasToken() const;

    BackendProtocol protocol;
    std::string token;

private:
    Http::Headers HeadersOf(const BaseServerRequest& request, std::string signature) const;
    std::optional<std::string> ForLogs(RequestKind kind, const std::string& answer) const;

    ConnectionConfig config;
};

}  // namespace Orvalib
