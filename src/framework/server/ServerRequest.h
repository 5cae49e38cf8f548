#pragma once

#include <optional>
#include <string>

#include "engine/core/Event.h"
#include "engine/data/Json.h"
#include "framework/server/BackendProtocol.h"
#include "framework/utils/TimeTools.h"

namespace Orvalib {

// What the bodies of requests end with:  FIELDS(MailData, ids, Inherited<BaseRequestData>(*this))
struct BaseRequestData {
    UnixMoment clientTime = TimeTools::Now();
    FIELDS(BaseRequestData, clientTime)
};

// The body or answer "{}".
struct NoData {
    FIELDS(NoData)
};

// One question to the backend. It is made, sent once through BackendServer, and then read.
class BaseServerRequest {
public:
    // The codes that ErrorEvent reports when there is no HTTP status to report.
    static constexpr std::int64_t noAnswer = 0, unreadable = 1, invalid = 2;

    explicit BaseServerRequest(RequestKind type) : type(type) {}
    virtual ~BaseServerRequest() = default;

    virtual std::string GetData() const = 0;  // the JSON text of the body
    // `shown` is what logs may hold of the answer: none when it is a secret.
    void ParseResponse(const std::string& json, const std::optional<std::string>& shown);
    void HandleFailedResponse(std::int64_t responseCode, const std::string& text) {
        answered = responseCode != noAnswer;
        ErrorEvent.Raise(responseCode, text);
    }

    bool Success() const { return success; }
    bool WasAnswered() const { return answered; }  // also with a refusal, or with what cannot be read

    const RequestKind type;
    bool authRequired = true;  // it goes out only with the player's token
    bool isReport = false;     // it tells how the player plays, and so goes out only with their consent
    std::string contentType = "application/json";
    bool zip = true;

    std::string error;  // stays empty when HTTP fails
    Event<std::int64_t, const std::string&> ErrorEvent;

private:
    // Keeps the answer and says whether it is valid; throws when it cannot be read.
    virtual bool TakeResponse(const std::string& json) = 0;
    virtual void RaiseResponse() = 0;

    bool success = false;
    bool answered = false;
};

// A request with records as its answer and its body. A std::string in either place is the JSON text itself.
//
//     ServerRequest<TimeSyncResponse> request(RequestKind::time);
//     co_await connection->SendRoutine(&request);
//     if (request.Success()) ...
template <class TResponse, class TData = NoData>
class ServerRequest : public BaseServerRequest {
public:
    explicit ServerRequest(RequestKind type, TData data = {}) : BaseServerRequest(type), data(std::move(data)) {}

    std::string GetData() const override {
        if constexpr (std::is_same_v<TData, std::string>) return data;
        else return WriteJson(data);
    }

    TData data;
    TResponse response{};  // also one that was not valid
    Event<const TResponse&> ResponseEvent;

protected:
    virtual bool ValidateResponse(const TResponse&) const { return true; }

private:
    bool TakeResponse(const std::string& json) override {
        TResponse read{};
        if constexpr (std::is_same_v<TResponse, std::string>) read = json;
        else ReadJson(read, json, "response");
        response = std::move(read);
        return ValidateResponse(response);
    }
    void RaiseResponse() override { ResponseEvent.Raise(response); }
};

}  // namespace Orvalib
