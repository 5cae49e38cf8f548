#include "framework/server/BackendServer.h"

#include "engine/core/ComponentClass.h"
#include "engine/device/Preferences.h"
#include "framework/GameConfig.h"
#include "framework/server/Requests.h"
#include "framework/utils/Constants.h"

namespace Orvalib {

COMPONENT(BackendServer)
COMPONENT(BackendServerStarter)

void BackendServer::Prepare(const ConnectionConfig& connectionConfig) {
    RequireComponent(connection).Init(connectionConfig);
    RequireComponent(connectionChecker).Init(connectionConfig.connectionCheckerUrl);
}

Routine BackendServer::Init() {
    untilDestroyed += connectionChecker->ConnectionGotEvent.Subscribe([this] { OnConnected(); });
    untilDestroyed += connectionChecker->ConnectionLostEvent.Subscribe([this] { ConnectionStatus.Raise(false); });
    if (const Preferences& store = Preferences::Current(); store.HasKey(Constants::Token)) {
        connection->token = store.GetString(Constants::Token);
        AuthEvent.Raise(store.GetString(Constants::UserId));
    }
    co_await connectionChecker->DoStart();
    while (registering) co_await NextFrame();
    isInitialized = true;
}

void BackendServer::OnConnected() {
    if (!IsRegistered() && !registering) registering = StartRoutine(RegisterUser());
    ConnectionStatus.Raise(true);
}

// Without a token the backend is of no use. So a failure counts as being offline, and the next check tries again.
Routine BackendServer::RegisterUser() {
    RegisterRequest request;
    co_await connection->SendRequest(&request);
    if (!request.Success()) {
        LogWarning("The registration failed: the game goes on offline");
        co_return connectionChecker->ReportLost();
    }

    LogInfo("Login success!");
    Preferences& store = Preferences::Current();
    store.SetString(Constants::Token, request.response.token);
    store.WriteAnyway(Constants::Token);  // the backend knows the player now
    connection->token = request.response.token;
    SetUserId(request.response.userId);
}

void BackendServer::SetUserId(const std::string& userId) {
    Preferences& store = Preferences::Current();
    store.SetString(Constants::UserId, userId);
    store.WriteAnyway(Constants::UserId);
    AuthEvent.Raise(userId);
}

void BackendServer::ConfirmUserId(const std::string& userId) {
    const bool isValid = !userId.empty() && userId.size() <= RegisterUserResponse::longest;
    if (isValid && userId != Preferences::Current().GetString(Constants::UserId)) SetUserId(userId);
}

Routine BackendServer::SendRoutine(BaseServerRequest* request) {
    while (!connectionChecker->Initialized()) co_await NextFrame();
    const bool forbidden = request->isReport && !reportsAllowed;
    if (!IsOnline() || forbidden) {
        request->error = forbidden ? "The player has not agreed to reports" : "Device is offline";
        co_return request->HandleFailedResponse(request->noAnswer, request->error);
    }
    while (request->authRequired && !IsRegistered()) co_await NextFrame();
    co_await connection->SendRequest(request);
    if (request->Success() && connection->protocol.requests.Find(request->type)->host == BackendHost::main)
        connectionChecker->ReportAnswer();
}

Routine BackendServer::Deliver(BaseServerRequest* request) {
    for (EngineMoment sent; !request->WasAnswered(); sent = clocks.engine) {
        while (!connectionChecker->HasAnsweredSince(sent)) co_await NextFrame();
        co_await SendRoutine(request);
    }
}

void BackendServer::Send(std::shared_ptr<BaseServerRequest> request) { StartRoutine(SendOwned(std::move(request))); }

Routine BackendServer::SendOwned(std::shared_ptr<BaseServerRequest> request) { co_await SendRoutine(request.get()); }

std::string_view BackendServer::GetConnectionType() const {
    const NetworkReachability network = Device::Current().internetReachability;
    if (!IsOnline() || network == NetworkReachability::NotReachable) return "offline";
    return network == NetworkReachability::CarrierData ? "mobile" : "wifi";
}

void BackendServerStarter::Prepare() {
    const BuildConfig& build = GameConfig::buildConfig;
    backendServer = Object().Get<BackendServer>();
    if (!backendServer) throw std::logic_error("There is no BackendServer beside its starter");
    backendServer->Prepare(
        {build.serverUrl, build.analyticsUrl, build.systemLogUrl, build.backendSecretKey, build.serverUrl});
}

Routine BackendServerStarter::Init() {
    if (!backendServer) co_return;
    co_await backendServer->Init();
    isInitialized = true;
}

}  // namespace Orvalib
